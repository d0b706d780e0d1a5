#include "master/drivers/smsserver.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

#include "master/drivers/sms_spool.h"
#include "tests/framework/test_application.h"

namespace {

namespace fs = std::filesystem;

class SmsServer : public testing::Test {
protected:
    SmsServer() : folder(fs::temp_directory_path() / ("sms" + std::to_string(getpid()))) {
        fs::create_directories(folder / "in");
        fs::create_directories(folder / "out");
        settings.MachineName = "Casino Comet, wheel7 upstairs";
        settings.Version = "6.1";
        settings.Phones = "+999 40 111-222,: 0099950333444";
        settings.IncomingFolder = folder / "in";
        settings.OutgoingFolder = folder / "out";
        settings.SetBlowTimesPreset = [this](int value) {
            preset = value;
            return true;
        };
    }
    ~SmsServer() override { fs::remove_all(folder); }

    std::string Outgoing() const {
        std::string all;
        for (const auto& file : fs::directory_iterator(folder / "out")) {
            std::stringstream text;
            text << std::ifstream(file.path()).rdbuf();
            if (file.path().extension() != ".LOCK") all += text.str();
        }
        return all;
    }

    bool IsIncomingEmpty() const { return fs::is_empty(folder / "in"); }

    const fs::path folder;
    smsserver::TSettings settings;
    int preset = -1;
};

TEST_F(SmsServer, KnowsItsCommandsAndNothingElse) {
    settings.MachineName = "Wheel 7";
    const struct {
        const char* text;
        const char* reply;
        int preset;
    } cases[] = {
        {"RDOLM GETVER", "Wheel 7\nver: 6.1", -1},
        {"  rdolm  getver\r\n", "Wheel 7\nver: 6.1", -1},
        {"WHO", "Wheel 7\nSoftware version: 6.1", -1},
        {"Who wheel 7", "Wheel 7\nSoftware version: 6.1", -1},
        {"WHO Wheel 8", "", -1},
        {"RDOLM BLOW 2", "Wheel 7\nBLOW_TIMES_PRESET = 2", 2},
        {"RDOLM BLOW 3", "", -1},
        {"RDOLM BLOW", "", -1},
        {"RDOLM BLOW 2; shutdown", "", -1},
        {"", "", -1},
    };
    for (const auto& row : cases) {
        preset = -1;
        EXPECT_EQ(smsserver::HandleSMS(row.text, settings), row.reply) << row.text;
        EXPECT_EQ(preset, row.preset) << row.text;
    }
}

// Commands count from the listed phones alone, each once, and the reply goes to the one who asked.
TEST_F(SmsServer, AnswersItsOwnPeopleThroughTheSpoolFolders) {
    // Before the server runs, which would take a file that is still empty.
    std::ofstream(folder / "in/GSM1.aaa") << "From: 99940999999\nAlphabet: ISO\n\nRDOLM BLOW 1";
    std::ofstream(folder / "in/GSM1.bbb") << "From: 0099940111222\nSubject: GSM1\n\nWHO\n";
    std::ofstream(folder / "in/GSM1.ccc") << std::string(100000, 'x');
    smsserver::TMyData* server = smsserver::Init(settings);
    ASSERT_NE(server, nullptr);
    for (int wait = 0; wait < 500 && !(IsIncomingEmpty() && !Outgoing().empty()); ++wait) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_EQ(Outgoing(), "To: 99940111222\n\nCasino Comet, wheel7\nSoftware version: 6.1\n");
    EXPECT_EQ(preset, -1);
    EXPECT_EQ(smsserver::SendSMS(server, "Wheel stopped"), 0);
    for (const char* phone : {"99940111222", "99950333444"})
        EXPECT_NE(Outgoing().find("To: " + std::string(phone) + "\n\nWheel stopped\n"), std::string::npos);
    EXPECT_EQ(smsserver::Destroy(server), 0);
}

TEST_F(SmsServer, SaysOnceThatItsFoldersAreAway) {
    TestApplication program;
    ASSERT_EQ(program.TLogManager::Init("/dev/null", false), 0);
    TSmsSpool spool(folder / "not there", folder / "nor this");
    for (int times = 0; times < 2; ++times) {
        EXPECT_FALSE(spool.Receive());
        EXPECT_FALSE(spool.Send({"99940111222", "Wheel stopped"}));
    }
    program.Flush();
    program.TLogManager::Poll();
    EXPECT_THAT(program.PopLogHistory(),
                testing::HasSubstr("Can not read " + (folder / "not there").string()));
    EXPECT_THAT(program.PopLogHistory(),
                testing::HasSubstr("Can not write to " + (folder / "nor this").string()));
    EXPECT_EQ(program.PopLogHistory(), "");
}

}  // namespace
