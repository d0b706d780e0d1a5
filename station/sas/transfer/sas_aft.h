#pragma once

#include "station/sas/line/sas_thread.h"
#include "station/sas/transfer/aft_history.h"
#include "station/sas/transfer/aft_rules.h"

class TSASModule;

// Funds transfer. The channel's thread accepts a request and answers "pending"; the worker has it carried out
// and tells the host to ask for the outcome.
class TSASAft {
public:
    explicit TSASAft(TSASModule& module);

    void Init();
    void Close() { worker.Stop(); }

    // --- With the module's state held

    bool IsAFTInHouseEnabled() const;
    bool IsAFTBonusEnabled() const;
    uint64_t GetTransferStatus() const;
    bool TransferToGamingMachinePosible() const;
    bool TransferFromGamingMachinePosible() const;
    bool BonusAwardToGamingMachinePosible() const;
    TSASAmounts GetCurrentAmounts() const;  // cents
    uint64_t GetRoomInCents() const;

    void LockRequest(uint8_t condition, uint32_t timeoutMs);
    void LockCancel();
    void OnLockEnded();  // by whichever path

    // The present record of the transfer that the host asks for again, having missed the answer.
    std::optional<TSASAftTransaction> FindRepeated(const TSASAftTransaction& request) const;
    EAftStatus TransferFundsResponse(const TSASAftTransaction& request) const;
    void Accept(const TSASAftTransaction& request);
    void OnOutcomeRead();

    const TSASAftHistoryBuf History;

private:
    bool IsTypeEnabled(const TSASAftTransaction& request) const;
    void EndInterruptedTransfer();

    void AFTWorkTask();
    void CashOutWin();
    void CashOutCredits();
    bool StartCashout();
    void WatchLock();
    void ProcessTransaction(bool onlyToMachine);
    TAftSituation Situation();
    void Refuse(TSASAftTransaction& record, const TAftDecision& decision);
    void AfterTransfer(const TSASAftTransaction& record);
    void FailWinCashout();
    void RemindOfOutcome();
    void CashOutAutomatically();

    TSASModule& module;
    TSASParameters& parameters;

    std::optional<TSASAftTransaction> accepted;  // as it was asked for; not known after a restart
    std::atomic<bool> hostCashoutAcknowledged{false};
    bool isBillAcceptorLocked = false;
    TSASTimer lockTimer;  // set while the lock is the host's
    TSASTimer lockExceptionTimer;
    TSASTimer messageTimer;
    TSASTimer outcomeTimer;

    // The worker's own
    bool isCardPresent = false;
    bool isWinCashoutRunning = false;
    bool isCreditCashoutRunning = false;
    TSASTimer autoCashoutTimer;
    TSASThread worker;
};
