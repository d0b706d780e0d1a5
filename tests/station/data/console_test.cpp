#include "station/data/overlays/console.h"

#include <SDL_console/SDL_console.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "tests/database/wheel_test.h"
#include "tests/framework/test_application.h"
#include "tests/station/data/trial_screen.h"
#include "tests/station/sas/idle_sas.h"

namespace {

// Types and reads like a technician.
class TrialConsole : public TConsole {
public:
    std::string Answer(const std::string& command) {
        lines.clear();
        ExecuteCommand(command);
        std::string all;
        for (const std::string& line : lines) all += (all.empty() ? "" : "/") + line;
        return all;
    }
    void WriteToConsole(const std::string& text) override {
        lines.push_back(text);
        TConsole::WriteToConsole(text);
    }

private:
    std::vector<std::string> lines;
};

}  // namespace

TEST(Console, AnswersItsCommands) {
    TestApplication application;
    TrialScreen screen(application);
    auto* console = new TrialConsole;
    ASSERT_EQ(console->Init(&application, "GUIConsole1", brix2::LOAD_NOW), 0);
    application.SetParam("DBPass", "masterkey");
    application.SetParam("KEY_3_CODE", "123-456");
    const std::string usage = "usage: setparam PARAM_NAME=VALUE[number or string]";
    const std::string closed = "Tickets and transfers are closed to the console.";

    EXPECT_EQ(console->Answer("sas rxtx 1"), "");
    auto* sas = new IdleSAS;
    sas->Init(&application, "SAS1", nullptr);
    const struct {
        std::string typed, answer;
    } cases[] = {
        {"sas rxtx 1", "sas rxtx enabled"},
        {"sas rxtx 1 ", "Unknown command. Try help."},
        {"setparam NAME=12", ""},
        {"getparam NAME", "NAME=12"},
        {"setparam  A B=C=D %s", ""},
        {"getparam A B=X", "A B=D %s"},
        {"setparam ABC", usage},
        {"setparam", usage},
        {"setparam " + std::string(100, 'N') + "=1", usage},
        {"getparam ABC", "ABC is not yet defined."},
        {"getparam", "usage: getparam PARAM_NAME"},
        {"getparam DBPass", "DBPass=***"},
        {"getparam KEY_3_CODE", "KEY_3_CODE=***"},
        {"setparam TICKETS_TO_PRINT=500000~CASHOUT TICKET", closed},
        {"setparam TICKETS_TO_PRINT =500000~CASHOUT TICKET", closed},
        {"setparam AFT_HISTORY_7=00", closed},
        {"getparam VALIDATION_RECORD_3", closed},
        {"setparam TICKET_VALIDATION_TYPE=ENHANCED", ""},
    };
    for (const auto& one : cases) EXPECT_EQ(console->Answer(one.typed), one.answer) << one.typed;
    EXPECT_TRUE(sas->IsLogged);
    EXPECT_TRUE(application.GetParam("TICKETS_TO_PRINT")->IsNull());

    // Long lines and those with a percent sign are shown as they are.
    console->WriteToConsole(std::string(2000, 'x') + "%n%s");
    console->Poll();
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym.sym = SDLK_a;
    event.key.keysym.unicode = 'a';
    EXPECT_EQ(console->Ioctl(1, reinterpret_cast<intptr_t>(&event)), 0);

    console->Answer("quit");
    SDL_Event last{};
    while (SDL_PollEvent(&event)) last = event;
    EXPECT_EQ(last.type, SDL_QUIT);
    sas->Destroy();
    console->Destroy();
}

TEST(Console, HidesWhatTheChangeLogHides) {
    TrialWheel wheel;
    platform::DatabaseConnection connection(wheel.Address());
    platform::DatabaseTransaction transaction(connection);
    const std::pair<std::string, bool> names[] = {{"AFT_REGISTRATION_KEY", true},
                                                  {"KEY_3_CODE", true},
                                                  {"DBPass", true},
                                                  {"RPC_ACCESS_CODE", true},
                                                  {"PIN", true},
                                                  {"PIN_1", true},
                                                  {"MENU_PIN", true},
                                                  {"BONUSSPIN_DAYS", false},
                                                  {"KEY_3_DESC", false}};
    for (const auto& [name, isSecret] : names) {
        EXPECT_EQ(IsSecretParameter(name), isSecret) << name;
        EXPECT_EQ(Ask(transaction, "select PARAMETER_TEXT('" + name + "', 1, null) from RDB$DATABASE"),
                  isSecret ? "***" : "1")
            << name;
    }
}
