#include <gmock/gmock.h>

#include <chrono>
#include <regex>
#include <set>
#include <thread>

#include "station/data/device_codes.h"
#include "tests/station/devices/simulated/simulated_coin_board.h"
#include "tests/station/devices/simulated/simulated_id003.h"
#include "tests/station/devices/simulated/simulated_printer.h"
#include "tests/station/gui/trial_display.h"
#include "tests/system/trial_casino.h"
#include "tests/system/trial_pointer.h"

namespace {

constexpr char WHEEL[] = "192.168.0.0";
constexpr int CASHABLE = 11;
constexpr int PATIENCE_S = 120;

// An operator at the real window of a new installation's first station, which has a coin board and a bill
// validator.
class Operator : public testing::Test {
protected:
    struct TSeen {
        std::string name;
        pointer::TPoint place;
        std::string value;
    };

    Operator() {
        UseTrialDisplay();
        casino.stationSettings = {{"SDL_VIDEODRIVER", "x11"},
                                  {"TRIAL_MONEY", "0"},
                                  {"QUESTION", File("question")},
                                  {"ANSWER", File("answer")}};
        casino.Set(WHEEL, "SCREEN_ROTATE", 0);
        casino.Set(WHEEL, "JACKPOT_AVAILABLE", 1);
        casino.Set(WHEEL, "ADMIN_AUTO_CLOSE_MENU_DELAY", 0);
        casino.Set(casino.Ip(0), "COIN_SYS_TYPE", DEVICE_COIN_BOARD);
        casino.Set(casino.Ip(0), "COIN_SYS_PORT", 0, coins.Port());
        casino.Set(casino.Ip(0), "BILL_ACC_TYPE", DEVICE_ID003);
        casino.Set(casino.Ip(0), "BILL_ACC_PORT", 0, bills.Port());
        casino.AddStation();
    }

    std::string File(const char* name) const { return (casino.folder / name).string(); }
    template <class Condition>
    static void Await(const std::string& what, Condition condition) {
        if (TrialCasino::WaitFor(condition, PATIENCE_S)) return;
        throw std::runtime_error("Waited in vain for " + what + ": see " +
                                 pointer::Photograph("setup-stuck"));
    }

    std::vector<TSeen> Look(const char* cabinetKey = "") {
        std::ofstream(File("asking")) << cabinetKey;
        std::filesystem::rename(File("asking"), File("question"));
        Await("the station", [&] { return !std::filesystem::exists(File("question")); });
        std::vector<TSeen> all;
        std::ifstream answer(File("answer"));
        for (TSeen seen;
             answer >> seen.name >> seen.place.x >> seen.place.y && std::getline(answer, seen.value);)
            all.push_back({seen.name, seen.place, seen.value.substr(2)});
        return all;
    }
    TSeen Find(const std::string& name, const std::function<bool(const std::string&)>& fits = nullptr) {
        TSeen found;
        Await(name, [&] {
            for (const TSeen& seen : Look())
                if (seen.name == name && (!fits || fits(seen.value))) found = seen;
            return !found.name.empty();
        });
        return found;
    }
    void Touch(const std::string& name) { pointer::Touch(Find(name).place); }
    void AwaitPanel(const std::string& title) {
        Find("title", [&](const std::string& shown) { return shown.rfind(title, 0) == 0; });
    }
    void Open(const std::string& button, const std::string& title) {
        Touch(button);
        AwaitPanel(title);
    }
    void Leave() {
        const std::string title = Find("title").value;
        Touch("btnClear");
        Find("title", [&](const std::string& shown) { return shown != title; });
    }
    void OpenSetupMenu() {
        Look();
        pointer::PressKey("F1");
        Touch("btn8");
        Find("btn10");
    }

    // One step of a selector, or one more digit in a field. Answers the new value.
    std::string Change(const std::string& name) {
        const TSeen before = Find(name);
        pointer::Touch(before.place);
        if (name.rfind("field:", 0) == 0) Touch("btn1");
        return Find(name, [&](const std::string& value) { return value != before.value; }).value;
    }
    void Choose(const std::string& parameter, const std::string& value) {
        while (Find("selector:" + parameter).value != value) Change("selector:" + parameter);
    }
    void Save() {
        Touch("btnRepeat");
        // On a busy machine the master may have been late for the panel's opening, which it still tells.
        Find("message", [](const std::string& text) { return text.rfind("PARAMETERS SAVED!", 0) == 0; });
    }
    void RestartStation() {
        casino.stations[0].Kill();
        casino.StartStation(0);
    }

    TrialCasino casino{BUILD_DIR "/watched-station"};
    TPlugged<TSimulatedCoinBoard> coins{File("coins")};
    TPlugged<TSimulatedId003> bills{File("bills")};
};

TEST_F(Operator, SetsANewWheelUpByTouchUntilABillAndACoinBookTheRightCredits) {
    // Once STANDING is 1, the last row of the next conversion waits until it is 3.
    casino.Redefine({"create sequence STANDING",
                     "create trigger STAND for MONETARY_CONVERSION after insert as begin if (new.MON_C_ID = "
                     "1006 and gen_id(STANDING, 0) = 1) then if (gen_id(STANDING, 1) = 2) then while "
                     "(gen_id(STANDING, 0) = 2) do begin end end"});
    const auto standing = [this](int steps) {
        return casino.Sql("select gen_id(STANDING, " + std::to_string(steps) + ") from RDB$DATABASE")[0][0];
    };
    casino.StartMaster();
    casino.StartStation(0);

    OpenSetupMenu();
    Open("btn4", "Roulette setup");
    Choose("BILL_2_VALUE", "10");
    Save();
    const auto isAccepted = [this](int channel) { return coins.LastData(0xE0).at(12 + channel) != 0; };
    Await("the coin board", [&] { return !coins.LastData(0xE0).empty(); });
    EXPECT_FALSE(isAccepted(5));
    Open("btnLock", "Coins setup");
    Save();
    Await("the coins that the panel shows", [&] { return isAccepted(3) && isAccepted(5) && isAccepted(6); });
    Choose("COIN_3_VALUE", "50");
    Save();
    Leave();
    Leave();

    // The power goes while the last row of the new conversion is written.
    const auto makeACreditFiftyCents = [this] {
        Open("btn1", "Playboard setup");
        Choose("BILL_CREDIT_TO_CURRENCY", "2");
        Touch("btnRepeat");
    };
    const auto rate = [this] {
        return casino.Sql(
            "select NUM_VALUE from CONFIGURATION where ATTR_NAME = 'BILL_CREDIT_TO_CURRENCY' union all "
            "select cast(MON_C_COEFFICIENT as bigint) from MONETARY_CONVERSION where MON_C_ID in (2002, "
            "3004)");
    };
    const auto before = rate();
    standing(1);
    makeACreditFiftyCents();
    Await("the save", [&] { return standing(0) == 2; });
    RestartStation();
    standing(1);
    EXPECT_EQ(rate(), before);

    OpenSetupMenu();
    makeACreditFiftyCents();
    Find("message");
    RestartStation();
    Look();
    Await("the validator", [&] { return bills.InsertBill(2); });
    Await("20 credits", [&] { return casino.Counter(0, CASHABLE) == 20; });
    Await("the coin board", [&] { return coins.InsertCoin(3); });
    Await("21 credits", [&] { return casino.Counter(0, CASHABLE) == 21; });
}

TEST_F(Operator, CommandsTheRealJackpotAndPrinter) {
    TPlugged<TSimulatedGen2> printer{File("printer")};
    casino.Set(casino.Ip(0), "TICKET_TYPE", DEVICE_GEN2);
    casino.Set(casino.Ip(0), "TICKET_PORT", 0, printer.Port());
    casino.Set(casino.Ip(0), "JACKPOT_LAST_RESET_TO_VAL", 500);
    casino.Set(WHEEL, "JACKPOT_ENABLE", 1);
    RestartStation();
    const auto touchUntil = [this](const char* button, const std::function<bool()>& hasActed) {
        Await(button, [&] { return Touch(button), hasActed(); });
    };
    const auto potCents = [this] {
        return casino.Sql(
            "select cast(POT_VALUE_MONEY * 100 as bigint) from JACKPOT_PHASE_DATA "
            "where JACKPOT_ID = 'GOLD'")[0][0];
    };

    OpenSetupMenu();
    Open("btn19", "Jackpot");
    touchUntil("btnMax", [&] { return potCents() == 50000; });
    casino.Sql(
        "update JACKPOT_PHASE_DATA set STATUS = 'WIN', WIN_COUNT = 1, SHARE_CENTS = 50000, "
        "RELOAD_VALUE_MONEY = 7 where JACKPOT_ID = 'GOLD'");
    touchUntil("btnHelp", [&] { return potCents() == 700; });
    Leave();
    Open("btn13", "SAS");
    touchUntil("btn24", [&] { return !printer.Tickets().empty(); });
    EXPECT_THAT(printer.Tickets()[0], testing::HasSubstr("DEMO TICKET"));
}

TEST_F(Operator, LearnsWhatBecameOfThePresetsThatTheRealMasterLoads) {
    const std::filesystem::path presets = File("Wheelhost/Presets");
    std::filesystem::create_directories(presets);
    for (const auto& [name, script] :
         {std::pair{"game_preset1.sh", "sleep 1; exit 1"}, {"game_preset2.sh", "sleep 6"}}) {
        std::ofstream(presets / name) << "#!/bin/sh\n" << script << "\n";
        std::filesystem::permissions(presets / name, std::filesystem::perms::owner_all);
    }
    const auto load = [this](const std::string& button) {
        Touch(button + "_PRESS1");
        Find(button + "_PRESS2");
        std::this_thread::sleep_for(std::chrono::milliseconds(600));  // he reads first what it asks
        Touch(button + "_PRESS2");
    };
    OpenSetupMenu();
    Open("btn7", "Game configuration");
    load("btn10");
    Find("message",
         [](const std::string& text) { return text == "ERRORPreset NOT loaded: game_preset1.sh"; });
    load("btn11");
    Await("the preset's mark", [&] {
        return !casino
                    .Sql(
                        "select 1 from CONFIGURATION where ATTR_NAME = 'LAST_LOADED_GAME_PRESET' and "
                        "STR_VALUE = '2'")
                    .empty();
    });
}

// Every row of every panel is changed. A panel that stores under another name or owner than the program asks
// for, or only the half of the row that it doesn't read, fails here.
TEST_F(Operator, WhatHeSavesIsWhatTheProgramsReadAtTheirNextStart) {
    const std::regex readByNoProgramAtItsStart(
        "MINIGAME_.*|LOCK_ON_EXTERNAL_STORAGE_ERROR|AUDIO_LANG|PLAYBACK_VOICE_VERSION_INDEX|CLIENT_DEFINE_"
        "AUDIO|"
        "IMAGE_DIR_SUFFIX|JACKPOT_LAST_RESET_TO_VAL|"
        "J_GOLD_(INCREMENT|RELOAD|POT|FREQUENCY|MIN|MAX).*");  // the database's procedures read the pot's
                                                               // rules
    std::map<std::string, std::string> saved;
    const auto changeEverything = [&](const char* picture) {
        // From the bottom up, since a row may hide those below it.
        for (bool more = true; more;) {
            const auto all = Look();
            for (const TSeen& seen : all)  // some rows follow others
                if (saved.count(seen.name) != 0) saved[seen.name] = seen.value;
            const auto next = std::find_if(all.rbegin(), all.rend(), [&](const TSeen& seen) {
                const size_t colon = seen.name.find(':');
                return colon != std::string::npos && colon + 1 < seen.name.size() &&
                       saved.count(seen.name) == 0 &&
                       !std::regex_match(seen.name.substr(colon + 1), readByNoProgramAtItsStart);
            });
            more = next != all.rend();
            if (more && next->value.empty()) Change(next->name);  // past "NO", which would hide other rows
            if (more) saved[next->name] = Change(next->name);
        }
        pointer::Photograph(std::string("setup-") + picture);
    };
    const auto saveAndLeave = [this] {
        Save();
        Leave();
    };

    OpenSetupMenu();
    Open("btn20", "Game Control");
    Await("the master's log", [&] { return casino.master.Count("Phase 30") >= 1; });
    Touch("btn20");
    Find("message");
    pointer::Photograph("setup-game-control");
    Leave();
    for (const auto& [button, title] : {std::pair{"btn7", "Game configuration"},
                                        {"btn13", "SAS"},
                                        {"btn19", "Jackpot"},
                                        {"btn10", "Master Computer"}}) {
        Open(button, title);
        changeEverything(button);
        saveAndLeave();
    }
    Look("7 7");
    AwaitPanel("MiniGame setup");
    changeEverything("mini-game");
    saveAndLeave();
    Open("btn4", "Roulette setup");
    Open("btnLock", "Coins setup");
    changeEverything("coins");
    saveAndLeave();
    changeEverything("machine");
    saveAndLeave();
    Open("btn1", "Playboard setup");
    Open("btn13", "Board limits setup");
    changeEverything("board-limits");
    Leave();
    // So that the save corrects none of the steps that follow.
    Choose("DENOMINATION_MODE", "1");
    Choose("VIRTUAL_CREDIT_COEFF_2", "2");
    Choose("ALLOW_INDIVISIBLE_DENOMINATIONS", "0");
    saved["selector:DENOMINATION_MODE"] = "1";
    changeEverything("play-board");
    saveAndLeave();

    std::ifstream schema(SOURCE_DIR "/database/schema/2_parameters.sql");
    std::string reader{std::istreambuf_iterator<char>(schema), {}};
    reader.erase(0, reader.find("create or alter procedure GET_PARAM("));
    reader.erase(reader.find("suspend;"));
    casino.Redefine({"create table WAS_READ(NAME varchar(250), NUM bigint, STR varchar(1000))",
                     reader +
                         "in autonomous transaction do insert into WAS_READ values (:name, :RES_NUM_VALUE, "
                         ":RES_STR_VALUE); suspend; end"});
    casino.StartMaster();
    casino.StartStation(0);
    Look();
    Await("a new game",
          [&] { return !casino.Sql("select 1 from WAS_READ where NAME = 'J_GOLD_EVERY_MAX'").empty(); });

    EXPECT_GT(saved.size(), 130u);
    for (const auto& [widget, value] : saved) {
        const std::string name = widget.substr(widget.find(':') + 1);
        const std::string number = std::to_string(std::atoll(value.c_str()));
        const std::string isNew = "NUM = " + number + " and STR in ('" + value + "', '" + number + "')";
        const auto readings = casino.Sql("select count(*), count(iif(" + isNew +
                                         ", 1, null)) from WAS_READ where NAME = '" + name + "'")[0];
        // The station takes this one from the master, but finds the wheel's too when it reads all at once.
        const bool isReadTwice = name == "PLAYBACK_VOLUME";
        EXPECT_TRUE(readings[1] > 0 && readings[0] == readings[1] + isReadTwice)
            << name << " = " << value << ": " << readings[1] << " of " << readings[0];
    }
}

}  // namespace
