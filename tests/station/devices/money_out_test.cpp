#include "station/devices/payout_plan.h"
#include "tests/station/data/cut_line.h"
#include "tests/station/devices/money_station.h"

using money_setup::PAYER_CENTS;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

TEST(PayoutPlan, BillsGoFirstThenTheLargerCoin) {
    constexpr TPayerOffer NONE, ONES{100, true, 50}, TWOS{200, true, 50};
    const struct {
        const char* Name;
        int Cents;
        std::array<TPayerOffer, 3> Payers;
        bool IgnoreStock;
        std::array<int, 3> Counts;
        int Rest;
    } cases[] = {
        {"two coins", 550, {ONES, TWOS, NONE}, true, {1, 2, 0}, 50},
        {"equal coins", 300, {ONES, ONES, NONE}, true, {3, 0, 0}, 0},
        {"the recycler's store always limits", 2500, {ONES, NONE, {1000, true, 1}}, true, {15, 0, 1}, 0},
        {"an overdrawn store", 1000, {ONES, NONE, {1000, true, -2}}, true, {10, 0, 0}, 0},
        {"the larger coin is silent", 500, {ONES, {200, false, 50}, NONE}, true, {0, 0, 0}, 500},
        {"the smaller coin is silent", 500, {{{100, false, 50}, TWOS, NONE}}, true, {0, 2, 0}, 100},
        {"short stocks", 1500, {{{100, true, 4}, {200, true, 3}, NONE}}, false, {4, 3, 0}, 500},
        {"more than a command holds", 7000000, {ONES, NONE, NONE}, true, {65535, 0, 0}, 446500},
    };
    for (const auto& row : cases) {
        const TPayoutPlan plan = PlanPayout(row.Cents, row.Payers, row.IgnoreStock);
        EXPECT_EQ(plan.Counts, row.Counts) << row.Name;
        EXPECT_EQ(plan.RestCents, row.Rest) << row.Name;
    }
}

constexpr uint8_t ENABLE = 0xBF, PAY_1 = 0x18, PAY_2 = 0x19, DISPENSE = 0x94, CANCEL_2 = 0xD1,
                  SET_STOCK_2 = 0x39, BUSY = 0x4E;

class CashOut : public MoneyTest {
protected:
    static constexpr int CASH = 2750;  // two bills, three coins of 2.00, one of 1.00, and 0.50 that stay

    void Open(const std::string& name, bool emptyMeansHandpay = false) {
        NextStation();
        story = name;
        board = Attach<TSimulatedCoinBoard>(DEVICE_COIN_BOARD);
        Set("HOPER_EMPTY_DO_HANDPAY", emptyMeansHandpay);
        Restart();
        PayIn(MCID_KEY_CASHABLE, CASH);
    }
    void Restart() {
        station.reset();
        board->SetSilent(false);
        Start();
        ASSERT_TRUE(Eventually([&] { return Money().IsCoinAcceptorCommunicationOK(); }));
    }
    void PayIn(int mcid, int cents) { ASSERT_EQ(Client().PayIN(mcid, cents / 100.0, 1, nullptr, false), 0); }
    void Press() { Client().StartUnattendedPayOUT(Client().GetPlayerBalance()); }
    void When(uint8_t command, std::function<void()> mishap) {
        happened = false;
        board->OnCommand(command, [this, mishap] {
            mishap();
            happened = true;
            return 0;
        });
    }
    // The board answers only after the steps, for which a slow disk needs longer than a fast clock waits.
    void BeforeTheBoardAnswers(const std::function<void()>& steps) {
        const auto boardWaits = board->Lock();
        TDeviceClock::SetSpeed(1);
        steps();
        TDeviceClock::SetSpeed(SPEED);
    }
    bool Happened() {
        return Eventually([&] { return happened.load(); });
    }

    int Paid() const {
        int cents = 0;
        for (const int payer : PAYERS) cents += board->Paid(payer) * PAYER_CENTS[payer];
        return cents;
    }
    bool IsAtRest() const { return board->StillToPay(1) + board->StillToPay(2) + board->StillToPay(3) == 0; }

    // The books are right, and the station is free or waits for a hand pay of that amount (0: of everything).
    void ExpectSettled(int paid, std::vector<intptr_t> handpays = {}) {
        SCOPED_TRACE(story);
        const int lock =
            handpays.empty() || handpays == std::vector<intptr_t>{0} ? LOCK_NONE : LOCK_HANDPAY_PENDING;
        ASSERT_TRUE(Eventually([&] { return Client().GetClientLock() == lock && IsAtRest(); })) << Log();
        Pump();
        EXPECT_EQ(Paid(), paid);
        EXPECT_EQ(Counter(ACCOUNT_CASHABLE) + Counter(ACCOUNT_PLAYABLE),
                  Recorded("MON_OPERATION_TYPE = 'IN'") - paid);
        EXPECT_EQ(Counter(324), board->Paid(3) * PAYER_CENTS[3]);
        EXPECT_EQ(Counter(401) + Counter(324), paid);
        EXPECT_EQ(Counter(LIFETIME_COUNTER_OUT), paid);
        EXPECT_EQ(Recorded("MON_OPERATION_TYPE = 'OUT'"), paid);
        EXPECT_EQ(station->Heard["DoHandpay"], handpays);
        EXPECT_TRUE(Eventually([&] {
            return Sql("select count(*) from CONFIGURATION where ATTR_NAME starting with 'PAYOUT_UNSETTLED' "
                       "and "
                       "NUM_VALUE <> 0") == 0;
        })) << "a restart would lock it";
    }

    // Only an attendant frees the station, also after a restart or another lock, and by his answer.
    void ExpectAttendantIsAsked(const std::string& about, bool playerHasIt) {
        SCOPED_TRACE(story);
        ASSERT_TRUE(Eventually([&] { return Money().PayoutInDoubt().Question.Text == about; })) << Log();
        const int paid = Paid();
        const auto tryToUnlock = [&] {
            for (const int lock : {LOCK_HOPPER, LOCK_DOOR_OPEN, LOCK_OUT_OF_ORDER}) {
                Client().LockClient(lock);
                Client().UnlockClient();
                EXPECT_EQ(Client().GetClientLock(), LOCK_HOPPER);
            }
        };
        tryToUnlock();
        Press();  // as an order from another station does
        Linger(5000);
        Restart();
        tryToUnlock();
        ASSERT_TRUE(Eventually([&] { return Money().PayoutInDoubt().Question.Text == about; }));
        EXPECT_EQ(Paid(), paid) << "the same credits again";
        const TPayoutQuestion question = Money().PayoutInDoubt().Question;
        const int count = playerHasIt ? question.Most : question.Least;
        EXPECT_EQ(Money().AnswerPayoutQuestion(question.Number, count), 0);
        Client().UnlockClient();
        EXPECT_EQ(Client().GetClientLock(), LOCK_NONE);
        EXPECT_NE(Money().AnswerPayoutQuestion(question.Number, count), 0) << "only once";
    }

    std::string story;
    std::unique_ptr<TSimulatedCoinBoard> board;
    std::atomic<bool> happened{false};
};

TEST_F(CashOut, PaysWhatThePlayerMayTake) {
    Open("pressed twice in one pass");
    Press();
    Press();
    ExpectSettled(2700);
    EXPECT_EQ(board->Paid(3), 2);
    EXPECT_EQ(Money().getHoppersStatus(), "Payment done");

    Open("restricted credit stays");
    PayIn(MCID_KEY_PLAYABLE, 1000);
    Press();
    ExpectSettled(2700);
    story = "and goes to the attendant when it is all that is left";
    Press();
    ExpectSettled(2700, {0});

    Open("chips on the table are no part of a hand pay");
    Client().PrepareForBets();
    Client().AllowBets();
    Client().AddBet(13, 3, 10);
    const int staked = Client().GetClientBetCredit();
    ASSERT_GT(staked, 0);
    Money().EnableTestMode();
    EXPECT_EQ(Money().HoperCashout(2700, true, true), -1);
    Pump();
    EXPECT_THAT(station->Heard["DoHandpay"], ElementsAre(CASH - staked));

    Open("a silent hopper for the smaller coin");
    board->SetAnswering(1, false);
    ASSERT_TRUE(Logged("Hopper1 communication error"));
    Press();
    ExpectSettled(2600);

    Open("a hopper's order is lost behind the board's OK");
    board->OnCommand(PAY_2, [] { return uint8_t{0x50}; });
    Press();
    ExpectSettled(2100, {600});

    Open("a busy board drops its command");
    board->OnCommand(PAY_2, [] { return BUSY; });
    Press();
    ExpectSettled(2100);

    Open("lost answers");
    When(PAY_2, [&] { board->LoseAnswers(3); });
    Press();
    ExpectSettled(2700);

    Open("lost answers of a board that is slow to tell what it pays");
    board->TellLateOfPayouts();
    When(PAY_2, [&] { board->LoseAnswers(1); });
    Press();
    ExpectSettled(2700);

    Open("a lost order");
    board->OnCommand(PAY_2, [&] { return board->LoseAnswers(1), BUSY; });
    Press();
    ExpectSettled(2700);

    Open("a door opens");
    Press();
    station->Cabinet->OpenDoors = DOOR_BIG;
    Client().LockClient(LOCK_DOOR_OPEN);
    ASSERT_TRUE(Eventually([&] { return Paid() == 2700 && Client().GetPlayerBalance() == 50; }));
    station->Cabinet->OpenDoors = 0;
    Client().UnlockClient();
    ExpectSettled(2700);

    Open("the cable is out before the commands");
    When(0x11, [&] { board->SetSilent(true); });
    ASSERT_TRUE(Happened());
    Linger(500);
    Press();
    ASSERT_TRUE(Logged("COMMUNICATION ERROR"));
    board->SetSilent(false);
    ASSERT_TRUE(Eventually([&] { return Money().IsCoinCommunicationOK(); }));
    Linger(1000);
    ExpectSettled(0, station->Heard["DoHandpay"]);  // by hand, if the station knew it already
}

TEST_F(CashOut, WhileTheBoardIsGoneTheOnlineSystemPays) {
    struct {
        void Pay() { ++orders; }
        int orders = 0;
    } online;
    Open("the cable is out");
    station->AddActionListener("ONLINE_CashoutButtonPressed", &online, &decltype(online)::Pay);
    board->SetSilent(true);
    ASSERT_TRUE(Eventually([&] { return !Money().IsCoinCommunicationOK(); }));
    Press();
    Pump();
    EXPECT_EQ(online.orders, 1);
    EXPECT_THAT(station->Heard["DoHandpay"], IsEmpty());
}

TEST_F(CashOut, TheOnlineSystemPaysWhatIsNoCash) {
    struct {
        void Pay(const std::string&, intptr_t credits, intptr_t) { orders.push_back(credits); }
        std::vector<intptr_t> orders;
    } online;
    Open("restricted credit, and less cash than a coin");
    station->AddActionListener("ONLINE_CashoutButtonPressed", &online, &decltype(online)::Pay);
    PayIn(MCID_KEY_PLAYABLE, 1000);
    Press();
    ExpectSettled(2700);
    Press();
    ASSERT_TRUE(Eventually([&] { return !online.orders.empty() || !station->Heard["DoHandpay"].empty(); }));
    EXPECT_THAT(online.orders, ElementsAre(1050));
    EXPECT_THAT(station->Heard["DoHandpay"], IsEmpty());
    EXPECT_EQ(Client().GetClientLock(), LOCK_TRANSACTION);

    Client().UnlockClient();
    station->SetParam("AFT_WIN_CREDITS_TO_PAY", "360");
    Press();
    EXPECT_TRUE(Eventually([&] { return !station->Heard["DoHandpay"].empty(); })) << "it waits for a win";
    EXPECT_EQ(online.orders.size(), 1u);
}

TEST_F(CashOut, OrdersNoCoinThatCannotBeBooked) {
    Open("an attendant unlocks and opens the door before the board has answered");
    BeforeTheBoardAnswers([&] {
        ASSERT_EQ(Money().HoperCashout(2750, true, true), 50);
        Client().UnlockClient();
        Client().LockClient(LOCK_DOOR_OPEN);
    });
    ASSERT_TRUE(Eventually([&] { return Paid() > 0 && IsAtRest(); }));
    Client().UnlockClient();
    ExpectSettled(2700);

    Open("a prize above the limit comes before the board has answered");
    Set("MAX_CREDITS", 3000);
    Restart();
    BeforeTheBoardAnswers([&] {
        ASSERT_EQ(Money().HoperCashout(2750, true, true), 50);
        ASSERT_EQ(Client().WinCreditsPayin("Jackpot", 1000), 0);
    });
    ASSERT_TRUE(Eventually([&] { return Paid() == 2700 && Client().GetPlayerBalance() == 1050; }));
    Linger(5000);
    EXPECT_EQ(Client().GetClientLock(), LOCK_HANDPAY_PENDING);
    EXPECT_THAT(station->Heard["DoHandpay"], ElementsAre(750));

    Open("the whole balance, with chips that have to stay on the table");
    Client().PrepareForBets();
    Client().AllowBets();
    Client().AddBet(13, 3, 60);
    ASSERT_EQ(Client().GetClientBetCredit(), 60);
    station->Master.Phase = 24;
    Press();
    ExpectSettled(2600);

    Open("the smaller coin was never saved in the setup");
    Sql("delete from MONETARY_CONVERSION where MON_C_ID = 3008");
    Press();
    ExpectSettled(2600);

    Open("nor was the larger one");
    Sql("delete from MONETARY_CONVERSION where MON_C_ID = 3010");
    Sql("insert into MONETARY_CONVERSION(MON_C_ID, MON_C_COEFFICIENT, MON_VALUE) values (3008, 100, 1)");
    Press();
    ExpectSettled(2700);
    EXPECT_EQ(board->Paid(1), 7);
}

// Where a credit is a grosz, the channels that the setup names "1 EUR" and "2 EUR" take coins of 2 and 5.
TEST_F(CashOut, HoppersPayTheCoinsOfTheirChannelsInEveryCurrency) {
    const auto setChannel = [&](int channel, int cents) {
        const std::string name = "COIN_" + std::to_string(channel) + "_VALUE";
        Sql(money_setup::Parameter("192.168.0.0", name, cents, std::to_string(cents)));
        Sql("update MONETARY_CONVERSION set MON_C_COEFFICIENT = " + std::to_string(cents) +
            " where MON_C_ID = " + std::to_string(2998 + 2 * channel));
    };
    Open("coins of 2 and 5");
    setChannel(5, 200);  // the operator has corrected them, and no restart comes
    setChannel(6, 500);
    ASSERT_TRUE(Eventually([&] { return !Client().HasWholeCoin(150); })) << "that decides who pays";
    board->SetJammed(2, true);
    Press();
    ASSERT_TRUE(Eventually([&] { return Counter(ACCOUNT_CASHABLE) == 50 && board->StillToPay(2) == 1; }));
    setChannel(6, 0);
    Linger(2000);
    EXPECT_EQ(Money().GetHoperCoinsValueInCents(2), 500) << "it is still owed";
    Restart();
    EXPECT_EQ(Money().GetHoperCoinsValueInCents(2), 500) << "also after a power cut";
    board->SetJammed(2, false);
    EXPECT_EQ(Money().ResumeHoper(2), 0);
    ASSERT_TRUE(Eventually([&] { return IsAtRest(); })) << Log();
    EXPECT_EQ(board->Paid(1) * 200 + board->Paid(2) * 500 + board->Paid(3) * 1000, 2700);
    EXPECT_EQ(board->Paid(2), 1);
    EXPECT_EQ(Recorded("MON_C_ID = 3010 and MON_OPERATION_TYPE = 'OUT'"), 500);

    Open("a coin that is no longer taken");
    EXPECT_EQ(Money().GetHoperCoinsValueInCents(2), 0);
    Press();
    ASSERT_TRUE(Eventually([&] { return Counter(ACCOUNT_CASHABLE) == 150 && IsAtRest(); })) << Log();
    EXPECT_EQ(board->Paid(2), 0);
}

TEST_F(CashOut, ARecyclerPaysNoBillsOfWhichItMayHoldOthers) {
    const auto expectPaid = [&](int bills) {
        const int before = board->Paid(3);
        const int64_t left = Counter(ACCOUNT_CASHABLE) % 100;
        Press();
        ASSERT_TRUE(Eventually([&] {
            return Counter(ACCOUNT_CASHABLE) == left && IsAtRest() && Client().GetClientLock() == LOCK_NONE;
        })) << Log();
        EXPECT_EQ(board->Paid(3) - before, bills);
        PayIn(MCID_KEY_CASHABLE, 2700);
    };
    Open("the operator chooses another channel and comes back to the first");
    for (const int channel : {0, 3, 2}) {
        Set("BILL_RECYCLE_CHANNEL", channel);
        Restart();
        Linger(2000);
        expectPaid(0);
        EXPECT_EQ(Log().find("It pays none") != std::string::npos, channel != 0) << "why, after each start";
    }
    for (const bool answers : {false, true}) {
        board->SetAcceptorAnswering(answers);
        Linger(3000);
    }
    expectPaid(0);  // the store was no emptier
    board->SetStock(3, 0);
    Linger(3000);
    board->SetStock(3, 100);
    Linger(1000);
    expectPaid(2);

    story = "the channel has a new value, and no restart comes";
    Set("BILL_2_VALUE", 20);
    Sql("update MONETARY_CONVERSION set MON_C_COEFFICIENT = 2000 where MON_C_ID = 2002");
    expectPaid(2);
    ASSERT_TRUE(Eventually([&] { return board->InsertBill(2); }));
    ASSERT_TRUE(Eventually([&] { return Client().GetPlayerBalance() == 4750; }));
    EXPECT_THAT(station->Heard["BillStacked"], ElementsAre(20));
    EXPECT_EQ(Counter(323), 20);
    expectPaid(0);

    Set("BILL_2_VALUE", 10);
    ASSERT_TRUE(Money().EnableTestMode());
    ASSERT_TRUE(Eventually([&] { return board->InsertBill(2); }));
    EXPECT_TRUE(Eventually([&] { return Money().GetHoperCoinsValueInCents(3) == 1000; })) << "of a refill";
}

TEST_F(CashOut, PaysOnlyWholeCredits) {
    Set("BILL_CURRENCY_TO_CREDIT", 5);
    Set("BILL_CREDIT_TO_CURRENCY", 1);
    Sql("update MONETARY_CONVERSION set MON_C_COEFFICIENT = MON_C_COEFFICIENT / 500");
    board = Attach<TSimulatedCoinBoard>(DEVICE_COIN_BOARD);
    board->SetStock(3, 0);
    Restart();
    PayIn(MCID_KEY_CASHABLE, 1500);
    ASSERT_EQ(Client().GetPlayerBalance(), 3);
    Press();
    ASSERT_TRUE(Eventually([&] { return Paid() > 0 && IsAtRest(); }));
    EXPECT_TRUE(Eventually([&] { return Client().GetClientLock() == LOCK_NONE; }));
    EXPECT_EQ(Paid() + 500 * Counter(ACCOUNT_CASHABLE), 1500);
}

TEST_F(CashOut, WhatADeviceCannotPayIsPaidAfterARefillOrByHand) {
    Open("refilled, after a restart");
    board->SetStock(2, 1);
    Press();
    ASSERT_TRUE(Eventually([&] { return Money().IsHoperErrorAndCoinsPending(2) && Paid() == 2300; }));
    ASSERT_TRUE(Eventually([&] { return Client().GetPlayerBalance() == 50; }));
    board->SetSilent(true);
    Start();
    EXPECT_FALSE(Money().EnableTestMode()) << "its end would cancel what the board owes the player";
    Restart();
    Linger(5000);
    EXPECT_EQ(Client().GetClientLock(), LOCK_HOPPER);
    EXPECT_FALSE(Money().EnableTestMode());
    EXPECT_EQ(Money().FillHoper(10, 2) | Money().ResumeHoper(2), 0);
    ExpectSettled(2700);

    Open("it is only jammed, and keeps its stock");
    board->SetJammed(2, true);
    Press();
    ASSERT_TRUE(Eventually([&] { return Client().GetPlayerBalance() == 50 && Paid() == 2100; }));
    Linger(1000);
    EXPECT_TRUE(board->LastData(SET_STOCK_2).empty());
    board->SetJammed(2, false);
    EXPECT_EQ(Money().ResumeHoper(2), 0);
    ExpectSettled(2700);

    const auto fallSilent = [&] {
        When(PAY_2, [&] { board->OnCommand(0x11, [&] { return board->SetAnswering(2, false), 0; }); });
        Press();
        ASSERT_TRUE(Eventually([&] { return Money().IsHoperErrorAndCoinsPending(2) && Paid() >= 2100; }));
    };
    Open("a hopper that falls silent goes on paying");
    fallSilent();
    board->SetAnswering(2, true, (2700 - Paid()) / 200);
    ExpectSettled(2700);

    Open("a hopper falls silent right after its last coin");
    When(PAY_2, [&] { board->OnCommand(0x11, [&] { return board->SetAnswering(2, false, 3), 0; }); });
    Press();
    ExpectSettled(2700);

    Open("a hopper falls silent as it pays", true);
    fallSilent();
    const int paid = Paid();
    station->PostSDLUserEvent(EVENT_PAYER_EMPTY, reinterpret_cast<void*>(2), nullptr);
    Linger(2000);
    EXPECT_THAT(station->Heard["DoHandpay"], testing::IsEmpty()) << "nobody has looked into the tray yet";
    EXPECT_EQ(Money().DoHandpayForValueNotPaidByHopper(2), 0);
    ExpectSettled(paid, {2700 - paid});
    board->SetAnswering(2, true, 2);
    EXPECT_TRUE(Logged("Hoper2 went on after its rest was handed over. The player may have 4.00EUR twice."));

    Open("an empty hopper", true);
    board->SetStock(2, 1);
    Press();
    ExpectSettled(2300, {400});

    Open("the recycler jams, and the attendant presses twice");
    When(DISPENSE, [&] { board->SetStock(3, 1); });
    Press();
    ASSERT_TRUE(Logged("Recycler(3) empty"));
    Linger(5000);
    EXPECT_EQ(Client().GetClientLock(), LOCK_HOPPER);
    Money().DoHandpayForValueNotPaidByHopper(3);
    Money().DoHandpayForValueNotPaidByHopper(3);
    ExpectSettled(1700, {1000});

    Open("the database is away as the attendant chooses the hand pay");
    board->SetStock(2, 1);
    Press();
    ASSERT_TRUE(Eventually([&] { return Money().IsHoperErrorAndCoinsPending(2) && Paid() == 2300; }));
    ASSERT_TRUE(Eventually([&] { return Client().GetPlayerBalance() == 50; }));
    server.Kill();
    EXPECT_EQ(Money().DoHandpayForValueNotPaidByHopper(2), -1);
    Linger(2500);
    server.Start();
    ExpectSettled(2300, {400});

    enum { CABLE, DATABASE, STATION };
    for (const int failing : {CABLE, DATABASE, STATION}) {
        Open("as the rest is cancelled something fails: " + std::to_string(failing), true);
        board->SetStock(2, 1);
        board->SetAnswering(3, false);  // its order could come later than the trouble
        ASSERT_TRUE(Eventually([&] { return !Money().IsBillRecyclerCommunicationOK(); }));
        When(CANCEL_2, [&] { failing == DATABASE ? server.Kill() : board->SetSilent(true); });
        Press();
        ASSERT_TRUE(Logged("Error starting handpay for 24.00EUR"));
        Linger(5000);
        EXPECT_EQ(Client().GetClientLock(), LOCK_HOPPER);
        if (failing == DATABASE) server.Start();
        if (failing == STATION) Restart();
        board->SetSilent(false);
        ExpectSettled(300, {2400});
    }

    Open("what is left of a test is nobody's money", true);
    board->SetStock(1, 2);
    ASSERT_TRUE(Eventually([&] { return Money().GetHoperStock(1) == 2; }));
    ASSERT_TRUE(Money().EnableTestMode());
    ASSERT_EQ(Money().PayViaHopperTestMode(65535, 1), 0);
    ASSERT_TRUE(Eventually([&] { return Money().IsHoperErrorAndCoinsPending(1); }));
    Restart();
    ASSERT_TRUE(Eventually([&] { return IsAtRest() && Client().GetClientLock() == LOCK_NONE; }));
    EXPECT_EQ(Counter(ACCOUNT_CASHABLE), CASH);
    EXPECT_TRUE(Logged("Hoper1: 2 coins (2.00EUR) were paid without credits."));

    Open("a recycler falls silent as it pays, and a hopper is tested afterwards");
    When(DISPENSE, [&] { board->OnCommand(0x11, [&] { return board->SetAnswering(3, false), 0; }); });
    Press();
    ASSERT_TRUE(Eventually([&] { return Money().IsHoperErrorAndCoinsPending(3) && Paid() >= 700; }));
    ASSERT_TRUE(Eventually([&] { return Money().DoHandpayForValueNotPaidByHopper(3) == 0; }));
    board->SetAnswering(3, true, 1);
    ASSERT_TRUE(Logged("Recycler went on"));
    ASSERT_TRUE(Eventually([&] { return Money().EnableTestMode(); }));
    ASSERT_EQ(Money().PayViaHopperTestMode(1, 1), 0);
    ASSERT_TRUE(Logged("Payment without credits done"));
    EXPECT_EQ(Log().find("Recycler went on"), Log().rfind("Recycler went on"));
}

TEST_F(CashOut, WhatTheBoardHasPaidIsBookedOnceWhateverWentWrong) {
    Open("the cable is pulled after the command, and the hopper runs empty", true);
    board->SetStock(2, 1);
    ASSERT_TRUE(Eventually([&] { return Money().GetHoperStock(2) == 1; })) << "it tells what was paid";
    When(PAY_2, [&] { board->SetSilent(true); });
    Press();
    ASSERT_TRUE(Logged("COMMUNICATION ERROR"));
    board->SetSilent(false);
    ASSERT_TRUE(Eventually([&] { return !Money().IsPayoutUnsettled(); })) << Log();
    Pump();
    const auto handpays = station->Heard["DoHandpay"];
    EXPECT_THAT(handpays, testing::AnyOf(testing::IsEmpty(), ElementsAre(400)))
        << "the rest is paid by hand if the station knew of the order in time, else it stays credit";
    ExpectSettled(300, handpays);
    EXPECT_EQ(board->Paid(3), 0) << "its command had not gone out";

    for (const int coins : {1, 3}) {
        Open("the board restarts before it answers an order for coins: " + std::to_string(coins));
        board->OnCommand(PAY_2, [&] { return board->RestartBeforeAnswering(), 0; });
        ASSERT_EQ(Money().HoperCashout(coins * PAYER_CENTS[2], true, true), 0);
        ExpectSettled(coins * PAYER_CENTS[2]);
    }

    for (const bool isTaken : {false, true}) {
        Open(isTaken ? "as many coins as the last time" : "the board loses its power before the same order");
        Press();
        ExpectSettled(2700);
        PayIn(MCID_KEY_CASHABLE, 2700);
        When(PAY_2, [&] { isTaken ? board->SetSilent(true) : board->SetPower(false); });
        Press();
        ASSERT_TRUE(Logged("COMMUNICATION ERROR"));
        isTaken ? board->SetSilent(false) : board->SetPower(true);
        ExpectSettled(2700 + 100 + 600 * isTaken);
    }

    for (const uint8_t command : {PAY_2, DISPENSE}) {
        Open("the station loses its power after the command");
        When(command, [&] { board->SetSilent(true); });
        Press();
        ASSERT_TRUE(Happened());
        Pump();
        Restart();
        ExpectSettled(command == DISPENSE ? 2700 : 700);
    }

    Open("money is still going in when the station loses its power: nothing was ordered");
    ASSERT_TRUE(Eventually([&] { return board->InsertCoin(6); }));
    Press();
    Pump();
    Restart();
    ExpectSettled(0);
    EXPECT_EQ(Log().find("were ordered"), std::string::npos);

    Open("the database fails after the command");
    When(PAY_1, [&] { server.Kill(); });
    BeforeTheBoardAnswers([&] { ASSERT_EQ(Money().HoperCashout(2750, true, true), 50); });
    ASSERT_TRUE(Logged("ERROR while paying 2 bills"));
    EXPECT_EQ(Client().GetClientLock(), LOCK_HOPPER);
    server.Start();
    ExpectSettled(2700);

    Open("the database fails before it: nothing is ordered");
    server.Kill();
    EXPECT_EQ(Money().HoperCashout(2700, true, true), -1);
    server.Start();
    ExpectSettled(0, {0});
}

// The network cable is pulled after each few packets in turn, also between a booking and its answer.
TEST_F(CashOut, IsBookedWhereverTheNetworkCableIsPulled) {
    constexpr int STEP = 7;
    CutLine line(address);
    stationsLine = line.StationSide();
    bool wasCut = true;
    for (int packets = 1; wasCut; packets += STEP) {
        Open("cut after packet " + std::to_string(packets));
        SCOPED_TRACE(story);
        line.CutAfter(packets);
        Press();
        Linger(1500);
        Client().UnlockClient();
        wasCut = line.WasCut();
        line.Heal();
        ASSERT_TRUE(Eventually([&] {
            return IsAtRest() && Client()._getClientCredit() == 0 && Client().GetClientLock() != LOCK_HOPPER;
        })) << Log();
        EXPECT_EQ(Counter(ACCOUNT_CASHABLE), CASH - Paid());
        EXPECT_EQ(Counter(401) + Counter(324), Paid());
        EXPECT_EQ(Client().GetPlayerBalance(), CASH - Paid());
    }
}

TEST_F(CashOut, TheAttendantIsAskedAboutWhatTheBoardHasForgotten) {
    for (const bool hasIt : {true, false}) {
        Open(hasIt ? "the player has his coins" : "he doesn't");
        When(PAY_2, [&] { board->SetSilent(true); });
        ASSERT_EQ(Money().HoperCashout(600, true, true), 0);
        ASSERT_TRUE(Logged("COMMUNICATION ERROR"));
        ASSERT_TRUE(Eventually([&] { return IsAtRest(); }));
        board->LoseMemory();
        board->SetSilent(false);
        ExpectAttendantIsAsked("Hoper2: 3 coins (6.00EUR)\nOpen: 3 coins (6.00EUR)", hasIt);
        EXPECT_EQ(Counter(ACCOUNT_CASHABLE), CASH - 600 * hasIt);
    }

    Open("his answer was booked unheard, and the next order goes unanswered");
    const auto orderUnanswered = [&] {
        When(PAY_2, [&] { board->SetSilent(true); });
        ASSERT_EQ(Money().HoperCashout(600, true, true), 0);
        ASSERT_TRUE(Eventually([&] { return Money().PayoutInDoubt().Cents == 600; }));
    };
    orderUnanswered();
    ASSERT_TRUE(Eventually([&] { return IsAtRest(); }));
    board->LoseMemory();
    board->SetSilent(false);
    ASSERT_TRUE(Eventually([&] { return Money().PayoutInDoubt().Question.IsOpen(); }));
    Sql("update CONFIGURATION set NUM_VALUE = 0 where ATTR_NAME = 'PAYOUT_UNSETTLED_2'");
    ASSERT_TRUE(Eventually([&] { return !Money().IsPayoutUnsettled(); }));
    orderUnanswered();
    EXPECT_FALSE(Money().PayoutInDoubt().Question.IsOpen()) << "the board can tell";
}

// Its credits are gone, so nobody would ever ask for the missing coins.
TEST_F(CashOut, WhatABoardOwedWhenItDiedIsPaidAllTheSame) {
    for (const bool stationDiesToo : {false, true}) {
        const auto dieOwingTwoCoins = [&](const std::string& name, const std::function<void()>& loss) {
            Open(name + (stationDiesToo ? ", and the station restarts" : ""));
            board->SetStock(2, 1);
            Press();
            ASSERT_TRUE(Eventually([&] { return Money().IsHoperErrorAndCoinsPending(2) && Paid() == 2300; }));
            ASSERT_TRUE(Eventually([&] {
                return Sql("select sum(NUM_VALUE) from CONFIGURATION where ATTR_NAME starting with "
                           "'PAYOUT_UNSETTLED'") == 2;
            })) << "all the rest has fallen";
            if (stationDiesToo) station.reset();
            board->SetPower(false);
            ASSERT_TRUE(stationDiesToo || Logged("COMMUNICATION ERROR"));
            loss();
            board->SetPower(true);
            if (stationDiesToo) Restart();
        };
        dieOwingTwoCoins("the board remembers", [] {});
        ASSERT_TRUE(Eventually([&] { return Money().PayoutInDoubt().Cents == 0; }));
        board->SetStock(2, 50);
        EXPECT_EQ(Money().ResumeHoper(2), 0);
        ExpectSettled(2700);

        dieOwingTwoCoins("it has lost the rest", [&] { board->ForgetWhatIsToPay(); });
        ExpectSettled(2300, {400});

        for (const bool hasIt : {true, false}) {
            dieOwingTwoCoins("it is exchanged", [&] { board->LoseMemory(); });
            ExpectAttendantIsAsked(
                "Hoper2: 3 coins (6.00EUR)\nThe player has 1 coins (2.00EUR)\nOpen: 2 coins (4.00EUR)",
                hasIt);
            EXPECT_EQ(Counter(ACCOUNT_CASHABLE), CASH - 2700 + 400 * !hasIt);
        }
    }
}

TEST_F(CashOut, NoUnlockComesBeforeTheBooking) {
    Open("the events come before the unlock's action");
    When(PAY_2, [&] { board->SetSilent(true); });
    Press();
    Pump();
    Client().UnlockClient();
    EXPECT_EQ(Client().GetClientLock(), LOCK_HOPPER);
    ASSERT_TRUE(Logged("COMMUNICATION ERROR"));
    Client().UnlockClient();
    EXPECT_EQ(Client().GetClientLock(), LOCK_HOPPER);
    board->SetSilent(false);
    ExpectSettled(700);
}

// It falls into the hopper whose stock tells what was paid, and the payout is as large as the last one.
TEST_F(CashOut, WaitsUntilItHasHeardOfTheLastCoinOnABadLine) {
    Open("a coin goes in, and no answer comes for a second");
    Press();
    ExpectSettled(2700);
    PayIn(MCID_KEY_CASHABLE, 700);
    Client().LockClient(LOCK_OUT_OF_ORDER);
    ASSERT_TRUE(Eventually([&] { return !board->InsertCoin(2); }));
    When(ENABLE, [&] { board->SetSilent(true); });
    Client().UnlockClient();
    ASSERT_TRUE(Happened());
    ASSERT_TRUE(board->InsertCoin(5));
    Press();
    Linger(1000);
    board->SetSilent(false);
    ExpectSettled(3400);
}

// A recycler may count a bill more than a second after it was told as stacked.
TEST_F(CashOut, WaitsUntilTheLastBillIsCounted) {
    Open("a bill goes in, and the player presses at once");
    ASSERT_TRUE(Eventually([&] { return board->InsertBill(2); }));
    uint32_t comingIn = 0, ordered = 0;
    ASSERT_TRUE(Eventually([&] {
        const uint32_t now = platform::Ticks();
        if (Recorded("MON_OPERATION_TYPE = 'IN'") > CASH) return true;
        return comingIn = now, false;
    }));
    When(DISPENSE, [&] { ordered = platform::Ticks(); });
    Press();
    ASSERT_TRUE(Happened());
    EXPECT_GE(ordered - comingIn, 2000U);
}

TEST_F(CashOut, WhatMayHaveFallenIsNotPaidByHandUnderAnotherLock) {
    for (const int lock : {LOCK_BILL_ACCEPTOR_ERROR, LOCK_HANDPAY_REQUESTED}) {
        Open("lock " + std::to_string(lock) + " comes while the board is away");
        When(PAY_2, [&] { board->SetSilent(true); });
        Press();
        ASSERT_TRUE(Happened());
        const auto payByHand = [&] {
            if (lock == LOCK_BILL_ACCEPTOR_ERROR)
                station->PostSDLUserEvent(EVENT_ACCEPTOR_JAM, nullptr, nullptr);
            Client().LockClient(lock);
            Pump();
            EXPECT_EQ(Client().GetClientLock(), LOCK_HOPPER);
            EXPECT_NE(Client().PayOUT(MCID_KEY_CASHABLE, 600, 0), 0);
        };
        payByHand();
        ASSERT_TRUE(Logged("COMMUNICATION ERROR"));
        payByHand();
        board->SetSilent(false);
        ASSERT_TRUE(Eventually([&] { return Client().GetClientLock() == lock; })) << "it only had to wait";
        Client().UnlockClient();
        ExpectSettled(700);
    }
}

TEST_F(CashOut, ALockThatTheClocksWrapFallsIntoIsLifted) {
    Open("the ticks begin again at 0 while the station is locked");
    platform::AdvanceClock(-platform::Ticks() - 1000);
    Client().LockClient(LOCK_HOPPER);
    EXPECT_TRUE(Eventually([&] { return Client().GetClientLock() == LOCK_NONE; }));
}

}  // namespace
