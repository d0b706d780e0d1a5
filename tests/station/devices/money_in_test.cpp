#include "framework/my_utils.h"
#include "tests/station/devices/money_station.h"
#include "tests/station/devices/simulated/simulated_ict.h"
#include "tests/station/devices/simulated/simulated_id003.h"
#include "tests/station/devices/simulated/simulated_printer.h"
#include "tests/station/sas/idle_sas.h"

using money_setup::BILL_CENTS;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

enum class EAcceptor { Id003, Ict, BoardWithEscrow, BoardWithoutEscrow };

void PrintTo(EAcceptor kind, std::ostream* out) {
    constexpr const char* NAMES[] = {"Id003", "Ict", "BoardWithEscrow", "BoardWithoutEscrow"};
    *out << NAMES[static_cast<int>(kind)];
}

class MoneyIn : public MoneyTest {
protected:
    void Open(EAcceptor kind) {
        constexpr int STRAY_BIT = 0x10;
        if (kind == EAcceptor::Id003) {
            acceptor = Attach<TSimulatedId003>(DEVICE_ID003 | STRAY_BIT);
        } else if (kind == EAcceptor::Ict) {
            acceptor = Attach<TSimulatedIct>(DEVICE_ICT);
        } else {
            auto board = Attach<TSimulatedCoinBoard>(DEVICE_COIN_BOARD);
            if (kind == EAcceptor::BoardWithoutEscrow) board->StackUnasked();
            acceptor = std::move(board);
        }
        Start();
        WaitUntilItTakesBills();
    }
    // Also a driver that has just started must be through with resetting it.
    void WaitUntilItTakesBills() {
        TStopwatch taking;
        EXPECT_TRUE(Eventually([&] {
            TellWhereItIs();
            if (!acceptor->IsTakingBills()) taking.Restart();
            return taking.Ms() > 700;
        }));
    }
    bool Insert(int type) {
        inserted = type;
        return Eventually([&] { return acceptor->InsertBill(type); });
    }
    bool BalanceBecomes(int credits) {
        return Eventually([&] { return Client().GetPlayerBalance() == credits; });
    }
    bool Heard(const char* action, size_t times = 1) {
        return Eventually([&] { return station->Heard[action].size() >= times; });
    }
    // The station's own thread is held up, as by a database that hangs.
    void LetOnlyTheDriverHear() {
        const auto isOver = [this] {
            return acceptor->Step() == EBillStep::Idle && !acceptor->HasOpenNews();
        };
        for (const TStopwatch waiting; !isOver() && waiting.Ms() < 100000;)
            std::this_thread::sleep_for(std::chrono::milliseconds(3));
    }
    std::string List() const { return folder.Path("own" + std::to_string(number) + "/unbooked_money.txt"); }
    // The attendant answers when he is asked about the bill.
    void TellWhereItIs() {
        const TPayoutQuestion question = Money().PayoutInDoubt().Question;
        if (!question.IsOpen() || acceptor->Step() != EBillStep::Idle) return;
        const std::vector<int> stacked = acceptor->StackedBills();
        const bool isInside = std::count(stacked.begin(), stacked.end(), inserted) != 0;
        EXPECT_THAT(question.Text, AllOf(HasSubstr(std::to_string(BILL_CENTS[inserted] / 100) + ".00"),
                                         HasSubstr("put in later doesn't count")));
        EXPECT_EQ(Money().AnswerPayoutQuestion(question.Number, isInside ? 0 : 1), 0);
        Money().AnswerPayoutQuestion(question.Number, isInside ? 0 : 1);  // he presses twice
    }
    void PressConfirmationKey() {
        void* const key = reinterpret_cast<void*>(241);
        station->PostSDLUserEvent(DEVICE_TKP1 | EVENT_KEY_PRESSED, key, key);
    }

    std::unique_ptr<TSimulatedBillAcceptor> acceptor;
    int inserted = 0;  // the type of the last bill
};

class OneBill : public MoneyIn, public testing::WithParamInterface<EAcceptor> {
protected:
    enum ECut { CABLE, ITS_POWER, STATIONS_POWER, CABINETS_POWER, DATABASE };

    void Cut(ECut cut) {
        if (cut == DATABASE)
            server.Kill();
        else if (cut == ITS_POWER || cut == CABINETS_POWER)
            acceptor->SetPower(false);
        else
            acceptor->SetSilent(true);
    }
    void Mend(ECut cut) {
        const bool stationStops = cut == STATIONS_POWER || cut == CABINETS_POWER;
        if (stationStops) station.reset();
        if (cut == CABLE)
            EXPECT_TRUE(Logged("COMMUNICATION ERROR"));
        else
            Linger(2000);
        if (cut == DATABASE) server.Start();
        acceptor->SetPower(true);
        acceptor->SetSilent(false);
        if (stationStops) Start();
    }
    // An acceptor that stacks without asking forgets the news with its power.
    bool IsKnown(ECut cut) const {
        return GetParam() != EAcceptor::BoardWithoutEscrow || (cut != ITS_POWER && cut != CABINETS_POWER);
    }
};

TEST_P(OneBill, CutOffAtAnyStepIsCreditedOnceOrReturnedAndTheAttendantIsAskedIfNobodyKnows) {
    constexpr int TYPE = 3, NEXT_TYPE = 1;
    for (const ECut cut : {CABLE, ITS_POWER, STATIONS_POWER, CABINETS_POWER, DATABASE}) {
        for (const auto step :
             {EBillStep::Reading, EBillStep::Escrow, EBillStep::Stacking, EBillStep::Stacked}) {
            SCOPED_TRACE("cut " + std::to_string(cut) + " at step " + std::to_string(static_cast<int>(step)));
            NextStation();
            Open(GetParam());
            std::atomic<bool> isCut{false};
            acceptor->At(step, [&] {
                Cut(cut);
                isCut = true;
            });
            ASSERT_TRUE(Insert(TYPE));
            ASSERT_TRUE(Eventually([&] { return isCut.load(); }));
            Mend(cut);

            // The next bill shows that the device is used again, and that nothing more will come of the
            // first.
            ASSERT_TRUE(Eventually([&] { return station->Db->GetGlobalCreditStatus() >= 0; }));
            WaitUntilItTakesBills();
            ASSERT_TRUE(Eventually([&] {
                TellWhereItIs();
                const std::vector<int> stacked = acceptor->StackedBills();
                const bool isIn = !stacked.empty() && stacked.back() == NEXT_TYPE;
                return isIn || (acceptor->InsertBill(NEXT_TYPE), false);
            }));
            ASSERT_TRUE(Eventually([&] {
                const auto& values = station->Heard["BillStacked"];
                return !values.empty() && values.back() == BILL_CENTS[NEXT_TYPE] / 100;
            }));

            const bool kept = acceptor->StackedBills().front() == TYPE;
            const int64_t credited = Recorded("MON_C_ID = 2004 and CONFIRMED = 1");
            EXPECT_EQ(credited, kept && (credited > 0 || IsKnown(cut)) ? BILL_CENTS[TYPE] : 0);
            EXPECT_EQ(Counter(ACCOUNT_CASHABLE), credited + Recorded("MON_C_ID = 2000 and CONFIRMED = 1"));
            EXPECT_EQ(Recorded("MON_C_ID = 2004"), credited) << "a claim that nobody has";
            if (credited > 0) {
                EXPECT_EQ(station->Heard["BillStacked"].front(), 20);
                // On a busy machine the next bill may have gone back once.
                EXPECT_TRUE(station->Heard["BillReturned"].empty() || acceptor->Returned() > 0);
            }
            station.reset();
        }
    }
}

TEST_P(OneBill, ThatOnlyTheDriverHasHeardOfIsCreditedOnceAfterARestart) {
    Open(GetParam());
    ASSERT_TRUE(Insert(2));
    ASSERT_TRUE(Eventually(
        [&] { return acceptor->Step() == EBillStep::Stacking || !acceptor->StackedBills().empty(); }));
    auto* const board = dynamic_cast<TSimulatedCoinBoard*>(acceptor.get());
    ASSERT_TRUE(!board || (board->InsertCoin(3) && board->InsertCoin(3)));
    LetOnlyTheDriverHear();

    const int taken = board ? 1040 : 1000;
    Start();
    EXPECT_TRUE(BalanceBecomes(taken));
    Start();
    Linger(2500);
    EXPECT_EQ(Recorded("1 = 1"), taken);
}

TEST_F(MoneyIn, ABillIsCountedWithItsCreditsThoughThePowerGoesBeforeItIsAnnounced) {
    Open(EAcceptor::Id003);
    ASSERT_TRUE(Insert(2));
    ASSERT_TRUE(Eventually([&] { return acceptor->Step() >= EBillStep::Stacking; }));
    for (const TStopwatch waiting; Client().GetPlayerBalance() == 0 && waiting.Ms() < 100000;)
        if (!station->ProcessNextEvent()) std::this_thread::sleep_for(std::chrono::milliseconds(3));
    station.reset();
    EXPECT_EQ(Counter(ACCOUNT_CASHABLE), 1000);
    EXPECT_EQ(Counter(322), 1000);
}

TEST_P(OneBill, IsRefusedWhileTheStationIsLockedAlsoByADeviceThatStartsAnew) {
    Open(GetParam());
    acceptor->At(EBillStep::Reading, [&] { Client().LockClient(LOCK_HANDPAY_REQUESTED); });
    ASSERT_TRUE(Insert(2));
    const bool isTooLate = GetParam() == EAcceptor::BoardWithoutEscrow;
    ASSERT_TRUE(Heard(isTooLate ? "BillStacked" : "BillReturned"));
    ASSERT_TRUE(
        Eventually([&] { return acceptor->Step() == EBillStep::Idle && !acceptor->IsTakingBills(); }));
    EXPECT_EQ(acceptor->Returned(), isTooLate ? 0 : 1);
    EXPECT_EQ(Counter(ACCOUNT_CASHABLE), isTooLate ? 1000 : 0);

    acceptor->SetPower(false);
    acceptor->SetPower(true);
    Linger(4000);
    EXPECT_TRUE(Eventually([&] { return !acceptor->IsTakingBills(); }));
    acceptor->Unplug();
    Client().UnlockClient();
    ASSERT_TRUE(Logged("COMMUNICATION ERROR"));
    acceptor->Plug();
    EXPECT_TRUE(Eventually([&] { return acceptor->IsTakingBills(); }));
}

TEST_P(OneBill, ThatJamsLocksTheStationAndIsCreditedWhenItArrives) {
    Open(GetParam());
    acceptor->At(EBillStep::Stacking, [&] { acceptor->SetJam(true); });
    ASSERT_TRUE(Insert(4));
    ASSERT_TRUE(Eventually([&] { return Client().GetClientLock() == LOCK_BILL_ACCEPTOR_ERROR; }));
    EXPECT_THAT(Money().getBillAcceptorStatus(), HasSubstr("JAM IN"));
    acceptor->SetJam(false);
    EXPECT_TRUE(BalanceBecomes(5000));
    EXPECT_EQ(Client().GetClientLock(), LOCK_BILL_ACCEPTOR_ERROR);

    acceptor->SetStackerOut(true);
    ASSERT_TRUE(Logged("STACKER OPEN"));
    Client().LockClient(LOCK_HANDPAY_REQUESTED);
    acceptor->SetStackerOut(false);
    EXPECT_TRUE(Eventually([&] { return Client().GetClientLock() == LOCK_HANDPAY_REQUESTED; }))
        << "an operator wants it, too";
}

TEST_P(OneBill, ThatWasTakenOutOfAJamIsLeftToTheAttendant) {
    if (GetParam() == EAcceptor::BoardWithoutEscrow) return;  // tells of none before it is in
    Open(GetParam());
    acceptor->At(EBillStep::Stacking, [&] { acceptor->SetJam(true); });
    ASSERT_TRUE(Insert(4));
    ASSERT_TRUE(Eventually([&] { return Client().GetClientLock() == LOCK_BILL_ACCEPTOR_ERROR; }));
    acceptor->SetStackerOut(true);
    ASSERT_TRUE(Logged("STACKER OPEN"));
    acceptor->TakeOutJammedBill();
    acceptor->SetStackerOut(false);
    ASSERT_TRUE(Eventually([&] { return Money().PayoutInDoubt().Question.IsOpen(); }));
    Client().UnlockClient();
    EXPECT_EQ(Client().GetClientLock(), LOCK_HOPPER);
    EXPECT_EQ(Recorded("CONFIRMED = 0"), 5000);
    TellWhereItIs();
    EXPECT_TRUE(Eventually([&] { return Recorded("1 = 1") == 0; }));
}

TEST_F(MoneyIn, OnlyAStackerThatWasOutIsEmpty) {
    constexpr uint8_t STACKER_OK = 10, STACKER_JAMMED = 15;
    Open(EAcceptor::BoardWithEscrow);
    ASSERT_TRUE(Insert(2));
    ASSERT_TRUE(BalanceBecomes(1000));
    auto& board = dynamic_cast<TSimulatedCoinBoard&>(*acceptor);
    board.TellBillStatus(STACKER_JAMMED);
    ASSERT_TRUE(Eventually([&] { return Client().GetClientLock() == LOCK_BILL_ACCEPTOR_ERROR; }));
    board.TellBillStatus(STACKER_OK);
    ASSERT_TRUE(Eventually([&] { return Client().GetClientLock() == LOCK_NONE; }));
    Pump();
    EXPECT_EQ(Counter(320), 1);

    acceptor->SetStackerOut(true);
    ASSERT_TRUE(Logged("STACKER OPEN"));
    board.TellBillStatus(STACKER_OK);
    EXPECT_TRUE(Eventually([&] { return Counter(320) == 0; }));
}

TEST_F(MoneyIn, AFullStackerIsToldUntilItHasBeenOut) {
    constexpr uint8_t STACKER_FULL = 14;
    Open(EAcceptor::BoardWithEscrow);
    const auto isFull = [&] { return Money().getBillAcceptorStatus() == "STACKER FULL"; };
    dynamic_cast<TSimulatedCoinBoard&>(*acceptor).TellBillStatus(STACKER_FULL);
    ASSERT_TRUE(Eventually(isFull));
    Client().UnlockClient();
    for (const bool on : {false, true}) on ? Money().Enable() : Money().Disable();
    EXPECT_TRUE(isFull()) << "a round has just begun";
    for (const bool isOut : {true, false}) acceptor->SetStackerOut(isOut);
    EXPECT_TRUE(Eventually([&] { return !isFull(); }));
}

// The acceptor tells it once, perhaps while the station is locked for something else.
TEST_F(MoneyIn, ABillTroubleWaitsBehindAnyOtherLockUntilSomebodyHasSeenToIt) {
    Start();
    const auto holds = [&](int lock) {
        Pump();
        return Client().GetClientLock() == lock;
    };
    const auto open = [&] { station->PostSDLUserEvent(EVENT_STACKER_OPEN, nullptr, nullptr); };
    const int others[] = {LOCK_HANDPAY_REQUESTED, LOCK_TRANSACTION,         LOCK_HANDPAY_PENDING,
                          LOCK_OUT_OF_ORDER,      LOCK_MECHANICAL_COUNTERS, LOCK_DOOR_OPEN};
    for (const int lock : others) {
        for (const bool comesFirst : {true, false}) {
            SCOPED_TRACE("lock " + std::to_string(lock) + (comesFirst ? " after it" : " before it"));
            if (comesFirst) open();
            Pump();
            bool isRefused = false;
            if (lock == LOCK_OUT_OF_ORDER) {
                station->SetParam("OUT_OF_ORDER", 1);
                Client().UnlockClient();
                station->SetParam("OUT_OF_ORDER", 0);
            } else {
                isRefused = Client().LockClient(lock) != 0;
            }
            if (!comesFirst) open();
            EXPECT_TRUE(holds(isRefused ? LOCK_BILL_ACCEPTOR_ERROR : lock));
            if (!isRefused) {
                Client().UnlockClient();
                EXPECT_TRUE(holds(LOCK_BILL_ACCEPTOR_ERROR));
            }
            Client().UnlockClient();
            EXPECT_TRUE(holds(LOCK_NONE));
        }
    }
    Client().LockClient(LOCK_HANDPAY_PENDING);
    open();
    Pump();
    station->PostSDLUserEvent(EVENT_STACKER_CLOSED, nullptr, nullptr);
    Pump();
    Client().UnlockClient();
    EXPECT_TRUE(holds(LOCK_NONE)) << "it was over before";
}

// No phase of the master tells of it.
TEST_F(MoneyIn, NothingIsTakenByAStationThatCanNotPayAWin) {
    struct TTilt : brix2::TSAState {
        explicit TTilt(TGameSA* round) : TSAState(round) { SetStateID(207, "ErrorTransferWinTilt"); }
    };
    Start();
    ASSERT_TRUE(Eventually([&] { return Money().Enabled; }));
    auto* const round = station->FindModule<TGameSA>("GameSA1");
    round->SetNext(new TTilt(round));
    round->Poll();
    EXPECT_TRUE(Eventually([&] { return !Money().Enabled; }));
}

TEST_P(OneBill, IsWaitedForWithoutAWordOfATroubleThatIsOver) {
    Open(GetParam());
    acceptor->SetJam(true);
    ASSERT_TRUE(Eventually([&] { return Money().getBillAcceptorStatus() == "JAM IN ACCEPTOR"; }));
    Money().Disable();
    Money().Enable();
    EXPECT_EQ(Money().getBillAcceptorStatus(), "JAM IN ACCEPTOR") << "a round has just begun";
    const bool saysSo = GetParam() == EAcceptor::Id003 || GetParam() == EAcceptor::Ict;
    if (saysSo) {
        Client().UnlockClient();
        Linger(1000);
        EXPECT_EQ(Money().getBillAcceptorStatus(), "JAM IN ACCEPTOR") << "unlocked too early";
        EXPECT_EQ(Client().GetClientLock(), LOCK_NONE);
    }
    acceptor->SetJam(false);
    if (!saysSo) Client().UnlockClient();
    EXPECT_TRUE(Eventually([&] { return Money().getBillAcceptorStatus() == "Ready"; }));

    if (!saysSo) return;
    Client().UnlockClient();
    Client().LockClient(LOCK_DOOR_OPEN);
    acceptor->SetJam(true);
    ASSERT_TRUE(Eventually([&] { return Money().getBillAcceptorStatus() == "JAM IN ACCEPTOR"; }));
    acceptor->SetJam(false);
    ASSERT_TRUE(Eventually([&] { return Money().getBillAcceptorStatus() != "JAM IN ACCEPTOR"; }));
    Client().UnlockClient();
    Pump();
    EXPECT_EQ(Client().GetClientLock(), LOCK_NONE) << "whoever opened the door has seen to it";
}

TEST_P(OneBill, IsNotWaitedForByAnAcceptorThatIsPluggedInAgainStillInTrouble) {
    if (GetParam() != EAcceptor::Id003 && GetParam() != EAcceptor::Ict) return;  // the board tells it once
    Open(GetParam());
    const auto becomes = [&](const char* status) {
        return Eventually([&] { return Money().getBillAcceptorStatus() == status; });
    };
    for (const bool isStackerOut : {false, true}) {
        const char* const trouble = isStackerOut ? "STACKER OPEN" : "JAM IN ACCEPTOR";
        acceptor->SetStackerOut(isStackerOut);
        acceptor->SetJam(!isStackerOut);
        ASSERT_TRUE(becomes(trouble));
        acceptor->SetSilent(true);
        ASSERT_TRUE(becomes("COM ERROR"));
        Client().UnlockClient();
        acceptor->SetSilent(false);
        EXPECT_TRUE(becomes(trouble));
        EXPECT_EQ(Client().GetClientLock(), LOCK_BILL_ACCEPTOR_ERROR);
    }
    EXPECT_THAT(Log(), Not(HasSubstr("STACKER CLOSED"))) << "its bills would count as taken out";
}

INSTANTIATE_TEST_SUITE_P(, OneBill,
                         testing::Values(EAcceptor::Id003, EAcceptor::Ict, EAcceptor::BoardWithEscrow,
                                         EAcceptor::BoardWithoutEscrow));

TEST_F(MoneyIn, WhatIsMissingOfTheCoinBoardIsToldAsLongAsItIsAway) {
    const auto board = Attach<TSimulatedCoinBoard>(DEVICE_COIN_BOARD);
    board->SetSilent(true);
    Start();
    const auto becomes = [&](const char* status) {
        return Eventually([&] { return Money().getCoinStatus() == status; });
    };
    EXPECT_TRUE(becomes("COM ERROR"));
    board->SetSilent(false);
    ASSERT_TRUE(becomes("Communication OK."));
    board->SetEEPROM(false);
    EXPECT_TRUE(becomes("EEPROM disconnected"));
    board->SetEEPROM(true);
    EXPECT_TRUE(becomes("Ready"));

    board->SetCoinsAnswering(false);
    ASSERT_TRUE(becomes("Communication error."));
    for (const bool on : {false, true}) on ? Money().Enable() : Money().Disable();
    EXPECT_EQ(Money().getCoinStatus(), "Communication error.") << "a round has just begun";
    board->SetSilent(true);
    ASSERT_TRUE(becomes("COM ERROR"));
    board->SetSilent(false);
    EXPECT_TRUE(becomes("Communication error."));
    board->SetCoinsAnswering(true);
    EXPECT_TRUE(becomes("Communication OK."));
}

TEST_F(MoneyIn, ABillWithoutAValueGoesBack) {
    Open(EAcceptor::Id003);
    ASSERT_TRUE(Insert(4));
    ASSERT_TRUE(BalanceBecomes(5000));
    for (const int type : {7, 12}) {  // not in the database, and not in the protocol
        const int returned = acceptor->Returned();
        ASSERT_TRUE(Insert(type));
        EXPECT_TRUE(Eventually([&] { return acceptor->Returned() > returned; })) << type;
    }
    EXPECT_EQ(Recorded("1 = 1"), 5000);
}

TEST_F(MoneyIn, ABillThatWentBackAfterAllIsNoClaimInTheMoneyLog) {
    Open(EAcceptor::BoardWithEscrow);
    constexpr uint8_t STACK = 0x90, BUSY = 0x4E;
    dynamic_cast<TSimulatedCoinBoard&>(*acceptor).OnCommand(STACK, [] { return BUSY; });
    ASSERT_TRUE(Insert(4));
    ASSERT_TRUE(Heard("BillReturned"));
    EXPECT_EQ(Sql("select count(*) from MONETARY where CONFIRMED = 0"), 1);
    EXPECT_EQ(Recorded("1 = 1"), 0);
}

TEST_F(MoneyIn, ARecordThatWasMadeWithoutAnAnswerIsNoClaimWhenTheBillHasGoneBack) {
    Open(EAcceptor::Id003);
    server.Kill();
    ASSERT_TRUE(Insert(2));
    ASSERT_TRUE(Heard("BillReturned"));
    server.Start();
    Sql("select RESULT from C_MONEY_IN('" + Ip() + "', 0, 2002, 1, 0)");  // the commit got through
    ASSERT_EQ(Recorded("1 = 1"), 1000);
    EXPECT_TRUE(Eventually([&] { return Recorded("1 = 1") == 0; }));
}

TEST_F(MoneyIn, ABillWhoseAcceptorLostItsPowerBeforeAnyOrderIsNoClaimEither) {
    Open(EAcceptor::BoardWithEscrow);
    auto& board = dynamic_cast<TSimulatedCoinBoard&>(*acceptor);
    for (const bool stationDecidesFirst : {false, true}) {
        SCOPED_TRACE(stationDecidesFirst);
        WaitUntilItTakesBills();
        ASSERT_TRUE(Insert(4));
        const auto isAnnounced = [&] { return board.Step() == EBillStep::Escrow && board.HasToldAll(); };
        ASSERT_TRUE(HoldsWithin(40, isAnnounced, Sleeping(std::chrono::milliseconds(3))));
        acceptor->SetSilent(true);
        std::this_thread::sleep_for(TDeviceClock::Real(500));  // the driver asks in vain, and sends no order
        if (stationDecidesFirst) Linger(500);
        acceptor->SetPower(false);
        acceptor->SetPower(true);
        std::this_thread::sleep_for(TDeviceClock::Real(12000));
        acceptor->SetSilent(false);
        ASSERT_TRUE(Heard("BillReturned", 1 + stationDecidesFirst));
        EXPECT_EQ(Recorded("1 = 1"), 0);
    }
    EXPECT_EQ(Sql("select count(*) from MONETARY"), 2);
}

TEST_F(MoneyIn, WhatWaitsForTheDatabaseOutlivesTheStationsPower) {
    Open(EAcceptor::BoardWithEscrow);
    auto& board = dynamic_cast<TSimulatedCoinBoard&>(*acceptor);
    board.At(EBillStep::Stacking, [&] {
        server.Kill();
        board.InsertCoin(6);
        board.InsertCoin(3);
    });
    ASSERT_TRUE(Insert(1));
    ASSERT_TRUE(Eventually([&] { return !board.StackedBills().empty(); }));
    ASSERT_TRUE(Eventually([&] { return board.HasToldAll() && Money().IsMoneyAcceptanceDisabled(); }));
    Linger(2000);
    station.reset();
    server.Start();

    // The power also fails while they are being credited, as far as the station's own files can tell.
    Start();
    const std::string waiting = TemporaryFolder::Content(List());
    ASSERT_TRUE(BalanceBecomes(720));
    EXPECT_EQ(Counter(402), 2);
    const size_t bill = waiting.find("taken 2000 ");
    ASSERT_NE(bill, std::string::npos);
    std::ofstream(List()) << waiting.substr(bill, waiting.find('\n', bill) - bill) << "\n";
    Start();
    ASSERT_TRUE(Eventually([&] { return board.InsertCoin(5); }));
    EXPECT_TRUE(BalanceBecomes(820));
    EXPECT_EQ(Recorded("1 = 1"), 820);
}

TEST_F(MoneyIn, TheValidatorTellsAfterThePowerWasBackWhatBecameOfTheBill) {
    constexpr const char* CREDITED = "MCID was assigned 1000";
    constexpr const char* WENT_BACK = "went back. Monetary ID=";
    constexpr const char* OPEN = "is left to the attendant";
    const struct {
        bool hearsTheOrder;  // to stack it
        int powerCuts;
        bool stationIsFirst;
        const char* log;
    } cases[] = {{true, 1, false, CREDITED},
                 {true, 1, true, CREDITED},
                 {false, 1, false, WENT_BACK},
                 {false, 1, true, WENT_BACK},
                 {true, 2, false, OPEN}};
    for (const auto& one : cases) {
        SCOPED_TRACE(std::string(one.log) +
                     (one.stationIsFirst ? ", by a validator that comes up late" : ""));
        NextStation();
        Open(EAcceptor::Id003);
        if (one.hearsTheOrder) acceptor->At(EBillStep::Stacking, [&] { acceptor->SetPower(false); });
        ASSERT_TRUE(Insert(2));
        if (!one.hearsTheOrder) {
            while (acceptor->Step() != EBillStep::Escrow) std::this_thread::yield();
            std::this_thread::sleep_for(TDeviceClock::Real(1000));
            acceptor->SetSilent(true);
        }
        ASSERT_TRUE(Eventually([&] { return Recorded("CONFIRMED = 0") == 1000; }));
        Linger(500);
        station.reset();
        acceptor->SetPower(false);
        acceptor->SetSilent(false);
        for (int cut = 1; cut < one.powerCuts; ++cut) {
            acceptor->SetPower(true);
            acceptor->SetPower(false);
        }
        if (!one.stationIsFirst) acceptor->SetPower(true);
        Start();
        Linger(1000);
        acceptor->SetPower(true);
        EXPECT_TRUE(Logged(one.log));

        if (one.log == OPEN) Start();  // the question stays
        // Nothing of it is left to be decided again, also when the next bill is another one like it.
        WaitUntilItTakesBills();
        Start();
        WaitUntilItTakesBills();
        ASSERT_TRUE(Insert(2));
        ASSERT_TRUE(Heard("BillStacked"));
        Linger(1500);
        EXPECT_EQ(Counter(ACCOUNT_CASHABLE), one.log == WENT_BACK ? 1000 : 2000);
        EXPECT_EQ(Recorded("CONFIRMED = 0"), 0);
    }
}

TEST_F(MoneyIn, ABillThatWaitsIsBookedAlsoInARestoredDatabaseAndUnderANewNumber) {
    Open(EAcceptor::BoardWithEscrow);
    const auto leaveABillUnbooked = [&] {
        WaitUntilItTakesBills();
        ASSERT_TRUE(Insert(2));
        ASSERT_TRUE(Eventually([&] { return acceptor->Step() >= EBillStep::Stacking; }));
        LetOnlyTheDriverHear();
        station.reset();
        ASSERT_EQ(Recorded("CONFIRMED = 0"), 1000);
    };
    leaveABillUnbooked();
    Sql("delete from MONETARY");
    Start();
    EXPECT_TRUE(BalanceBecomes(1000));

    leaveABillUnbooked();
    const std::string before = List();
    ++number;
    std::filesystem::create_directories(std::filesystem::path(List()).parent_path());
    std::filesystem::copy_file(before, List());
    Start();
    EXPECT_TRUE(BalanceBecomes(1000));
    EXPECT_EQ(Recorded("CONFIRMED = 1"), 1000);
    EXPECT_EQ(Sql("select count(*) from MONETARY where CONFIRMED = 0"), 0);
}

TEST_F(MoneyIn, WhatOtherMachinesCanWriteIsMoneyOnlyOnce) {
    Sql("select RESULT from C_MONEY_IN('" + Ip() + "', 0, 2002, 1, 0)");
    std::filesystem::create_directories(folder.Path("games"));
    const auto writeTheFormerList = [&] {
        std::ofstream(folder.Path("games/unbooked_money.txt")) << "2002 1 0\n2006 0 0\n";
    };
    writeTheFormerList();
    Start();
    EXPECT_TRUE(BalanceBecomes(6000)) << "the money that the former version left";
    writeTheFormerList();
    Start();
    Linger(2500);
    EXPECT_EQ(Counter(ACCOUNT_CASHABLE), 6000);
}

TEST_F(MoneyIn, OnlyMoneyThatGivesWholeCreditsIsKept) {
    const auto board = Attach<TSimulatedCoinBoard>(DEVICE_COIN_BOARD);
    Sql("delete from MONETARY_CONVERSION where MON_C_ID = 3008");
    Sql("update MONETARY_CONVERSION set MON_C_COEFFICIENT = 0.2 where MON_C_ID = 3004");
    Sql("update MONETARY_CONVERSION set MON_C_COEFFICIENT = 3.33333333333 where MON_C_ID = 2002");
    Open(EAcceptor::Id003);
    EXPECT_TRUE(Logged("Coin channel 5 (MCID=3008) is refused: MONETARY_CONVERSION has no row for it"));
    EXPECT_TRUE(Logged("Coin channel 3 (MCID=3004) is refused: it is worth 0.2 credits"));
    EXPECT_TRUE(Logged("Bill channel 2 (MCID=2002) is refused: it is worth 3.33333 credits"));
    ASSERT_TRUE(Eventually([&] { return board->InsertCoin(6); }));
    EXPECT_FALSE(board->InsertCoin(3));
    EXPECT_FALSE(board->InsertCoin(5));
    ASSERT_TRUE(Insert(2));
    ASSERT_TRUE(Heard("BillReturned"));
    ASSERT_TRUE(Eventually([&] { return board->InsertBill(2); }));
    EXPECT_TRUE(Eventually([&] { return board->Returned() == 1; }));

    // An operator has saved the panel, at whatever station, and another one takes a channel back.
    Sql("insert into MONETARY_CONVERSION(MON_C_ID, MON_C_COEFFICIENT, MON_VALUE) values (3008, 100, 1)");
    Sql("delete from MONETARY_CONVERSION where MON_C_ID = 3010");
    ASSERT_TRUE(Eventually([&] { return board->InsertCoin(5); }));
    EXPECT_FALSE(board->InsertCoin(6));
    EXPECT_TRUE(BalanceBecomes(300));
}

TEST_F(MoneyIn, AListThatCanNoLongerBeChangedHoldsUpNoMoneyWhileItIsHarmless) {
    Open(EAcceptor::BoardWithEscrow);
    auto& board = dynamic_cast<TSimulatedCoinBoard&>(*acceptor);
    ASSERT_TRUE(Insert(1));
    ASSERT_TRUE(Eventually([&] { return board.Step() >= EBillStep::Stacking; }));
    LetOnlyTheDriverHear();

    // As on a disk that has turned read-only, it can be neither replaced nor removed.
    ASSERT_TRUE(std::filesystem::remove(List()));
    std::filesystem::create_directories(List() + "/held");
    ASSERT_TRUE(BalanceBecomes(500));
    ASSERT_TRUE(Eventually([&] { return board.InsertCoin(3); }));
    EXPECT_TRUE(BalanceBecomes(520));
}

TEST(UnbookedMoney, OfTwoEqualBillsOnlyTheOneThatIsHandledLeavesTheList) {
    constexpr int MCID = 2002;
    const TemporaryFolder folder;
    TUnbookedMoneyFile file;
    file.Load(folder.Path(""));
    file.Expect(ACCEPTOR_ON_OWN_PORT, TMoneyIn{MCID, 7});
    file.Expect(ACCEPTOR_ON_COIN_BOARD, TMoneyIn{MCID, 8});
    file.HearStacked(ACCEPTOR_ON_OWN_PORT, MCID);
    file.HearStacked(ACCEPTOR_ON_COIN_BOARD, MCID);
    ASSERT_TRUE(file.Take(MCID, 8));
    file.Store({});
    const auto left = TUnbookedMoneyFile().Load(folder.Path("")).Taken;
    ASSERT_EQ(left.size(), 1u);
    EXPECT_EQ(left[0].MoneyId, 7);
}

TEST(UnbookedMoney, IsReadAgainWhateverNumberFormatThePlayerHas) {
    MyUtils::thousand_grouping = "\3";
    const TemporaryFolder folder;
    for (const char separator : {' ', '.', ','}) {
        MyUtils::thousand_separator = separator;
        MyUtils::number_format = std::locale(std::locale(), new MyUtils::myseparators);
        const std::string own = folder.Path(std::to_string(separator));
        TUnbookedMoneyFile file;
        file.Load(own);
        file.Store({{3010, 12345, 12344}});
        EXPECT_THAT(TUnbookedMoneyFile().Load(own).Taken, ElementsAre(TMoneyIn{3010, 12345, 12344}));
    }
    std::ofstream(folder.Path("unbooked_money.txt")) << "station 192.168.0.1\ntaken 3,010 12,345 12,344\n";
    EXPECT_THAT(TUnbookedMoneyFile().Load(folder.Path("")).Taken, ElementsAre(TMoneyIn{3010, 12345, 12344}))
        << "as a former version wrote it";
    MyUtils::number_format = std::locale();
}

TEST_F(MoneyIn, EachOfTwoAcceptorsHasItsOwnBillOnTheWay) {
    for (const bool secondGoesBack : {false, true}) {
        SCOPED_TRACE(secondGoesBack);
        NextStation();
        const auto board = Attach<TSimulatedCoinBoard>(DEVICE_COIN_BOARD);
        Open(EAcceptor::Id003);
        constexpr uint8_t STACK = 0x90, BUSY = 0x4E;
        if (secondGoesBack) board->OnCommand(STACK, [] { return BUSY; });

        acceptor->At(EBillStep::Stacking, [&] { acceptor->SetSilent(true); });
        ASSERT_TRUE(Insert(2));
        ASSERT_TRUE(Eventually([&] { return acceptor->Step() >= EBillStep::Stacking; }));
        ASSERT_TRUE(Eventually([&] { return board->InsertBill(1); }));
        ASSERT_TRUE(Heard(secondGoesBack ? "BillReturned" : "BillStacked"));
        acceptor->SetSilent(false);

        const int taken = secondGoesBack ? 1000 : 1500;
        EXPECT_TRUE(BalanceBecomes(taken)) << Client().GetPlayerBalance();
        EXPECT_EQ(Recorded("1 = 1"), taken);
        station.reset();
    }
}

TEST_F(MoneyIn, ThePlayersKeyConfirmsOnlyTheBillThatWaits) {
    Set("WAIT_BILL_ESCROW_CONFIRMATION_SEC", 15);
    Open(EAcceptor::Id003);
    const auto insertAndWait = [&](int type) {
        return Insert(type) && Eventually([&] { return Money().IsEscrowComfirmationPending(); });
    };
    ASSERT_TRUE(insertAndWait(4));
    EXPECT_FALSE(Money().StackItem()) << "a late order of the accounting link";
    ASSERT_TRUE(Heard("BillReturned"));

    ASSERT_TRUE(insertAndWait(3));
    acceptor->SetPower(false);
    acceptor->SetPower(true);
    ASSERT_TRUE(Heard("BillReturned", 2));
    PressConfirmationKey();
    Linger(4000);
    EXPECT_EQ(Recorded("1 = 1"), 0);

    ASSERT_TRUE(insertAndWait(1));
    PressConfirmationKey();
    PressConfirmationKey();
    EXPECT_TRUE(BalanceBecomes(500));
    EXPECT_EQ(Recorded("1 = 1"), 500);
}

TEST_F(MoneyIn, ATicketIsAnnouncedOnceAndFollowsTheDecision) {
    const std::string NUMBER = "123456789012345678";
    for (const EAcceptor kind : {EAcceptor::Id003, EAcceptor::BoardWithoutEscrow}) {
        SCOPED_TRACE(testing::PrintToString(kind));
        NextStation();
        Open(kind);
        for (const size_t announced : {1, 2}) {
            ASSERT_TRUE(Eventually([&] { return acceptor->InsertTicket(NUMBER); }));
            ASSERT_TRUE(Eventually([&] { return station->Tickets.size() == announced; }));
            Money().Disable();
            Linger(1500);
            EXPECT_TRUE(announced == 1 ? Money().ReturnItem() : Money().StackItem());
            ASSERT_TRUE(Heard("TicketReturned"));
        }
        ASSERT_TRUE(Logged("************5678 STACKED"));
        EXPECT_THAT(station->Tickets,
                    ElementsAre("TicketAcceptedNotConfirmed " + NUMBER,
                                "TicketAcceptedNotConfirmed " + NUMBER, "TicketStacked " + NUMBER));
        EXPECT_THAT(acceptor->StackedTickets(), ElementsAre(NUMBER));
        EXPECT_THAT(Log(), Not(HasSubstr("12345678")));
        EXPECT_FALSE(Money().StackItem());
    }
}

TEST_F(MoneyIn, CoinsAreCreditedOnceWhateverCableAndDatabaseDo) {
    const auto board = Attach<TSimulatedCoinBoard>(DEVICE_COIN_BOARD);
    Start();
    ASSERT_TRUE(Eventually([&] { return board->InsertCoin(6); }));
    ASSERT_TRUE(BalanceBecomes(200));

    board->OnCommand(0x11, [&] {  // the answer that tells of the coin is lost with the cable
        board->InsertCoin(5);
        board->SetSilent(true);
        return 0;
    });
    ASSERT_TRUE(Logged("COMMUNICATION ERROR"));
    board->SetSilent(false);
    ASSERT_TRUE(BalanceBecomes(300));

    ASSERT_TRUE(Eventually([&] { return Money().IsCoinCommunicationOK(); }));
    server.Kill();
    {
        const auto lock = board->Lock();
        ASSERT_TRUE(board->InsertCoin(3) && board->InsertCoin(5));
    }
    EXPECT_TRUE(Eventually([&] { return Money().IsMoneyAcceptanceDisabled(); }));
    EXPECT_THAT(station->Heard["CoinStacked"], ElementsAre(200, 100));
    server.Start();
    ASSERT_TRUE(Eventually([&] { return !Money().IsMoneyAcceptanceDisabled(); }));
    ASSERT_TRUE(Heard("CoinStacked", 4));
    EXPECT_THAT(station->Heard["CoinStacked"], ElementsAre(200, 100, 20, 100));
    EXPECT_EQ(Recorded("1 = 1"), 420);
    EXPECT_EQ(Counter(ACCOUNT_CASHABLE), 420);
    EXPECT_EQ(Counter(400), 420);
    EXPECT_EQ(Counter(402), 4);
}

// The next player's money would follow that of the last one.
TEST_F(MoneyIn, NothingIsTakenAndNoOtherTicketPrintedWhileOneIsOwed) {
    constexpr uint8_t ENABLE = 0xBF, BUSY = 0x4E;
    const auto board = Attach<TSimulatedCoinBoard>(DEVICE_COIN_BOARD);
    Start();
    auto* const line = new IdleSAS;
    line->Init(station.get(), "SAS1", nullptr);
    for (const int64_t cents : {0, 500, 0}) {
        board->OnCommand(ENABLE, [] { return BUSY; });
        line->OwedCents = cents;
        EXPECT_TRUE(Eventually([&] { return Money().IsMoneyAcceptanceDisabled() == (cents != 0); }));
        EXPECT_EQ(Money().PrintLastTicket(), cents != 0 ? -4 : -1);
    }
}

TEST_F(MoneyIn, TestModeGivesNoCreditButForTheBillThatWasOnItsWay) {
    Open(EAcceptor::BoardWithEscrow);
    auto& board = dynamic_cast<TSimulatedCoinBoard&>(*acceptor);
    ASSERT_TRUE(Insert(1));
    ASSERT_TRUE(Eventually(
        [&] { return Money().getBillAcceptorStatus() == "GOT BILL" || Client().GetPlayerBalance() > 0; }));
    ASSERT_TRUE(Money().EnableTestMode());
    Client().LockClient(LOCK_DOOR_OPEN);
    ASSERT_TRUE(Eventually([&] { return !Money().Enabled; }));
    Linger(1000);
    ASSERT_TRUE(Insert(4));
    ASSERT_TRUE(board.InsertCoin(5));
    ASSERT_TRUE(Eventually([&] { return board.StackedBills().size() == 2; }));
    Linger(1000);
    ASSERT_TRUE(board.InsertCoin(6));
    LetOnlyTheDriverHear();
    Start();
    Linger(2500);
    EXPECT_EQ(Recorded("1 = 1"), 500);
    EXPECT_EQ(Counter(ACCOUNT_CASHABLE), 500);
}

TEST_F(MoneyIn, WhatComesInIsJudgedByTheModeOfThatMoment) {
    Open(EAcceptor::BoardWithoutEscrow);
    auto& board = dynamic_cast<TSimulatedCoinBoard&>(*acceptor);
    for (const bool isTest : {false, true}) {
        SCOPED_TRACE(isTest);
        ASSERT_EQ(Money().setTestMode(isTest), isTest);
        ASSERT_TRUE(Eventually([&] { return board.InsertCoin(5) && board.InsertBill(1); }));
        LetOnlyTheDriverHear();
        ASSERT_NE(Money().setTestMode(!isTest), isTest);
        Linger(2000);
        EXPECT_EQ(Recorded("1 = 1"), 600);
        EXPECT_EQ(Counter(ACCOUNT_CASHABLE), 600);
        EXPECT_EQ(Counter(320), 1);
    }
}

TEST_F(MoneyIn, ACoinWhoseRecordWasMadeInTheLastMomentGetsNoSecondOne) {
    Open(EAcceptor::BoardWithEscrow);
    auto& board = dynamic_cast<TSimulatedCoinBoard&>(*acceptor);
    ASSERT_TRUE(board.InsertCoin(5));
    ASSERT_TRUE(BalanceBecomes(100));
    ASSERT_TRUE(board.InsertCoin(5) && board.InsertCoin(5));
    LetOnlyTheDriverHear();
    station.reset();
    Sql("select RESULT from C_MONEY_IN('" + Ip() + "', 0, 3008, 1, 0)");
    Start();
    EXPECT_TRUE(BalanceBecomes(300));
    EXPECT_EQ(Recorded("1 = 1"), 300) << "a claim that no coin stands behind";
}

TEST_F(MoneyIn, ABillInTheOtherAcceptorTakesNoTicketsDecision) {
    const auto board = Attach<TSimulatedCoinBoard>(DEVICE_COIN_BOARD);
    Open(EAcceptor::Id003);
    for (const bool stacks : {false, true}) {
        const std::string number = "12345678901234567" + std::to_string(stacks);
        ASSERT_TRUE(Eventually([&] { return acceptor->InsertTicket(number); }));
        ASSERT_TRUE(Eventually([&] { return station->Tickets.size() == 1u + stacks; }));
        ASSERT_TRUE(Eventually([&] { return board->InsertBill(1); }));
        ASSERT_TRUE(Heard("BillStacked", 1 + stacks));
        EXPECT_TRUE(stacks ? Money().StackItem() : Money().ReturnItem());
        ASSERT_TRUE(Eventually([&] { return acceptor->Step() == EBillStep::Idle; }));
    }
    EXPECT_THAT(acceptor->StackedTickets(), ElementsAre("123456789012345671"));
    EXPECT_EQ(Recorded("1 = 1"), 1000);
}

TEST_F(MoneyIn, ABillThatNobodyConfirmsTakesNoTicketWithItFromTheOtherAcceptor) {
    const auto board = Attach<TSimulatedCoinBoard>(DEVICE_COIN_BOARD);
    Set("WAIT_BILL_ESCROW_CONFIRMATION_SEC", 3);
    Open(EAcceptor::Id003);
    ASSERT_TRUE(Eventually([&] { return acceptor->InsertTicket("123456789012345678"); }));
    ASSERT_TRUE(Eventually([&] { return station->Tickets.size() == 1; }));
    ASSERT_TRUE(Eventually([&] { return board->InsertBill(1); }));
    EXPECT_TRUE(Eventually([&] { return board->Returned() == 1; }));
    EXPECT_EQ(acceptor->Returned(), 0);
}

TEST_F(MoneyIn, TheBoardKnowsLimitAndLightsAlsoAfterItLostItsPower) {
    const auto board = Attach<TSimulatedCoinBoard>(DEVICE_COIN_BOARD);
    Start();
    ASSERT_TRUE(Logged("Protocol version=7"));
    Money().SetCoinBillMaxPayinValue(100);
    board->SetPower(false);
    ASSERT_TRUE(Logged("COMMUNICATION ERROR"));
    station->GenerateAction("KeyLightSet", 0x3002A);
    station->GenerateAction("SetRGBSemaphore", 0xC1FF0040);
    Pump();
    board->SetPower(true);
    ASSERT_TRUE(Eventually([&] { return !board->LastData(0xC3).empty(); }));
    EXPECT_THAT(board->LastData(0xC3), ElementsAre(7, 5, 1, 0, 3));
    EXPECT_THAT(board->LastData(0xC2), ElementsAre(0x80, 0, 0, 0, 0, 0, 0, 0, 3));
    EXPECT_FALSE(board->InsertCoin(6));
    EXPECT_TRUE(board->InsertCoin(5));
    EXPECT_EQ(board->LastData(0xE0).at(23), 0) << "no bill is so small";
}

TEST_F(MoneyIn, TheReturnOfAnUnheardBillLeavesTheRecordOfTheOneBefore) {
    Open(EAcceptor::Ict);
    acceptor->At(EBillStep::Stacking, [&] { acceptor->SetSilent(true); });
    ASSERT_TRUE(Insert(3));
    ASSERT_TRUE(Eventually([&] { return !acceptor->StackedBills().empty(); }));
    ASSERT_TRUE(Insert(1));
    ASSERT_TRUE(Eventually([&] { return acceptor->Step() == EBillStep::Escrow; }));
    Linger(1000);
    acceptor->SetSilent(false);
    ASSERT_TRUE(Heard("BillReturned"));
    EXPECT_EQ(Recorded("MON_C_ID = 2004 and CONFIRMED = 0"), BILL_CENTS[3]);
}

TEST_F(MoneyIn, NoMoneyIsTakenWhileThePrinterCouldNotPayItOut) {
    TPlugged<TSimulatedGen2> printer(folder.Path("printer"));
    printer.Order("taker 0");
    Set("TICKET_TYPE", DEVICE_GEN2);
    Sql(money_setup::Parameter(Ip(), "TICKET_PORT", 0, printer.Port()));
    Open(EAcceptor::Ict);
    const auto becomes = [&](const std::string& status, bool takesBills) {
        return Eventually([&] {
            return Money().getTicketPrinterStatus() == status && acceptor->IsTakingBills() == takesBills;
        });
    };
    ASSERT_TRUE(becomes("Ready", true));

    TTicketTexts texts;
    texts.ValidationNumber = "12-3456-7890-1234-5678";
    texts.BarCode = "123456789012345678";
    ASSERT_TRUE(Eventually([&] { return Money().PrintTicket(texts); }));
    EXPECT_TRUE(becomes("Take ticket", false));
    printer.Order("take");
    EXPECT_TRUE(becomes("Ready", true));
    EXPECT_EQ(Money().GetLastSuccessfulyPrintedTicketCode(), texts.ValidationNumber);
    EXPECT_THAT(Log(), Not(HasSubstr("3456")));

    printer.Order("jam 1");
    EXPECT_TRUE(becomes(" Paper JAM.", false));
    EXPECT_FALSE(Money().PrintTicket(texts));
    printer.Order("head 1");
    EXPECT_TRUE(becomes(" Head is up. Paper JAM.", false));
    printer.Order("jam 0");
    EXPECT_TRUE(becomes(" Head is up.", false));
}

TEST_F(MoneyIn, ALostValidatorIsNotReadyAfterALock) {
    Open(EAcceptor::Ict);
    acceptor->SetSilent(true);
    const auto isLost = [&] { return Money().getBillAcceptorStatus() == "COM ERROR"; };
    ASSERT_TRUE(Eventually(isLost));
    station->Client->LockClient(LOCK_HANDPAY_REQUESTED);
    Linger(1500);
    station->Client->UnlockClient();
    Linger(1500);
    EXPECT_TRUE(isLost());
    acceptor->SetSilent(false);
    EXPECT_TRUE(Eventually([&] { return Money().getBillAcceptorStatus() == "Ready"; }));
}

TEST_F(MoneyIn, ABrokenValidatorIsToldUntilItWorksAgainAndItsBillIsLeftToTheAttendant) {
    Open(EAcceptor::Id003);
    const auto isBroken = [&] { return Money().getBillAcceptorStatus() == "FAILURE"; };
    acceptor->At(EBillStep::Stacking, [&] { acceptor->Order("break"); });
    ASSERT_TRUE(Insert(2));
    ASSERT_TRUE(Eventually([&] {
        TellWhereItIs();
        return Client().GetPlayerBalance() == 1000;
    }));
    EXPECT_TRUE(Logged("BA: THE VALIDATOR IS BROKEN"));
    EXPECT_TRUE(Eventually(isBroken));
    Linger(3000);
    EXPECT_TRUE(isBroken());
    acceptor->SetSilent(true);
    ASSERT_TRUE(Logged("COMMUNICATION ERROR"));
    acceptor->SetSilent(false);
    EXPECT_TRUE(Eventually(isBroken)) << "it is no better";
    acceptor->Order("repair");
    EXPECT_TRUE(Eventually([&] { return !isBroken(); }));
}

TEST_F(MoneyIn, AnUnknownTypeOrAMissingDeviceLeavesAStationThatPaysByHand) {
    Set("BILL_ACC_TYPE", 7);
    Set("COIN_SYS_TYPE", DEVICE_COIN_BOARD);
    Sql(money_setup::Parameter(Ip(), "COIN_SYS_PORT", 0, folder.Path("nowhere")));
    Start();
    EXPECT_TRUE(Logged("NOT LOADING Bill Acceptor driver. Type=7"));
    EXPECT_TRUE(Logged("nowhere: No such file"));
    ASSERT_EQ(Client().PayIN(MCID_KEY_CASHABLE, 5, 1, nullptr, false), 0);
    Client().StartUnattendedPayOUT(500);
    EXPECT_TRUE(Heard("DoHandpay"));
    EXPECT_FALSE(Money().StackItem());
    EXPECT_FALSE(Money().PrintTicket({}));
}

}  // namespace
