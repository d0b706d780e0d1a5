#include "master/game/bet_time.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

// When the closing of the bets begins, in seconds after they opened, by what the stations tell. Whoever sees
// their time run down doesn't see it jump back.
TEST(BetTime, EndsByWhatThePlayersDo) {
    struct TReport {
        int Second;
        enum { CREDIT, BET, ALL_READY, NO_BALL } What;
    };
    const struct {
        const char* Name;
        TBetTimeRules Rules;  // demo, game, bet placed, closing
        std::vector<TReport> Reports;
        int ClosingBegins;
        int FullTime;  // of the bar
        bool SetByBet;
    } cases[] = {
        {"nobody has credit", {60000, 20000, 0, 10000}, {}, 50, 60, false},
        {"credit at once", {60000, 20000, 0, 10000}, {{0, TReport::CREDIT}}, 10, 20, false},
        {"credit late in a demo game", {60000, 20000, 0, 10000}, {{30, TReport::CREDIT}}, 40, 20, false},
        {"credit never makes the game longer",
         {60000, 20000, 0, 10000},
         {{45, TReport::CREDIT}},
         50,
         20,
         false},
        {"a bet counts like credit", {60000, 20000, 0, 10000}, {{5, TReport::BET}}, 15, 20, false},
        {"a bet sets the end", {60000, 40000, 15000, 10000}, {{2, TReport::BET}}, 7, 15, true},
        {"the last bet counts",
         {60000, 40000, 15000, 10000},
         {{2, TReport::BET}, {6, TReport::BET}},
         11,
         15,
         true},
        {"bets never go past the game time",
         {60000, 20000, 15000, 10000},
         {{0, TReport::BET}, {4, TReport::BET}, {8, TReport::BET}, {9, TReport::BET}},
         10,
         15,
         true},
        {"all players pressed start",
         {60000, 40000, 0, 10000},
         {{0, TReport::CREDIT}, {3, TReport::ALL_READY}},
         3,
         40,
         false},
        {"no demo games: waits for credit", {0, 20000, 0, 10000}, {{500, TReport::CREDIT}}, 510, 20, false},
        {"no ball yet",
         {60000, 20000, 0, 10000},
         {{0, TReport::CREDIT}, {25, TReport::NO_BALL}},
         25,
         20,
         false},
    };
    for (const auto& test : cases) {
        constexpr uint32_t OPENED = 0xFFFFF000;  // the clock wraps on the way
        TBetTime time = OpenBets(test.Rules, OPENED);
        size_t next = 0;
        int second = 0;
        for (; second < 1000; ++second) {
            const uint32_t now = OPENED + second * 1000;
            for (; next < test.Reports.size() && test.Reports[next].Second == second; ++next) {
                switch (test.Reports[next].What) {
                    case TReport::CREDIT:
                        time = StationsReported(time, test.Rules, now, false, true);
                        break;
                    case TReport::BET:
                        time = StationsReported(time, test.Rules, now, true, true);
                        break;
                    case TReport::ALL_READY:
                        time = AllPlayersReady(time, test.Rules, now);
                        break;
                    case TReport::NO_BALL:
                        time = BallNotReady(time, test.Rules, now);
                        break;
                }
            }
            const TBetTimeView view = View(time, test.Rules, now);
            ASSERT_GE(view.Percent, 0) << test.Name;
            ASSERT_LE(view.Percent, 100) << test.Name;
            if (next == test.Reports.size() && view.LeftMs <= test.Rules.ClosingMs) break;
        }
        EXPECT_EQ(second, test.ClosingBegins) << test.Name;
        EXPECT_EQ(time.FullMs, test.FullTime * 1000) << test.Name;
        EXPECT_EQ(View(time, test.Rules, OPENED).FullGameMs == -1, test.SetByBet) << test.Name;
    }
}

}  // namespace
