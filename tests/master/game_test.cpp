#include <ctime>
#include <set>

#include "framework/formatted.h"
#include "link/wheel_order.h"
#include "master/gmcounters.h"
#include "tests/master/trial_game.h"

namespace {

class Games : public TrialGame {
protected:
    struct TSeen {
        int Phase;
        uint32_t Since;
    };

    void Watch() override {
        const auto now = game->Exported.Get();
        // Stations pay what they read.
        if (now.WinNumber != NO_NUMBER && now.GamePhase < 40) {
            ADD_FAILURE() << "number " << now.WinNumber << " shown in phase " << now.GamePhase;
        }
        if (now.GamePhase >= 30 && now.WinNumber == NO_NUMBER) {
            EXPECT_FALSE(board->IsDrumEnabled()) << "a new master could not read the ball again";
        }
        if (now.GamePhase == seen.Phase) return;
        if (seen.Phase >= 0) {
            EXPECT_GE(platform::Ticks() - seen.Since, 300u)
                << "phase " << seen.Phase << " was too short to be seen";
        }
        seen = {now.GamePhase, platform::Ticks()};
        phases.push_back(now.GamePhase);
    }

    TSeen seen{-1, 0};
    std::vector<int> phases;
};

// Every game goes through its phases, is stored with their times, and has the number of the slot where the
// ball lies, on both wheels and in all modes of opening the bets.
TEST_F(Games, AreStoredWithTheirPhasesAndTheNumberOfTheBallsSlot) {
    std::set<int> ids;
    for (const int doubleZero : {0, 1}) {
        for (const int mode : {0, 1, 2}) {
            Set("IS_DOUBLE_ZERO", doubleZero, "192.168.0.0");
            Set("BETS_OPEN_MODE", mode);
            Set("ZERO_NUMBER_OFFSET", 5);
            Set("BLOW_AT_LAST_WIN_NUMBER", 1);
            Start();
            ASSERT_TRUE(Reaches(20));
            for (int round = 0; round < 17; ++round) {
                phases.clear();
                ASSERT_TRUE(ReachesNext(40)) << "game " << round << " mode " << mode;
                // 21 is too short to be seen when the bets wait for a ball that is there already.
                if (phases.front() == 21) phases.erase(phases.begin());
                EXPECT_EQ(phases, (std::vector<int>{22, 23, 24, 30, 31, 40}));
                const int slot =
                    board->Wheel([](TSimulatedWheel& wheel) { return int{wheel.Report().WinSlot}; });
                const int number = NumberInSlot(slot, 5, doubleZero);
                EXPECT_EQ(Published(), number);
                if (game->LastWinNumber != NO_NUMBER) {
                    EXPECT_EQ(NumberInSlot(board->BlownAtSlot, 5, doubleZero), game->LastWinNumber);
                }
                const int id = game->GameID;
                EXPECT_TRUE(ids.insert(id).second) << "game id " << id << " came twice";
                ASSERT_TRUE(Reaches(20));
                const auto stored =
                    Sql("select WIN_NUMBER, iif(GAME_P20_START <= GAME_P22_START and GAME_P22_START <= "
                        "GAME_P23_START "
                        "and GAME_P23_START <= GAME_P24_START and GAME_P24_START <= GAME_P31_START and "
                        "GAME_P30_START <= GAME_P31_START and GAME_P31_START <= GAME_P40_START and "
                        "GAME_P40_START <= "
                        "GAME_P41_START, 1, 0) from GAME_PHASE_DATA where GAME_ID = " +
                        std::to_string(id));
                EXPECT_EQ(stored, (std::vector<int64_t>{number, 1})) << "game " << id;
            }
            Stop();
            seen = {-1, 0};
        }
    }
}

// What the stations tell shapes the time: credit makes a demo game a real one, and when every player has
// pressed start the bets close at once.
TEST_F(Games, BetTimeFollowsTheStations) {
    Set("DEMO_TIME", 100);
    Set("GAME_TIME", 40);
    Start();
    ASSERT_TRUE(Reaches(22));
    Pass(2000);
    EXPECT_GT(game->Exported.Get().TimeLeft, 90);
    game->SetBetCreditStatus(false, true);
    Pass(500);
    EXPECT_NEAR(game->Exported.Get().TimeLeft, 40, 1);

    const std::string gameId = std::to_string(game->GameID);
    for (const std::string station : {"192.168.0.1", "192.168.0.2", "192.168.0.3"}) {
        Sql("select RESULT from C_REG('" + station + "', " + gameId + ", 0, 11)");
        if (station == "192.168.0.3") continue;  // who has no credit isn't waited for
        Sql("select RESULT from C_MONEY_IN('" + station + "', " + gameId + ", 1002, 5, 1)");
    }
    game->ClientBettingFinished();
    Pass(1000);
    EXPECT_EQ(Phase(), 22);
    // Played again, the game counts anew, and whoever tells the stations of the presses hears of it.
    struct TListener {
        int heard = 0;
        void OnStart() { ++heard; }
    } listener;
    application->AddActionListener("RGSABetTimeStart", &listener, &TListener::OnStart);
    game->GameReset();
    Pass(1000);
    EXPECT_EQ(listener.heard, 1);
    ASSERT_TRUE(Reaches(22));
    game->ClientBettingFinished();
    Pass(1000);
    EXPECT_EQ(Phase(), 22);
    game->ClientBettingFinished();
    Pass(1000);
    EXPECT_EQ(Phase(), 23);
}

TEST_F(Games, MechanicalCountersCountSmallBetsTogether) {
    Set("GMC_FACTOR_PERCENT", 10);
    Start();
    gmcounters::TMyData* const counters = gmcounters::Init();
    for (int bet = 0; bet < 5; ++bet) gmcounters::Increment(counters, 1, 5);
    EXPECT_EQ(board->Wheel([](TSimulatedWheel& wheel) { return wheel.CounterValue(1); }), 2u);
    gmcounters::Destroy(counters);
}

TEST_F(Games, BetsStayOpenUntilSummerTimeHasBegun) {
    Start();
    ASSERT_TRUE(Reaches(22));
    // It begins in half a minute, and ends the day after tomorrow.
    const time_t begin = std::time(nullptr) + 30;
    tm utc{};
    gmtime_r(&begin, &utc);
    setenv("TZ",
           Formatted("WIN0SUM-1,%d/%d:%d:%d,%d/0", utc.tm_yday, utc.tm_hour, utc.tm_min, utc.tm_sec,
                     (utc.tm_yday + 2) % 365)
               .c_str(),
           1);
    tzset();
    Pass(60000);
    EXPECT_EQ(Phase(), 22);
    EXPECT_GT(game->Exported.Get().TimeLeft, 5) << "for the ball's way out and the last bets";
    unsetenv("TZ");
    tzset();
    EXPECT_TRUE(Reaches(24, 10));
}

}  // namespace
