#include <gtest/gtest.h>

#include <set>
#include <sstream>

#include "tests/master/unreadable_parameter.h"
#include "tests/station/gui/trial_display.h"
#include "tests/system/trial_casino.h"
#include "tests/system/trial_pointer.h"

namespace {

using namespace pointer;

constexpr TPoint KEY_START{872, 143};
constexpr TPoint KEY_VIEW{42, 640};
constexpr TPoint KEY_NEIGHBOURS_0{44, 718};
constexpr TPoint KEY_NEIGHBOURS_2{183, 718};
constexpr TPoint KEY_HELP{432, 193};
constexpr TPoint KEY_STATISTICS{50, 60};
constexpr TPoint HELP_LAST{1000, 15};
constexpr TPoint CHIP_1{636, 718};
constexpr TPoint CHIP_5{722, 718};
constexpr TPoint KEY_LOCK{432, 157};
constexpr TPoint RED{440, 635};
constexpr TPoint SECOND_DOZEN{510, 567};
constexpr TPoint ZERO{45, 490};
constexpr TPoint NUMBER_17{476, 415};
constexpr TPoint SPLIT_17_20{511, 415};
constexpr TPoint TRACK_ZERO{511, 315};
constexpr TPoint TRACK_ORPHANS{540, 515};
constexpr int CHIP = 5;

void Slide(TPoint from, TPoint to) {
    const auto move = [](TPoint point) {
        return " mousemove " + std::to_string(point.x) + " " + std::to_string(point.y);
    };
    Shell("xdotool" + move(from) + " mousedown 1" + move(to) + " sleep 0.05 mouseup 1 sleep 0.05");
}

// Chips, each with the numbers that it covers.
using TChips = std::vector<std::set<int>>;

void ExpectPlayed(const TrialCasino::Game& game, const TChips& chips) {
    int64_t won = 0;
    for (const std::set<int>& numbers : chips)
        won += CHIP * numbers.count(static_cast<int>(game.Number)) * (36 / numbers.size());
    EXPECT_EQ(game.Staked, static_cast<int64_t>(CHIP * chips.size())) << "game " << game.Id;
    EXPECT_EQ(game.Won, won) << "game " << game.Id << ", number " << game.Number;
}

// The station program in a real window, played by a real pointer.
class SmallStationWindow : public testing::TestWithParam<std::tuple<bool, bool>> {
protected:
    SmallStationWindow() : casino(BUILD_DIR "/kv7-1024", BUILD_DIR "/wheelhost", "", 40) {
        UseTrialDisplay();
        casino.master.Kill();
        casino.Set("192.168.0.0", "IS_DOUBLE_ZERO", doubleZero);
        casino.Set("192.168.0.0", "TOUCH_BET_MODE", isFast);
        casino.Set("192.168.0.0", "TOUCH_BET_LIFTOFF_DELAY",
                   60000);  // a busy machine moves the pointer slowly
        casino.Set("192.168.0.0", "TOUCH_INITIAL_BET_DELAY", 60000);
        casino.Set("192.168.0.0", "SCREEN_ROTATE", 0);
        casino.Set("192.168.0.0", "CHIP_3_VALUE", CHIP);
        casino.Set("192.168.0.0", "CHIP_4_VALUE", 2);
        casino.Set("192.168.0.0", "MAX_BET_2_1", CHIP);
        casino.StartMaster();
        casino.stationSettings["SDL_VIDEODRIVER"] = "x11";
        casino.AddStation();
    }

    void AddLargeStation() {
        casino.stationSettings = {{"WORKING_DIR", BUILD_DIR "/artwork"}};
        casino.stations.emplace_back(BUILD_DIR "/played-station", casino.folder / "large.out");
        casino.StartStation(1);
    }

    bool WaitFor(const std::string& line, int times) {
        return casino.WaitFor([&] { return casino.stations.front().Count(line) >= times; }, 150);
    }
    // Bets that have just opened, with all their time left.
    bool WaitForNextBets() {
        return WaitFor("Bets are allowed.", casino.stations.front().Count("Bets are allowed.") + 1);
    }
    void Look(const std::string& moment) const {
        Photograph(std::string("small-") + (doubleZero ? "00-" : "0-") + (isFast ? "fast-" : "") + moment);
    }

    const bool doubleZero = std::get<0>(GetParam());
    const bool isFast = std::get<1>(GetParam());
    TrialCasino casino;
};

TEST_P(SmallStationWindow, GamesArePlayedByTouch) {
    const bool hasNeighbour = doubleZero && isFast;
    if (hasNeighbour) AddLargeStation();
    ASSERT_TRUE(WaitFor("Bets are allowed.", 1));
    Look("1-start");
    Touch(KEY_HELP);
    ASSERT_TRUE(WaitFor("Showing Help", 1));
    Touch(HELP_LAST);
    Look("2-help");
    DoubleTap(RED);  // closes it, and bets nothing
    Touch(KEY_START);

    if (hasNeighbour) {
        ASSERT_TRUE(casino.WaitFor([&] { return casino.stations[1].Count("@SAGameInitEnter") > 0; }, 150));
    }
    ASSERT_TRUE(WaitForNextBets());
    Touch(KEY_LOCK);  // its message hides no key
    ASSERT_TRUE(TouchKey(CHIP_5, CHIP_1));
    Touch(SECOND_DOZEN);  // closes the message; one that has gone on a busy machine leaves the dozen full
    for (const TPoint place : {RED, SECOND_DOZEN, ZERO}) Touch(place);
    Slide(NUMBER_17, SPLIT_17_20);
    TChips onTable{{1, 3, 5, 7, 9, 12, 14, 16, 18, 19, 21, 23, 25, 27, 30, 32, 34, 36},
                   {13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24},
                   {0},
                   {17, 20}};
    if (isFast) onTable.push_back({17});
    Look("3-chips");
    Touch(KEY_START);
    ASSERT_TRUE(WaitFor("Saved bets", 1));
    Look("4-bets-closed");
    const int results = casino.stations.front().Count("Unregister OK.");
    ASSERT_TRUE(WaitFor("Unregister OK.", results + 1));
    Look("5-number");

    ASSERT_TRUE(WaitFor("Bets are allowed.", results + 2));
    ASSERT_TRUE(TouchKey(KEY_VIEW, KEY_NEIGHBOURS_0));
    Touch(TRACK_ORPHANS);
    ASSERT_TRUE(TouchKey(KEY_NEIGHBOURS_2, KEY_NEIGHBOURS_0));
    Touch(TRACK_ZERO);
    const TChips onTrack =
        doubleZero ? TChips{{33, 21}, {6, 18}, {31, 19}, {20, 32}, {17, 5}, {22, 34}, {14, 2}, {0}, {28, 9}}
                   : TChips{{9, 31}, {14}, {20, 1}, {17, 34}, {34, 6}, {3, 26}, {0}, {32, 15}};
    Look("6-racetrack");
    Touch(KEY_START);
    ASSERT_TRUE(WaitFor("Unregister OK.", results + 2));
    Look("7-number");
    Touch(KEY_STATISTICS);
    Look("8-statistics");

    const std::vector<TrialCasino::Game> games = casino.Games(0);
    ASSERT_GE(games.size(), 2U) << GAME_LOST;
    ASSERT_EQ(games.size(), 2U);
    ExpectPlayed(games[0], onTable);
    ExpectPlayed(games[1], onTrack);
    EXPECT_EQ(casino.Counter(0, 11),
              TrialCasino::PAID_IN + games[0].Won - games[0].Staked + games[1].Won - games[1].Staked);
    EXPECT_EQ(casino.stations.front().Count("a plain one stands in"), 0);
    if (hasNeighbour) {
        const std::vector<TrialCasino::Game> beside = casino.Games(1);
        const auto same = std::find_if(beside.begin(), beside.end(),
                                       [&](const auto& game) { return game.Id == games[0].Id; });
        ASSERT_NE(same, beside.end());
        EXPECT_EQ(same->Won, TrialCasino::WinOf(1, games[0].Number));
    }
    EXPECT_EQ(database::CheckCredits(casino.address), std::vector<std::string>{});
}

INSTANTIATE_TEST_SUITE_P(At, SmallStationWindow, testing::Combine(testing::Bool(), testing::Bool()),
                         [](const auto& info) {
                             return std::string(std::get<0>(info.param) ? "DoubleZero" : "SingleZero") +
                                    (std::get<1>(info.param) ? "BetAtPress" : "BetAtRelease");
                         });

TEST(SmallStation, EveryPanelAndKeyLiesWhollyOnTheScreen) {
    TrialCasino casino(BUILD_DIR "/inspected-station");
    const Program& station = casino.AddStation();
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("@keys") > 0; }, 120));
    std::istringstream lines(station.Output());
    for (std::string line; std::getline(lines, line);) {
        EXPECT_NE(line.rfind("@wrong", 0), 0U) << line;
        if (line.rfind("@keys", 0) == 0) {
            EXPECT_GT(std::stoi(line.substr(5)), 300) << "the menus are missing";
        }
    }
}

TEST(SmallStation, DoesNotStartWithoutItsGameTypeOrASetting) {
    TrialCasino casino(BUILD_DIR "/kv7-1024");
    casino.Redefine(
        {FAILING_GET_PARAM, "alter table CONFIGURATION add check (ATTR_NAME <> 'IS_DOUBLE_ZERO')"});
    const auto expectNoStart = [&](const char* why, const char* unreadable, int screens) {
        casino.Set("192.168.0.0", "UNREADABLE", 0, unreadable);
        Program& station = casino.AddStation();
        const auto ending = station.Wait(std::chrono::seconds(120));
        ASSERT_TRUE(ending) << why;
        EXPECT_EQ(WEXITSTATUS(*ending), 254) << why << "\n" << station.Output();
        EXPECT_EQ(station.Count("SetVideoMode"), screens) << why;
    };
    expectNoStart("a setting isn't answered when all modules and threads are there", "TOUCH_BET_MODE", 1);
    expectNoStart("the game's type isn't answered", "IS_DOUBLE_ZERO", 0);
    casino.Sql("delete from CONFIGURATION where ATTR_NAME = 'IS_DOUBLE_ZERO'");
    expectNoStart("there is none, and none can be stored", "", 0);
}

}  // namespace
