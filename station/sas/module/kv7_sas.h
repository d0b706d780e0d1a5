#pragma once

#include <set>

#include "station/data/booking_news.h"
#include "station/sas/module/sas_module_base.h"

class TAdminKeySystem;
class TCounterSystem;
class TGameClient;
class TGameDBSrv;
class TMoneyAcceptor;

// "SAS1" of the roulette station: the engine bound to its credits, counters, locks, games, printer and
// validator.
class Tkv7SAS : public TSASModule {
public:
    int Load(void* data) override;  // -2: a module of the station is missing
    int Open() override;
    int Poll() override;
    void ShowMessage(std::string, int) override {}
    void HideMessage() override;
    int64_t OwedTicketCents() override;
    bool IsTicketToCome() override;
    bool IsHandpayToCome() override;
    bool HasResetHandpay() override { return hasResetHandpay || isHandpayReset; }

private:
    // kv7_sas.cpp: the start, and what the station tells the host
    bool DescribeMachine();
    void ListenToStation();
    void ExceptionAdd(const std::string&, intptr_t, intptr_t code);
    void OnBillIn(const std::string&, intptr_t value, intptr_t);
    void OnDenominationChange();
    void OnBlock(const std::string&, intptr_t, intptr_t block) {
        BlockTransfers(static_cast<int>(block), true);
    }
    void OnUnblock(const std::string&, intptr_t, intptr_t block) {
        BlockTransfers(static_cast<int>(block), false);
    }
    void OnGameStart();
    void OnGameEnd();
    void OnWinNumberKnown(const std::string&, intptr_t number, intptr_t);

    // kv7_sas_money.cpp
    void OnCounterUpdate(const std::string&, intptr_t id, intptr_t) { MirrorCounter(id); }
    void MirrorCounter(intptr_t id);
    void MirrorUnreadCounters();
    void MirrorCredits(bool fromAccounts);
    bool OnMeterAdd(EMeter meter, int64_t count) override;
    void OnMovementEnded(const TSASMovement& movement, bool isStored) override;
    std::optional<TSASAmounts> OnReadCredits() override;
    bool Book(const std::string& logText, const std::function<bool()>& bookings);
    bool PayIn(int mcid, uint64_t credits);
    bool PayOut(int mcid, uint64_t credits);
    bool OnAFTPayIn(const TSASAmounts& credits) override;
    bool OnAFTPayOut(const TSASAmounts& credits) override;
    bool OnAFTExternalBonusAward(const std::string& source, const TSASAmounts& credits,
                                 bool attendantPay) override;
    bool OnTicketPayIn(uint64_t credits, ETicketKind kind) override;
    bool OnTicketPayOut(const TSASAmounts& credits) override;
    bool OnTicketPayOutBack(const TSASAmounts& credits) override;

    // kv7_sas_locks.cpp: locks, cash-outs and hand pays
    void WatchLocks();
    void OnPlaystationLockRequest() override;
    void OnPlaystationUnlockRequest() override;
    void OnAFTLockRequest() override;
    void OnAFTUnlockRequest() override;
    void OnCashOutRequest(const std::string&, intptr_t credits, intptr_t);
    void AfterWinsCalculate(const std::string&, intptr_t result, intptr_t);
    void ForgetWinThatHasLeft();
    bool IsAbovePayoutLimit();
    void OnAFTHostWinCashoutFailed(uint32_t credits) override;
    bool IsHandpayWaiting();
    bool OnIsPayingOtherwise() override;
    void OnHandpayStart_sasRequest() override;
    void RequestHandpay(intptr_t credits);
    void OnHandpayStarted();
    void WatchHandpayCounter(bool isWaiting);
    void ReportHandpayBeforeStart();
    bool ReportMissedHandpay();
    bool IsHandpayOpen();
    void EndForgottenHandpay();
    void OnHandpayDone(const std::string&, intptr_t credits, intptr_t);
    void OnRemoteHandpayCancel_sasRequest() override;
    void BookHandpayReset();

    // kv7_sas_devices.cpp
    void WatchPrinter();
    void WatchHoppers();
    void WatchOwedTicket();
    void WatchHostOfOwedTicket();
    bool OnHasPrinter() override;
    bool OnPrintTicket(const TTicketTexts& ticket, std::string* result) override;
    void OnTicketAccepted(const std::string&, intptr_t barCode, intptr_t);
    void OnTicketGone();
    void OnTicket_BA_ReturnRequest() override;
    void OnTicket_BA_StackRequest() override;
    void OnBillAcceptorEnable() override;
    void OnBillAcceptorDisable() override;
    void OnSoundEnable() override {}
    void OnSoundDisable() override {}

    TGameClient* pGameClient = nullptr;
    TAdminKeySystem* pAdminKeySystem = nullptr;
    TGameDBSrv* pGameDBSrv = nullptr;
    TCounterSystem* pCounterSystem = nullptr;
    TMoneyAcceptor* pMoneyAcceptor = nullptr;
    std::set<intptr_t> unreadCounters;
    // Of the last booking, until it is known to be stored.
    TBookingNews bookingNews;
    std::string bookingLine;
    long long handpaysCounted = -1;
    bool isHandpayForgotten = false;
    bool hasResetHandpay = false;  // the host, and it is booked
    TSASTimer ticketTimer;
    TSASTimer hostTimer;
    uint64_t owedTicketCents = 0;
    bool gameStarted = false;
    enum { NO_SHUTDOWN, SHUTDOWN_WANTED, SHUTDOWN_TAKEN } shutdown = NO_SHUTDOWN;
};
