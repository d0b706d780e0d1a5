#include <gmock/gmock.h>

#include <atomic>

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
