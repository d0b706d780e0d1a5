#include <gtest/gtest.h>

#include <set>
#include <sstream>

#include "platform/clock.h"
#include "tests/framework/test_application.h"
#include "tests/station/game/board_text.h"
#include "tests/station/game/trial_game.h"

namespace {

constexpr TCell PLAIN17{12, 3};
constexpr TCell RED{15, 7};

std::string Board(TrialGame& station, bool doubleZero = false) {
    std::string bets;
    for (int x = 0; x < BET_COLUMNS; ++x)
        for (int y = 0; y < BET_ROWS; ++y)
            if (const int bet = station.Bets.getBet(x, y))
                bets += (bets.empty() ? "" : " ") + CellName({x, y}, doubleZero) + ":" + std::to_string(bet);
    return bets;
}

// Every check that can stop a bet, in the order in which they count.
TEST(Betting, IsRefusedForTheFirstReasonThatHolds) {
    const struct {
        const char* Why;
        std::function<void(TrialGame&)> Arrange;
        int Credits;
        int Result;
        const char* Action;
        int OnCell;
    } cases[] = {
        {"allowed", [](auto&) {}, 5, 0, nullptr, 5},
        {"board and client locked",
         [](auto& s) {
             s.Client.LockPlayboard();
             s.Client.LockClient(LOCK_BILL_ACCEPTOR_ERROR);
         },
         5, -41, "PlayboardLockOnNoneGiven", 0},
        {"client locked", [](auto& s) { s.Client.LockClient(LOCK_BILL_ACCEPTOR_ERROR); }, 5, -40,
         "ClientLockOnNoneGiven", 0},
        {"bets closed", [](auto& s) { s.Client.DenyBets(); }, 5, -10, "ClientBetsDeniedNoneGiven", 0},
        {"no credit", [](auto& s) { s.GiveCredits(0, 0); }, 5, -20, "ClientNotEnoughCreditNoneGiven", 0},
        {"more than the credit", [](auto& s) { s.GiveCredits(0, 7); }, 10, 0, nullptr, 7},
        {"not a whole virtual credit", [](auto& s) { s.Client.SetVirtualCreditCoefficient(5); }, 8, -20,
         "ClientNotEnoughCreditNoneGiven", 0},
        {"above the cell's maximum", [](auto&) {}, 50, 0, nullptr, 30},
        {"cell is full", [](auto& s) { s.Client._AddBet(12, 3, 30); }, 1, 0, "ClientBetsLimitedMAX", 30},
        {"below the minimum", [](auto& s) { s.Bets.pCurrentStake->MinBet[BET_PLAIN] = 5; }, 1, 0, nullptr, 5},
        {"too poor for the minimum",
         [](auto& s) {
             s.Bets.pCurrentStake->MinBet[BET_PLAIN] = 5;
             s.GiveCredits(0, 3);
         },
         10, -20, "ClientNotEnoughCreditNoneGiven", 0},
    };
    for (const auto& test : cases) {
        TrialGame station;
        station.GiveCredits(0, 100);
        station.OpenBets(1);
        if (test.Action) station.Watch(test.Action);
        test.Arrange(station);
        const int result = station.Client._AddBet(PLAIN17.X, PLAIN17.Y, test.Credits);
        EXPECT_EQ(result, test.Result) << test.Why;
        if (test.Action) {
            EXPECT_EQ(station.Raised(test.Action), 1) << test.Why;
        }
        EXPECT_EQ(station.Client.GetBet(PLAIN17.X, PLAIN17.Y), test.OnCell) << test.Why;
        EXPECT_EQ(station.Client.GetClientBetCredit(), test.OnCell) << test.Why;
    }
}

TEST(Betting, BoardLimitsCountWhatLiesThere) {
    const struct {
        const char* Limit;
        const char* Parameter;
        int Value;
        int First;   // on 17
        int Second;  // on red
        int Expected;
    } cases[] = {
        {"exactly the board's maximum", "BET_MAX_PB", 30, 10, 20, 20},
        {"more than the board's maximum", "BET_MAX_PB", 30, 10, 21, 20},
        {"one chip allowed", "MAX_BETS_COUNT_ON_TABLE", 1, 10, 20, 0},
        {"two chips allowed", "MAX_BETS_COUNT_ON_TABLE", 2, 10, 20, 20},
        {"highest win reached exactly", "MAX_WIN_PB", 360, 10, 20, 20},  // 17 is black
        {"highest win", "MAX_WIN_PB", 39, 1, 20, 0},
    };
    for (const auto& test : cases) {
        TrialGame station({{test.Parameter, test.Value}});
        station.GiveCredits(0, 1000);
        station.OpenBets(1);
        station.Client._AddBet(PLAIN17.X, PLAIN17.Y, test.First);
        const int highest = station.Client.GetClientMaxPossibleWin();
        station.Client._AddBet(RED.X, RED.Y, test.Second);
        EXPECT_EQ(station.Client.GetBet(RED.X, RED.Y), test.Expected) << test.Limit;
        if (test.Expected == 0) {
            EXPECT_EQ(station.Client.GetClientMaxPossibleWin(), highest) << test.Limit;
        }
    }
}

TEST(Betting, AStakesLimitsHoldOnlyWhileTheWheelPlaysStakes) {
    for (const auto& [mode, limit] : {std::pair{0, 9}, {1, 9}, {2, 7}}) {
        TrialGame station({{"DENOMINATION_MODE", mode},
                           {"STAKE_3_ENABLE", 1},
                           {"STAKE3_MAX_BET_35_1", 7},
                           {"MAX_BET_35_1", 9}});
        EXPECT_EQ(station.Bets.pCurrentStake->MaxBet[BET_PLAIN], limit) << mode;
    }
}

TEST(Betting, RestrictedCreditGoesFirstAndCashableComesBackFirst) {
    TrialGame station;
    station.GiveCredits(5, 3);
    station.OpenBets(1);
    station.Client._AddBet(PLAIN17.X, PLAIN17.Y, 6);
    station.Client._AddBet(RED.X, RED.Y, 2);  // red takes 4 at least, and there are 2
    station.Client.ClrBet(PLAIN17.X, PLAIN17.Y);
    station.Client._AddBet(PLAIN17.X, PLAIN17.Y, 4);
    station.Client.SaveBets();
    EXPECT_EQ(station.Database.Account(TRIAL_STATION, 10), 1);
    EXPECT_EQ(station.Database.Account(TRIAL_STATION, 11), 3);
    EXPECT_EQ(station.Database.Credits(TRIAL_WHEEL), 4);
}

TEST(Betting, TouchesPlaceTheSelectedChip) {
    TrialGame station;
    station.GiveCredits(0, 100);
    station.OpenBets(1);
    auto& client = station.Client;
    client.AddBet(PLAIN17.X, PLAIN17.Y);
    EXPECT_EQ(Board(station), "") << "the first touch only picks a chip";
    EXPECT_EQ(client.GetBettingChipValue(), 1);
    client.AddBet(PLAIN17.X, PLAIN17.Y);
    client.SetBettingChipValue(10);
    client.AddBet(PLAIN17.X, PLAIN17.Y);
    EXPECT_EQ(Board(station), "17:11");
    client.SetBettingChipValue(CHIP_MAX_BET);
    client.AddBet(PLAIN17.X, PLAIN17.Y);
    EXPECT_EQ(Board(station), "17:30");
    client.SetBettingChipValue(CHIP_ERASER);
    client.AddBet(PLAIN17.X, PLAIN17.Y);
    EXPECT_EQ(Board(station), "");
    EXPECT_EQ(client.GetClientPlayCredit(), 100);
}

TEST(Betting, ChangesCanBeUndoneOneByOne) {
    TrialGame station;
    station.GiveCredits(0, 500);
    station.OpenBets(1);
    auto& client = station.Client;
    client.SetVirtualCreditCoefficient(5);
    client.SetBettingChipValue(2);
    client.AddBet(PLAIN17.X, PLAIN17.Y);
    client.MoveBet(PLAIN17.X, PLAIN17.Y, 14, 3);
    client.RepeatBets();  // doubles
    station.Bets.pCurrentStake->MaxBet[BET_PLAIN] = 4;
    client.AddBet(14, 3);  // refused
    EXPECT_EQ(Board(station), "20:20");
    client.BetsUndo();
    EXPECT_EQ(Board(station), "20:10");
    client.BetsUndo();
    EXPECT_EQ(Board(station), "17:10");
    client.BetsUndo();
    EXPECT_EQ(Board(station), "");
    EXPECT_EQ(client.BetsUndo(), -1);
    EXPECT_EQ(client.GetClientPlayCredit(), 500);
}

TEST(Betting, TwoEqualStakesHideNoOther) {
    std::map<std::string, int64_t> parameters = {{"DENOMINATION_MODE", 2}};
    for (const char* slot : {"0", "2", "3", "5"}) parameters[std::string("STAKE_") + slot + "_ENABLE"] = 1;
    TrialGame station(parameters);
    for (const auto& [slot, value] : {std::pair{0, 10}, {2, 1}, {3, 1}, {5, 50}})
        const_cast<TBetStake*>(station.Bets.GetStake(slot))->StakeValue = value;
    for (const auto& [value, next] : {std::pair{10, 1}, {1, 50}, {50, 10}}) {
        EXPECT_EQ(station.Bets.getNextStakeValueCredits(value), next);
        EXPECT_EQ(station.Bets.getPreviousStakeValueCredits(next), value);
    }
}

TEST(Betting, ClearTakesTheChipThatWasDraggedLast) {
    TrialGame station;
    station.GiveCredits(0, 500);
    station.OpenBets(1);
    station.Client.AddBet(RED.X, RED.Y, 20);
    station.Client.AddBet(PLAIN17.X, PLAIN17.Y, 10);
    station.Client.MoveBet(PLAIN17.X, PLAIN17.Y, 14, 3);
    station.Client.ButtonClear(true);
    EXPECT_EQ(Board(station), CellName(RED, false) + ":20");
}

TEST(Betting, AChipThatFindsNoRoomGoesBack) {
    TrialGame station;
    station.GiveCredits(0, 500);
    station.OpenBets(1);
    station.Client.AddBet(RED.X, RED.Y, 60);
    station.Client.AddBet(PLAIN17.X, PLAIN17.Y, 30);
    const std::string before = Board(station);
    station.Client.MoveBet(RED.X, RED.Y, PLAIN17.X, PLAIN17.Y);
    EXPECT_EQ(Board(station), before);
    station.Client.MoveBet(PLAIN17.X, PLAIN17.Y, 13, 10);  // a part of the racetrack
    EXPECT_EQ(Board(station), before);
    EXPECT_EQ(station.Client.GetClientBetCredit(), 90);
    station.Client.ButtonClear(true);
    EXPECT_EQ(Board(station), CellName(RED, false) + ":60") << "it is still the last one";
}

TEST(Betting, RepeatsTheLastGameAndRemembersOne) {
    TrialGame station;
    station.GiveCredits(0, 500);
    station.OpenBets(1);
    auto& client = station.Client;
    EXPECT_EQ(client.MemoryGame(), 0) << "nothing is in it yet";
    client.AddBet(PLAIN17.X, PLAIN17.Y, 10);
    client.AddBet(RED.X, RED.Y, 20);
    EXPECT_EQ(client.MemoryGame(), 1);
    client.SaveBets();
    client.CalculateWins(0);
    station.OpenBets(2);
    EXPECT_EQ(client.GetBetsValueFromGame(1), 30);
    EXPECT_EQ(client.RepeatBets(), 1);
    EXPECT_EQ(Board(station), "17:10 " + CellName(RED, false) + ":20");
    client.ClrBets();
    EXPECT_EQ(client.MemoryGame(), 2);
    EXPECT_EQ(client.GetClientBetCredit(), 30);
    EXPECT_EQ(client.RepeatBetsFromGame(1), 2);
    EXPECT_EQ(client.GetClientBetCredit(), 30);
    EXPECT_EQ(client.RepeatBetsFromGame(77), -1);
}

TEST(Betting, AnEarlierGameIsPlayedInWholeCreditsOfTodaysDenomination) {
    TrialGame station;
    station.GiveCredits(0, 500);
    station.OpenBets(1);
    auto& client = station.Client;
    client.AddBet(PLAIN17.X, PLAIN17.Y, 3);
    client.AddBet(14, 3, 14);
    client.SaveBets();
    client.CalculateWins(0);
    station.OpenBets(2);
    client.SetVirtualCreditCoefficient(5);
    EXPECT_EQ(client.RepeatBetsFromGame(1), 2);
    EXPECT_EQ(Board(station), "17:5 20:10");
}

// The ticks have begun again at 0 since the player took a bet back.
TEST(Betting, RepeatsTheWholeLastGameAfterTheClocksWrap) {
    TrialGame station;
    StoppedClock clock;
    platform::AdvanceClock(-platform::Ticks() - 1000);
    station.GiveCredits(0, 500);
    station.OpenBets(1);
    station.Client.AddBet(RED.X, RED.Y, 10);
    station.Client.ClrBet(RED.X, RED.Y);
    platform::AdvanceClock(10000);
    station.Client.AddBet(RED.X, RED.Y, 10);
    station.Client.AddBet(RED.X, RED.Y, 10);
    station.Client.SaveBets();
    station.Client.CalculateWins(0);
    station.OpenBets(2);
    station.Client.RepeatBets();
    EXPECT_EQ(Board(station), CellName(RED, false) + ":20");
}

TEST(Betting, ClearTakesTheLastChipAlsoAfterAPause) {
    TrialGame station;
    station.GiveCredits(0, 500);
    station.OpenBets(1);
    auto& client = station.Client;
    client.AddBet(RED.X, RED.Y, 20);
    client.SetCurrentBet(PLAIN17.X, PLAIN17.Y);
    client.AddBet(PLAIN17.X, PLAIN17.Y, 10);
    client.DenyBets();
    client.SetCurrentBet(RED.X, RED.Y);  // touched in vain
    client.AllowBets();
    client.ButtonClear(true);
    EXPECT_EQ(Board(station), CellName(RED, false) + ":20");

    client.SetCurrentBet(RED.X, RED.Y);
    station.OpenBets(2);
    EXPECT_EQ(client.GetCurrentBetX(), -1) << "the next game has no last chip";
}

TEST(Betting, TheBoardCanNotBeClearedAfterTheBlow) {
    TrialGame station;
    station.GiveCredits(0, 500);
    station.OpenBets(1);
    station.Client.AddBet(PLAIN17.X, PLAIN17.Y, 10);
    station.Master.Phase = 24;
    EXPECT_EQ(station.Client.ClrBets(), -2);
    EXPECT_EQ(Board(station), "17:10");
    station.Master.Phase = 23;
    EXPECT_EQ(station.Client.ClrBets(), 0);
    EXPECT_EQ(Board(station), "");
}

TEST(GroupBets, GrowAroundTheTouchedNumber) {
    const struct {
        const char* Bet;
        bool DoubleZero;
        int Number;
        std::function<void(TGameClient&)> Press;
        const char* Board;
    } cases[] = {
        {"finals of 7", false, 7, [](auto& c) { c.Finali(); }, "7:1 17:1 27:1"},
        {"finals of 3", false, 3, [](auto& c) { c.Finali(); }, "3:1 13:1 23:1 33:1"},
        {"maximum around 17", false, 17, [](auto& c) { c.MaxBet(); },
         "13/14/16/17:1 14/17:1 14/15/17/18:1 16/17:1 17:1 17/18:1 16/17/19/20:1 17/20:1 17/18/20/21:1"},
        {"maximum around zero", false, 0, [](auto& c) { c.MaxBet(); },
         "0:1 0/1/2/3:1 0/3:1 0/2/3:1 0/2:1 0/1/2:1 0/1:1 0/1/2/3:1"},
        {"neighbours of zero", false, 0, [](auto& c) { c.Lateral(2, LATERAL_NEIGHBOURS); },
         "3:1 15:1 26:1 32:1"},
        {"neighbours of zero, pressed again", false, 0,
         [](auto& c) {
             c.Lateral(2, LATERAL_NEIGHBOURS);
             c.Lateral(2, LATERAL_NEIGHBOURS);
         },
         "0:1 3:2 15:2 26:2 32:2"},
        {"growing", false, 0,
         [](auto& c) {
             c.Lateral(4, LATERAL_GROW);
             c.Lateral(4, LATERAL_GROW);
         },
         "0:1 3:1 15:1 26:1 32:1"},
        {"wide bet", false, 0, [](auto& c) { c.Lateral(3, LATERAL_CAVALS); }, "0:1 15/19:1 26:1 3/35:1 32:1"},
        {"wide bet on 00", true, 37, [](auto& c) { c.Lateral(2, LATERAL_CAVALS); }, "00:1 1/13:1 10/27:1"},
    };
    for (const auto& test : cases) {
        TrialGame station({}, test.DoubleZero);
        station.GiveCredits(0, 500);
        station.OpenBets(1);
        const TCell cell = BetCells(test.DoubleZero).CellOfNumber(test.Number);
        station.Client.SetCurrentBet(cell.X, cell.Y);
        test.Press(station.Client);
        // Both texts in the same order, whatever way the bets were placed.
        std::multiset<std::string> expected, placed;
        for (auto* set : {&expected, &placed}) {
            std::istringstream words(set == &expected ? test.Board : Board(station, test.DoubleZero));
            for (std::string word; words >> word;) set->insert(word);
        }
        EXPECT_EQ(placed, expected) << test.Bet;
    }
}

TEST(GroupBets, ATouchedNumberComesBeforeItsNeighbours) {
    TrialGame station({}, true);
    station.GiveCredits(0, 20);
    station.OpenBets(1);
    station.Client.SetBettingChipValue(10);
    station.Client.SetWideBet(2);
    station.Client.SetCurrentBet(PLAIN17.X, PLAIN17.Y);
    station.Client.AddBet(PLAIN17.X, PLAIN17.Y);
    EXPECT_EQ(station.Client.GetBet(PLAIN17.X, PLAIN17.Y), 10);
    EXPECT_EQ(station.Client.GetClientBetCredit(), 20);
}

TEST(GroupBets, WaitForANumberAndGiveUp) {
    TrialGame station;
    station.GiveCredits(0, 500);
    station.OpenBets(1);
    station.Watch("ClientWrongBetTypeNoneGiven");
    auto& client = station.Client;
    client.SetBettingChipValue(1);
    client.SetCurrentBet(RED.X, RED.Y);
    EXPECT_EQ(client.Finali(), -2);
    client.SetCurrentBet(PLAIN17.X, PLAIN17.Y);
    client.AddBet(PLAIN17.X, PLAIN17.Y);  // finals want a single digit
    EXPECT_EQ(Board(station), "");
    EXPECT_EQ(station.Raised("ClientWrongBetTypeNoneGiven"), 1);
    client.AddBet(PLAIN17.X, PLAIN17.Y);
    EXPECT_EQ(Board(station), "17:1") << "the next touch is a plain bet";
}

TEST(GroupBets, NoNumberIsAwaitedAfterAnotherGroupOrTheLastBets) {
    TrialGame station;
    station.GiveCredits(0, 500);
    station.OpenBets(1);
    auto& client = station.Client;
    for (const auto& end : std::vector<std::function<void()>>{
             [&] { client.RedSnake(); }, [&] { client.SetBettingChipValue(CHIP_ERASER); },
             [&] { client.ButtonClear(true); }, [&] { client.DenyBets(); }}) {
        client.SetCurrentBet(RED.X, RED.Y);
        client.MaxBet();
        EXPECT_EQ(client.HighestAwaitedNumber, 36);
        end();
        EXPECT_EQ(client.HighestAwaitedNumber, -1);
    }
}

TEST(GroupBets, HotAndColdNumbersBetNothingWhenTheyCantBeRead) {
    TrialGame station;
    station.GiveCredits(0, 500);
    station.OpenBets(1);
    station.Database.WinNumbers = {7, 7, 7, 7};  // the last games' numbers, for another display
    station.Database.Unreachable = true;
    station.Client.HotNumbers(4);
    station.Client.ColdNumbers(4);
    EXPECT_EQ(Board(station), "");
}

TEST(GroupBets, EveryPatternCostsItsChipsAndPaysByTheBoard) {
    for (bool doubleZero : {false, true}) {
        for (int pattern = 0; pattern < BET_PATTERNS; ++pattern) {
            const TCells& cells = PatternCells(static_cast<EBetPattern>(pattern), doubleZero);
            TrialGame station({}, doubleZero);
            station.GiveCredits(0, 1000);
            station.OpenBets(1);
            station.Client.SetBettingChipValue(2);
            for (const TCell& cell : cells) station.Client._AddBet(cell.X, cell.Y, 2);
            EXPECT_EQ(station.Client.GetClientBetCredit(), 2 * static_cast<int>(cells.size())) << pattern;
            int highest = 0;
            for (int number = 0; number < 38; ++number) {
                int expected = 0;
                for (const TCell& cell : cells)
                    if (BetCells(doubleZero).Numbers(cell.X, cell.Y) >> number & 1)
                        expected +=
                            2 * 36 / __builtin_popcountll(BetCells(doubleZero).Numbers(cell.X, cell.Y));
                EXPECT_EQ(station.Client.GetPossibleWinCredits(number), expected)
                    << pattern << " wins " << number;
                highest = std::max(highest, expected);
            }
            EXPECT_EQ(station.Client.GetClientMaxPossibleWin(), highest) << pattern;
        }
    }
}

TEST(Betting, TheMaximumChipTakesWhatTheBalanceHasInWholeChips) {
    const struct { int coefficient, balance, bet; } cases[] = {{5, 23, 20}, {5, 4, 0}, {3, 1000000, 90}};
    for (const auto& one : cases) {
        TrialGame game;
        game.GiveCredits(0, one.balance);
        game.OpenBets(1);
        game.Client.SetVirtualCreditCoefficient(one.coefficient);
        game.Client.SetBettingChipValue(CHIP_MAX_BET);
        game.Client.AddBet(2, 1);
        EXPECT_EQ(game.Bets.Count(), one.bet) << one.balance;
    }
}

TEST(Betting, NobodyIsAskedForANumberWhenBetsAreClosed) {
    TrialGame game;
    game.Watch("ClientBetsDeniedNoneGiven");
    EXPECT_EQ(game.Client.MagicRing(), -1);
    EXPECT_EQ(game.Raised("ClientBetsDeniedNoneGiven"), 1);
}

}  // namespace
