#include <gtest/gtest.h>

#include "link/client/master_client.h"
#include "link/wheel_order.h"
#include "tests/master/drivers/simulated_board.h"
#include "tests/master/unreadable_parameter.h"
#include "tests/station/gui/trial_display.h"
#include "tests/system/trial_casino.h"
#include "tests/system/trial_pointer.h"

namespace {

using namespace pointer;

constexpr TPoint KEY_INFO{621, 288};
constexpr TPoint KEY_REPEAT_BESIDE_INFO{1255, 769};
constexpr TPoint NUMBER_17{595, 580};

// Whether the red field is seen, which lies under the statistics window and turns pale when it wins. The
// window's wheel marks two numbers in red, so three directions from its middle are looked at.
std::string RedFieldIn(const std::filesystem::path& picture) {
    std::string areAllRed;
    for (const char* point : {"{470,890}", "{560,890}", "{625,850}"})
        areAllRed +=
            (areAllRed.empty() ? "p" : " && p") + std::string(point) + ".r > min(0.9, 2 * p" + point + ".b)";
    const std::string answer = picture.string() + ".txt";
    Shell("convert '" + picture.string() + "' -format '%[fx:" + areAllRed + "]' info: > '" + answer + "'");
    std::string isRed;
    std::ifstream(answer) >> isRed;
    return isRed;
}

Program& AddStationInWindow(TrialCasino& casino) {
    UseTrialDisplay();
    casino.stationSettings["SDL_VIDEODRIVER"] = "x11";
    casino.Set("192.168.0.0", "SCREEN_ROTATE", 0);
    return casino.AddStation();
}

// With the default in place of its rate it would show, and have an attendant pay, a hundred times the money.
TEST(FairStation, DoesNotStartWithoutItsRate) {
    TrialCasino casino(BUILD_DIR "/kv7");
    casino.Redefine({FAILING_GET_PARAM});
    casino.Set("192.168.0.0", "UNREADABLE", 0, "BILL_CURRENCY_TO_CREDIT");
    casino.StartMaster();
    Program& station = casino.AddStation();
    ASSERT_TRUE(
        casino.WaitFor([&] { return !station.IsRunning() || station.Count("Bets are allowed.") > 0; }, 120));
    EXPECT_FALSE(station.IsRunning());
    EXPECT_EQ(casino.Sql("select count(*) from MONETARY").at(0).at(0), 0);
}

TEST(FairStation, NothingBetsUnseenAndTheGamesPictureShowsTheTable) {
    TrialCasino casino(BUILD_DIR "/kv7", BUILD_DIR "/wheelhost", "", 20);
    Program& station = AddStationInWindow(casino);
    // The first betting time may be nearly over.
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("Bets are allowed.") >= 2; }, 200));
    Touch(NUMBER_17);
    PressKey("F5");
    std::this_thread::sleep_for(std::chrono::seconds(4));  // a station that plays by itself bets every second
    Touch(KEY_INFO);
    Touch(KEY_REPEAT_BESIDE_INFO);
    ASSERT_TRUE(casino.WaitFor([&] { return !casino.Games(0).empty(); }, 100));
    const TrialCasino::Game game = casino.Games(0).at(0);
    EXPECT_EQ(game.Staked, 1);

    const auto picture = casino.folder / "station1/byGID" / ("G" + std::to_string(game.Id) + "_1.png");
    ASSERT_TRUE(casino.WaitFor([&] { return std::filesystem::exists(picture); }, 100));
    EXPECT_EQ(RedFieldIn(picture), "1");
    EXPECT_EQ(RedFieldIn(Photograph("statistics-over-the-table")), "0") << "the window is open all the while";
}

TEST(FairStation, AutoRepeatBetsOnceInAGameThatLosesItsLink) {
    TrialCasino casino(BUILD_DIR "/kv7", BUILD_DIR "/wheelhost", "", 40);
    Program& station = AddStationInWindow(casino);
    casino.stationSettings.clear();
    casino.AddStation();  // a player who doesn't press start keeps the bets open
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("Bets are allowed.") >= 1; }, 200));
    Touch(NUMBER_17);
    Shell("xdotool mousemove " + std::to_string(KEY_REPEAT_BESIDE_INFO.x) + " " +
          std::to_string(KEY_REPEAT_BESIDE_INFO.y) + " mousedown 1 sleep 2 mouseup 1");
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("Bets are allowed.") >= 2; }, 200));

    // Well into the betting time.
    ASSERT_TRUE(casino.WaitFor([&] { return casino.master.Count("Phase 22:") >= 2; }, 100));
    std::this_thread::sleep_for(std::chrono::seconds(3));
    casino.master.Signal(SIGSTOP);
    const bool wasLost = casino.WaitFor([&] { return station.Count("Communication error with") > 0; }, 60);
    casino.master.Signal(SIGCONT);
    ASSERT_TRUE(wasLost);
    ASSERT_TRUE(casino.WaitFor([&] { return casino.Games(0).size() >= 2; }, 200));
    EXPECT_GT(station.Count("BETS ARE OPEN"), 0) << "the game was over before the link came back";
    for (const TrialCasino::Game& game : casino.Games(0)) EXPECT_EQ(game.Staked, 1) << game.Id;
}

TEST(FairStation, BetsInAGameThatGoesOnAfterAPauseInWhichItStarted) {
    TrialCasino casino(BUILD_DIR "/played-station", BUILD_DIR "/wheelhost", "", 20);
    const auto order = [&](const char* method) {
        XmlRpc::XmlRpcValue answer;
        return TMasterClient("127.0.0.1", casino.Port()).Call(method, {}, answer, 5);
    };
    // Who bets late in a betting time finds no wheel that may still be paused.
    casino.HoldPlayers();
    Program& station = casino.AddStation();
    ASSERT_TRUE(casino.LetPlayersBegin());
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("@bet") > 0; }, 120));
    ASSERT_TRUE(order("PauseSA"));
    ASSERT_TRUE(casino.WaitFor([&] { return casino.master.Count("Phase 0: ") > 0; }, 10));
    const int64_t game = casino.Sql("select max(GAME_ID) from GAME_PHASE_DATA").at(0).at(0);
    station.Kill();
    casino.StartStation(0);
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("I am registred in") > 0; }, 120));
    std::this_thread::sleep_for(std::chrono::seconds(3));
    ASSERT_TRUE(order("ResumeSA"));
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("@ClientAfterBet") > 0; }, 120));
    EXPECT_EQ(casino.Games(0).at(0).Id, game);
}

// A second station was given the number of the first one. It takes the game over, and is switched off when
// its bets are saved.
TEST(FairStation, SettlesTheBetsOfATwinThatWasSwitchedOffAmidTheGame) {
    TSimulatedBoard board;
    board.WithWheel([](TSimulatedWheel& wheel) {
        wheel.Habits.Slots = 38;
        wheel.Habits.ChooseSlot = [](int slots) {
            int slot = 0;
            while (slot < slots && NumberInSlot(slot, 0, true) != 17) ++slot;
            return slot;
        };
    });
    TrialCasino casino(BUILD_DIR "/played-station", BUILD_DIR "/wheelhost", board.Port(), 60);
    Program& station = casino.AddStation();
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("@SAOpenBetsEnter") > 0; }, 120));
    casino.stationSettings = {{"CLIENT_IP", "127.0.0.1"}, {"FIRST_NUMBER", "0"}};
    Program& twin = casino.AddStation();
    // On a busy machine it comes up too late for this betting time, and plays the next one.
    EXPECT_TRUE(casino.WaitFor([&] { return twin.Count("@ClientAfterBet") > 0; }, 240));
    twin.Kill();
    casino.HoldPlayers();
    EXPECT_TRUE(
        casino.WaitFor([&] { return !casino.Games(0).empty() && casino.Games(0).back().Won > 0; }, 120));
    EXPECT_EQ(casino.Games(0).back().Staked, TrialCasino::STAKE);
    EXPECT_EQ(casino.Games(0).back().Won, TrialCasino::WIN);
    if (HasFailure()) std::printf("%s\n%s\n", station.Output().c_str(), twin.Output().c_str());
}

}  // namespace
