#include <gmock/gmock.h>

#include <atomic>

#include "tests/master/drivers/simulated_board.h"
#include "tests/system/sas/sas_cabinet.h"

using namespace host;

// Of the two players one wins every game, and both have more than the limit.
TEST(SasInPlay, AboveThePayOutLimitEachWinGoesToTheHost) {
    TrialCasino casino;
    std::deque<SasCabinet> cabinets;
    for (size_t i = 0; i < 2; ++i) cabinets.emplace_back(casino, i).Set("AFT_MAX_PAY_OUT", 1);
    for (size_t i = 0; i < 2; ++i) casino.AddStation();

    std::atomic<bool> hasWon{false}, isClosed{false};
    const auto serve = [&](size_t i) {
        SCOPED_TRACE("station " + std::to_string(i + 1));
        TrialHost& host = cabinets[i].Host;
        ASSERT_TRUE(cabinets[i].ComesUp() && host.Until([&] { return host.Move({0x00, 700}).HasMoved(); }));
        host.Until([&] { return hasWon || host.TransferredOut != 0; }, 150);
        hasWon = true;
        host.Until([&] { return isClosed.load(); }, 150);

        int64_t won = 0, staked = 0;
        for (const auto& game : casino.Games(i)) {
            won += game.Won;
            staked += game.Staked - game.Returned;
        }
        EXPECT_TRUE(host.Until([&] { return host.TransferredOut == won; })) << "won " << won;
        EXPECT_EQ(cabinets[i].Balance(), 700 - staked);
    };
    std::vector<std::thread> hosts;
    for (size_t i = 0; i < 2; ++i) hosts.emplace_back([&, i] { EXPECT_NO_THROW(serve(i)); });
    EXPECT_TRUE(TrialCasino::WaitFor([&] { return hasWon.load(); }, 300) && casino.Close());
    isClosed = true;
    for (std::thread& host : hosts) host.join();
    EXPECT_GT(cabinets[0].Host.TransferredOut + cabinets[1].Host.TransferredOut, 0);
    EXPECT_THAT(database::CheckCredits(casino.address), testing::IsEmpty());
}

// The cover is opened while the ball runs, and the stake comes back to the player.
TEST(SasInPlay, AGameThatIsPlayedAgainHasEndedForTheHostAndMoneyCanMove) {
    TSimulatedBoard board;
    board.WithWheel([](TSimulatedWheel& wheel) { wheel.Habits.Slots = 38; });
    TrialCasino casino(BUILD_DIR "/played-station", BUILD_DIR "/wheelhost", board.Port(), 20);
    SasCabinet cabinet(casino, 0);
    TrialHost& host = cabinet.Host;
    Program& station = casino.AddStation();
    ASSERT_TRUE(cabinet.ComesUp() && host.Until([&] { return host.Move({0x00, 700}).HasMoved(); }));
    ASSERT_TRUE(host.Until([&] { return station.Count("@ClientAfterBet") > 0; }, 120));
    const int opened = station.Count("@SAOpenBetsEnter"), numbers = station.Count("@SACalculateWinsCreate");
    board.Order("cover open");
    ASSERT_TRUE(host.Until([&] { return station.Count("@SAEnterError") > 0; }));
    board.Order("cover closed");
    ASSERT_TRUE(host.Until([&] { return station.Count("@SAOpenBetsEnter") > opened; }, 200));

    EXPECT_TRUE(host.Until([&] { return host.Heard(0x7F) == host.Heard(0x7E); }, 10));
    EXPECT_TRUE(host.Until([&] { return host.Move({0x00, 100}).HasMoved(); }, 10));
    EXPECT_EQ(station.Count("@SACalculateWinsCreate"), numbers) << "it was the next game";
}
