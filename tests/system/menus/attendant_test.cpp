#include <gtest/gtest.h>

#include <atomic>
#include <fstream>

#include "platform/machine.h"
#include "station/data/commands/command_file.h"
#include "station/data/device_codes.h"
#include "tests/frozen_folder.h"
#include "tests/station/devices/simulated/money_setup.h"
#include "tests/station/devices/simulated/simulated_coin_board.h"
#include "tests/station/gui/trial_display.h"
#include "tests/system/trial_casino.h"
#include "tests/system/trial_pointer.h"

namespace {

using namespace pointer;

// The middle of a button of the small panels and of the large ones, by its place there.
constexpr TPoint Small(int x, int y) {
    return {490 + x + 40, 265 + y + 27};
}
constexpr TPoint Large(int x, int y) {
    return {231 + x + 40, 157 + y + 27};
}

constexpr TPoint PAY_IN = Small(25, 70), HISTORY = Small(113, 70), SETUP = Small(200, 145);
constexpr TPoint TERMINALS = Small(25, 220), POWER = Small(200, 220);
constexpr TPoint PLUS_10 = Small(113, 220), OK = Small(113, 361), CONFIRM = Small(200, 361);
constexpr TPoint RESTART_WHEEL = Small(45, 240), UNDO = Small(200, 361), WHEEL_OFF = Small(180, 240);
constexpr TPoint GAME_CONTROL = Large(410, 490), PAUSE_GAME = Large(320, 100);
constexpr TPoint STATION_2 = Large(92, 70), STATION_3 = Large(172, 70), PAY_OUT_STATION = Large(280, 250);
constexpr TPoint LOCK_STATION = Large(280, 410);
constexpr TPoint CREDIT_LOG = Large(90, 190), MONEY_LOG = Large(198, 190), LEAVE = Large(12, 648);
constexpr TPoint HOPPERS = Small(200, 295), PAY_BY_HAND = Small(110, 287), EXIT = Small(25, 361);
constexpr TPoint RETRY_PAYOUT = Small(110, 146), TO_HOPPERS = Small(110, 216);
constexpr TPoint ABORT_HOPPER_1 = Large(227, 227), REFILL_HOPPER_2 = Large(452, 459);
constexpr TPoint RETRY_HOPPER_2 = Large(635, 157), AMOUNT_OF_HOPPER_2{789, 590}, DIGIT_1 = Large(12, 593);
constexpr TPoint GAME_BEFORE{171, 966}, GAME_DETAILS{307, 966};
constexpr TPoint RED{530, 879}, CASH_OUT{713, 288};

// An attendant with a real pointer at the first station of a table of the real programs.
class Attendant : public testing::Test {
protected:
    Attendant() : casino(BUILD_DIR "/kv7") {
        UseTrialDisplay();
        casino.Set("192.168.0.0", "SCREEN_ROTATE", 0);
        casino.Set("192.168.0.0", "ALLOW_PAYIN_BY_ATTENDANT", 1);
        // A busy machine moves the pointer slowly.
        casino.master.Kill();
        for (const char* time : {"DEMO_TIME", "GAME_TIME"}) casino.Set("192.168.0.254", time, 12);
        casino.Set("192.168.0.254", "BALL_OUT_TIME", 5);
        casino.StartMaster();
    }
    ~Attendant() override {
        if (!HasFailure() || casino.stations.empty()) return;
        Photograph("attendant-failed");
        const std::string told = Station().Output();
        std::printf("--- station 1\n%s\n",
                    told.substr(told.size() - std::min<size_t>(told.size(), 6000)).c_str());
    }

    std::filesystem::path Folder(size_t number) const {
        return casino.folder / ("127.0.0." + std::to_string(number));
    }
    void Open(size_t stations, int money) {
        casino.stationSettings["TRIAL_MONEY"] = std::to_string(money);
        for (size_t number = 1; number <= stations; ++number) {
            std::filesystem::create_directories(Folder(number));
            casino.stationSettings["OLD_GAMES_DIR"] = Folder(number);
            casino.stationSettings["SDL_VIDEODRIVER"] = number == 1 ? "x11" : "dummy";
            casino.AddStation();
        }
        for (Program& station : casino.stations) ASSERT_TRUE(Says(station, "Bets are allowed."));
    }
    Program& Station() { return casino.stations.front(); }
    static bool Says(const Program& program, const std::string& text, int times = 1) {
        return TrialCasino::WaitFor([&] { return program.Count(text) >= times; }, 150);
    }
    bool SaysAgain(const Program& program, const std::string& text) {
        return Says(program, text, program.Count(text) + 1);
    }

    void InsertKey() {
        const int before = Station().Count("was assigned full permission");
        Shell("xdotool mousemove 640 20");
        PressKey("F1");
        ASSERT_TRUE(Says(Station(), "was assigned full permission", before + 1));
    }
    static void TouchAll(std::initializer_list<TPoint> points) {
        const TPoint* last = nullptr;
        for (const TPoint& point : points) {
            // He reads first what the key asks. It can be answered after 0.5 s, and for 3 s.
            if (last && last->x == point.x && last->y == point.y)
                std::this_thread::sleep_for(std::chrono::milliseconds(1500));
            Touch(point);
            last = &point;
        }
    }
    static void Look(const std::string& name) {
        std::this_thread::sleep_for(std::chrono::seconds(1));
        Photograph("attendant-" + name);
    }
    // By the upper part of the screen, where a game's picture tells its number and its money.
    static bool Shows(const std::filesystem::path& picture) {
        const std::string part = "[1280x360+0+0]";
        return std::system(("compare -metric AE -fuzz 10% '" + Photograph("attendant-last-game") + part +
                            "' '" + picture.string() + part + "' null: 2>/dev/null")
                               .c_str()) == 0;
    }

    TrialCasino casino;
};

TEST_F(Attendant, PaysInAndConfirmsTheHandPayOfWhatWasPlayed) {
    Open(1, 0);
    InsertKey();
    TouchAll({PAY_IN, PLUS_10, PLUS_10, OK});
    ASSERT_TRUE(Says(Station(), "Payin OK."));
    PressKey("F2");

    ASSERT_TRUE(SaysAgain(Station(), "Bets are allowed."));
    Touch(RED);
    ASSERT_TRUE(SaysAgain(Station(), "Bets are allowed."));
    const auto games = casino.Games(0);
    ASSERT_FALSE(games.empty()) << GAME_LOST;
    ASSERT_EQ(games.size(), 1u);
    const int64_t balance = 2000 - games[0].Staked + games[0].Won;
    ASSERT_GT(games[0].Staked, 0);
    ASSERT_EQ(casino.Counter(0, 11), balance);

    TouchAll({CASH_OUT, OK});
    ASSERT_TRUE(Says(Station(), "Entering HANDPAY MODE"));
    InsertKey();
    casino.server.Kill();
    Touch(CONFIRM);
    ASSERT_TRUE(Says(Station(), "Payout FAILURE"));
    Look("hand-pay-without-database");
    casino.server.Start();
    EXPECT_TRUE(casino.WaitFor(
        [&] {
            Touch(CONFIRM);
            return Station().Count("Payout OK.") > 0;
        },
        120));

    const std::vector<std::vector<int64_t>> inAndOut = {{2000}, {balance}};
    EXPECT_EQ(casino.Sql("select abs(MON_CREDIT_VALUE) from MONETARY order by MON_ID"), inAndOut);
    EXPECT_EQ(casino.Sql("select sum(CREDIT_VALUE) from CREDIT_TRANSFERS where CLIENT_IP starting 'MONEY' "
                         "group by CLIENT_IP order by CLIENT_IP"),
              inAndOut);
    EXPECT_EQ(casino.Counter(0, 11), 0);
    EXPECT_EQ(casino.Counter(0, 51), 2000);
    EXPECT_EQ(casino.Counter(0, 52), balance);

    InsertKey();
    TouchAll({SETUP, MONEY_LOG});
    Look("money-log");
    TouchAll({LEAVE, CREDIT_LOG});
    Look("credit-log");
    PressKey("F2");
    // The game may have ended just before the database went away, and then waits for its place.
    const auto picture = Folder(1) / ("byGID/G" + std::to_string(games[0].Id) + "_0.png");
    const std::string isOfTheEnd = "grep -qaP 'Game Finished Balance\\x00[0-9]' '" + picture.string() + "'";
    ASSERT_TRUE(casino.WaitFor([&] { return std::system(isOfTheEnd.c_str()) == 0; }, 60));
    InsertKey();
    Touch(HISTORY);
    bool isShown = false;
    for (int back = 0; back < 12 && !isShown; ++back) {
        if (back > 0) Touch(GAME_BEFORE);
        // One more look, for the last may have begun before the picture was drawn.
        isShown = casino.WaitFor([&] { return Shows(picture); }, 3) || Shows(picture);
    }
    EXPECT_TRUE(isShown);
    Touch(GAME_DETAILS);
    Look("game-details");
}

// A player cashes out three coins of 2.00, and the hopper holds one.
class AttendantAtAnEmptyHopper : public Attendant {
protected:
    AttendantAtAnEmptyHopper() : board((casino.folder / "coins").string()) {
        for (const std::string& statement : money_setup::Statements()) casino.Sql(statement);
        casino.Set(casino.Ip(0), "COIN_SYS_TYPE", DEVICE_COIN_BOARD);
        casino.Set(casino.Ip(0), "COIN_SYS_PORT", 0, board.Port());
    }

    void CashOut() {
        Open(1, 0);
        for (int coin = 1; coin <= 3; ++coin) ASSERT_TRUE(TakesCoin());
        ASSERT_TRUE(casino.WaitFor([&] { return casino.Counter(0, 11) == 600; }, 150));
        board.SetStock(2, 1);
        ASSERT_TRUE(SaysAgain(Station(), "Bets are allowed."));
        TouchAll({CASH_OUT, OK});
        ASSERT_TRUE(Says(Station(), "(2) empty"));
    }
    bool TakesCoin() {
        return casino.WaitFor([&] { return board.InsertCoin(COIN_OF_2); }, 150);
    }
    // A digit stands in its field a frame after its key, and a refill before that counts nothing.
    void RefillOneCoin() {
        for (const TPoint key : {TO_HOPPERS, AMOUNT_OF_HOPPER_2, DIGIT_1})
            ASSERT_TRUE(TouchKey(key, AMOUNT_OF_HOPPER_2));
        Touch(REFILL_HOPPER_2);
    }

    static constexpr int COIN_OF_2 = 6;
    TPlugged<TSimulatedCoinBoard> board;
};

TEST_F(AttendantAtAnEmptyHopper, PaysWhatItOwesAndRefillsItWithoutCredit) {
    constexpr uint8_t RESET_HOPPER_1 = 0xD0;
    const auto isAborted = std::make_shared<std::atomic<bool>>(false);
    CashOut();

    InsertKey();
    Look("hopper-error");
    Touch(PAY_BY_HAND);
    ASSERT_TRUE(Says(Station(), "Entering HANDPAY MODE"));
    Touch(CONFIRM);
    ASSERT_TRUE(Says(Station(), "Payout OK. MCID: 1002  Quantity: 400."));
    EXPECT_EQ(board.Paid(2), 1);
    EXPECT_EQ(casino.Counter(0, 52), 600);

    board.OnCommand(RESET_HOPPER_1, [isAborted] { return *isAborted = true, 0; });
    InsertKey();
    Touch(HOPPERS);
    // That button appears with the refill mode, before which a coin would be a player's.
    ASSERT_TRUE(casino.WaitFor([&] { return Touch(ABORT_HOPPER_1), isAborted->load(); }, 60));
    Look("hoppers");
    ASSERT_TRUE(TakesCoin());
    ASSERT_TRUE(Says(Station(), "without giving credits"));
    EXPECT_EQ(casino.Counter(0, 11), 0);
    TouchAll({LEAVE, EXIT});
    EXPECT_TRUE(casino.WaitFor([&] { return board.InsertCoin(COIN_OF_2), casino.Counter(0, 11) > 0; }, 150))
        << "the next player's coins count again";
}

TEST_F(AttendantAtAnEmptyHopper, RefillsItAndLetsItPayTheRest) {
    CashOut();

    InsertKey();
    RefillOneCoin();
    Touch(RETRY_HOPPER_2);
    ASSERT_TRUE(Says(Station(), "(2) empty", 2)) << "one coin is too few";
    Look("hopper-refilled");
    Touch(LEAVE);
    Look("hopper-error-again");
    ASSERT_TRUE(TouchKey(TO_HOPPERS, AMOUNT_OF_HOPPER_2)) << "the last amount is offered again";
    Touch(REFILL_HOPPER_2);
    TouchAll({LEAVE, RETRY_PAYOUT});
    EXPECT_TRUE(casino.WaitFor([&] { return board.Paid(2) == 3; }, 60));
    EXPECT_EQ(casino.Counter(0, 52), 600);
    EXPECT_EQ(Station().Count("Entering HANDPAY MODE"), 0);
}

TEST_F(Attendant, WithAPinEmptiesTheStationThatHeConfirms) {
    Open(3, 100);
    // A station makes its folder some seconds after its start, and may take bets before that.
    for (size_t number = 1; number <= 3; ++number)
        ASSERT_TRUE(casino.WaitFor([&] { return std::filesystem::exists(Folder(number) / "CMD"); }, 60));
    ASSERT_TRUE(SendCommandFile(Folder(1) / "CMD/", "OPEN_ADMIN_MENU_CUSTOM_ACCESS_WITH_PIN 97531975 "));
    ASSERT_TRUE(Says(Station(), "OPEN_ADMIN_MENU_CUSTOM_ACCESS_WITH_PIN"));
    for (const char digit : std::string("97531975")) {
        const int place = digit - '1';
        Touch({487 + 65 + 88 * (place % 3), 260 + 127 + 61 * (place / 3)});
    }
    Touch(CONFIRM);
    ASSERT_TRUE(Says(Station(), "was inserted."));

    TouchAll({TERMINALS, STATION_3, PAY_OUT_STATION, STATION_2, PAY_OUT_STATION, STATION_3, PAY_OUT_STATION,
              STATION_2});
    Look("terminals");
    ASSERT_EQ(Station().Count("Command PAYOUT sent"), 0);
    ASSERT_TRUE(casino.WaitFor(
        [&] {
            TouchAll({PAY_OUT_STATION, PAY_OUT_STATION});
            return casino.WaitFor([&] { return Station().Count("Command PAYOUT sent to Station2") > 0; }, 10);
        },
        60));
    ASSERT_TRUE(Says(casino.stations[1], "Payout OK."));
    ASSERT_TRUE(Says(Station(), "Payout of STATION_2: 100,00 EUR by hand"));
    Look("terminals-paid");
    EXPECT_EQ(
        casino.Sql(
            "select count(*), sum(abs(MON_CREDIT_VALUE)) from MONETARY where MON_OPERATION_TYPE = 'OUT'"),
        (std::vector<std::vector<int64_t>>{{1, TrialCasino::PAID_IN}}));
    EXPECT_EQ(casino.Counter(1, 52), TrialCasino::PAID_IN);

    EXPECT_EQ(Station().Count("97531975"), 0);
    EXPECT_EQ(casino.Sql("select count(*) from LOG where LOG_MESSAGE containing '97531975'")[0][0], 0);
}

// He hands over what he reads there, so it has to be what is booked, whenever the power goes.
TEST_F(Attendant, ReadsWhatAStationHasBookedThatIsCutWhileItPays) {
    Open(3, 100);
    for (size_t number = 1; number <= 3; ++number)
        ASSERT_TRUE(casino.WaitFor([&] { return std::filesystem::exists(Folder(number) / "CMD"); }, 60));
    InsertKey();
    Touch(TERMINALS);
    const struct {
        size_t station;
        TPoint selector;
        const char* cutAfter;
    } cuts[] = {{1, STATION_2, "Invoking payout..."}, {2, STATION_3, "Payout OK."}};
    for (const auto& cut : cuts) {
        SCOPED_TRACE(cut.cutAfter);
        const std::string number = std::to_string(cut.station + 1);
        Touch(cut.selector);
        ASSERT_TRUE(casino.WaitFor(
            [&] {
                TouchAll({PAY_OUT_STATION, PAY_OUT_STATION});
                return casino.WaitFor(
                    [&] { return Station().Count("Command PAYOUT sent to Station" + number) > 0; }, 10);
            },
            60));
        ASSERT_TRUE(Says(casino.stations[cut.station], cut.cutAfter));
        casino.stations[cut.station].Kill();
        const std::string answer = "Payout of STATION_" + number + ": ";
        ASSERT_TRUE(Says(Station(), answer));
        Look("terminals-cut-" + number);
        const bool isPaid = casino.Counter(cut.station, 11) == 0;
        EXPECT_EQ(casino.Counter(cut.station, 52), isPaid ? TrialCasino::PAID_IN : 0);
        EXPECT_EQ(Station().Count(answer + (isPaid ? "100,00 EUR by hand" : "nothing paid")), 1);
    }
}

// Its server is away, and only the attendant who wants something of another station may notice.
TEST_F(Attendant, PlaysAndPaysWhileTheSharedFolderHangs) {
    if (!FrozenFolder::IsPossible()) GTEST_SKIP() << "Only root can make a folder hang.";
    const std::filesystem::path shared = casino.folder / "ClientHome/temp";
    casino.stationSettings["INSTALL_ROOT"] = casino.folder;
    for (size_t number = 1; number <= 2; ++number) {
        const auto commands = shared / Folder(number).filename() / "CMD";
        std::filesystem::create_directories(commands);
        std::filesystem::create_directories(Folder(number));
        std::filesystem::create_directory_symlink(commands, Folder(number) / "CMD");
    }
    Open(2, 100);
    {
        const FrozenFolder frozen(shared);
        ASSERT_TRUE(frozen.isFrozen);
        casino.stations[1].Kill();
        casino.StartStation(1);
        ASSERT_TRUE(SaysAgain(casino.stations[1], "Bets are allowed.")) << "it starts without the folder";
        ASSERT_TRUE(SaysAgain(Station(), "Bets are allowed."));
        Touch(RED);
        ASSERT_TRUE(SaysAgain(Station(), "Bets are allowed."));
        ASSERT_FALSE(casino.Games(0).empty()) << GAME_LOST;

        InsertKey();
        TouchAll({TERMINALS, LOCK_STATION, LOCK_STATION});
        Look("terminals-hang");
        ASSERT_TRUE(PressKey("F2", LOCK_STATION));
        ASSERT_TRUE(TouchKey(CASH_OUT, OK));
        Touch(OK);
        ASSERT_TRUE(Says(Station(), "Entering HANDPAY MODE"));
        InsertKey();
        Touch(CONFIRM);
        ASSERT_TRUE(Says(Station(), "Payout OK."));
        EXPECT_EQ(casino.Counter(0, 11), 0);
        EXPECT_EQ(Station().Count("Command LOCK"), 0);
    }
    InsertKey();
    TouchAll({TERMINALS, STATION_2, LOCK_STATION, LOCK_STATION});
    EXPECT_TRUE(Says(casino.stations[1], "Station is going to LOCK PLAY...")) << "the folder is back";
}

TEST_F(Attendant, LeavesNoCommandForAMasterWhoIsAway) {
    Open(1, 100);
    InsertKey();
    Touch(POWER);
    casino.master.Kill();
    TouchAll({RESTART_WHEEL, RESTART_WHEEL});
    Look("master-away");
    casino.StartMaster();
    ASSERT_TRUE(SaysAgain(Station(), "Bets are allowed."));
    EXPECT_EQ(Station().Count("signal sent to wheelhost"), 0);
    EXPECT_EQ(casino.master.Count("SetAfterGameFinishState"), 0);
}

TEST_F(Attendant, RestartsTheWheelAfterItsGameUnlessHeWithdrawsIt) {
    constexpr char RESTART[] = "Master is restarting now";
    Open(1, 100);
    InsertKey();
    Touch(POWER);
    ASSERT_TRUE(SaysAgain(Station(), "Bets are allowed."));
    TouchAll({RESTART_WHEEL, RESTART_WHEEL, UNDO});
    ASSERT_TRUE(Says(casino.master, "SetAfterGameFinishState(20)"));
    EXPECT_EQ(casino.master.Count("SetAfterGameFinishState(100)"), 1);

    InsertKey();
    Touch(POWER);
    ASSERT_TRUE(SaysAgain(Station(), "Bets are allowed."));
    ASSERT_EQ(casino.master.Count(RESTART), 0);
    const std::string game = std::to_string(casino.Sql("select max(GAME_ID) from GAME_PHASE_DATA")[0][0]);
    TouchAll({RESTART_WHEEL, RESTART_WHEEL});
    Look("restart");
    ASSERT_TRUE(Says(casino.master, RESTART));
    EXPECT_EQ(
        casino.Sql("select GAME_ID from GAME_PHASE_DATA where GAME_P41_START is not null and WIN_NUMBER >= 0 "
                   "and GAME_ID >= " +
                   game),
        (std::vector<std::vector<int64_t>>{{std::stoll(game)}}));
}

// The game stands with a bet on its table when the order comes.
class AttendantAtAPausedWheel : public Attendant {
protected:
    void Order(TPoint button) {
        Open(2, 100);
        ASSERT_TRUE(SaysAgain(Station(), "Bets are allowed."));
        Touch(RED);
        InsertKey();
        TouchAll({SETUP, GAME_CONTROL, PAUSE_GAME});
        for (const Program& station : casino.stations) ASSERT_TRUE(Says(station, "The game is paused."));
        PressKey("F2");
        InsertKey();
        TouchAll({POWER, button, button});
        ASSERT_TRUE(casino.master.Wait(std::chrono::seconds(30)));
    }
    void ExpectStationsEnd(int exitCode) {
        for (Program& station : casino.stations) {
            const auto ending = station.Wait(std::chrono::seconds(150));
            ASSERT_TRUE(ending) << "it stays on";
            EXPECT_EQ(WEXITSTATUS(*ending), exitCode);
        }
    }
};

TEST_F(AttendantAtAPausedWheel, SwitchesItsStationsOffWithIt) {
    Order(WHEEL_OFF);
    ExpectStationsEnd(platform::EXIT_POWER_OFF_REQUESTED);
    EXPECT_TRUE(casino.Games(0).empty()) << "a stake for a game that nobody plays";
}

TEST_F(AttendantAtAPausedWheel, RestartsItsStationsWhenTheyHavePlayedTheGame) {
    Order(RESTART_WHEEL);
    casino.StartMaster();
    ExpectStationsEnd(platform::EXIT_RESTART_REQUESTED);
    const auto games = casino.Games(0);
    ASSERT_EQ(games.size(), 1u);
    EXPECT_GT(games[0].Staked, 0);
    EXPECT_GE(games[0].Number, 0);
}

}  // namespace
