#include <gtest/gtest.h>

#include "platform/clock.h"
#include "tests/framework/test_application.h"
#include "tests/station/game/trial_game.h"

namespace {

constexpr int GAME = 41;

void BetOn17(TrialGame& station) {
    station.GiveCredits(30, 170);
    station.OpenBets(GAME);
    station.Client.AddBet(12, 3, 10);  // 17
    station.Client.AddBet(15, 7, 40);  // red
    station.Client.DenyBets();
}

TEST(Round, PaysTheStakeAndTheWinOnce) {
    const struct {
        int Number;
        int Win;
    } cases[] = {{17, 360}, {1, 80}, {2, 0}};
    for (const auto& test : cases) {
        TrialGame station;
        BetOn17(station);
        EXPECT_EQ(station.Client.SaveBets(), 0);
        EXPECT_EQ(station.Client.GetClientBetCredit(), 50);
        EXPECT_EQ(station.Database.Credits(TRIAL_STATION), 150);
        EXPECT_EQ(station.Client.CalculateWins(test.Number), test.Win);
        EXPECT_EQ(station.Database.Credits(TRIAL_STATION), 150 + test.Win) << test.Number;
        EXPECT_EQ(station.Database.Account(TRIAL_STATION, COUNTER_RESTRICTED_BETS), 30);
        EXPECT_EQ(station.Database.Account(TRIAL_STATION, COUNTER_GAMES), 1);
        EXPECT_EQ(station.Database.Account(TRIAL_STATION, COUNTER_GAMES_WON), test.Win > 0);
        EXPECT_EQ(station.Client.GetClientLastBet(), 50);
        EXPECT_EQ(station.Client.GetClientLastWin(), test.Win);
    }
}

// What PrepareForBets answers decides whether the bets are placed again by themselves.
TEST(Round, BetsOfAFinishedGameAreNotTakenForInterruptedOnes) {
    TrialGame station;
    BetOn17(station);
    EXPECT_EQ(station.Client.PrepareForBets(), 0);
    BetOn17(station);
    station.Client.SaveBets();
    station.Client.CalculateWins(17);
    EXPECT_EQ(station.Client.PrepareForBets(), 1);
}

TEST(Round, RefusesNumbersThatAreNotOnTheWheel) {
    TrialGame station;
    BetOn17(station);
    station.Client.SaveBets();
    for (int number : {-1, 37, 38, 1000}) EXPECT_LT(station.Client.CalculateWins(number), 0) << number;
    EXPECT_EQ(station.Database.Credits(TRIAL_STATION), 150);
    EXPECT_EQ(station.Client.CalculateWins(17), 360) << "the stake still plays";
}

// Whatever fails while bets close, the player has either a bet that plays or his credits.
TEST(Round, BetsCloseWhollyOrNotAtAll) {
    const struct {
        const char* What;
        std::function<void(TrialGame&)> Arrange;
        bool Saved;
        const char* Action;
    } cases[] = {
        {"nothing fails", [](auto&) {}, true, "ClientAfterBet"},
        {"a conflict in the middle",
         [](auto& s) {
             s.Database.Fault = TTrialDatabase::CONFLICT;
             s.Database.StepsBeforeFault = 4;
         },
         true, "ClientAfterBet"},
        {"a meter fails",
         [](auto& s) {
             s.Database.Fault = TTrialDatabase::CHANGE_REFUSED;
             s.Database.StepsBeforeFault = 4;
         },
         false, "ClientClearBets"},
        {"the transfer fails",
         [](auto& s) {
             s.Database.Fault = TTrialDatabase::CHANGE_REFUSED;
             s.Database.StepsBeforeFault = 0;
         },
         false, "ClientBetsTooLate"},
        {"too late", [](auto& s) { s.Database.TooLate = true; }, false, "ClientBetsTooLate"},
        {"too late, with the limit set to 0",
         [](auto& s) {
             s.Client.Unload();
             s.Database.Parameters["BET_CLOSE_CHECK_TIME_SECONDS"] = 0;
             s.Client.Load(nullptr);
             BetOn17(s);
             s.Database.TooLate = true;
         },
         false, "ClientBetsTooLate"},
        {"below the table's minimum",
         [](auto& s) {
             s.Client.Unload();
             s.Database.Parameters["BET_MIN_PB"] = 51;
             s.Client.Load(nullptr);
             BetOn17(s);
         },
         false, "ClientBetsTableMINLimited"},
        {"the credit has gone elsewhere",
         [](auto& s) {
             s.Database.Now.Counters[{TRIAL_STATION, 11}] = 0;
         },
         false, "ClientClearBets"},
        {"the database is lost before the end",
         [](auto& s) { s.Database.Fault = TTrialDatabase::LOST_BEFORE_COMMIT; }, false, "ClientClearBets"},
        {"the database is lost at the very end",
         [](auto& s) { s.Database.Fault = TTrialDatabase::LOST_AFTER_COMMIT; }, true, "ClientAfterBet"},
    };
    for (const auto& test : cases) {
        TrialGame station;
        BetOn17(station);
        test.Arrange(station);
        const int64_t before = station.Database.Credits(TRIAL_STATION);
        station.Watch(test.Action);
        station.Watch("ForceHistoryImageInCurrentGame");
        station.Client.SaveBets();
        EXPECT_GT(station.Raised(test.Action), 0) << test.What;
        EXPECT_EQ(station.Raised("ForceHistoryImageInCurrentGame") > 0, !test.Saved) << test.What;
        if (std::string(test.Action) == "ClientBetsTableMINLimited") {
            EXPECT_EQ(station.DataOf(test.Action), 51);
        }
        EXPECT_EQ(station.Database.Credits(TRIAL_STATION), before - (test.Saved ? 50 : 0)) << test.What;
        EXPECT_EQ(station.Client.GetPlayerBalance(), station.Database.Credits(TRIAL_STATION)) << test.What;
        EXPECT_EQ(station.Client.GetClientBetCredit(), test.Saved ? 50 : 0) << test.What;
        EXPECT_EQ(station.Client.TableBetValue, test.Saved ? 50 : 0) << test.What;
        EXPECT_EQ(station.Database.Now.StoredBets.size(), test.Saved) << test.What;
        EXPECT_EQ(station.Client.CalculateWins(17), test.Saved ? 360 : 0) << test.What;
    }
}

TEST(Round, ThoseBelowTheTablesMinimumCanBeRepeated) {
    TrialGame station({{"BET_MIN_PB", 51}});
    BetOn17(station);
    station.Client.SaveBets();
    station.OpenBets(2);
    station.Client.RepeatBets();
    EXPECT_EQ(station.Client.GetClientBetCredit(), 50);
}

TEST(Round, BetsOfAnUnknownEndAreLookedUpBeforeTheyWin) {
    for (const bool isStored : {true, false}) {
        TrialGame station;
        BetOn17(station);
        station.Database.Fault =
            isStored ? TTrialDatabase::LOST_AFTER_COMMIT : TTrialDatabase::LOST_BEFORE_COMMIT;
        // The database answers again only when the ball has fallen.
        station.Database.UnreachableAfterFault = true;
        station.Client.SaveBets();
        EXPECT_EQ(station.Bets.Count(), 0);
        EXPECT_EQ(station.Client.CalculateWins(17), STORED_BETS_UNKNOWN);
        station.Database.Unreachable = false;
        EXPECT_EQ(station.Client.CalculateWins(17), isStored ? 360 : 0);
        EXPECT_EQ(station.Database.Credits(TRIAL_STATION), isStored ? 510 : 200);
        EXPECT_EQ(station.Client.TableBetValue, isStored ? 50 : 0);
        EXPECT_EQ(station.Client.BalanceAtBetsClose, isStored ? 150 : 200);
    }
}

TEST(Round, WhoeverHasBetAllIsHereUntilTheDatabaseTellsWhetherItPlays) {
    const StoppedClock clock;
    TrialGame station;
    station.Watch("OnPlayerLeft");
    BetOn17(station);
    station.GiveCredits(30, 20);
    station.Database.Fault = TTrialDatabase::LOST_AFTER_COMMIT;
    station.Database.UnreachableAfterFault = true;
    station.Client.SaveBets();
    station.Database.Unreachable = false;
    platform::AdvanceClock(100000);
    station.Client.Poll();
    station.Client.PrepareForBets();  // the master went into an error
    station.Client.Poll();
    EXPECT_EQ(station.Raised("OnPlayerLeft"), 0);
}

// The station begins its recovery then, and whoever cashed out meanwhile would leave his win to the next one.
TEST(Round, AStakeStaysOnTheTableUntilItsWinIsPaid) {
    for (const bool isPaid : {false, true}) {
        TrialGame station;
        BetOn17(station);
        station.Client.SaveBets();
        station.Database.Fault =
            isPaid ? TTrialDatabase::LOST_AFTER_COMMIT : TTrialDatabase::LOST_BEFORE_COMMIT;
        EXPECT_EQ(station.Client.CalculateWins(17), -360);
        EXPECT_EQ(station.Client.PrepareForBets(), isPaid) << "what was played is no lost bet";
        EXPECT_EQ(station.Client.GetClientBetCredit(), isPaid ? 0 : 50);
        station.Client.UnregisterClient(GAME);
        EXPECT_EQ(station.Client.GetClientBetCredit(), 0);
    }
}

// The database was away when bets closed, so the master plays the game again, with all bets.
TEST(Round, RefusedBetsAreThoseOfTheGameThatIsPlayedAgain) {
    for (const bool isKnown : {true, false}) {
        TrialGame station;
        BetOn17(station);
        station.Watch("ClientBetsTooLate");
        station.Database.Fault = TTrialDatabase::LOST_BEFORE_COMMIT;
        station.Database.UnreachableAfterFault = !isKnown;
        station.Client.SaveBets();
        EXPECT_EQ(station.Raised("ClientBetsTooLate"), isKnown)
            << "only who surely has his stake back is told so";
        station.Database.Unreachable = false;
        EXPECT_EQ(station.Client.PrepareForBets(), 0);
        station.Client.PrepareForBets();
        station.Client.AllowBets();
        station.Client.RepeatBets();
        EXPECT_EQ(station.Client.GetClientBetCredit(), 50);
        station.Client.DenyBets();
        station.Client.SaveBets();
        EXPECT_EQ(station.Client.CalculateWins(17), 360);
        EXPECT_EQ(station.Database.Credits(TRIAL_STATION), 510);
    }
}

// The player moved it from 17 to 20 at the last moment.
TEST(Round, AMovedChipIsBetOnceWhenItsGameIsPlayedAgain) {
    for (const bool isRefused : {true, false}) {
        TrialGame station;
        BetOn17(station);
        station.Client.AllowBets();
        station.Client.MoveBet(12, 3, 14, 3);
        station.Client.DenyBets();
        station.Database.TooLate = true;
        if (isRefused) station.Client.SaveBets();
        station.Client.PrepareForBets();
        station.Client.AllowBets();
        station.Client.RepeatBets();
        EXPECT_EQ(station.Client.GetBet(12, 3), 0) << isRefused;
        EXPECT_EQ(station.Client.GetClientBetCredit(), 50) << isRefused;
    }
}

TEST(Round, AWinAboveTheCeilingCallsTheAttendant) {
    TrialGame station({{"MAX_CREDITS", 1000}});
    station.Watch("DoHandpay");
    station.GiveCredits(0, 900);
    EXPECT_EQ(station.Client.WinCreditsPayin("Jackpot Win", 180), 0);
    EXPECT_EQ(station.Client.GetPlayerBalance(), 1080);
    EXPECT_EQ(station.DataOf("DoHandpay"), 80);
    EXPECT_EQ(station.Client.GetClientLock(), LOCK_HANDPAY_PENDING);

    station.Database.Fault = TTrialDatabase::CHANGE_REFUSED;
    station.Database.StepsBeforeFault = 1;
    EXPECT_NE(station.Client.WinCreditsPayin("Jackpot Win", 180), 0);
    EXPECT_EQ(station.Database.Credits(TRIAL_STATION), 1080);
    EXPECT_EQ(station.Database.Account(TRIAL_STATION, LIFETIME_COUNTER_WIN), 180);
    EXPECT_EQ(station.Raised("DoHandpay"), 1);
}

TEST(Round, ANegativeCeilingIsNone) {
    TrialGame station({{"MAX_CREDITS", -5}});
    EXPECT_EQ(station.Client.WinCreditsPayin("Jackpot Win", 180), 0);
    EXPECT_EQ(station.Client.GetClientLock(), LOCK_NONE);
}

// Lost chips lie on the table until the next game, and refuse any choice.
TEST(Round, OffersANewPlayerHisChoiceWhenTheTableIsEmpty) {
    const struct {
        const char* Credit;
        int Rest, Minimum, PaidIn;
        bool IsOffered;
    } cases[] = {
        {"all lost", 0, 1, 0, false},
        {"all lost, and fed", 0, 1, 100, true},
        {"a rest to play on with", 20, 20, 100, false},
        {"a rest below the minimum", 19, 20, 0, true},
        {"such a rest, and fed", 19, 20, 100, true},
    };
    for (const auto& test : cases) {
        TrialGame station;
        BetOn17(station);
        station.GiveCredits(30, 20 + test.Rest);
        station.Client.SaveBets();
        station.Client.CalculateWins(2);
        station.Bets.pCurrentStake->StakeValue = test.Minimum;
        station.RunActions();
        station.Watch("VirtualCreditSelectShow");
        if (test.PaidIn) station.Client.PayIN(MCID_KEY_CASHABLE, test.PaidIn / 100.0, 1, nullptr, false);
        EXPECT_EQ(station.Raised("VirtualCreditSelectShow"), 0) << test.Credit;
        station.Client.UnregisterClient(GAME);
        station.OpenBets(GAME + 1);
        station.Client._getClientCredit();
        EXPECT_EQ(station.Raised("VirtualCreditSelectShow"), test.IsOffered) << test.Credit;
        // What can't be bet stays for the next player.
        station.Client.PayIN(MCID_KEY_CASHABLE, 1, 1, nullptr, false);
        const bool isAnother = test.Rest < test.Minimum && test.PaidIn == 0;
        EXPECT_EQ(station.Raised("VirtualCreditSelectShow"), test.IsOffered + isAnother) << test.Credit;
    }
}

TTrialDatabase::TContents PowerCutAfterBetsClose() {
    TrialGame station;
    BetOn17(station);
    station.Client.SaveBets();
    return station.Database.Now;
}

TEST(Recovery, StoredBetsPlayOn) {
    auto station = TrialGame::AfterPowerCut(PowerCutAfterBetsClose());
    // Neither an open door nor new limits take a bet away that was paid for.
    station->Client.LockClient(LOCK_DOOR_OPEN);
    station->Bets.pCurrentStake->MaxWinPB = 1;
    EXPECT_EQ(station->Client.RecoverBets(), 0);
    EXPECT_EQ(station->Client.GetClientBetCredit(), 50);
    EXPECT_EQ(station->Client.TableBetValue, 50);
    EXPECT_EQ(station->Client.GetClientLock(), LOCK_DOOR_OPEN);
    // Nobody cashes out while it waits for its game.
    station->Client.PrepareForBets();
    EXPECT_EQ(station->Client.GetClientBetCredit(), 50);
    EXPECT_EQ(station->Client.RecoverBets(), 0);
    EXPECT_EQ(station->Client.CalculateWins(17), 360);
    EXPECT_EQ(station->Client.GetClientBetCredit(), 0);
    EXPECT_EQ(station->Database.Credits(TRIAL_STATION), 510);
}

TEST(Recovery, StakesComeBackOnce) {
    const struct {
        const char* What;
        TTrialDatabase::TFault Fault;
        int Steps;
        bool Restored;
    } cases[] = {
        {"nothing fails", TTrialDatabase::NOTHING, 0, true},
        {"the transfer fails", TTrialDatabase::CHANGE_REFUSED, 0, false},
        {"the stored bets can't be erased", TTrialDatabase::CHANGE_REFUSED, 2, false},
        {"the database is lost before the end", TTrialDatabase::LOST_BEFORE_COMMIT, 0, false},
    };
    for (const auto& test : cases) {
        auto station = TrialGame::AfterPowerCut(PowerCutAfterBetsClose());
        station->Database.Fault = test.Fault;
        station->Database.StepsBeforeFault = test.Steps;
        EXPECT_EQ(station->Client.RestoreBetsCredit(false) == 0, test.Restored) << test.What;
        EXPECT_EQ(station->Database.Credits(TRIAL_STATION), test.Restored ? 200 : 150) << test.What;
        EXPECT_EQ(station->Database.Now.StoredBets.empty(), test.Restored) << test.What;
        EXPECT_EQ(station->Bets.Count(), 0) << test.What;
        EXPECT_EQ(station->Client.GetClientBetCredit(), test.Restored ? 0 : 50) << test.What;
        // The next try finishes what is left to do.
        station->Client.RestoreBetsCredit(false);
        EXPECT_EQ(station->Database.Credits(TRIAL_STATION), 200) << test.What;
        EXPECT_EQ(station->Database.Credits(TRIAL_WHEEL), 0) << test.What;
    }
}

TEST(Recovery, KeptBetsArePaidForAgain) {
    auto station = TrialGame::AfterPowerCut(PowerCutAfterBetsClose());
    for (const bool isAtCommit : {false, true}) {  // bets have closed meanwhile
        station->Database.TooLate = !isAtCommit;
        if (isAtCommit) station->Database.Fault = TTrialDatabase::LATE;
        const int refused = station->Client.RestoreBetsCredit(true);
        EXPECT_TRUE(refused < 0 && refused != BETS_TAKEN_BY_MACHINE) << refused;
        EXPECT_EQ(station->Database.Credits(TRIAL_STATION), 150);
    }
    EXPECT_EQ(station->Client.RestoreBetsCredit(true), 0);
    EXPECT_EQ(station->Client.GetClientPlayCredit(), 200);
    station->Client.PrepareForBets();
    station->Client.AllowBets();
    EXPECT_EQ(station->Client.RepeatBets(), 1);
    EXPECT_EQ(station->Client.GetClientPlayCredit(), 150);
    station->Client.SaveBets();
    EXPECT_EQ(station->Database.Credits(TRIAL_STATION), 150);
}

// They were legal when they were made, whatever the station knows of limits and denominations by now.
TEST(Recovery, KeptBetsAreOnlyGivenUpWhereMoneyMoves) {
    const struct {
        short Lock;
        bool ArePlaced;
    } cases[] = {{LOCK_NONE, true},      {LOCK_HANDPAY_REQUESTED, true}, {LOCK_BILL_ACCEPTOR_ERROR, true},
                 {LOCK_DOOR_OPEN, true}, {LOCK_TRANSACTION, false},      {LOCK_HANDPAY_PENDING, false},
                 {LOCK_HOPPER, false}};
    for (const auto& test : cases) {
        auto station = TrialGame::AfterPowerCut(PowerCutAfterBetsClose());
        station->Watch("ClientBetsTooLate");
        station->Client.SetVirtualCreditCoefficient(1);  // the player's screen begins with the first one
        station->Bets.pCurrentStake->MaxBet[BET_PLAIN] = 3;
        ASSERT_EQ(station->Client.RestoreBetsCredit(true), 0);
        station->Client.LockClient(test.Lock);
        station->Client.PrepareForBets();
        station->Client.AllowBets();
        station->Client.PlaceBetsAgain();
        EXPECT_EQ(station->Client.GetClientBetCredit(), test.ArePlaced ? 50 : 0) << test.Lock;
        EXPECT_EQ(station->Client.GetClientLock(), test.Lock);
        EXPECT_EQ(station->Raised("ClientBetsTooLate"), 0) << "the lock's text would cover it";
        station->Client.UnlockClient();
        station->RunActions();
        EXPECT_EQ(station->Raised("ClientBetsTooLate"), !test.ArePlaced) << test.Lock;
        EXPECT_TRUE(station->Bets.LimitsEnabled);
    }
}

// The cover is lifted again before they lie there, and meanwhile the table is empty.
TEST(Recovery, ChipsThatTwoErrorsTookOffAreBetWithTheirPlayersMoneyAlone) {
    const struct {
        const char* Meanwhile;
        std::function<void(TrialGame&)> Happens;
        bool ArePlaced;
    } cases[] = {
        {"nothing", [](auto&) {}, true},
        {"the error comes while bets reopen",
         [](auto& s) {
             s.Client.AllowBets();
             s.Master.Phase = 81;
             s.Client.PlaceBetsAgain();
             s.Master.Phase = 22;
         },
         true},
        {"a coin falls in", [](auto& s) { s.Client.PayIN(MCID_KEY_CASHABLE, 1, 1, nullptr, false); }, true},
        {"he wins the jackpot", [](auto& s) { s.Client.WinCreditsPayin("Jackpot", 100); }, true},
        {"he cashes out, and the next player pays in", [](auto& s) { s.GiveCredits(0, 500); }, false},
        {"he cashes out, and the next player pays in as much",
         [](auto& s) {
             s.Client.PayOUT(MCID_KEY_PLAYABLE, 30, 0);
             s.Client.PayOUT(MCID_KEY_CASHABLE, 170, 0);
             s.Client.PayIN(MCID_KEY_CASHABLE, 2, 1, nullptr, false);
         },
         false},
        {"a chip gets another value", [](auto& s) { s.Client.SetVirtualCreditCoefficient(10); }, false},
    };
    for (const auto& test : cases) {
        TrialGame station;
        station.Watch("ClientBetsTooLate");
        BetOn17(station);
        EXPECT_EQ(station.Client.PrepareForBets(), 0);
        test.Happens(station);
        EXPECT_EQ(station.Client.PrepareForBets(), 0) << test.Meanwhile;
        station.Client.PrepareForBets();
        station.Client.AllowBets();
        station.Client.PlaceBetsAgain();
        EXPECT_EQ(station.Client.GetClientBetCredit(), test.ArePlaced ? 50 : 0) << test.Meanwhile;
        EXPECT_EQ(station.Raised("ClientBetsTooLate"), !test.ArePlaced) << test.Meanwhile;
    }
}

TEST(Recovery, WhoeverIsPaidOutInAnInterruptionTakesHisChipsAlong) {
    for (const bool isPaused : {false, true}) {
        TrialGame station;
        station.Watch("DoHandpay");
        BetOn17(station);
        if (isPaused)
            station.Master.Phase = 0;
        else
            brix2::pApp->GenerateAction("SAEnterErrorGameError");
        station.RunActions();
        station.Client.StartHandpayPayout();
        EXPECT_EQ(station.Raised("DoHandpay"), 1);
        EXPECT_EQ(station.DataOf("DoHandpay"), 0) << "all he has";
        EXPECT_EQ(station.Client.GetClientPlayCredit(), 200);

        station.Master.Phase = 22;
        station.Client.PrepareForBets();
        station.Client.AllowBets();
        station.Client.PlaceBetsAgain();
        EXPECT_EQ(station.Client.GetClientBetCredit(), 0);
    }
}

// It asks nobody, and knows nothing of chips.
TEST(Recovery, ATransferOfTheHostLeavesTheNextPlayerNoChips) {
    for (const bool isPaused : {false, true}) {
        TrialGame station;
        BetOn17(station);
        if (isPaused)
            station.Master.Phase = 0;
        else
            brix2::pApp->GenerateAction("SAEnterErrorGameError");
        station.RunActions();
        station.Client.PayOUT(MCID_AFT_CASHABLE, 170, 0);
        station.Client.PayOUT(MCID_AFT_PLAYABLE, 30, 0);
        station.GiveCredits(0, 500);
        EXPECT_EQ(station.Client.GetClientPlayCredit(), 500);
        station.Client.SaveBets();
        EXPECT_EQ(station.Database.Credits(TRIAL_STATION), 500);
    }
}

// Bets have closed, the wheel is in error, and he takes what he has left.
TEST(Recovery, TheStakeOfAPlayerWhoWasPaidAndHasLeftStaysAsCredit) {
    for (const bool isRestarted : {false, true}) {
        for (const int paid : {0, 120}) {
            auto station = std::make_unique<TrialGame>();
            BetOn17(*station);
            station->Client.SaveBets();
            if (paid != 0) station->Client.PayOUT(MCID_KEY_CASHABLE, paid, 0);
            if (isRestarted) {
                const TTrialDatabase::TContents contents = station->Database.Now;
                station.reset();
                station = TrialGame::AfterPowerCut(contents);
            }
            station->Client.PrepareForBets();
            ASSERT_EQ(station->Client.RestoreBetsCredit(true), 0);
            station->Client.PrepareForBets();
            station->Client.AllowBets();
            station->Client.PlaceBetsAgain();
            EXPECT_EQ(station->Client.GetClientBetCredit(), paid == 0 ? 50 : 0) << isRestarted;
            EXPECT_EQ(station->Database.Credits(TRIAL_STATION), 200 - paid);
        }
    }
}

// It can come as soon as the wheel's error is over, and that is before the stake is given back.
TEST(Recovery, TheNextPlayersMoneyDoesNotBetTheStakeThatTheLastOneLeft) {
    TrialGame station;
    BetOn17(station);
    station.Client.SaveBets();
    station.Client.PayOUT(MCID_KEY_CASHABLE, 150, 0);
    station.RunActions();
    station.Client.PayIN(MCID_KEY_CASHABLE, 5, 1, nullptr, false);
    station.Client.PrepareForBets();
    ASSERT_EQ(station.Client.RestoreBetsCredit(true), 0);
    station.Client.PrepareForBets();
    station.Client.AllowBets();
    station.Client.PlaceBetsAgain();
    EXPECT_EQ(station.Client.GetClientBetCredit(), 0);
    EXPECT_EQ(station.Database.Credits(TRIAL_STATION), 550);
}

TEST(Recovery, APlayerWhoBetsBeforeHisChipsAreBackReadsThatTheyAreGone) {
    TrialGame station;
    station.Watch("ClientBetsTooLate");
    BetOn17(station);
    station.Client.PrepareForBets();
    station.Client.AllowBets();
    station.Client.AddBet(12, 3, 10);
    station.Client.PlaceBetsAgain();
    EXPECT_EQ(station.Client.GetClientBetCredit(), 10);
    EXPECT_EQ(station.Raised("ClientBetsTooLate"), 1);
}

// It would open over bets that are about to be placed again.
TEST(Recovery, AReturnedStakeOffersTheDenominationOnlyOnAnEmptyTable) {
    for (const bool areKept : {true, false}) {
        TrialGame station;
        BetOn17(station);
        station.GiveCredits(30, 20);
        station.Client.SaveBets();
        station.Client.PrepareForBets();
        station.RunActions();
        station.Watch("VirtualCreditSelectShow");
        ASSERT_EQ(station.Client.RestoreBetsCredit(areKept), 0);
        EXPECT_EQ(station.Raised("VirtualCreditSelectShow"), !areKept);
    }
}

TEST(Recovery, NoChoiceIsOfferedBeforeTheStoredBetsHavePlayed) {
    for (const bool areOpen : {true, false}) {
        auto station = TrialGame::AfterPowerCut(PowerCutAfterBetsClose());
        station->Watch("VirtualCreditSelectShow");
        station->Client.PrepareForBets();
        station->Client._getClientCredit();
        if (areOpen) {
            station->Client.RestoreBetsCredit(true);
            station->Client.PrepareForBets();
            station->Client.AllowBets();
            station->Client.PlaceBetsAgain();
            station->Client.DenyBets();
            station->Client.SaveBets();
        } else {
            station->Client.RecoverBets();
        }
        station->Client.CalculateWins(2);
        EXPECT_EQ(station->Raised("VirtualCreditSelectShow"), 0) << areOpen;
        station->Client.UnregisterClient(GAME);
        station->OpenBets(GAME + 1);
        EXPECT_GE(station->Raised("VirtualCreditSelectShow"), 1) << areOpen;
    }
}

// The accounting host reads it at the end of a game that never got a number.
TEST(Recovery, AReturnedStakeIsTheGamesWin) {
    TrialGame station;
    BetOn17(station);
    station.Client.SaveBets();
    station.Client.CalculateWins(17);
    EXPECT_EQ(station.Client.GetClientLastWin(), 360);
    BetOn17(station);
    station.Client.SaveBets();
    station.Database.Fault = TTrialDatabase::LOST_AFTER_COMMIT;
    EXPECT_LT(station.Client.RestoreBetsCredit(false), 0);
    EXPECT_EQ(station.Client.RestoreBetsCredit(false), 1) << "it is back already";
    EXPECT_EQ(station.Client.GetClientLastWin(), 50);
}

TEST(Recovery, AnUnreadableDatabaseIsNoAnswer) {
    auto station = TrialGame::AfterPowerCut(PowerCutAfterBetsClose());
    station->Database.Unreachable = true;
    EXPECT_LT(station->Client.RecoverBets(), 0);
    EXPECT_LT(station->Client.RestoreBetsCredit(false), 0);
    station->Database.Unreachable = false;
    station->Database.Now.StoredBets.clear();
    EXPECT_EQ(station->Client.RecoverBets(), 1);
}

}  // namespace
