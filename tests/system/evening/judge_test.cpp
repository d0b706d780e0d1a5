#include "tests/system/evening/judge.h"

#include <gmock/gmock.h>

using namespace evening;

namespace {

// A bill of 10.00, and one game in which 17 came: 5 on it, 10 on red, 2 on the corner 16 to 20.
struct SmallEvening {
    SmallEvening() {
        books.Games[1] = {17, {}, 1000, 5000};
        facts.Balls = {{3000, 17}};
        played = {{{CellOf(17, Zeros::Two), 5}, {{15, 7}, 10}, {{13, 4}, 2}}, 17, 0, 198, 1, {}, 1100};
        station.In[BILLS] = cabinet.In[BILLS] = 1000;
        station.Staked = 17;
        station.Won = 198;
        station.Counters = {{1, 1000},  {3, 17},  {4, 198},  {11, 1181},
                            {51, 1000}, {53, 17}, {54, 198}, {322, 1000}};
        cabinet.Meters = {1000, 0, 17, 0, 0, 198};
        cabinet.Touches = {{500, 17}, {3500, 17}};
    }

    Books books;
    Facts facts;
    StationBooks& station = books.Stations.emplace_back();
    CabinetFacts& cabinet = facts.Cabinets.emplace_back();
    Play& played = station.Plays[1];
};

TEST(TheJudge, FindsEachPlantedFault) {
    using E = SmallEvening;
    const std::pair<const char*, void (*)(E&)> planted[] = {
        {"the win is 216, not 198", [](E& e) { e.played.Won += 18; }},
        {"the win is 198, not 12",  // a split beside a single zero, and a street beside two
         [](E& e) {
             e.books.Games[1].Number = 0, e.played.Stored = {{{1, 3}, 1}};
         }},
        {"the win is 198, not 18",
         [](E& e) {
             e.books.Games[1].Number = 0, e.played.Stored = {{{1, 3}, 1}}, e.facts.Wheel = Zeros::One;
         }},
        {"the number of payments is 2", [](E& e) { ++e.played.Payments; }},
        {"not given back is 0, not 17", [](E& e) { e.played.Returned = 17; }},
        {"neither played nor given back", [](E& e) { e.books.Games[1].Number.reset(); }},
        {"the number is 17, not 18", [](E& e) { e.facts.Balls[0].Number = 18; }},
        {"no ball fell after", [](E& e) { e.facts.Balls[0].Fell = 900; }},
        {"placed when the ball lay there", [](E& e) { e.cabinet.Touches[0].Number = 20; }},
        {"a bet is still open", [](E& e) { e.station.RegisteredIn = 1; }},
        {"the balance is 1182", [](E& e) { ++e.station.Counters[11]; }},
        {"money in by bills is 1000", [](E& e) { e.cabinet.In[BILLS] = 500; }},
        {"not credited of the coins is 20", [](E& e) { e.cabinet.In[COINS] = 20; }},
        {"not credited of the coins is 120",
         [](E& e) { e.cabinet.In[COINS] = 120, e.cabinet.CutOffCoins = 100; }},
        {"money in by bills is 1000, not 1500", [](E& e) { e.cabinet.In[BILLS] += 500; }},
        {"money out by coins is 0, not 200", [](E& e) { e.cabinet.Out[COINS] = 200; }},
        {"money out by hand is 0, not 300", [](E& e) { e.cabinet.PaidByHand = 300; }},
        {"money out by hand is 300, not 0 to 200",
         [](E& e) { e.station.Out[ATTENDANT] = 300, e.cabinet.HandPaysInDoubt = 200; }},
        {"counter of hand pays is 300", [](E& e) { e.station.Counters[504] = 300; }},
        {"SAS meter of hand pays is 300", [](E& e) { e.cabinet.SasMeters[0x03] = 300; }},
        {"mechanical meter of wins is 197", [](E& e) { --e.cabinet.Meters[5]; }},
        {"mechanical meter of bets is 34, not 17 to 22",
         [](E& e) { e.cabinet.Meters[2] += 17, e.cabinet.ForgottenSteps[2] = 5; }},
        {"ordered of the meter of games is 0",
         [](E& e) { e.station.Counters[300] = 1, e.cabinet.HasRestarted = true; }},
        {"money out by tickets is 0", [](E& e) { e.cabinet.Out[TICKETS] = 700; }},
        {"SAS meter of credits is 1180", [](E& e) { e.cabinet.SasMeters[0x0C] = 1180; }},
        {"jackpot: what was paid is 0", [](E& e) { e.books.JackpotsDrawn = 50; }},
        {"the number of jackpots is 0, not 1", [](E& e) { e.books.Games[1].Lucky = 17; }},
        {"the number of jackpots is 2, not 1",
         [](E& e) {
             e.books.Games[1].Lucky = 17, e.played.Jackpots = {50, 50};
         }},
        {"the number of jackpots is 1, not 0",
         [](E& e) { e.books.Games[1].Lucky = 18, e.played.Jackpots = {50}; }},
        {"the number of jackpots is 1, not 0",  // the last winner's is still shown
         [](E& e) {
             e.books.Games[1].Lucky = 17, e.played.Jackpots = {50}, e.books.DarkJackpots = {{500, 9000}};
         }},
        {"the number of jackpots is 1, not 0",  // it was reset only when the game was played again
         [](E& e) {
             e.books.Games[1] = {17, 17, 2500, 5000}, e.played.Jackpots = {50};
             e.books.DarkJackpots = {{500, 2000}};
         }},
    };
    const E sound;
    EXPECT_THAT(JudgeAtRest(sound.books, sound.facts), testing::IsEmpty());
    for (const auto& [finding, plant] : planted) {
        E evening;
        plant(evening);
        EXPECT_THAT(JudgeAtRest(evening.books, evening.facts),
                    testing::Contains(testing::HasSubstr(finding)));
    }
}

TEST(TheJudge, TellsGrowthFromWhatComesAndGoes) {
    std::vector<Size> steady, leaking;
    for (int game = 0; game < 20; ++game) {
        steady.push_back({50000 + 20000 * (game == 19), 9 + 3 * (game == 19), 20 + game % 2 * 5});
        leaking.push_back({50000 + 1000 * game, 9 + game, 20 + game});
    }
    EXPECT_THAT(JudgeGrowth("master", steady, true), testing::IsEmpty());
    EXPECT_THAT(JudgeGrowth("master", leaking, true), testing::SizeIs(3));
}

}  // namespace
