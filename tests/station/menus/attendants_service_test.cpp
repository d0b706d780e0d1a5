#include <gmock/gmock.h>

#include <atomic>
#include <fstream>
#include <thread>

#include "framework/app_gui_module.h"
#include "framework/application.h"
#include "link/client/file_param_script.h"
#include "link/server/script.h"
#include "platform/clock.h"
#include "station/data/commands/command_file.h"
#include "station/data/game_db_srv.h"
#include "station/gui/attendant_windows.h"
#include "station/menus/menu_parts.h"
#include "station/menus/update_package.h"
#include "tests/frozen_folder.h"
#include "tests/platform/trial_database.h"
#include "tests/station/menus/attended_station.h"
#include "tests/station/screen/trial_screen.h"

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

std::vector<TAttendedStation::TKey> Keys() {
    return {{MASTER_KEY, ALL_RIGHTS}};
}

// Such a script ends at once on a master that is no cabinet and has no INSTALL_ROOT.
auto GuardedScriptWith(const std::string& text) {
    return testing::AllOf(testing::StartsWith(GuardedScript("")), HasSubstr(text));
}

TEST(OtherStations, OnlyTheStationThatWasAskedTwiceGetsTheCommand) {
    TAttendedStation station({Keys(), {}, true});
    fs::create_directories(station.Folder(12) / "CMD");
    int64_t credits = 0;
    station.Db->ClientMoneyIN("192.168.0.2", 0, MCID_KEY_CASHABLE, 2.5, 1, &credits);
    station.Db->ClientMoneyIN("192.168.0.12", 0, MCID_KEY_PLAYABLE, 0.7, 1, &credits);
    const auto take = [&](int number) {
        return TakeCommandFile(station.Folder(number) / "CMD/command_file").value_or("");
    };
    station.Insert(MASTER_KEY);
    station.Touch("Terminals");
    station.Press("btn5");
    EXPECT_THAT(station.Texts(), HasSubstr("Total Credit: |0,70 EUR|"));
    station.Press("btn12");  // station 4 has no folder
    station.Press("btn6");
    EXPECT_THAT(station.Texts(), HasSubstr("Total Credit: |2,50 EUR|"));

    station.Touch("PayOUT");
    station.Press("btn9");
    station.Touch({"PayOUT", "Restart", "PayOUT"});
    station.Pass(3100);
    station.Touch("PayOUT");
    EXPECT_EQ(take(2) + take(3), "");
    station.Pass(2700);
    EXPECT_THAT(station.Message(), HasSubstr("Press again to confirm."));
    station.Touch("PayOUT");
    EXPECT_EQ(take(3), "PAYOUT 1");
    station.Touch("PayOUT");
    EXPECT_EQ(take(2) + take(3), "");

    fs::remove_all(station.Folder(3));
    station.Touch({"Lock", "Lock"});
    EXPECT_THAT(station.Message(), HasSubstr("Failed while sending"));
    EXPECT_THAT(station.Logged(), Not(HasSubstr("Command LOCK")));
    station.CutDatabase();
    station.Pass(5100);
    EXPECT_THAT(station.Texts(), HasSubstr("Total Credit: |N/A|"));
}

// A broken station that he believes locked would be open to play.
TEST(OtherStations, OnlyACommandThatTheStationHasTakenIsOk) {
    TAttendedStation station({Keys()});
    const auto take = [&] { return TakeCommandFile(station.Folder(3) / "CMD/command_file").value_or(""); };
    station.Insert(MASTER_KEY);
    station.Touch("Terminals");
    station.Press("btn9");
    station.Touch({"Lock", "Lock"});
    station.Pass(4000);
    EXPECT_THAT(station.Message(), HasSubstr("|Please wait...|Command LOCK sent to STATION_3|"));
    EXPECT_EQ(take(), "LOCK");
    station.Pass(600);
    EXPECT_THAT(station.Message(), HasSubstr("|OK|Command LOCK taken by STATION_3|"));

    station.Touch({"Out of Order Lock", "Out of Order Lock", "Restart", "Restart"});
    EXPECT_EQ(take(), "RESTART");
    station.Pass(600);
    EXPECT_THAT(station.Message(), HasSubstr("|STATION_3|Command OUT_OF_ORDER_LOCK NOT executed.|"));
    station.Photograph("terminals-not-executed");
    station.Press("btn6");
    station.Pass(600);
    EXPECT_THAT(station.Message(), HasSubstr("|OK|Command RESTART taken by STATION_3|"));

    station.Press("btn9");
    station.Touch({"Lock", "Lock"});
    station.Pass(13000);
    EXPECT_THAT(station.Message(), HasSubstr("|Command LOCK NOT executed.|It did not answer."));
    EXPECT_EQ(take(), "") << "it would lock when he has long gone";
}

// He hands over what the station has booked for his order, whatever its balance was when he pressed the
// button.
TEST(OtherStations, AnAttendantIsToldWhatTheStationHasBookedForHim) {
    TAttendedStation station({Keys()});
    const std::string address = "192.168.0.3";
    TGameDBSrv& database = *station.Db;
    const auto order = [&] {
        station.Pass(500);  // he reads first what became of the last one
        station.Touch({"PayOUT", "PayOUT"});
        return database.GetPayoutOrder(address)->Id;
    };
    station.Sql("execute procedure CHANGE_COUNTER('192.168.0.3', 11, 500)");
    station.Insert(MASTER_KEY);
    station.Touch("Terminals");
    station.Press("btn9");

    int64_t id = order();
    station.Touch("PayOUT");  // a double tap on the answer
    EXPECT_THAT(station.Message(), HasSubstr("Hand nothing over before it has answered."));
    EXPECT_EQ(database.TakePayoutOrder(address, id), 0);
    EXPECT_EQ(database.BookPayoutOrder(address, id, 1250), 0);
    station.Pass(2000);
    EXPECT_THAT(station.Message(), Not(HasSubstr("HAND OVER")));
    database.EndPayoutOrder(address, id, TPayoutOrder::DONE);
    station.Pass(1000);
    EXPECT_THAT(station.Message(), HasSubstr("|STATION_3|HAND OVER 12,50 EUR|"));
    EXPECT_THAT(station.Texts(), HasSubstr("|12,50 EUR by hand|"));
    station.Pass(60000);
    EXPECT_THAT(station.Message(), HasSubstr("HAND OVER 12,50 EUR")) << "he may look away";
    station.Photograph("terminals-paid");

    id = order();
    station.Pass(21000);
    EXPECT_THAT(station.Message(), HasSubstr("HAND NOTHING OVER|It did not answer."));
    EXPECT_NE(database.TakePayoutOrder(address, id), 0) << "it can't be paid behind his back";

    // Another attendant's station lost its power before it could tell him.
    const auto orderElsewhere = [&](int cents) {
        const int64_t ordered = database.OrderPayout(address, "192.168.0.2");
        database.TakePayoutOrder(address, ordered);
        EXPECT_EQ(database.BookPayoutOrder(address, ordered, cents), 0);
        database.EndPayoutOrder(address, ordered, TPayoutOrder::DONE);
        return ordered;
    };
    const auto passMinute = [&] {
        database.SQLExecute("update PAYOUT_ORDERS set ORDER_TIME = dateadd(-1 minute to ORDER_TIME)", {});
    };
    id = orderElsewhere(800);
    order();
    EXPECT_THAT(station.Message(), HasSubstr("|Ask again in a minute|STATION_2")) << "it may still tell";
    EXPECT_THAT(station.Texts(), HasSubstr("|8,00 EUR, nobody told yet|"));
    station.Photograph("terminals-untold");
    passMinute();
    EXPECT_EQ(order(), id);
    EXPECT_THAT(station.Message(), HasSubstr("|STATION_3|HAND OVER 8,00 EUR|"));
    station.Photograph("terminals-forgotten");
    EXPECT_EQ(database.TellPayoutOrder(id, "192.168.0.2"), 0) << "that station is back";

    ASSERT_GT(database.OrderPayout(address, "192.168.0.2"), id);
    order();
    EXPECT_THAT(station.Message(), HasSubstr("|Ask again in a minute|"));
}

TEST(OtherStations, WhatHeHasToHandOverIsToldWhereHeCanReadIt) {
    TAttendedStation station({Keys()});
    const std::string address = "192.168.0.3";
    TGameDBSrv& database = *station.Db;
    station.Sql("execute procedure CHANGE_COUNTER('192.168.0.3', 11, 500)");
    const auto payAfter = [&](const std::function<void()>& steps) {
        station.Insert(MASTER_KEY);
        station.Touch("Terminals");
        station.Press("btn9");
        station.Touch({"PayOUT", "PayOUT"});
        const int64_t id = database.GetPayoutOrder(address)->Id;
        steps();
        database.TakePayoutOrder(address, id);
        EXPECT_EQ(database.BookPayoutOrder(address, id, 2000), 0);
        database.EndPayoutOrder(address, id, TPayoutOrder::DONE);
        station.Pass(1000);
    };
    const auto isUntold = [&] { return database.GetPayoutOrder(address)->IsUntold; };

    payAfter([&] { station.Touch({"Exit", "Setup"}); });
    EXPECT_TRUE(isUntold()) << "the setup lies over his menu";
    station.Touch("Exit");
    station.Pass(600);
    EXPECT_TRUE(isUntold()) << "his next touch in the menu would wipe it";
    station.Touch("Terminals");
    station.Pass(600);
    EXPECT_THAT(station.Message(), HasSubstr("|STATION_3|HAND OVER 20,00 EUR|"));
    EXPECT_FALSE(isUntold());

    payAfter([&] {
        station.TakeKeyOut();
        station.Client->LockClient(LOCK_OUT_OF_ORDER);
    });
    station.Pass(30000);
    EXPECT_THAT(station.PlayersMessage(), HasSubstr("PLAYSTATION IS OUT OF ORDER"));
    EXPECT_THAT(station.PlayersMessage(), HasSubstr("STATION_3 HAND OVER 20,00 EUR"));
    station.Photograph("hand-over");
}

// He hears of it a minute later, when another has asked in his place.
TEST(OtherStations, OnlyOneAttendantIsToldToHandThePayoutOver) {
    TAttendedStation station({Keys(), {}, true});
    const std::string address = "192.168.0.3";
    const auto changeCredit = [&](const std::string& by) {
        station.Sql("execute procedure CHANGE_COUNTER('192.168.0.3', 11, " + by + ")");
    };
    changeCredit("500");
    station.Insert(MASTER_KEY);
    station.Touch("Terminals");
    station.Press("btn9");
    for (const bool isTakenOver : {false, true}) {
        station.Touch({"PayOUT", "PayOUT"});
        const int64_t id = station.Db->GetPayoutOrder(address)->Id;
        const std::string order = std::to_string(id);
        station.CutDatabase();
        station.Sql(
            "update PAYOUT_ORDERS set STATE = 2, PAID_CENTS = 2000, "
            "ORDER_TIME = dateadd(-2 minute to ORDER_TIME)");
        station.Sql("insert into UNTOLD_PAYOUTS(ORDER_ID) values (" + order + ")");
        const std::string claim = "select RESULT from TELL_PAYOUT_ORDER(" + order + ", '192.168.0.2')";
        EXPECT_EQ(isTakenOver ? station.Sql(claim) : "1|", "1|");
        station.Pass(2000);
        station.MendDatabase();
        station.Pass(2000);
        EXPECT_THAT(station.Message(), HasSubstr(isTakenOver ? "|HAND NOTHING OVER|Another attendant was told"
                                                             : "|HAND OVER 20,00 EUR|"));
    }
    changeCredit("-500");
    station.Touch({"PayOUT", "PayOUT"});
    EXPECT_THAT(station.Message(),
                testing::ContainsRegex("\\|It has no credit.\\|Last payout [0-9].*: 20,00 EUR by hand\\|"));
    changeCredit("500");
    station.Pass(500);
    station.Touch({"PayOUT", "PayOUT"});
    EXPECT_THAT(station.Message(), HasSubstr("|Please wait...|")) << "whoever was told of the last";
}

// On a slow line the stakes would come too late, and the ball be void for the whole wheel.
TEST(OtherStations, WaitWithTheirQuestionsWhileBetsClose) {
    TAttendedStation station({Keys(), {}, true});
    station.Sql("execute procedure CHANGE_COUNTER('192.168.0.3', 11, 500)");
    station.Client->PayIN(MCID_KEY_CASHABLE, 10, 1, nullptr, false);
    station.Client->PrepareForBets();
    station.Client->RegisterClient(1);
    station.Client->AllowBets();
    station.Client->AddBet(2, 1, 5);
    station.Client->PauseCreditsPoll();  // its own
    station.Insert(MASTER_KEY);
    station.Touch("Terminals");
    station.Press("btn9");
    station.Touch({"PayOUT", "PayOUT"});
    for (const int phase : {30, 22}) {
        station.SetPhase(phase);
        EXPECT_EQ(station.IsQuietWhile([&] { station.Pass(6000); }), phase == 30);
    }
}

TEST(PowerMenu, MoneyCollectFollowsTheMaster) {
    TAttendedStation station({Keys()});
    station.Insert(MASTER_KEY);
    station.Touch({"Power", "Start", "Wait.X."});  // a double tap
    for (const char* key : {"Wait.X.", "Start"}) {
        station.Pass(500);
        station.Touch(key);
    }
    station.Touch("Undo");
    station.Insert(MASTER_KEY);
    station.Touch({"Power", "Start", "Exit"});
    station.SetPhase(120);
    station.Touch({"Power", "Finished.", "Exit"});
    station.SetPhase(81);
    station.Touch({"Power", "Start"});
    EXPECT_THAT(station.Message(), HasSubstr("Can not start money collect"));
    station.Photograph("power");
    station.Press("btn2");
    for (const auto& [key, question] : {std::pair{"btn1", "Restart?"}, {"btn8", "All OFF?"}}) {
        station.Press(key);
        EXPECT_TRUE(station.Offers(question));
        station.Pass(500);
        station.Press(key);
    }

    std::string codes;
    for (const std::string& command : station.SentToMaster()) codes += command.substr(command.find(' ') + 1);
    EXPECT_EQ(codes, "120 20 120 20 120 120 107 100 106 ");
}

// A wheel that stands restarts and goes off at once. Its stations restart when the game is over.
TEST(PowerMenu, PromisesNoTimeForUndoWhereThereIsNone) {
    TAttendedStation station({Keys()});
    const struct {
        int Phase;
        const char* IsAllowedInAnError;
        const char* Waiting;
    } cases[] = {{22, "1", "btn1btn2btn8"},
                 {0, "0", "btn2"},
                 {84, "1", "btn2"},
                 {84, "0", "btn1btn2btn8"},
                 {120, "1", "btn1btn2btn8"}};
    for (const auto& [phase, isAllowed, waiting] : cases) {
        SCOPED_TRACE(std::to_string(phase) + " " + isAllowed);
        station.Sql(
            "select RESULT from SET_PARAM('192.168.0.254', 'test', 'ALLOW_SHUTDOWN_IF_ERROR', null, "
            "null, 11, " +
            std::string(isAllowed) + ", '" + isAllowed + "')");
        station.SetPhase(phase);
        std::string promised;
        for (const char* key : {"btn1", "btn2", "btn8"}) {
            station.Insert(MASTER_KEY);
            station.Touch("Power");
            station.Press(key);
            station.Pass(500);
            if (key != std::string("btn2")) station.Press(key);
            if (station.Message().find("after the current game") != std::string::npos) promised += key;
            station.TakeKeyOut();
            station.Pass(6000);
        }
        EXPECT_EQ(promised, waiting);
    }
}

TEST(PowerMenu, ThisStationRestartsAtTheSecondPressAlsoAfterFiftyDays) {
    TAttendedStation station({Keys()});
    for (int day = 0; day < 50; ++day) {
        platform::AdvanceClock(24 * 3600 * 1000);
        station.Frame();
    }
    station.Insert(MASTER_KEY);
    station.Touch({"Power", "This Playb."});
    EXPECT_THAT(station.Texts(), HasSubstr("|1200h 0m "));
    station.Pass(4100);
    station.Press("btn3");
    station.HoldOn("btn3");
    EXPECT_THAT(station.Logged(), Not(HasSubstr("Restarting playboard"))) << "a key that is held";
    station.Pass(4100);
    station.Touch("This Playb.");
    station.Touch("This Playb.");
    EXPECT_THAT(station.Logged(), Not(HasSubstr("Restarting playboard"))) << "a double tap";
    station.Pass(500);
    station.Touch("This Playb.");
    EXPECT_THAT(station.Logged(), HasSubstr("Restarting playboard"));
}

TEST(Menus, ACommandThatTheLinkRefusesIsAnError) {
    TAttendedStation station({Keys()});
    station.Pass(61000);
    station.Insert(MASTER_KEY);
    station.DropLink();
    const std::initializer_list<const char*> ways[] = {
        {"Continue"}, {"Power", "ALL Playb."},        {"Start"},
        {"Undo"},     {"Exit", "Setup", "Assist. 1"}, {"Assist. 2"}};
    for (const auto& way : ways) {
        station.Touch(way);
        EXPECT_THAT(station.Message(), HasSubstr("|ERROR|")) << *way.begin();
        station.Pass(4100);
    }
    EXPECT_THAT(station.Logged(), Not(HasSubstr("sent to wheelhost")));
}

// The master would take it for the START of a player.
TEST(Menus, ContinueLeavesARunningGameAlone) {
    TAttendedStation station({Keys()});
    for (const int phase : {22, 84, 22}) {
        station.SetPhase(phase);
        station.Insert(MASTER_KEY);
        station.Touch("Continue");
        EXPECT_FALSE(station.IsMenuOpen());
    }
    EXPECT_EQ(station.SentToMaster().size(), 1);
}

TEST(Menus, AMasterWithAnotherAccessCodeTellsWhyHeDoesNotContinue) {
    TAttendedStation station({Keys()});
    station.SetPhase(84);
    station.Insert(MASTER_KEY);
    station.LetMasterRefuse();
    station.Touch("Continue");
    EXPECT_THAT(station.Message(), HasSubstr("The master refuses: check the access code."));
    station.Pass(4100);
    // As one without a wheel does.
    station.Touch({"Power", "ALL Playb."});
    EXPECT_THAT(station.Message(), HasSubstr("This hall shows another wheel: order it there."));
    EXPECT_THAT(station.Logged(), Not(HasSubstr("sent to wheelhost")));
}

// He may come back an hour later, and would switch the wheel off amid a game.
TEST(Menus, AMasterWhoIsAwayGetsNoOrderNorFindsOneWaiting) {
    TAttendedStation station({Keys()});
    station.Client->LockClient(LOCK_DOOR_OPEN);
    station.Pass(61000);
    station.Insert(MASTER_KEY);
    station.SendMasterAway();
    const std::initializer_list<const char*> ways[] = {
        {"Continue"}, {"Power", "ALL Playb."},        {"Start"},
        {"Undo"},     {"Exit", "Setup", "Assist. 1"}, {"Assist. 2"}};
    for (const auto& way : ways) {
        station.Touch(way);
        EXPECT_THAT(station.Message(), HasSubstr("|ERROR|The master computer does not answer.|"))
            << *way.begin();
        station.Pass(4100);
    }
    EXPECT_EQ(station.Client->GetClientLock(), LOCK_NONE) << "the station's own lock isn't his";
    station.SendMasterAway(false);
    station.SetPhase(30);
    EXPECT_THAT(station.SentToMaster(), testing::IsEmpty());
    EXPECT_THAT(station.Logged(), Not(HasSubstr("sent to wheelhost")));
}

TEST(Menus, UnlockTellsWhyItCanNot) {
    TAttendedStation station({Keys()});
    station.Doors->Open = DOOR_BIG;  // as the silent board saw it last
    station.Insert(MASTER_KEY);
    for (const short lock : {LOCK_DOOR_OPEN, LOCK_MECHANICAL_COUNTERS}) {
        station.Client->LockClient(lock);
        station.Touch("Unlock");
        EXPECT_EQ(station.Client->GetClientLock(), lock);
        EXPECT_THAT(station.Message(), HasSubstr("I/O board's cable.|If that doesn't help, restart"));
        station.Photograph("unlock-refused");
        station.Pass(6100);
    }
}

// Else it would be out of order again at its next start.
TEST(Menus, AStationThatIsUnlockedWithoutItsDatabaseStaysSo) {
    TAttendedStation station({Keys(), {}, true});
    station.Sql(
        "select RESULT from SET_PARAM('192.168.0.1', 'test', 'OUT_OF_ORDER', null, null, 11, 1, '1')");
    station.Insert(MASTER_KEY);
    station.CutDatabase();
    station.Touch("Unlock");
    station.Pass(15000);
    station.MendDatabase();
    station.Pass(10100);
    EXPECT_EQ(station.Sql("select NUM_VALUE, STR_VALUE from CONFIGURATION "
                          "where ATTR_NAME = 'OUT_OF_ORDER' and CLIENT_IP = '192.168.0.1'"),
              "0|0|");
    EXPECT_THAT(station.Logged(), Not(HasSubstr("was not stored")));
}

TEST(Menus, AWonJackpotAsksEveryAttendantForItsReset) {
    TAttendedStation station({{{MASTER_KEY, ALL_RIGHTS}, {OTHER_KEY, Rights({RIGHT_POWER})}}});
    auto& jackpot = static_cast<TTrialJackpot&>(*TPanelBase::pJackpotClient);
    station.Insert(OTHER_KEY);
    EXPECT_THAT(station.Texts(), Not(HasSubstr("JACKPOT WON")));
    jackpot.Status = "WIN";
    station.Pass(20);
    EXPECT_THAT(station.Texts(), HasSubstr("|JACKPOT WON: RESET IS DUE|"));
    EXPECT_FALSE(station.Offers("Reset Jack"));
    station.Insert(MASTER_KEY);
    EXPECT_TRUE(station.Offers("Reset Jack"));
    station.Photograph("menu-jackpot");
}

// Only a script that has begun is a call.
TEST(Menus, AssistanceIsCalledOnceAMinuteAtMost) {
    const fs::path root = TrialFolder::Path() / "a master";
    setenv("INSTALL_ROOT", root.c_str(), 1);
    fs::create_directories(root / "Wheelhost");
    const auto write = [&](const std::string& script, const std::string& text) {
        std::ofstream(root / "Wheelhost" / script) << text;
        fs::permissions(root / "Wheelhost" / script, fs::perms::owner_all);
    };
    const auto calls = [&] {
        std::ifstream file(root / "calls");
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    TAttendedStation station({Keys()});
    station.Insert(MASTER_KEY);
    station.Touch("Setup");
    EXPECT_FALSE(station.Offers("Assist. 1")) << "nor right after the start";
    station.Pass(61000);
    for (const auto& [button, script] :
         {std::pair{"Assist. 1", "CallHome.sh"}, {"Assist. 2", "CallHome2.sh"}}) {
        write(script,
              "#!/bin/bash\necho $0 | sed 's/.*[/]//' >>\"$INSTALL_ROOT/calls\"; sleep 3; exit 127\n");
        station.Insert(MASTER_KEY);
        station.Touch({"Setup", button});
        for (const char* key : {"btnHelp", "btnPay"}) station.Press(key);
        EXPECT_TRUE(station.WaitFor([&] { return calls().find(script) != std::string::npos; }));
        station.Pass(1000);
        EXPECT_EQ(station.Message(), "");
        station.TakeKeyOut();
        station.Pass(61000);
    }
    EXPECT_EQ(calls(), "CallHome.sh\nCallHome2.sh\n");

    station.Insert(MASTER_KEY);
    station.Touch("Setup");
    const auto failsWith = [&](const char* message) {
        station.Touch("Assist. 1");
        EXPECT_TRUE(station.WaitFor([&] { return !station.Message().empty(); })) << "nobody was called";
        EXPECT_THAT(station.Message(), HasSubstr(message));
        station.Pass(4100);
        EXPECT_TRUE(station.Offers("Assist. 1"));
    };
    for (const char* text : {"#!/bin/bish\n", "#!/bin/bash\r\n"}) {
        write("CallHome.sh", text);
        failsWith("/Wheelhost/CallHome.sh is missing or can not be run.");
    }
    fs::remove(root / "Wheelhost/CallHome.sh");
    failsWith("/Wheelhost/CallHome.sh is missing or can not be run.");
    station.LetMasterRefuse();
    failsWith("The master refuses: check the access code.");
    unsetenv("INSTALL_ROOT");
}

TEST(Menus, AnOpenPanelAsksTheDatabaseNothing) {
    TAttendedStation station({Keys(), {}, true});
    station.Hoppers->Answer = true;
    const std::initializer_list<const char*> ways[] = {{},
                                                       {"PayIN"},
                                                       {"Counter"},
                                                       {"Power"},
                                                       {"Terminals"},
                                                       {"G_Hist"},
                                                       {"Hopers"},
                                                       {"Setup", "Key program"}};
    for (const auto& way : ways) {
        station.Insert(MASTER_KEY);
        station.Touch(way);
        station.Frame();
        EXPECT_TRUE(station.IsQuietWhile([&] { station.Frame(); })) << station.Texts();
    }
}

TEST(Statistics, AFailedReadingKeepsThePicture) {
    TAttendedStation station({Keys(), {}, true});
    for (int game = 1; game <= 3; ++game)
        station.Sql("insert into GAME_PHASE_DATA(GAME_ID, GAME_P41_START, WIN_NUMBER) values (" +
                    std::to_string(game) + ", current_timestamp, 7)");
    station.Insert(MASTER_KEY);
    station.Touch("Setup");
    station.Press("btn23");
    EXPECT_THAT(station.Texts(), HasSubstr("(Based on last 3 results.)"));
    station.Db->LoadHotCold(100);
    station.CutDatabase();
    station.Touch(640, 300);  // the wheel
    EXPECT_THAT(station.Message(), HasSubstr("|ERROR|"));
    EXPECT_THAT(station.Texts(), HasSubstr("(Based on last 3 results.)"));
}

TEST(LastGames, GoRoundTheRingWithTheirDataAndLog) {
    TAttendedStation station({Keys(), {{"NUMBER_OF_LAST_GAMES", 12}, {"LAST_G_SAVE_IX", 1}}});
    SDL_Surface* picture = SDL_CreateRGBSurface(SDL_SWSURFACE, 1280, 1024, 16, 0, 0, 0, 0);
    for (const int index : {1, 2, 3})
        brix2::TAppGuiModule::SavePNG(picture, station.Folder(1) / (std::to_string(index) + ".png"),
                                      {{"Game ID", std::to_string(500 + index)}});
    SDL_FreeSurface(picture);
    std::ofstream(station.Folder(1) / "0.png") << "broken";
    station.Sql(
        "insert into GAME_PHASE_DATA(GAME_ID, GAME_P20_START, GAME_P41_START) "
        "values (501, '2020-01-01 12:00:00', '2020-01-01 12:01:00')");
    for (const char* row : {"11:59:40', '192.168.0.1', 'too early", "12:00:10', '192.168.0.1', 'own",
                            "12:00:20', '192.168.0.10', 'other", "12:00:30', '192.168.0.254', 'master",
                            "12:01:10', 'DB', 'too late", "12:00:58', '192.168.0.1', 'its bets"})
        station.Sql(
            std::string(
                "insert into LOG(LOG_ID, LOG_TIME, CLIENT_IP, LOG_MESSAGE) values (next value for LOG_ID, "
                "'2020-01-01 ") +
            row + "')");
    station.Sql("update LOG set GAME_ID = 501 where LOG_MESSAGE in ('its bets', 'other')");

    station.Insert(MASTER_KEY);
    station.Touch({"G_Hist", "Details.."});
    EXPECT_THAT(station.TableRows("LOG_MESSAGE"), ElementsAre("its bets", "master", "own"));
    station.Pass(200);
    station.Photograph("last-games");
    const std::pair<const char*, const char*> steps[] = {{">", "|502|Game 12 of 12 (Oldest Game Saved)|"},
                                                         {"<", "|501|Game 1 of 12 (Last Game Played)|"},
                                                         {"<<", "|503|Game 11 of 12|"},
                                                         {">>", "|501|Game 1 of 12 "},
                                                         {"<", "|Game 2 of 12|"}};
    for (const auto& [button, texts] : steps) {
        station.Touch(button);
        EXPECT_THAT(station.Texts(), HasSubstr(texts)) << button;
    }
    EXPECT_THAT(station.TableRows("LOG_MESSAGE"), testing::IsEmpty());
    station.Press("btnRepeat");
    station.Pass(200);
    EXPECT_TRUE(station.ShowsPicture("NoLastGame.png")) << "for a broken picture";
    station.Photograph("no-last-game");
    station.Touch(">");
    EXPECT_FALSE(station.ShowsPicture("NoLastGame.png"));
    station.Touch({">", ">", ">"});
    EXPECT_TRUE(station.ShowsPicture("NoLastGame.png")) << "for a missing one";

    station.Insert(MASTER_KEY);
    EXPECT_TRUE(station.Offers("G_Hist")) << "the menu takes its place back";
}

// --- The update

// An installation below a folder, whose gpg takes every package for signed that doesn't lie beside "forged".
class UsbUpdate : public testing::Test {
protected:
    UsbUpdate() {
        fs::remove_all(root);
        for (const char* folder : {"bin", "content", "root/.gnupg"}) fs::create_directories(root / folder);
        fs::permissions(root / "root/.gnupg", fs::perms::owner_all);
        fs::create_directories(mountPoint);
        WriteScript("bin/sudo", "exec \"$@\"");
        setenv("INSTALL_ROOT", root.c_str(), 1);
        setenv("PATH", ((root / "bin").string() + ":" + path).c_str(), 1);
    }
    ~UsbUpdate() override {
        for (const std::string& home : signers) {
            Run("gpgconf --homedir " + home + " --kill gpg-agent");
            fs::remove_all(home);
        }
        unsetenv("INSTALL_ROOT");
        setenv("PATH", path.c_str(), 1);
    }

    std::string Run(const std::string& script) const {
        return RunScript("cd \"$INSTALL_ROOT\" || exit\n" + script, 60000).Output;
    }
    void WriteScript(const std::string& file, const std::string& text) const {
        fs::create_directories((root / file).parent_path());
        std::ofstream(root / file) << "#!/bin/bash\n" << text << "\n";
        fs::permissions(root / file, fs::perms::owner_all);
    }

    // Somebody with a key of his own. His folder has a short name, as the agent's socket lies in it.
    std::string NewSigner(const std::string& options = "", const std::string& expires = "never") {
        char home[] = "/tmp/signer-XXXXXX";
        signers.push_back(mkdtemp(home));
        std::ofstream(signers.back() + "/gpg.conf") << options;
        EXPECT_EQ(Run("gpg --homedir " + signers.back() +
                      " --batch --passphrase '' --quick-gen-key signer ed25519 sign " + expires +
                      " && printf made"),
                  "made")
            << "gpg has to be installed";
        return signers.back();
    }
    void Trust(const std::string& signer, const char* ring) const {
        Run("gpg --homedir " + signer + " --export | " +
            (ring ? "cat >root/.gnupg/" + std::string(ring) : "gpg --homedir root/.gnupg --batch --import"));
    }
    void Pack(const std::string& install, const std::string& signer = "") const {
        WriteScript("content/install.sh", install);
        Run("rm -f update.*; tar -czf update.tar.gz -C content .");
        if (!signer.empty())
            Run("gpg --homedir " + signer + " --batch --sign update.tar.gz; rm update.tar.gz");
        fs::remove_all(mountPoint);
        fs::create_directories(mountPoint);
        Run("mv update.* " + Quoted(mountPoint));
    }
    static std::string Quoted(const std::string& text) { return "'" + text + "'"; }

    // From the stick to the order that the master gets.
    std::string Fetch(const std::string& station) {
        TTrialStick stick;
        stick.Inserted = true;
        package = FetchUpdatePackage(stick, "", mountPoint, true, station);
        EXPECT_EQ(package.Outcome, TFetchedPackage::COPIED);
        return GuardedScript(*InstallScript(package, station, "\"$INSTALL_ROOT\""));
    }
    std::string Answer() const {
        const TInstallAnswer* answer = TakeInstallAnswer(package.Folder);
        return answer ? answer->Word : "";
    }

    const fs::path root = TrialFolder::Path() / "an installation";
    const fs::path mountPoint = root / "$(touch hit); stick";
    const std::string path = std::getenv("PATH");
    std::vector<std::string> signers;
    TFetchedPackage package{};
};

TEST_F(UsbUpdate, OnlyAWholePackageOfAKnownSignerIsInstalled) {
    const std::string oldSigner = NewSigner(), signer = NewSigner(), stranger = NewSigner(),
                      revoked = NewSigner(), expired = NewSigner("faked-system-time 20200101T000000", "1d");
    for (const std::string& known : {signer, revoked, expired}) Trust(known, nullptr);
    Run("sed 's/^:-/-/' " + revoked + "/openpgp-revocs.d/*.rev | gpg --homedir root/.gnupg --batch --import");
    Trust(oldSigner, "pubring.gpg");
    constexpr char INSTALL[] =
        "[ $1 = 10.0.0.4 ] && [ $(stat -c %a $0) = 700 ] && touch ../../../../installed && "
        "[ $(stat -c %a ../../../../installed) = 644 ]";
    const struct {
        const char* name;
        std::string signer;
        std::string install;
        int cutTo;  // bytes of the package
        std::string answer;
    } packages[] = {
        {"signed", signer, INSTALL, 0, "install_success"},
        {"signed with a key of the ring before gpg 2.1", oldSigner, INSTALL, 0, "install_success"},
        {"signed by a stranger", stranger, INSTALL, 0, "signature_error"},
        {"signed with a revoked key", revoked, INSTALL, 0, "signature_error"},
        {"signed with an expired key", expired, INSTALL, 0, "signature_error"},
        {"signed and cut off", signer, INSTALL, 200, "signature_error"},
        {"fails to install itself", signer, "exit 1", 0, "install_error"},
        {"not signed", "", INSTALL, 0, "install_success"},
        {"not signed and cut off", "", INSTALL, 100, "untar_error"},
    };
    for (const auto& test : packages) {
        SCOPED_TRACE(test.name);
        Pack(test.install, test.signer);
        if (test.cutTo) Run("truncate -s " + std::to_string(test.cutTo) + " " + Quoted(mountPoint) + "/*");
        const std::string order = Fetch("10.0.0.4");
        RunScript(order, 60000);
        RunScript(order, 60000);  // its answer may have been lost on the way
        EXPECT_EQ(Answer(), test.answer);
        EXPECT_EQ(fs::remove(root / "installed"), test.answer == "install_success");
        EXPECT_EQ(Run("ls ClientHome/temp; ls Wheelhost/update | grep -v ^playboard_update_"), "lock\n");
        EXPECT_EQ(Run("cat Wheelhost/update/playboard_update_" + test.answer +
                      " | wc -l; "
                      "rm Wheelhost/update/playboard_update_*"),
                  "1\n");
    }
    EXPECT_FALSE(fs::exists("hit"));
    EXPECT_FALSE(InstallScript(package, "10.0.0.4; reboot", ""));
}

TEST_F(UsbUpdate, AMasterWithoutRoomOnItsDiskTellsSo) {
    Pack("touch ../../../../installed");
    RunScript("trap '' XFSZ; ulimit -f 0\n" + Fetch("10.0.0.4"), 60000);
    EXPECT_EQ(Answer(), "copy_error");
    EXPECT_EQ(Run("ls ClientHome/temp installed; ls -d Wheelhost/update/package.*"), "ClientHome/temp:\n");
}

// Of a "damaged" package the attendant would have another one made.
TEST_F(UsbUpdate, AMasterWhoseDiskIsNearlyFullNamesTheDisk) {
    if (geteuid() != 0) GTEST_SKIP() << "Only root can mount a small disk.";
    const std::string signer = NewSigner();
    Trust(signer, nullptr);
    Run("head -c 300000 /dev/urandom >content/data");
    for (const char* size : {"200k", "400k", "700k", "700k,nr_inodes=2"}) {
        SCOPED_TRACE(size);
        Pack("true", signer);
        WriteScript("order", Fetch("10.0.0.4"));
        Run("mkdir -p Wheelhost/update; unshare -m bash -c 'mount -t tmpfs -o size=" + std::string(size) +
            " small Wheelhost/update && ./order'");
        EXPECT_EQ(Answer(), "disk_full");
    }
}

TEST_F(UsbUpdate, PackagesOfTwoStationsAreInstalledOneAfterTheOther) {
    Pack("echo begin >>../../../../told; sleep 0.5; [ -e install.sh ] && echo end >>../../../../told");
    std::vector<std::thread> orders;
    for (const char* station : {"10.0.0.4", "10.0.0.14"}) {
        const std::string order = Fetch(station);
        orders.emplace_back([order] { RunScript(order, 60000); });
    }
    for (std::thread& order : orders) order.join();
    EXPECT_EQ(Run("cat told"), "begin\nend\nbegin\nend\n");
}

TEST_F(UsbUpdate, TheAttendantReadsHowItEnded) {
    TAttendedStation station({Keys()});
    brix2::pApp->SetParam("ExportUSBMountPoint", mountPoint.string());
    station.Insert(MASTER_KEY);
    const auto load = [&] {
        station.Pass(6100);
        station.Raise("OnUSBUpdateRequest");
        station.WaitFor([&] { return !station.Message().empty(); });
        return station.Message();
    };
    EXPECT_FALSE(station.Offers("USB Load"));
    EXPECT_THAT(load(), HasSubstr("Can not connect with USB device."));

    station.Stick->Inserted = true;
    const std::string signer = NewSigner();
    Pack("true");
    fs::create_symlink(mountPoint / "update.tar.gz", mountPoint / "update.tar.gz.gpg");
    EXPECT_THAT(load(), HasSubstr("Unsinged packages are not enabled."));
    EXPECT_THAT(station.SentToMaster(), testing::IsEmpty());

    Pack("true", signer);
    const auto touchTwice = [&] {
        station.Pass(6100);
        station.Press("btn13");
        station.Pass(500);
        station.Touch("Load?");
        station.WaitFor([&] { return !station.Message().empty(); });
        return station.Message();
    };
    const auto handOver = [&] {
        EXPECT_THAT(touchTwice(), HasSubstr("You may remove the USB stick NOW."));
        EXPECT_EQ(station.Stick->Mounted, 0);
        EXPECT_THAT(touchTwice(), HasSubstr("AN UPDATE IS RUNNING!"));
        EXPECT_THAT(station.SentToMaster().back(), GuardedScriptWith("./install.sh 127.0.0.1 "));
    };
    handOver();
    RunScript(station.SentToMaster().back(), 60000);
    station.Pass(1100);
    EXPECT_THAT(station.Message(), HasSubstr("Update signature is bad!!!"));

    station.Touch({"Counter", "Exit"});
    EXPECT_EQ(station.Message(), "") << "it lies over two of the buttons";

    Trust(signer, nullptr);
    handOver();
    station.TakeKeyOut();
    TellAttendant(*pAttendantMenu, "STATION_3", "HAND OVER 20,00 EUR", "");
    RunScript(station.SentToMaster().back(), 60000);
    station.Pass(1100);
    EXPECT_THAT(station.PlayersMessage(), HasSubstr("HAND OVER 20,00 EUR")) << "he may not have read it yet";
    station.Pass(60000);
    EXPECT_THAT(station.PlayersMessage(), HasSubstr("SUCCESS! The USB Package is installed."));

    station.Insert(MASTER_KEY);
    handOver();
    station.Pass(11 * 60 * 1000);
    EXPECT_THAT(station.Message(), HasSubstr("The master has not told how the update ended."));
    station.Touch(640, 512);
    EXPECT_EQ(station.Message(), "");
    EXPECT_TRUE(station.Offers("Power"));

    station.TakeKeyOut();
    station.Stick->Inserted = false;
    station.Raise("OnUSBUpdateRequest");
    const auto isFailureTold = [&] {
        return station.PlayersMessage().find("The USB Package was not loaded.") != std::string::npos;
    };
    EXPECT_TRUE(station.WaitFor(isFailureTold)) << "nobody has the menu open";
    station.Stick->Inserted = true;
    station.Insert(MASTER_KEY);

    station.LetMasterRefuse();
    for (int times = 0; times < 2; ++times)
        EXPECT_THAT(load(), HasSubstr("The master refuses: check the access code."));
    EXPECT_EQ(Run("ls ClientHome/temp"), "");
    station.SendMasterAway();
    EXPECT_THAT(load(), HasSubstr("The master computer does not answer."));

    WriteScript("RouletteFiles/client_update_from_USB.sh", "exit 0");
    EXPECT_EQ(FetchUpdatePackage(*station.Stick, "", mountPoint, false, "10.0.0.1").Outcome,
              TFetchedPackage::DONE_BY_STATION);
}

// As an update of the station itself makes it, or a power cut.
TEST_F(UsbUpdate, AStationThatStartsAnewMeanwhileTellsHowItEnded) {
    const auto restart = [&](const char* told) {
        TAttendedStation station({Keys()});
        station.Pass(1100);
        EXPECT_THAT(station.PlayersMessage(), HasSubstr(told));
        station.Insert(MASTER_KEY);
        station.Raise("OnUSBUpdateRequest");
        station.WaitFor([&] { return !station.Message().empty(); });
        EXPECT_THAT(station.Message(), HasSubstr("Can not connect with USB device.")) << "the next one loads";
    };
    Pack("touch ../../../../installed; while [ ! -e ../../../../end ]; do sleep 0.1; done");
    const std::string late = Fetch("127.0.0.1");
    restart("ERROR: The USB Package did not reach the master. - It is not installed.");
    RunScript(late, 60000);
    EXPECT_FALSE(fs::exists(root / "installed"));

    std::thread installation([order = Fetch("127.0.0.1")] { RunScript(order, 60000); });
    while (!fs::exists(root / "installed")) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(PackageBeforeStart("127.0.0.1").Folder, package.Folder);
    EXPECT_EQ(Answer(), "") << "the master has it";
    WriteScript("end", "");
    installation.join();
    restart("SUCCESS! The USB Package is installed.");

    // The master lost its power meanwhile, and nobody will ever answer.
    Pack("kill -9 $PPID");
    RunScript(Fetch("127.0.0.1"), 60000);
    Run("touch -d '11 minutes ago' ClientHome/temp/*/taken");
    restart("ERROR: The master has not told how the update ended. - Look whether it is installed.");

    if (!FrozenFolder::IsPossible()) GTEST_SKIP() << "Only root can make a folder hang.";
    const FrozenFolder frozen(root / "ClientHome/temp");
    std::atomic<bool> isOver{false};
    std::thread time([&isOver] {  // which alone ends the wait for the folder
        while (!isOver) platform::AdvanceClock(1), std::this_thread::sleep_for(std::chrono::milliseconds(1));
    });
    TAttendedStation station({Keys()});
    station.Insert(MASTER_KEY);
    station.Raise("OnUSBUpdateRequest");
    EXPECT_THAT(station.Message(), HasSubstr("The shared folder does not answer."));
    isOver = true;
    time.join();
}

// The installation's script may take minutes, or wait for the station's end itself.
TEST_F(UsbUpdate, AStationThatRestartsSaysThatItRunsAndDoesNotWaitForIt) {
    WriteScript("RouletteFiles/client_update_from_USB.sh",
                "while [ ! -e \"$INSTALL_ROOT/end\" ]; do sleep 0.1; done");
    {
        TAttendedStation station({Keys()});
        station.Insert(MASTER_KEY);
        station.Raise("OnUSBUpdateRequest");
        station.Touch({"Power", "This Playb."});
        EXPECT_THAT(station.Message(), HasSubstr("AN UPDATE IS RUNNING!"));
    }
    WriteScript("end", "");
    const std::lock_guard ended(platform::UsbStick::InUse);
}

}  // namespace
