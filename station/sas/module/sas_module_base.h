#pragma once

#include <array>
#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "station/devices/printers/ticket_texts.h"
#include "station/sas/line/exception_file.h"
#include "station/sas/line/sas_thread.h"
#include "station/sas/module/callback_gate.h"
#include "station/sas/module/sas_amounts.h"
#include "station/sas/module/sas_clock.h"
#include "station/sas/module/sas_parameters.h"
#include "station/sas/polls/sas_meters.h"
#include "station/sas/sas_module.h"

class TSASChannel;

// The counter of hand-paid credits as the host knows it, from when a hand pay waits until it is reported.
// Empty otherwise: what is paid while the station has no host is not for it.
constexpr char SAS_HANDPAYS_REPORTED[] = "SAS_HANDPAYS_REPORTED";
// What the host has still to hear of hand pays: else the cage would pay what is paid already.
constexpr char SAS_HANDPAY_EVENT[] = "SAS_HANDPAY_EVENT";

// Credits, meters and the record of one movement of money: one transaction has all of them or none.
struct TSASMovement {
    std::function<bool()> Booking;  // inside the transaction, which may run again
    std::map<EMeter, int64_t> Meters;
    TParameterValues Parameters;
    uint64_t HandpayCredits = 0;  // of those that it brings: an attendant pays them
    std::function<void()> Then;   // after the commit; other threads see it and the parameters at once
};

// What the host is told of the machine. Set before the channel opens.
struct TSASMachine {
    std::string Currency;
    std::string SerialNumber = "no-serial";
    uint64_t BaseAccountUnit = 0;  // cents to a credit; 0 when that is no whole number, and no money moves
    uint8_t BaseDenomiCode = 1;
    std::vector<uint8_t> EnabledDenomi{1};
    uint32_t MaxBetOnStraightup = 10;
    uint32_t TheoreticalPayback = 1000;  // hundredths of a percent
};

enum ETicketKind { TICKET_KIND_CASHABLE = 1, TICKET_KIND_RESTRICTED = 5, TICKET_KIND_NONRESTRICTED = 6 };

// The machine as the engine sees it. The engine's threads read what is kept here and hand over what they want
// done; the operations that begin with On are the station's part, and run on the main thread only.
class TSASModule : public TSASModuleIF {
    std::recursive_mutex stateMutex;

public:
    TSASModule();
    ~TSASModule() override;

    int Load(void* data) override;  // a TSASInitData
    int Unload() override;
    int Open() override;
    int Close() override;
    int Poll() override;  // 1 while the link is down
    int Ioctl(unsigned, intptr_t) override { return 0; }
    void setRXTXLog(bool on) override;
    int ChannelStateGet(const char** text) override;

    // --- Any thread

    // Guards the state of transfers and tickets, in memory and in the parameters. Every answer to the host is
    // built under it, so it is never held while waiting for the database, a device or another thread.
    std::unique_lock<std::recursive_mutex> LockState() { return std::unique_lock(stateMutex); }
    bool IsLinkDown();
    bool HasHostHeardOfHandpay();  // of the one that waits
    void SASExceptionAdd(uint8_t code, const std::string& text = "");
    void SASRemovePriorityException(uint8_t code);
    uint64_t MeterGet(EMeter meter) const { return meters[meter]; }
    std::string MoneyText(uint64_t cents) const;
    void SetTime(const TSASTime& time);
    void PlaySound(const char* name);

    // The callback runs with the main thread's next frame.
    void Request(void (TSASModule::*callback)());
    // The lock is held for a cash-out, for the host, or for both. One may end while the other lasts.
    enum EAftLock { AFT_LOCK_CASHOUT = 1, AFT_LOCK_HOST = 2, AFT_LOCK_ANY = 3 };
    void _AFTLock(EAftLock holder = AFT_LOCK_CASHOUT);
    void _AFTUnlock(EAftLock holder = AFT_LOCK_ANY);
    void ReleaseAFTLock();  // when there is one
    void _HanpdayStart_sasRequest();
    bool IsAFTLock(EAftLock holder = AFT_LOCK_ANY) const { return (aftLock & holder) != 0; }
    bool IsInGame() const { return (aftBlocks & BLOCK_GAME) != 0; }
    // An error of the wheel keeps money from coming in, and nobody from leaving with his.
    bool AFTTransactionsEnabled(bool isToHost) const {
        return (aftBlocks & ~(isToHost ? BLOCK_PAYIN_OFF : 0)) == 0;
    }
    // The stake of a game that was interrupted may come back much later.
    bool HasStake() const { return CurrentBetValue != 0 || IsInGame(); }

    // --- The workers

    enum class Moved { Yes, No, Interrupted };
    // The main thread makes the plan and, unless that answers false, carries it out. Interrupted: the module
    // closes, and the next start finds in the database what has happened.
    Moved Move(const std::function<bool(TSASMovement&)>& plan);

    // --- Main thread

    bool StartCashout(uint32_t credits);  // false while a win is on its way to the host
    bool AFTIsCashoutPossible(uint32_t credits);
    bool TICKETIsCashoutPossible(uint32_t credits);
    bool AFTHostWinCashoutCreditsSet(uint32_t credits);
    void HandpayCompleted(uint32_t credits);
    bool ReportHandpay(uint32_t credits);  // false: nothing is stored, and it is to be tried again
    void HandpayAborted();
    void CancelHandpay();
    void PayOwedTicketsByHand();  // those that the printer never got

    virtual std::optional<TSASAmounts> OnReadCredits() = 0;  // as the database has them now
    virtual bool OnIsPayingOtherwise() = 0;                  // by hand or by hopper
    virtual bool OnAFTPayIn(const TSASAmounts& credits) = 0;
    virtual bool OnAFTPayOut(const TSASAmounts& credits) = 0;
    virtual bool OnAFTExternalBonusAward(const std::string& source, const TSASAmounts& credits,
                                         bool attendantPay) = 0;
    virtual bool OnTicketPayIn(uint64_t credits, ETicketKind kind) = 0;
    virtual bool OnTicketPayOut(const TSASAmounts& credits) = 0;
    virtual bool OnTicketPayOutBack(const TSASAmounts& credits) = 0;  // and by hand
    virtual bool OnHasPrinter() = 0;                                  // installed, whatever its state
    virtual bool OnPrintTicket(const TTicketTexts& ticket, std::string* result) = 0;
    virtual void OnAFTHostWinCashoutFailed(uint32_t credits) = 0;

    virtual void OnPlaystationLockRequest() = 0;
    virtual void OnPlaystationUnlockRequest() = 0;
    virtual void OnSoundEnable() = 0;
    virtual void OnSoundDisable() = 0;
    virtual void OnBillAcceptorEnable() = 0;
    virtual void OnBillAcceptorDisable() = 0;
    virtual void OnHandpayStart_sasRequest() = 0;
    virtual void OnRemoteHandpayCancel_sasRequest() = 0;
    virtual void OnAFTLockRequest() = 0;
    virtual void OnAFTUnlockRequest() = 0;
    virtual void OnTicket_BA_ReturnRequest() = 0;
    virtual void OnTicket_BA_StackRequest() = 0;
    virtual void OnTicketBufferFull();

    TSASParameters Parameters{stateMutex};
    TCallbackGate Gate;
    TSASInitData Config;
    TSASMachine Machine;

    std::atomic<uint8_t> CurrentDenomiCode{1};
    std::atomic<uint32_t> CurrentBetValue{0};
    std::atomic<uint32_t> LastAcceptedBillValue{0};
    std::atomic<uint32_t> HandpayCredits{0};  // of the one that the host was told of last
    std::atomic<bool> HandpayPending{false};
    std::atomic<uint8_t> HeardHandpayEvent{0};  // until the main thread has noted it
    // What the player has asked for, until its worker has dealt with it.
    std::atomic<uint32_t> AFTCashoutCredits{0};
    std::atomic<uint32_t> TICKETCashoutCredits{0};
    std::atomic<bool> TicketWaitingInBA{false};
    std::atomic<bool> TicketCanPrint{false};
    std::atomic<bool> TicketPrintedAndReadyToPull{false};
    std::string LastPrintedTicketNumber;  // under the state's lock

protected:
    // Independent reasons against funds transfers.
    enum ETransferBlock {
        BLOCK_PAYMENTS_OFF = 1,
        BLOCK_GAME = 2,
        BLOCK_STATION_LOCK = 4,
        BLOCK_PAYIN_OFF = 8
    };
    void BlockTransfers(int block, bool on) { on ? aftBlocks |= block : aftBlocks &= ~block; }

    void MeterCacheSet(int id, uint64_t value) { meters.at(id) = value; }
    virtual bool OnMeterAdd(EMeter meter, int64_t count) = 0;
    // Its transaction has ended either way: the meters have to follow the station's counters.
    virtual void OnMovementEnded(const TSASMovement& movement, bool isStored) = 0;

    void NoteHeardHandpay();

    bool isLoaded = false;
    bool isHandpayReset = false;  // by the host, and not booked yet
    std::unique_ptr<TSASChannel> Channel;

private:
    using Stored = TSASParameters::Stored;
    using TOutcome = std::shared_ptr<std::atomic<Stored>>;

    TOutcome Commit(TSASMovement movement);
    void EndMovement(const TSASMovement& movement, Stored stored, const TOutcome& outcome);
    bool _TryCashoutViaAFT(uint32_t credits);
    bool _TryCashoutViaTicket(uint32_t credits);
    uint64_t CreditLimit(const char* parameter);
    void RecallHeardHandpay();
    void TellNextHandpay();
    void TellHandpayAgain();
    void DoChores();

    std::array<std::atomic<uint64_t>, METER_COUNT> meters{};
    std::atomic<int> aftLock{0};  // its holders
    std::atomic<int> aftBlocks{0};
    bool linkDown = false;

    TSASMovement doubtful;  // its commit was not answered
    TOutcome doubtfulOutcome;

    // What is too slow for the main thread and for the channel's.
    std::optional<TExceptionFile> exceptionFile;
    std::optional<TExceptionFile> heardFile;  // while the database can't store it
    std::string heardHandpay;                 // under the state's lock
    std::optional<TSASTime> timeToSet;
    TSASThread chores;
};
