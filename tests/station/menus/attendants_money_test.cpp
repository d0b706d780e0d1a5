#include <gmock/gmock.h>

#include "framework/application.h"
#include "station/data/commands/commanded_payout.h"
#include "station/data/game_db_srv.h"
#include "station/game/counters/counter_system.h"
#include "station/gui/attendant_windows.h"
#include "station/gui/panels/panel_base.h"
#include "station/menus/menu_parts.h"
#include "station/screen/bottom_panel.h"
#include "tests/database/trial_wheel.h"
#include "tests/station/menus/attended_station.h"
#include "tests/station/sas/idle_sas.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

std::vector<TAttendedStation::TKey> Keys() {
    return {{MASTER_KEY, ALL_RIGHTS}, {OTHER_KEY, Rights({RIGHT_UNLOCK})}};
}

constexpr char MONEY_LOG[] =
    "select trim(MON_OPERATION_TYPE), MON_C_ID, abs(MON_CREDIT_VALUE) from MONETARY order by MON_ID";

void GiveMoney(TAttendedStation& station, double money, int kind = MCID_KEY_CASHABLE) {
    ASSERT_EQ(station.Client->PayIN(kind, money, 1, nullptr, false), 0);
}

void AskForHandPay(TAttendedStation& station, int credits = -1) {
    station.Client->StartUnattendedPayOUT(credits);
    station.Pass(60);
    ASSERT_EQ(station.Client->GetClientLock(), LOCK_HANDPAY_PENDING);
}

TEST(AttendantsMoney, WhatTheDatabaseDidNotBookIsAnErrorAndTheSecondTryBooksOnce) {
    TAttendedStation station({Keys(), {}, true});
    station.Insert(MASTER_KEY);
    station.Touch({"PayIN", "+10", "+1"});
    station.CutDatabase();
    station.Touch("OK");
    EXPECT_EQ(station.Message(), "|ERROR|11,00 EUR was not paid in.|");
    EXPECT_EQ(station.Raised("OnAttendantPayin"), 0);
    station.Photograph("pay-in-error");
    station.MendDatabase();
    station.Touch("OK");
    EXPECT_FALSE(station.IsMenuOpen());
    EXPECT_EQ(station.Counter(ACCOUNT_CASHABLE), 1100);

    GiveMoney(station, 2, MCID_KEY_PLAYABLE);
    station.Insert(MASTER_KEY);
    station.Touch({"PayOUT", "OK"});
    EXPECT_THAT(station.Texts(), HasSubstr("Cashable money|11,00 EUR|Playable credit|200|"));
    EXPECT_FALSE(station.Offers("Cancel"));
    station.CutDatabase();
    station.Touch("OK");
    EXPECT_EQ(station.Message(), "|ERROR|13,00 EUR was not paid out.|");
    EXPECT_EQ(station.Client->GetClientLock(), LOCK_HANDPAY_PENDING);
    EXPECT_EQ(station.Raised("OnAttendantHandpayDone"), 0);
    station.Photograph("pay-out-error");
    station.MendDatabase();
    station.Touch("OK");
    EXPECT_FALSE(station.IsMenuOpen());
    EXPECT_EQ(station.Client->GetClientLock(), LOCK_NONE);
    EXPECT_EQ(station.Sql(MONEY_LOG), "IN|1002|1100|IN|1001|200|OUT|1002|1100|OUT|1001|200|");
    const std::string log = station.Logged();
    for (const char* line :
         {"MCID=1002, MonVal=11.000, Confirm=1).\n", "Key 1 (***-16-17): payin of 11,00 EUR.\n",
          "Key 1 (***-16-17): hand pay of 13,00 EUR.\n"})
        EXPECT_THAT(log, HasSubstr(line));
}

TEST(AttendantsMoney, ThePlayerIsToldOfCashableAndRestrictedCreditsTogether) {
    TAttendedStation station({Keys()});
    for (const int credits : {600, 400}) brix2::pApp->GenerateAction("OnPayOUT", credits);
    station.Pass(60);
    EXPECT_THAT(station.PlayersMessage(), HasSubstr("|10,00 EUR|"));
    brix2::pApp->GenerateAction("OnPayOUT", 300);
    station.Pass(60);
    EXPECT_THAT(station.PlayersMessage(), HasSubstr("|3,00 EUR|"));
    GiveMoney(station, 30);
    station.Client->LockClient(LOCK_HOPPER);
    for (const auto& [kind, credits] : {std::pair{3010, 300}, {2002, 2000}}) {  // coins, and then a bill
        station.Sql("insert into MONETARY_CONVERSION(MON_C_ID, MON_C_COEFFICIENT, MON_VALUE) values (" +
                    std::to_string(kind) + ", 100, 1)");
        ASSERT_EQ(station.Client->PayOUT(kind, credits, 0), 0);
        station.Pass(60);
    }
    EXPECT_THAT(station.PlayersMessage(), HasSubstr("|23,00 EUR|"));
    station.Hoppers->Answer = true;
    station.Hoppers->Unpaid[1] = 3;
    station.Pass(2400);
    EXPECT_THAT(station.PlayersMessage(), HasSubstr("PAYOUT EMPTY"));
    EXPECT_THAT(station.PlayersMessage(), Not(HasSubstr("|23,00 EUR|")));
}

// The cable breaks one packet later each time, until the payment gets through. The last but one is the
// commit.
TEST(AttendantsMoney, ACommitWhoseAnswerWasLostIsToldAndNotBookedAgain) {
    TAttendedStation station({Keys(), {{"ALLOW_PARTIAL_PAYOUT", 1}}, true});
    auto isTold = [&, told = std::string::npos]() mutable {
        return std::exchange(told, station.Logged().rfind("had been booked")) != told;
    };
    GiveMoney(station, 1000);
    for (const auto& [panel, credits] : {std::pair{"PayIN", 100}, {"PayOUT", -100}}) {
        int lostAnswers = 0, payments = 0;
        // Two payments may differ by a packet, and then a sweep steps over the commit.
        for (int sweep = 0; sweep < 4 && lostAnswers == 0; ++sweep) {
            for (int packets = 14, hasFailed = true; hasFailed; ++packets, ++payments) {
                const int64_t before = station.Counter(ACCOUNT_CASHABLE);
                station.Insert(MASTER_KEY);
                station.Touch({panel, "+1"});
                if (credits < 0) station.Touch("OK");
                station.Logged();
                station.CutDatabase(packets);
                station.Press("btnRepeat");
                hasFailed = station.IsMenuOpen();
                const bool isAnswerLost = hasFailed && station.Counter(ACCOUNT_CASHABLE) != before;
                lostAnswers += isAnswerLost;
                station.MendDatabase();
                station.Pass(1100);
                ASSERT_EQ(isTold(), isAnswerLost) << panel << packets;
                if (hasFailed) station.Press("btnRepeat");
                ASSERT_FALSE(station.IsMenuOpen()) << panel << packets;
                ASSERT_EQ(station.Counter(ACCOUNT_CASHABLE), before + credits) << panel << packets;
            }
        }
        EXPECT_GT(lostAnswers, 0) << panel;
        EXPECT_EQ(station.Raised(credits > 0 ? "OnAttendantPayin" : "OnAttendantPayout"), payments);
    }
}

// The first attendant has kept the cash, as the screen had told him.
TEST(AttendantsMoney, AHandPayWhoseAnswerWasLostStillShowsWhatIsOwed) {
    constexpr int MORE_THAN_IT_TAKES = 60;
    TAttendedStation station({Keys(), {}, true});
    TCommandedPayout payout(*station.Db, *station.Client);
    for (int packets = MORE_THAN_IT_TAKES, isAnswerLost = false; !isAnswerLost; --packets) {
        GiveMoney(station, 10);
        AskForHandPay(station);
        station.Insert(MASTER_KEY);
        station.Logged();
        station.CutDatabase(packets);
        station.Press("btnRepeat");
        const bool hasFailed = station.IsMenuOpen();
        isAnswerLost = hasFailed && station.Counter(ACCOUNT_CASHABLE) == 0;
        station.TakeKeyOut();
        station.MendDatabase();
        if (isAnswerLost) {  // whoever orders it elsewhere would be told of nothing to hand over
            payout.Start(0);
            station.Pass(1100);
        }
        if (hasFailed) {
            station.Insert(MASTER_KEY);
            EXPECT_THAT(station.Texts(), HasSubstr("Cashable money|10,00 EUR|")) << packets;
            station.Press("btnRepeat");
            packets = MORE_THAN_IT_TAKES;  // a smaller step may find the commit
        }
        ASSERT_EQ(station.Client->GetClientLock(), LOCK_NONE) << packets;
        ASSERT_EQ(station.Counter(ACCOUNT_CASHABLE), 0) << packets;
    }
}

TEST(AttendantsMoney, WhatAMachineHasBegunToPayIsNotPaidByHandAsWell) {
    for (const int allowsParts : {0, 1}) {
        TAttendedStation station({Keys(), {{"ALLOW_PARTIAL_PAYOUT", allowsParts}}});
        GiveMoney(station, 10);
        station.Insert(MASTER_KEY);
        station.Touch("PayOUT");
        if (allowsParts) station.Touch("ALL");
        station.Client->LockClient(LOCK_TRANSACTION);
        for (const char* key : {"btnRepeat", "btnRepeat", "btnClear"}) station.Press(key);
        EXPECT_EQ(station.Counter(ACCOUNT_CASHABLE), 1000) << allowsParts;
        EXPECT_EQ(station.Client->GetClientLock(), LOCK_TRANSACTION) << allowsParts;
    }
}

TEST(AttendantsMoney, ADoublePressDoesNotConfirmAHandPayBeforeItHasBegun) {
    TAttendedStation station({Keys()});
    GiveMoney(station, 10);
    station.Insert(MASTER_KEY);
    station.Touch("PayOUT");
    station.Press("btnRepeat", 2);
    EXPECT_EQ(station.Counter(ACCOUNT_CASHABLE), 1000);
    station.Press("btnRepeat", 2);
    EXPECT_EQ(station.Sql(MONEY_LOG), "IN|1002|1000|OUT|1002|1000|");
    EXPECT_EQ(station.Raised("OnAttendantHandpayDone"), 1);
}

// Its last picture stands there for as long as the menu needs to close.
TEST(AttendantsMoney, ThePanelShowsWhatHeHasPaidUntilItCloses) {
    TAttendedStation station({Keys()});
    GiveMoney(station, 10);
    AskForHandPay(station);
    station.Insert(MASTER_KEY);
    struct TLook {
        void Now() { Texts = Station.Texts() + (Station.Offers("Cancel") ? "Cancel" : ""); }
        TAttendedStation& Station;
        std::string Texts;
    } look{station, ""};
    brix2::pApp->AddActionListener("OnAttendantHandpayDone", &look, &TLook::Now);
    station.Touch("OK");
    brix2::pApp->RemoveActionListeners(&look);
    EXPECT_THAT(look.Texts, HasSubstr("Cashable money|10,00 EUR|"));
    EXPECT_THAT(look.Texts, Not(HasSubstr("Cancel")));
}

TEST(AttendantsMoney, AHandPayThatARestartHasEndedIsToldUntilAnAttendantHasReadIt) {
    const TrialWheel wheel;
    const TAttendedStation::TSetting setting{Keys(), {}, false, wheel.Address()};
    {
        TAttendedStation station(setting);
        GiveMoney(station, 10);
        AskForHandPay(station);
    }
    for (const bool isUntold : {true, false}) {
        const std::lock_guard isStickBusy(platform::UsbStick::InUse);  // its update tells nothing yet
        TAttendedStation station(setting);
        station.Stick->Inserted = true;
        EXPECT_EQ(station.Client->GetClientLock(), LOCK_NONE);
        station.Pass(1100);
        if (isUntold) station.Photograph("hand-pay-unconfirmed");
        station.Insert(MASTER_KEY);
        station.TakeKeyOut();  // a card that is held a little too far away
        station.Insert(MASTER_KEY);
        station.Touch({"Setup", "Exit"});  // before he could read it
        station.TakeKeyOut();
        station.Insert(MASTER_KEY);
        station.Touch("USB Load");
        station.Pass(500);
        station.Touch("Load?");  // likewise
        station.Pass(2100);
        EXPECT_EQ(station.Message(),
                  isUntold ? "|HAND PAY NOT CONFIRMED:|10,00 EUR|The player got these credits back.|" : "");
        EXPECT_FALSE(pPanelBottomGlobal->IsStillTold("For the attendant:"));
        if (isUntold) station.Photograph("hand-pay-unconfirmed-menu");
        EXPECT_EQ(TellAttendant(*pAttendantMenu, "SUCCESS!", "", ""), !isUntold) << "an update's, meanwhile";
    }
}

TEST(AttendantsMoney, WhoeverPaysAHandPayThatWasAskedForAgainReadsItFirst) {
    const TrialWheel wheel;
    const TAttendedStation::TSetting setting{Keys(), {}, false, wheel.Address()};
    for (const bool isAgain : {false, true}) {
        TAttendedStation station(setting);
        if (!isAgain) GiveMoney(station, 10);
        AskForHandPay(station);
        if (!isAgain) continue;
        station.Insert(MASTER_KEY);
        EXPECT_THAT(station.Message(), HasSubstr("HAND PAY NOT CONFIRMED:|10,00 EUR"));
        station.Photograph("hand-pay-unconfirmed-again");
        EXPECT_FALSE(station.Offers("OK"));
        station.Pass(2100);
        ASSERT_TRUE(station.Offers("OK"));
        station.Touch("OK");
        station.Insert(MASTER_KEY);
        station.Pass(1100);
        EXPECT_EQ(station.Message(), "") << "he has read it, and the player has no credits";
    }
}

// An attendant may have handed it over just before the power went, in place of hoppers that were empty.
TEST(AttendantsMoney, NoMachinePaysAnUnconfirmedHandPayButWhatAnotherPlayerHasPaidIn) {
    const TrialWheel wheel;
    const TAttendedStation::TSetting setting{Keys(), {}, false, wheel.Address()};
    {
        TAttendedStation station(setting);
        GiveMoney(station, 30.5);
        station.Keys->StartHandPay("", 1000, 0);
    }
    struct THoppers {
        void Pay() {}
    } hoppers;
    for (const bool isAnother : {false, true}) {
        TAttendedStation station(setting);
        brix2::pApp->AddActionListener("HOPER_CashoutButtonPressed", &hoppers, &THoppers::Pay);
        station.Hoppers->Answer = true;
        if (isAnother) {
            ASSERT_EQ(station.Client->PayOUT(MCID_KEY_CASHABLE, 1000, 0), 0);
            GiveMoney(station, 10);
        }
        station.Client->StartUnattendedPayOUT(-1);
        station.Pass(60);
        EXPECT_EQ(station.Client->GetClientLock(), isAnother ? LOCK_HOPPER : LOCK_HANDPAY_PENDING);
        brix2::pApp->RemoveActionListeners(&hoppers);
    }
}

// Somebody else has handed it over, or has released the station, while he had it before him.
TEST(AttendantsMoney, APayOutThatEndsElsewhereNeverLooksLikeHisOwn) {
    TAttendedStation station({Keys()});
    auto* const accounting = new IdleSAS;
    accounting->Init(brix2::pApp, "SAS1", nullptr);
    constexpr char NOTHING[] = "|HAND NOTHING OVER|";
    const struct {
        std::function<void()> ends;
        const char* message;
    } elsewhere[] = {{[&] { station.Client->UnlockClient(); }, NOTHING},
                     {[&] { station.Keys->PayoutCommit(); }, NOTHING},
                     {[&] { accounting->IsReset = station.Keys->HandpayCommit() == 0; },
                      "|The accounting system has reset this hand pay.|Ask there before you pay.|"}};
    for (const auto& [ends, message] : elsewhere) {
        GiveMoney(station, 10);
        AskForHandPay(station);
        station.Insert(MASTER_KEY);
        ends();
        station.Pass(60);
        EXPECT_THAT(station.Message(), HasSubstr(message));
        station.Photograph(accounting->IsReset ? "pay-out-reset" : "pay-out-elsewhere");
        station.Press("btnRepeat");
        EXPECT_TRUE(station.IsMenuOpen()) << "it closes on what was paid";
        EXPECT_FALSE(station.Offers("OK"));
        station.Touch("Cancel");
        EXPECT_FALSE(station.IsMenuOpen());
    }
    EXPECT_EQ(station.Sql(MONEY_LOG), "IN|1002|1000|IN|1002|1000|OUT|1002|2000|IN|1002|1000|OUT|1002|1000|");
    EXPECT_THAT(station.Logged(), HasSubstr("No key here (accounting system or command): hand pay of 10,00"));

    accounting->IsReset = false;
    GiveMoney(station, 10);
    AskForHandPay(station);
    station.Sql("update DIGITAL_COUNTERS set COUNTER_VALUE = 0 where COUNTER_INDEX = 11");
    station.Insert(MASTER_KEY);
    station.Touch("OK");
    EXPECT_THAT(station.Message(), HasSubstr("|HAND NOTHING OVER|"));
    EXPECT_EQ(station.Client->GetClientLock(), LOCK_NONE);
}

// The order comes from another station, and the accounting system would take any payout but this one.
TEST(AttendantsMoney, AHandPayThatWaitsIsPaidOnceWhoeverComesFirst) {
    struct THost {
        void TakeCredits() {}
    } host;
    TAttendedStation station({Keys()});
    auto* const accounting = new IdleSAS;
    accounting->Init(brix2::pApp, "SAS1", nullptr);
    brix2::pApp->AddActionListener("ONLINE_CashoutButtonPressed", &host, &THost::TakeCredits);
    TCommandedPayout payout(*station.Db, *station.Client);
    constexpr char HERE[] = "192.168.0.1", ELSEWHERE[] = "192.168.0.2";
    int64_t id = 0;
    const struct {
        const char* name;
        std::function<void()> meanwhile;
        TPayoutOrder::TState state;
        int cents;
        EClientLock lock;
        int credits;
    } cases[] = {
        {"a coin falls in", [&] { station.Client->PayIN(MCID_KEY_CASHABLE, 2, 1, nullptr, true); },
         TPayoutOrder::DONE, 1000, LOCK_NONE, 200},
        {"the accounting system resets it", [&] { station.Keys->HandpayCommit(); }, TPayoutOrder::PAID_THERE,
         0, LOCK_NONE, 0},
        {"it has, and that isn't booked yet", [&] { accounting->IsReset = true; }, TPayoutOrder::LEFT, 0,
         LOCK_HANDPAY_PENDING, 1000},
        {"an attendant stands before it", [&] { station.Insert(MASTER_KEY); }, TPayoutOrder::LEFT, 0,
         LOCK_HANDPAY_PENDING, 1000},
        {"he unlocks the station", [&] { station.Client->UnlockClient(); }, TPayoutOrder::DONE, 0, LOCK_NONE,
         1000},
        {"the order is withdrawn", [&] { station.Db->EndPayoutOrder(HERE, id, TPayoutOrder::WITHDRAWN); },
         TPayoutOrder::WITHDRAWN, 0, LOCK_HANDPAY_PENDING, 1000},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        GiveMoney(station, 10);
        station.Client->StartHandpayPayout();
        station.Pass(60);
        id = station.Db->OrderPayout(HERE, ELSEWHERE);
        payout.Start(id);
        station.Pass(500);
        test.meanwhile();
        station.Pass(1000);
        const auto order = station.Db->GetPayoutOrder(HERE);
        ASSERT_TRUE(order && order->Id == id);
        EXPECT_EQ(order->State, test.state);
        EXPECT_EQ(order->PaidCents, test.cents);
        EXPECT_EQ(station.Client->GetClientLock(), test.lock);
        ASSERT_EQ(station.Counter(ACCOUNT_CASHABLE), test.credits);

        accounting->IsReset = false;
        station.Db->TellPayoutOrder(id, ELSEWHERE);
        station.TakeKeyOut();
        station.Client->UnlockClient();
        station.Pass(60);
        if (test.credits > 0) station.Client->PayOUT(MCID_KEY_CASHABLE, test.credits, 0);
    }
}

TEST(AttendantsMoney, APayInLiftsNoLockOfAPayOut) {
    TAttendedStation station({Keys()});
    const struct {
        EClientLock lock;
        bool paysIn;
        bool isLifted;
    } cases[] = {{LOCK_HANDPAY_REQUESTED, true, true},
                 {LOCK_HANDPAY_REQUESTED, false, false},
                 {LOCK_TRANSACTION, true, false},
                 {LOCK_HANDPAY_PENDING, true, false},
                 {LOCK_HOPPER, true, false}};
    brix2::pApp->SetParam("ALLOW_PAYIN_WHILE_ERROR", 1);
    for (const auto& [lock, paysIn, isLifted] : cases) {
        station.Insert(MASTER_KEY);
        station.Client->LockClient(lock);
        station.Touch("PayIN");
        if (paysIn) station.Touch("+1");
        station.Touch("OK");
        EXPECT_FALSE(station.IsMenuOpen());
        EXPECT_EQ(station.Client->GetClientLock(), isLifted ? LOCK_NONE : lock);
        station.Client->UnlockClient();
    }
    EXPECT_EQ(station.Counter(ACCOUNT_CASHABLE), 400);
}

TEST(AttendantsMoney, OnlyWholeCreditsArePaidIn) {
    TAttendedStation station(
        {Keys(),
         {{"BILL_CURRENCY_TO_CREDIT", 20}, {"BILL_CREDIT_TO_CURRENCY", 1}, {"ATTENDANT_MAX_PAYIN", 110}}});
    station.Sql("update MONETARY_CONVERSION set MON_C_COEFFICIENT = 0.05 where MON_C_ID = 1002");
    station.Insert(MASTER_KEY);
    station.Touch("PayIN");
    const struct {
        const char* sum;
        bool isWhole;
    } sums[] = {{"|50,00 EUR|", false}, {"|100,00 EUR|", true}, {"|110,00 EUR|", false}};
    for (const auto& [sum, isWhole] : sums) {
        station.Touch("+50");
        EXPECT_THAT(station.Texts(), HasSubstr(sum));
        EXPECT_EQ(station.Offers("OK"), isWhole) << sum;
        EXPECT_EQ(station.Texts().find("Only whole credits") == std::string::npos, isWhole) << sum;
    }
    station.Photograph("pay-in-rest");
    station.Touch({"Clear", "+50", "+50", "OK"});
    EXPECT_EQ(station.Counter(ACCOUNT_CASHABLE), 5);
}

TEST(AttendantsMoney, AHandPayNeedsItsRightAndUnlockingCallsItOff) {
    TAttendedStation station({Keys()});
    GiveMoney(station, 10);
    AskForHandPay(station);
    station.Raise("OnShowExternalMemory");  // a stick opens the menu without a key
    EXPECT_FALSE(station.Offers("OK"));
    station.Insert(OTHER_KEY);
    EXPECT_FALSE(station.Offers("OK"));

    station.Touch("Unlock");
    EXPECT_EQ(station.Client->GetClientLock(), LOCK_NONE);
    EXPECT_EQ(station.Raised("OnAttendantHandpayCanceled"), 1);
    EXPECT_THAT(station.Logged(), HasSubstr("The station was unlocked."));
    EXPECT_EQ(station.Counter(ACCOUNT_CASHABLE), 1000);

    GiveMoney(station, 5);
    AskForHandPay(station);
    station.Insert(MASTER_KEY);
    EXPECT_THAT(station.Texts(), HasSubstr("Cashable money|15,00 EUR|"))
        << "nothing is left of the first one";
    station.Press("btnClear");
    station.Press("btnRepeat");
    EXPECT_EQ(station.Sql(MONEY_LOG), "IN|1002|1000|IN|1002|500|OUT|1002|1500|");
    EXPECT_EQ(station.Raised("OnAttendantHandpayCanceled"), 1);
}

TEST(AttendantsMoney, APartIsChosenWithinTheBalance) {
    TAttendedStation station({Keys(), {{"ALLOW_PARTIAL_PAYOUT", 1}}});
    GiveMoney(station, 10);
    station.Client->AllowBets();
    station.Pass(60);
    station.Touch(713, 288);  // the player has left his own keypad open
    station.Insert(MASTER_KEY);
    station.Touch({"PayOUT", "+1", "+10", "+1"});
    EXPECT_THAT(station.Texts(), HasSubstr("Money|2,00 EUR|"));
    station.Photograph("pay-out");
    station.Touch({"OK", "Cancel"});
    EXPECT_EQ(station.Counter(ACCOUNT_CASHABLE), 1000);

    station.Insert(MASTER_KEY);
    station.Touch({"PayOUT", "+1", "+1", "Clear", "+1", "OK", "OK"});
    EXPECT_EQ(station.Counter(ACCOUNT_CASHABLE), 900);
    EXPECT_EQ(station.Raised("OnAttendantPayout"), 1);

    station.Client->SetVirtualCreditCoefficient(400);
    station.Insert(MASTER_KEY);
    station.Touch("PayOUT");
    EXPECT_FALSE(station.Offers("+10")) << "the half of a displayed credit can't be bet";
    EXPECT_TRUE(station.Offers("+100"));
}

TEST(AttendantsMoney, WhatAKeypadHasShownIsNotOfferedAfterIt) {
    const struct {
        const char* Whose;
        std::vector<const char*> AttendantsKeys;  // none: it is the player's
        int AllowsParts = 0;
    } cases[] = {{"the player's", {}},
                 {"the attendant's", {"PayOUT"}},
                 {"an amount that he has chosen", {"PayOUT", "+1"}, 1}};
    for (const auto& [whose, keys, allowsParts] : cases) {
        TAttendedStation station({Keys(), {{"ALLOW_PARTIAL_PAYOUT", allowsParts}}});
        GiveMoney(station, 1);
        station.Client->AllowBets();
        station.Pass(60);
        if (!keys.empty()) {
            station.Insert(MASTER_KEY);
            for (const char* key : keys) station.Touch(key);
            station.TakeKeyOut();
        } else {
            station.Touch(713, 288);
            station.Touch(100, 500);  // beside it: it closes
        }
        GiveMoney(station, 4);
        station.Client->LockClient(LOCK_HANDPAY_REQUESTED);
        station.Insert(MASTER_KEY);
        station.Touch("PayOUT");
        EXPECT_THAT(station.Texts(), HasSubstr(allowsParts ? "|Money|0,00 EUR|" : "|Money|5,00 EUR|"))
            << whose;
        station.Touch({allowsParts ? "ALL" : "OK", "OK"});
        EXPECT_EQ(station.Counter(ACCOUNT_CASHABLE), 0) << whose;
    }
}

TEST(AttendantsMoney, ChipsStayOnTheTableOnceTheBallIsOut) {
    for (const int allowsParts : {0, 1}) {
        TAttendedStation station({Keys(), {{"ALLOW_PARTIAL_PAYOUT", allowsParts}}});
        GiveMoney(station, 10);
        station.Client->PrepareForBets();
        station.Client->RegisterClient(1);
        station.Client->AllowBets();
        station.Client->AddBet(2, 1, 5);
        station.SetPhase(24);
        station.Insert(MASTER_KEY);
        station.Touch("PayOUT");
        if (!allowsParts) {
            EXPECT_THAT(station.Texts(), HasSubstr("|Money|9,95 EUR|")) << "the last bets are still taken";
        }
        station.Client->DenyBets();
        station.Pass(60);
        if (!allowsParts) {
            EXPECT_THAT(station.Texts(), HasSubstr("|Money|9,95 EUR|"));
            station.Raise("SAEnterErrorGameError");
            EXPECT_THAT(station.Texts(), HasSubstr("|Money|10,00 EUR|")) << "he would take them along";
            station.Raise("SAExitErrorGameError");
        }
        station.Touch({allowsParts ? "ALL" : "OK", "OK"});
        EXPECT_EQ(station.Counter(ACCOUNT_CASHABLE), 5) << allowsParts;
        EXPECT_EQ(station.Client->SaveBets(), 0);
    }
}

TEST(AttendantsMoney, InAnErrorOnlyWhoeverIsPaidAllLosesHisChips) {
    TAttendedStation station({Keys(), {{"ALLOW_PARTIAL_PAYOUT", 1}}});
    GiveMoney(station, 10);
    station.Client->PrepareForBets();
    station.Client->RegisterClient(1);
    station.Client->AllowBets();
    station.Client->AddBet(2, 1, 5);
    station.Client->DenyBets();
    station.Raise("SAEnterErrorGameError");
    station.Insert(MASTER_KEY);
    station.Touch({"PayOUT", "+1", "Clear", "+1", "OK", "OK"});
    EXPECT_EQ(station.Counter(ACCOUNT_CASHABLE), 900);
    EXPECT_EQ(station.Client->GetClientBetCredit(), 5);
    station.Insert(MASTER_KEY);
    station.Touch({"PayOUT", "ALL", "OK"});
    EXPECT_EQ(station.Counter(ACCOUNT_CASHABLE), 0);
    EXPECT_EQ(station.Client->GetClientBetCredit(), 0);
}

TEST(AttendantsMoney, CountersAreThoseOfTheKeyAndAResetClearsOnlyThisStation) {
    TAttendedStation station({Keys(), {}, true});
    GiveMoney(station, 10);
    TPanelBase::pCounterSys->IncrementBetsCounters(300);
    TPanelBase::pCounterSys->IncrementWinsCounters(100);
    for (const int id : {51, 105}) station.Db->IncCounter("192.168.0.2", id, 700);
    station.Sql("update CONFIGURATION set NUM_VALUE = 3 where ATTR_NAME = 'KEY_1_COUNTER_ID'");  // of no set
    station.Keys->LoadKeys();

    station.Insert(MASTER_KEY);
    station.Touch("Total");
    EXPECT_THAT(station.Texts(),
                HasSubstr("Payin:|10,00|Total Payout:|0,00|Total Bets:|3,00|Total Wins:|1,00|"
                          "Station Profit:|+2,00|Total Payin:|17,00|"));
    station.Touch({"Exit", "Counter", "Reset"});
    EXPECT_THAT(station.Texts(), HasSubstr("Station Profit:|0,00|"));
    EXPECT_THAT(station.Texts(), HasSubstr("Roulette Profit:|+7,00|"));
    station.Pass(4100);
    station.Touch({"Reset", "Exit", "Counter", "Reset"});
    EXPECT_EQ(station.Counter(105), 1000) << "time and closing have disarmed it";

    station.CutDatabase();
    station.Pass(500);
    station.Touch("Reset");
    EXPECT_THAT(station.Message(), HasSubstr("|ERROR|"));
    EXPECT_THAT(station.Texts(), HasSubstr("Total Wins:|N/A|Station Profit:|N/A|"));
    EXPECT_EQ(station.Raised("CountersSoftReset"), 0);
    station.MendDatabase();
    station.Touch({"Reset", "Reset"});
    EXPECT_EQ(station.Raised("CountersSoftReset"), 1);
    EXPECT_THAT(station.Logged(), HasSubstr("payin 10,00, payout 0,00, bets 3,00, wins 1,00."));
    EXPECT_EQ(station.Counter(105) + station.Counter(107), 0);
    EXPECT_EQ(station.Counter(105, "192.168.0.2"), 700);
    EXPECT_EQ(station.Counter(51), 1000);

    for (const int value : {20, 50}) TPanelBase::pCounterSys->CountBill(value);
    station.Raise("BillStackerClosed");
    EXPECT_THAT(station.Logged(),
                HasSubstr("The stacker was emptied. Since the last time 2 bills, 7000 credits had come in."));

    station.TakeKeyOut();
    EXPECT_EQ(station.Raised("DigitalCountersShow"), 3);
    EXPECT_EQ(station.Raised("DigitalCountersHide"), 3);
}

TEST(AttendantsHoppers, AStuckPayoutIsRetriedOrPaidByHand) {
    TAttendedStation station({Keys()});
    station.Hoppers->Answer = true;
    station.Hoppers->Unpaid[2] = 4;
    station.Client->LockClient(LOCK_DOOR_OPEN);  // it is opened to refill the hopper
    station.Pass(2400);
    EXPECT_THAT(station.PlayersMessage(), HasSubstr("|PAYOUT EMPTY, please call attendant.|"));
    EXPECT_FALSE(pPanelBottomGlobal->getClientLockPicture()->isVisible()) << "it would lie over that";
    station.Photograph("hopper-empty-door-open");
    station.Client->UnlockClient();
    station.Hoppers->Answer = false;
    station.Raise("OnShowExternalMemory");
    EXPECT_FALSE(station.Offers("Retry Payout")) << "without a key";
    station.Insert(MASTER_KEY);
    EXPECT_THAT(station.Texts(), HasSubstr("|Hoper 2 silent, check the tray, owes 4,00 EUR|"));
    station.Photograph("hopper-silent");
    station.Hoppers->Answer = true;
    station.Pass(60);
    EXPECT_THAT(station.Texts(), HasSubstr("|Hoper 2 EMPTY, owes 4,00 EUR|"));
    station.Photograph("hopper-error");
    station.Touch("Hopers");
    EXPECT_TRUE(station.Offers("Refill Amount"));
    station.Touch("Exit");
    station.Hoppers->Unpaid[2] = 0;
    station.Pass(60);
    EXPECT_TRUE(station.Offers("Unlock")) << "it pays what was refilled";
    station.Hoppers->Unpaid[2] = 4;
    station.Pass(60);
    station.Press("btnRepeat");
    EXPECT_THAT(station.Hoppers->Commands, ElementsAre("resume 2"));
    EXPECT_THAT(station.Logged(), HasSubstr("Retrying hopper2 payment for 4.00EUR."));
    EXPECT_FALSE(station.IsMenuOpen());

    station.EnterWithPin(ALL_RIGHTS);
    station.Touch({"4", "7", "1", "1", "OK"});
    station.Hoppers->PayByHand = [](int) { return -1; };
    station.Press("btnClear");
    EXPECT_EQ(station.Message(), "|ERROR|The handpay of 4,00 EUR did not start.|");
    EXPECT_TRUE(station.Offers("Retry Payout"));
    station.Photograph("hopper-hand-pay-error");
    station.Hoppers->PayByHand = [&](int device) {
        return station.Client->AbortPaidCreditsAndStartHandpay(
            100 * std::exchange(station.Hoppers->Unpaid[device], 0), 3010);
    };
    station.Press("btnClear");
    EXPECT_THAT(station.Texts(), HasSubstr("Cashable money|4,00 EUR|")) << "the PIN still holds";
    station.Touch("OK");
    EXPECT_EQ(station.Raised("OnAttendantHandpayDone"), 1);
    EXPECT_EQ(station.Raised("AttendantMenuOnClose"), 2);
}

TEST(AttendantsHoppers, APanelThatIsCoveredTakesNoTouch) {
    TAttendedStation station({Keys()});
    station.Hoppers->Answer = true;
    station.Hoppers->Unpaid[1] = 4;
    GiveMoney(station, 10);
    AskForHandPay(station);
    station.Insert(MASTER_KEY);
    station.Touch({"Hopers", "Exit"});
    EXPECT_TRUE(station.Offers("Retry Payout"));
}

TEST(AttendantsHoppers, UnlockingAsksWhatNothingElseCanTell) {
    TAttendedStation station({Keys()});
    station.Client->LockClient(LOCK_HOPPER);
    station.Hoppers->Doubt = {600, false, {}};
    station.Insert(MASTER_KEY);
    station.Touch("Unlock");
    EXPECT_THAT(station.Message(), HasSubstr("The coin board has to tell first"));
    station.TakeKeyOut();

    const TPayoutQuestion twentyFive = {
        "Hoper2: 25 coins (50.00EUR)\nThe player has 20 coins (40.00EUR)\nOpen: 5 coins (10.00EUR)", 7, 20,
        25, 200};
    const TPayoutQuestion one = {"Recycler: 1 bill (10.00EUR)\nOpen: 1 bill (10.00EUR)", 8, 0, 1, 1000};
    const struct {
        const char* picture;
        TPayoutQuestion question;
        std::vector<const char*> keys;
        const char* answer;
    } cases[] = {
        {"one-yes", one, {"btn5"}, "player has 1"},
        {"one-no", one, {"btn8"}, "player has 0"},
        {"counted", twentyFive, {"btn2", "btn3"}, "player has 23"},
        {"corrected", twentyFive, {"btn5", "btnRepeat", "btnClear", "btn2", "btn0"}, "player has 20"},
    };
    for (const auto& [picture, question, keys, answer] : cases) {
        SCOPED_TRACE(picture);
        station.Hoppers->Commands.clear();
        station.Client->LockClient(LOCK_HOPPER);
        station.Hoppers->Doubt = {1000, true, question};
        station.Insert(MASTER_KEY);
        station.Press("btnRepeat", 2);
        EXPECT_THAT(station.Texts(), HasSubstr("(10.00EUR)|"));
        EXPECT_EQ(station.Client->GetClientLock(), LOCK_HOPPER);
        station.Photograph(std::string("payout-question-") + picture);
        for (const char* key : keys) station.Press(key);
        station.Photograph(std::string("payout-answer-") + picture);
        if (question.Number == twentyFive.Number) station.Press("btnRepeat");
        EXPECT_THAT(station.Hoppers->Commands, ElementsAre(answer));
        EXPECT_EQ(station.Client->GetClientLock(), LOCK_NONE);
        EXPECT_FALSE(station.IsMenuOpen());
    }

    station.Hoppers->Commands.clear();
    station.Client->LockClient(LOCK_HOPPER);
    station.Hoppers->Doubt = {2000, true, one};
    station.Hoppers->NextQuestion = {"Hoper1: 1 coin (1.00EUR)", 9, 0, 1, 100};
    station.Insert(MASTER_KEY);
    station.Touch("Unlock");
    station.Press("btn5", 2);
    EXPECT_THAT(station.Hoppers->Commands, ElementsAre("player has 1"))
        << "the second press was for the first";
    station.Photograph("payout-question-next");
    station.Press("btnPay", 2);
    EXPECT_THAT(station.Texts(), HasSubstr("Hoper1: 1 coin (1.00EUR)|"));
    station.Touch("NO");
    EXPECT_THAT(station.Hoppers->Commands, ElementsAre("player has 1", "player has 0"));
    EXPECT_EQ(station.Client->GetClientLock(), LOCK_NONE);
}

// Also when he takes his key out after each answer.
TEST(AttendantsMoney, WhateverIsInDoubtAndLockedHisKeyAndTheScreenAreEnough) {
    constexpr int MOST_VISITS = 5;
    const struct {
        const char* Name;
        int Cents;
        bool IsOrdered;     // and not booked yet
        int ComesBack = 0;  // to be paid by hand, since the player hasn't got it
    } doubts[] = {{"nothing", 0, false},
                  {"ordered coins", 200, true},
                  {"coins that were booked", 300, false, 300},
                  {"a bill put in", 500, false}};
    TAttendedStation station({Keys()});
    TTrialHoppers& money = *station.Hoppers;
    const auto visit = [&] {
        station.Insert(MASTER_KEY);
        for (const char* key : {"Unlock", "NO", "OK"})
            if (station.Offers(key)) station.Touch(key);
        station.TakeKeyOut();
    };
    for (int lock = LOCK_HANDPAY_REQUESTED; lock <= LOCK_EXTERNAL_MEMORY; ++lock)
        for (const auto& first : doubts)
            for (const auto& second : doubts) {
                if (first.Cents == 0 && second.Cents != 0) continue;
                SCOPED_TRACE("lock " + std::to_string(lock) + ", " + first.Name + ", " + second.Name);
                GiveMoney(station, 10);
                const auto question = [](int number, int cents) {
                    return cents == 0 ? TPayoutQuestion{} : TPayoutQuestion{"Open", number, 0, 1, cents};
                };
                money.Doubt = {first.Cents + second.Cents, true, question(1, first.Cents),
                               first.IsOrdered || second.IsOrdered};
                money.NextQuestion = question(2, second.Cents);
                money.OnAnswer = [&, answered = &first]() mutable {
                    money.Doubt.IsOrdered = money.Doubt.Cents != 0 && second.IsOrdered;
                    const int comesBack = std::exchange(answered, &second)->ComesBack;
                    station.Client->AbortPaidCreditsAndStartHandpay(comesBack, 3010);
                };
                if (lock == LOCK_HANDPAY_PENDING) station.Keys->StartHandPay("DoHandpay", 400, 0);
                station.Client->LockClient(lock);
                for (int i = 0; i < MOST_VISITS && station.Client->GetClientLock() != LOCK_NONE; ++i) visit();
                EXPECT_EQ(station.Client->GetClientLock(), LOCK_NONE) << station.Message();
                EXPECT_FALSE(money.Doubt.Question.IsOpen());
                money.Doubt = {};
                station.Client->UnlockClient();
            }
}

TEST(AttendantsHoppers, RefillModeIsOnWheneverThePanelSaysSo) {
    constexpr char WARNING[] = "WARNING: Refill mode enabled!!";
    TAttendedStation station({Keys()});
    TTrialHoppers& hoppers = *station.Hoppers;
    hoppers.Answer = hoppers.RefusesTestMode = true;
    station.Insert(MASTER_KEY);
    station.Photograph("menu");
    station.Touch("Hopers");
    EXPECT_THAT(station.Texts(), Not(HasSubstr(WARNING)));
    station.Press("btn21");
    hoppers.RefusesTestMode = false;
    station.Pass(1100);
    EXPECT_THAT(station.Texts(), HasSubstr(WARNING));
    hoppers.CoinCents = 200;
    station.Frame();
    EXPECT_THAT(station.Texts(), HasSubstr("|Hoper 1|2,00 EUR|")) << "the operator has just corrected it";

    hoppers.Unpaid[1] = 65535;
    station.Touch("Exit");
    station.Pass(60);
    EXPECT_TRUE(station.Offers("Hopers")) << "the board has yet to cancel what is left of an emptying";
    EXPECT_FALSE(station.Offers("Retry Payout"));
    hoppers.Unpaid.clear();
    station.Touch("Hopers");
    for (int frame = 0; frame < 100; ++frame, station.Pass(20)) ASSERT_TRUE(hoppers.TestMode) << frame;

    station.Touch("Refill Amount");
    EXPECT_THAT(station.Message(), HasSubstr("Invalid value"));
    station.Touch(231 + 140, 157 + 432);
    station.Touch({"2", "5", "0", "Refill Amount"});
    hoppers.Unpaid[1] = 4;
    station.Touch({"5", "Refill Amount"});
    EXPECT_THAT(station.Texts(), HasSubstr("|Payout pending|")) << "the refill was no error";
    station.Touch("Refill Amount");
    EXPECT_THAT(hoppers.Commands, ElementsAre("fill 250 1", "fill 5 1"));
    EXPECT_THAT(station.Logged(), HasSubstr("Hoper1: Refill of 250 coins."));
    station.Pass(4100);
    station.Photograph("hoppers");
    hoppers.Unpaid[1] = 65535;
    station.Frame();
    EXPECT_THAT(station.Texts(), AllOf(HasSubstr("|until empty|"), Not(HasSubstr("65.535"))));
    station.Photograph("hoppers-until-empty");
    hoppers.Unpaid[1] = 4;

    station.Touch("7");
    station.TakeKeyOut();
    station.Pass(1200);
    EXPECT_FALSE(hoppers.TestMode);
    const auto lastFills = [&] {
        return station.Sql(
            "select NUM_VALUE from CONFIGURATION where ATTR_NAME similar to 'LAST_H_\\_MANUAL\\_FILL' "
            "escape '\\'");
    };
    EXPECT_EQ(lastFills(), "7|");
    station.Insert(MASTER_KEY);
    station.Touch({"Hopers", "Refill Amount"});
    station.TakeKeyOut();
    EXPECT_EQ(lastFills(), "7|") << "the next refill is offered it again";

    hoppers.Answer = false;
    hoppers.Unpaid.clear();
    hoppers.Commands.clear();
    station.Insert(MASTER_KEY);
    station.Touch(730, 575);
    EXPECT_THAT(hoppers.Commands, testing::IsEmpty()) << "a ticket, where \"Hopers\" has just gone";
}

}  // namespace
