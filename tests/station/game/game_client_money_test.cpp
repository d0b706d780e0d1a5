#include <gtest/gtest.h>

#include <random>

#include "framework/my_utils.h"
#include "link/client/file_param_script.h"

#include "tests/station/game/trial_game.h"

namespace {

TEST(Credits, AreNeverMadeOrLostByFractions) {
    const struct {
        TCreditRate Rate;
        double Money;
        long long Credits;
    } cases[] = {
        {{1, 100}, 2.5, 250},    {{1, 100}, 0.29, 29},   {{1, 100}, 1.15, 115},
        {{1, 100}, 19.99, 1999}, {{1, 100}, 2.509, 250}, {{1, 100}, -1.0, 0},
        {{1, 1}, 0.999, 0},      {{5, 100}, 1.0, 20},    {{1, 100}, 1e9 + 0.29, 100000000029},
        {{1, 20}, 0.05, 1},
    };
    for (const auto& test : cases)
        EXPECT_EQ(MoneyToCredit(test.Rate, test.Money), test.Credits) << test.Money;
    for (int credits = 0; credits <= 100000; ++credits)
        ASSERT_EQ(MoneyToCredit({1, 100}, CreditToMoney({1, 100}, credits)), credits);
}

TEST(Credits, WithoutARateCountOneToOne) {
    TrialGame station({{"BILL_CURRENCY_TO_CREDIT", 0}, {"BILL_CREDIT_TO_CURRENCY", -5}});
    EXPECT_EQ(station.Client.MoneyToCredit(7), 7);
    EXPECT_EQ(station.Client.CreditToMoney(7), 7);
}

TEST(Credits, VirtualOnesAreRoundedDown) {
    EXPECT_EQ(CreditToVirtualCredit(5, 25), 5);
    EXPECT_EQ(CreditToVirtualCredit(5, 27), 5);
    EXPECT_EQ(CreditToVirtualCredit(5, -7), -1);
    EXPECT_EQ(CreditToVirtualCredit(0, 27), 27);
    EXPECT_EQ(VirtualCreditToCredit(5, 3), 15);
}

TEST(Locks, KeepTheReasonThatIsStillThere) {
    const struct {
        int Present;
        const char* Accepted;  // codes 0 to 9
        bool IsPayoutUnsettled = false;
    } cases[] = {{0, "0123456789"}, {1, "39"}, {2, "39"},          {3, "9"},
                 {4, ""},           {5, "39"}, {6, "39"},          {7, "0123456789"},
                 {8, "0123456789"}, {9, ""},   {7, "034679", true}};
    for (const auto& test : cases) {
        std::string accepted;
        for (int code = 0; code <= 9; ++code) {
            TrialGame station;
            station.Client.LockClient(test.Present);
            station.Money.Doubt.IsOrdered = test.IsPayoutUnsettled;
            if (station.Client.LockClient(code) == 0) accepted += std::to_string(code);
        }
        EXPECT_EQ(accepted, test.Accepted) << "lock " << test.Present;
    }
}

TEST(Locks, AreHeldByOpenDoorsAndMissingCounters) {
    TrialGame station;
    station.Cabinet.OpenDoors = DOOR_LOGIC;
    station.Cabinet.CountersReady = false;
    station.Client.LockClient(LOCK_DOOR_OPEN);
    EXPECT_FALSE(station.Client.IsPayinPossible());
    station.Client.UnlockClient();
    EXPECT_EQ(station.Client.GetClientLock(), LOCK_DOOR_OPEN);
    station.Client.LockClient(LOCK_MECHANICAL_COUNTERS);
    station.Client.UnlockClient();
    EXPECT_EQ(station.Client.GetClientLock(), LOCK_MECHANICAL_COUNTERS);
    station.Cabinet.CountersReady = true;
    station.Client.UnlockClient();
    EXPECT_EQ(station.Client.GetClientLock(), LOCK_NONE);
    EXPECT_TRUE(station.Client.IsPayinPossible());
}

// Whatever else has locked the station ends by its own rules first.
TEST(Locks, OutOfOrderComesAfterEveryOther) {
    const auto lockBy = [](int lock) { return [lock](TrialGame& s) { s.Client.LockClient(lock); }; };
    const struct {
        const char* What;
        std::function<void(TrialGame&)> Lock;
        int Expected = LOCK_OUT_OF_ORDER;
        std::function<void(TrialGame&)> Mend = {};  // what still holds the lock
    } cases[] = {
        {"a free station", lockBy(LOCK_NONE)},
        {"locked by its player or by an order", lockBy(LOCK_HANDPAY_REQUESTED), LOCK_HANDPAY_REQUESTED},
        {"locked by the accounting host", [](TrialGame& s) { s.Client.LockForHost(); }},
        {"... but the value of a credit has changed",
         [](TrialGame& s) {
             s.Client.LockClient(LOCK_HANDPAY_REQUESTED);
             s.Client.NeedsRestart = true;
         }},
        {"a transaction", lockBy(LOCK_TRANSACTION)},
        {"a hand pay", lockBy(LOCK_HANDPAY_PENDING)},
        {"a bill error", lockBy(LOCK_BILL_ACCEPTOR_ERROR)},
        {"an open door",
         [](TrialGame& s) {
             s.Client.LockClient(LOCK_DOOR_OPEN);
             s.Cabinet.OpenDoors = DOOR_BIG;
         },
         LOCK_DOOR_OPEN, [](TrialGame& s) { s.Cabinet.OpenDoors = 0; }},
        {"coins that fall",
         [](TrialGame& s) {
             s.Client.LockClient(LOCK_HOPPER);
             s.Money.Doubt.IsOrdered = true;
         },
         LOCK_HOPPER, [](TrialGame& s) { s.Money.Doubt.IsOrdered = false; }},
        {"coins that fall behind a bill error",
         [](TrialGame& s) {
             s.Client.LockClient(LOCK_BILL_ACCEPTOR_ERROR);
             s.Money.Doubt.IsOrdered = true;
         },
         LOCK_HOPPER, [](TrialGame& s) { s.Money.Doubt.IsOrdered = false; }},
        {"missing meters",
         [](TrialGame& s) {
             s.Client.LockClient(LOCK_MECHANICAL_COUNTERS);
             s.Cabinet.CountersReady = false;
         },
         LOCK_MECHANICAL_COUNTERS, [](TrialGame& s) { s.Cabinet.CountersReady = true; }},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.What);
        TrialGame station;
        station.Watch("OnClientOutOfOrderLock");
        test.Lock(station);
        brix2::pApp->SetParam("OUT_OF_ORDER", 1);
        station.Client.UnlockClient();
        EXPECT_EQ(station.Client.GetClientLock(), test.Expected);
        if (test.Mend) {
            test.Mend(station);
            station.Client.UnlockClient();
            EXPECT_EQ(station.Client.GetClientLock(), LOCK_OUT_OF_ORDER);
        }
        EXPECT_EQ(station.Raised("OnClientOutOfOrderLock"), 1);
        EXPECT_FALSE(station.Client.IsPayinPossible());

        brix2::pApp->SetParam("OUT_OF_ORDER", 0);
        station.Client.NeedsRestart = false;
        station.Client.UnlockClient();
        EXPECT_EQ(station.Client.GetClientLock(), LOCK_NONE);
        EXPECT_TRUE(station.Client.IsPayinPossible() && station.Client.IsPayoutPossible());
    }
}

TEST(Payin, BooksOnceOrNotAtAll) {
    const struct {
        const char* What;
        TTrialDatabase::TFault Fault;
        int Steps;
        bool Booked;
    } cases[] = {
        {"nothing goes wrong", TTrialDatabase::NOTHING, 0, true},
        {"another program holds the row", TTrialDatabase::CONFLICT, 0, true},
        {"... after the money was booked", TTrialDatabase::CONFLICT, 1, true},
        {"the meter can't count", TTrialDatabase::CHANGE_REFUSED, 1, false},
        {"the commit fails", TTrialDatabase::LOST_BEFORE_COMMIT, 0, false},
    };
    for (const auto& test : cases) {
        TrialGame station;
        station.Watch("OnPayIN");
        station.Watch("OnErrorPayIN");
        station.Database.Fault = test.Fault;
        station.Database.StepsBeforeFault = test.Steps;
        long credits = 0;
        const int result = station.Client.PayIN(MCID_KEY_CASHABLE, 19.99, 1, &credits, false);
        EXPECT_EQ(result == 0, test.Booked) << test.What;
        EXPECT_EQ(station.Database.Credits(TRIAL_STATION), test.Booked ? 1999 : 0) << test.What;
        EXPECT_EQ(station.Database.Account(TRIAL_STATION, LIFETIME_COUNTER_IN), test.Booked ? 1999 : 0)
            << test.What;
        EXPECT_EQ(station.Client.GetPlayerBalance(), test.Booked ? 1999 : 0) << test.What;
        EXPECT_EQ(station.Raised("OnPayIN"), test.Booked) << test.What;
        EXPECT_EQ(station.Raised("OnErrorPayIN"), !test.Booked) << test.What;
    }
}

// The player is told of bills only.
TEST(Payin, ACoinThatFallsInWhileABillIsStackedDoesNotStandForIt) {
    constexpr int COIN = 3000, BILL = 2002;
    TrialGame station;
    const int bill = station.Client.PayIN(BILL, 20, 0, nullptr, false);
    const int coin = station.Client.PayIN(COIN, 1, 0, nullptr, true);
    EXPECT_EQ(station.Client.ConfirmPayIN(coin, true), 100);
    EXPECT_EQ(station.Client.GetLastMonConvID(), COIN);
    EXPECT_EQ(station.Client.ConfirmPayIN(bill, true), 2000);
    EXPECT_NE(station.Client.GetLastMonConvID(), COIN);
}

TEST(Payin, AStackedBillIsCreditedWhateverHappens) {
    TrialGame station;
    station.Client.LockClient(LOCK_DOOR_OPEN);
    EXPECT_EQ(station.Client.PayIN(2000, 10, 1, nullptr, false), -4);
    EXPECT_EQ(station.Client.PayIN(2000, 10, 1, nullptr, true), 0);
    EXPECT_EQ(station.Database.Credits(TRIAL_STATION), 1000);

    const int id = station.Client.PayIN(2002, 20, 0, nullptr, true);
    EXPECT_EQ(station.Client.getPendingMCID(), id);
    EXPECT_EQ(station.Database.Credits(TRIAL_STATION), 1000) << "not before it's in the stacker";
    // The database keeps the confirmation, but its answer is lost.
    station.Database.Fault = TTrialDatabase::LOST_AFTER_COMMIT;
    EXPECT_EQ(station.Client.ConfirmPayIN(id, true), -1);
    EXPECT_TRUE(station.Client.isPayinPending());
    EXPECT_GE(station.Client.ConfirmPayIN(id, true), 0);
    EXPECT_FALSE(station.Client.isPayinPending());
    EXPECT_EQ(station.Client.ConfirmPayIN(id, true), -1);
    EXPECT_EQ(station.Database.Credits(TRIAL_STATION), 3000);
    EXPECT_EQ(station.Database.Account(TRIAL_STATION, LIFETIME_COUNTER_IN), 3000);
}

TEST(Payin, AlarmsCanNotCarryCommands) {
    TrialGame station({{"PAY_IN_ALARM", 5000}});
    brix2::pApp->SetParam("PlaystationName", "Bob's \"$(reboot)\"");
    station.Client.PayIN(2000, 49.99, 1, nullptr, false);
    EXPECT_TRUE(station.Master.Scripts.empty());
    station.Client.PayIN(2000, 50, 1, nullptr, false);
    ASSERT_EQ(station.Master.Scripts.size(), 2u);
    EXPECT_EQ(station.Master.Scripts[0],
              GuardedScript("echo 'Bob'\\''s \"$(reboot)\" paid in " + MyUtils::currency2string(50) +
                            " EUR' | " + FileWord("/Wheelhost/send_email_to_all.sh") + " 'Payin warining'"));
    EXPECT_EQ(station.Master.Messages.size(), 1u);
}

TEST(Payout, GoesToTheFirstPayerThatCan) {
    const struct {
        const char* What;
        std::map<std::string, int64_t> Parameters;
        bool Hopper;
        bool Online;
        int Credits;
        const char* Payer;
        intptr_t Amount;
        int Lock;
        bool IsBelowACoin = false;
        int CoinCents = 100;
    } cases[] = {
        {"hopper", {}, true, true, -1, "HOPER_CashoutButtonPressed", 300, LOCK_HOPPER},
        {"less than a coin", {}, true, true, 97, "ONLINE_CashoutButtonPressed", 97, LOCK_TRANSACTION},
        {"less than a coin, and only hoppers", {}, true, false, 97, "DoHandpay", 0, LOCK_NONE, true},
        {"less than one of the hopper's coins", {}, true, false, 197, "DoHandpay", 0, LOCK_NONE, true, 200},
        {"cents, and no hopper", {}, false, false, 97, "DoHandpay", 0, LOCK_HANDPAY_PENDING},
        {"accounting system", {}, false, true, 100, "ONLINE_CashoutButtonPressed", 100, LOCK_TRANSACTION},
        {"attendant", {}, false, false, -1, "DoHandpay", 0, LOCK_HANDPAY_PENDING},
        {"more than machines may pay",
         {{"PAYOUT_FORCE_HANDPAY_TRESHOLD_CENTS", 100}},
         true,
         true,
         150,
         "DoHandpay",
         0,
         LOCK_HANDPAY_PENDING},
        {"a limit below the value of a credit",
         {{"PAYOUT_FORCE_HANDPAY_TRESHOLD_CENTS", 5000},
          {"BILL_CURRENCY_TO_CREDIT", 100},
          {"BILL_CREDIT_TO_CURRENCY", 1}},
         true,
         true,
         1,
         "DoHandpay",
         0,
         LOCK_HANDPAY_PENDING},
        {"nothing to pay", {}, true, true, 0, "HOPER_CashoutButtonPressed", 0, LOCK_NONE},
    };
    for (const auto& test : cases) {
        TrialGame station(test.Parameters);
        if (test.Hopper) station.Watch("HOPER_CashoutButtonPressed");
        if (test.Online) station.Watch("ONLINE_CashoutButtonPressed");
        station.Watch("DoHandpay");
        station.Watch("PayoutBelowACoin");
        station.Money.HopperPays = test.Hopper;
        station.Money.CoinCents = test.CoinCents;
        station.GiveCredits(0, 300);
        station.Client.StartUnattendedPayOUT(test.Credits);
        EXPECT_EQ(station.Raised(test.Payer), test.Lock != LOCK_NONE) << test.What;
        EXPECT_EQ(station.DataOf(test.Payer), test.Amount) << test.What;
        EXPECT_EQ(station.Client.GetClientLock(), test.Lock) << test.What;
        EXPECT_EQ(station.Raised("PayoutBelowACoin"), test.IsBelowACoin) << test.What;
    }
}

// The menu locks the station before it pays, and that switches payouts off.
TEST(Payout, AnAttendantMayPayWhereErrorsForbidItButNotWhileThereIsOne) {
    TrialGame station({{"ALLOW_PAYOUT_WHILE_ERROR", 0}});
    station.GiveCredits(0, 300);
    const auto pay = [&] { return station.Client.PayOUT(MCID_KEY_CASHABLE, 100, 0); };
    station.Client.StartHandpayPayout();
    EXPECT_EQ(pay(), -4);
    station.Client.LockClient(LOCK_HANDPAY_PENDING);
    EXPECT_EQ(pay(), 0);
    brix2::pApp->GenerateAction("SAEnterErrorGameError");
    station.RunActions();
    EXPECT_EQ(pay(), -4);
    brix2::pApp->GenerateAction("SAExitErrorGameError");
    station.RunActions();
    EXPECT_EQ(pay(), 0);
}

TEST(Payout, NeverHandsOutWhatLiesOnTheTable) {
    TrialGame station;
    station.Watch("HOPER_CashoutButtonPressed");
    station.Watch("ClientBetsDeniedNoneGiven");
    station.Money.HopperPays = true;
    station.GiveCredits(0, 300);
    station.OpenBets(1);
    station.Client.AddBet(12, 3, 20);
    station.Master.Phase = 24;
    station.Client.StartUnattendedPayOUT(-1);
    EXPECT_EQ(station.DataOf("HOPER_CashoutButtonPressed"), 280);
    // The coins have fallen; then a door opens, and bets close.
    station.Client.LockClient(LOCK_DOOR_OPEN);
    station.Client.DenyBets();
    station.Client.SaveBets();
    EXPECT_EQ(station.Client.PayOUT(3000, 280, 0), 0);
    EXPECT_EQ(station.Client.PayOUT(MCID_KEY_CASHABLE, 1, 0), -4);
    EXPECT_EQ(station.Raised("ClientBetsDeniedNoneGiven"), 0) << "it would stand in place of what was paid";
    EXPECT_EQ(station.Database.Credits(TRIAL_STATION), 0);
    EXPECT_EQ(station.Database.Credits(TRIAL_WHEEL), 20);
}

TEST(Payout, LeavesTheNextPlayerHisChoiceAndNoBetsToUndo) {
    for (const int left : {0, 50, 150}) {  // that is no coin
        TrialGame station;
        station.Money.CoinCents = 200;
        station.GiveCredits(0, 300);
        station.OpenBets(1);
        station.Client.AddBet(12, 3, 20);
        station.Client.ClrBets();
        station.Client.PayOUT(MCID_KEY_CASHABLE, 300 - left, 0);
        station.RunActions();
        station.Watch("VirtualCreditSelectShow");
        station.Client.PayIN(MCID_KEY_CASHABLE, 5, 1, nullptr, false);
        EXPECT_EQ(station.Raised("VirtualCreditSelectShow"), 1) << left;
        station.Client.BetsUndo();
        EXPECT_EQ(station.Client.GetClientBetCredit(), 0) << left;
    }
}

TEST(Payout, TheWheelDoesNotPlayForTheRestThatAPaidPlayerLeft) {
    TrialGame station;
    station.GiveCredits(0, 300);
    const auto isCreditTold = [&] {
        station.Master.IsCreditTold = false;
        station.Client.Poll();
        return station.Master.IsCreditTold;
    };
    EXPECT_TRUE(isCreditTold());
    station.Client.PayOUT(MCID_KEY_CASHABLE, 250, 0);
    station.RunActions();
    EXPECT_FALSE(isCreditTold());
    station.OpenBets(1);
    station.Client.AddBet(12, 3, 20);
    EXPECT_TRUE(isCreditTold()) << "he plays on with it";
    station.Client.ClrBets();
    station.Client.PayIN(MCID_KEY_CASHABLE, 0.1, 1, nullptr, false);
    EXPECT_TRUE(isCreditTold()) << "the next player";

    station.Client.AddBet(12, 3, 1);
    station.Client.DenyBets();
    station.Client.SaveBets();
    station.Client.PayOUT(MCID_KEY_CASHABLE, station.Client.GetClientPlayCredit(), 0);
    station.RunActions();
    EXPECT_EQ(station.Client.CalculateWins(17), 36);
    EXPECT_FALSE(isCreditTold()) << "his last bet has won no coin";
}

TEST(Payout, WhoeverPaysInWhileTheLastStakePlaysIsAskedWhatHePlaysWith) {
    TrialGame station;
    station.GiveCredits(0, 300);
    station.OpenBets(1);
    station.Client.AddBet(12, 3, 20);
    station.Client.DenyBets();
    station.Client.SaveBets();
    station.Client.PayOUT(MCID_KEY_CASHABLE, 280, 0);
    station.RunActions();
    station.Client.PayIN(MCID_KEY_CASHABLE, 5, 1, nullptr, false);
    station.Watch("VirtualCreditSelectShow");
    station.Client.CalculateWins(0);
    station.OpenBets(2);
    EXPECT_EQ(station.Raised("VirtualCreditSelectShow"), 1);
}

// Each of them may be lying in the coin tray already.
TEST(Payout, CreditsThatWereOrderedAsCoinsGoNoOtherWay) {
    for (const bool hasBoardFallenSilent : {false, true}) {
        TrialGame station;
        station.Watch("HOPER_CashoutButtonPressed");
        station.Money.HopperPays = true;
        station.GiveCredits(0, 300);
        station.Client.StartUnattendedPayOUT(-1);
        station.Money.Doubt.IsOrdered = true;
        station.Money.Doubt.Cents = hasBoardFallenSilent ? 300 : 0;
        for (const int mcid : {MCID_KEY_CASHABLE, MCID_AFT_CASHABLE, MCID_TICKET_CASHABLE})
            EXPECT_EQ(station.Client.PayOUT(mcid, 100, 0), -4) << mcid;
        EXPECT_EQ(station.Client.PayOUT(3000, 300, 0), 0);
        EXPECT_EQ(station.Database.Credits(TRIAL_STATION), 0);
    }
}

TEST(Payout, AbortedOnesComeBackAndGoToTheAttendant) {
    TrialGame station;
    station.Watch("DoHandpay");
    station.GiveCredits(0, 300);
    station.Client.PayOUT(MCID_TICKET_CASHABLE, 300, 0);
    EXPECT_EQ(station.Client.AbortPaidCreditsAndStartHandpay(300, MCID_TICKET_CASHABLE), 0);
    EXPECT_EQ(station.Database.Credits(TRIAL_STATION), 300);
    EXPECT_EQ(station.Database.Account(TRIAL_STATION, LIFETIME_COUNTER_OUT), 0);
    EXPECT_EQ(station.DataOf("DoHandpay"), 300);
    EXPECT_EQ(station.Client.AbortPaidCreditsAndStartHandpay(0, MCID_TICKET_CASHABLE), 0);
    EXPECT_EQ(station.Raised("DoHandpay"), 1);
}

// Players come and go for thousands of steps while the database fails now and then: what they put in less
// what they took out is always what they and the wheel have.
TEST(Money, NoCreditIsLostOrMadeAtAnyDenomination) {
    const int denominations[] = {1, 2, 5, 20, 25, 100};  // credits a money unit
    for (int denomination : denominations) {
        std::mt19937 random(denomination);
        const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
        TrialGame station({{"BILL_CREDIT_TO_CURRENCY", denomination}});
        for (int conversion : {1001, 1002, 2000}) station.Database.CreditsPerMoney[conversion] = denomination;
        long long in = 0, out = 0;
        int game = 0;
        for (int step = 0; step < 3000; ++step) {
            if (below(4) == 0) {
                // An answer that is lost after the commit can't be told from a failure; see the tests of the
                // round.
                station.Database.Fault =
                    static_cast<TTrialDatabase::TFault>(below(TTrialDatabase::LOST_AFTER_COMMIT));
                station.Database.StepsBeforeFault = below(8);
            }
            switch (below(4)) {
                case 0: {
                    long credits = 0;
                    const double money = below(10000) / 100.0;
                    if (station.Client.PayIN(below(2) ? 1001 : 2000, money, 1, &credits, true) == 0)
                        in += credits;
                    break;
                }
                case 1: {
                    const int conversion = below(2) ? 1001 : 1002;
                    const int account = conversion == 1001
                                            ? station.Client.GetClientRestrictedPlayableCredit()
                                            : station.Client.GetClientCashableCredit();
                    const int credits = account == 0 ? 0 : 1 + below(account);
                    if (credits && station.Client.PayOUT(conversion, credits, 0) == 0) out += credits;
                    break;
                }
                default: {
                    station.OpenBets(++game);
                    for (int chips = below(20); chips > 0; --chips)
                        station.Client.AddBet(below(BET_COLUMNS), below(BET_ROWS), 1 + below(30));
                    station.Client.DenyBets();
                    station.Client.SaveBets();
                    const int stake = station.Client.GetClientBetCredit();
                    const long long before = station.Database.Credits(TRIAL_STATION);
                    const int win = station.Client.CalculateWins(below(37));
                    ASSERT_EQ(station.Database.Credits(TRIAL_STATION) - before, std::max(win, 0))
                        << "stake " << stake;
                }
            }
            ASSERT_EQ(station.Database.Credits(TRIAL_STATION) + station.Database.Credits(TRIAL_WHEEL),
                      in - out)
                << "step " << step;
            ASSERT_GE(station.Database.Account(TRIAL_STATION, 10), 0);
            ASSERT_GE(station.Database.Account(TRIAL_STATION, 11), 0);
        }
        EXPECT_EQ(station.Database.Account(TRIAL_STATION, LIFETIME_COUNTER_IN), in) << denomination;
        EXPECT_EQ(station.Database.Account(TRIAL_STATION, LIFETIME_COUNTER_OUT), out) << denomination;
        EXPECT_GT(out, 0) << denomination;
    }
}

}  // namespace
