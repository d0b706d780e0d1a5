#include <gtest/gtest.h>

#include <algorithm>

#include "tests/station/data/cut_line.h"
#include "tests/system/trial_casino.h"

namespace {

using std::chrono::milliseconds;

class Stakes : public testing::TestWithParam<const char*> {};

// The database is restarted around the closing of the bets, or stands until the ball has fallen, or only the
// stations can't reach it. Whatever number comes then, everybody's bet counts.
TEST_P(Stakes, AllCountOrNoBallDecides) {
    constexpr int PATIENCE = 90;  // seconds
    TrialCasino casino(BUILD_DIR "/played-station", std::string(BUILD_DIR "/") + GetParam());
    CutLine line(casino.address);
    casino.stationSettings["DB_SRV"] = line.StationSide().Server;
    for (int i = 0; i < 2; ++i) casino.AddStation();
    casino.HoldPlayers();
    ASSERT_TRUE(casino.LetPlayersBegin());
    std::vector<int64_t> games;
    // Bets close 2 s after the ball is blown, and are stored for 3 s more. The stations are cut off well
    // before: once one of them has stored its bet, the ball counts and the other one has none.
    enum TFault { RESTARTED, STANDS, STATIONS_CUT_OFF };
    const struct {
        int After, For;
        TFault Fault;
    } cuts[] = {{1800, 3000, RESTARTED}, {2300, 3000, RESTARTED}, {3500, 3000, RESTARTED},
                {2100, 8000, STANDS},    {4700, 5000, STANDS},    {1000, 4800, STATIONS_CUT_OFF}};
    for (const auto& cut : cuts) {
        const int balls = casino.master.Count("Phase 24: "), numbers = casino.master.Count("Phase 40: ");
        ASSERT_TRUE(casino.WaitFor([&] { return casino.master.Count("Phase 24: ") > balls; }, PATIENCE));
        const auto blown = std::chrono::steady_clock::now();
        games.push_back(casino.Sql("select max(GAME_ID) from GAME_PHASE_DATA")[0][0]);
        std::this_thread::sleep_until(blown + milliseconds(cut.After));
        if (cut.Fault == RESTARTED) casino.server.Kill();
        if (cut.Fault == STANDS) casino.server.Signal(SIGSTOP);
        if (cut.Fault == STATIONS_CUT_OFF) line.CutAfter(0);
        std::this_thread::sleep_for(milliseconds(cut.For));
        if (cut.Fault == RESTARTED) casino.server.Start();
        if (cut.Fault == STANDS) casino.server.Signal(SIGCONT);
        line.Heal();
        ASSERT_TRUE(casino.WaitFor([&] { return casino.master.Count("Phase 40: ") > numbers; }, PATIENCE));
    }
    ASSERT_TRUE(casino.Close());
    for (int station = 0; station < 2; ++station) {
        const auto played = casino.Games(station);
        for (const int64_t id : games) {
            SCOPED_TRACE("station " + std::to_string(station + 1) + " in game " + std::to_string(id));
            const auto game =
                std::find_if(played.begin(), played.end(), [id](const auto& row) { return row.Id == id; });
            ASSERT_NE(game, played.end());
            EXPECT_EQ(game->Staked - game->Returned, TrialCasino::STAKE);
            EXPECT_EQ(game->Won, TrialCasino::WinOf(station, game->Number));
        }
    }
    EXPECT_EQ(database::CheckCredits(casino.address), std::vector<std::string>{});
    if (HasFailure())
        std::printf("%s\n%s\n", casino.master.Output().c_str(), casino.stations[0].Output().c_str());
}

INSTANTIATE_TEST_SUITE_P(Masters, Stakes, testing::Values("wheelhost", "wheelhost-legacy"),
                         [](const auto& info) { return info.index == 0 ? "Current" : "Legacy"; });

}  // namespace
