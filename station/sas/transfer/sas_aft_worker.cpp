// The worker of funds transfer: it carries requests out and asks the host to take credits.

#include <cstdio>
#include <utility>

#include "station/sas/line/sas_exceptions.h"
#include "station/sas/line/sas_log.h"
#include "station/sas/transfer/aft_booking.h"
#include "station/sas/transfer/sas_aft.h"

using namespace brix2;

namespace {

constexpr uint32_t PASS_MS = 200;
constexpr uint32_t OUTCOME_REMINDER_MS = 15000;
constexpr char WIN_TO_PAY[] = "AFT_WIN_CREDITS_TO_PAY";
constexpr char AUTO_STATE[] = "AFT_AUTO_CASHOUT_STATE";

// A player who has played his transferred credits away has left, and the host is told to close his session.
enum EAutoCashout { AUTO_IDLE, AUTO_PAID_IN, AUTO_PLAYED_AWAY, AUTO_REQUESTED, AUTO_PAID_OUT };

}  // namespace

void TSASAft::Init() {
    EndInterruptedTransfer();
    worker.Start([this] { AFTWorkTask(); });
}

// A request that is still stored has moved nothing: its booking would have taken it away.
void TSASAft::EndInterruptedTransfer() {
    const std::string text = parameters.Get("AFT_CURRENT_TRANSACTION");
    const bool wasPending = GetTransferStatus() == AFT_TS_SENT_040;
    if (GetTransferStatus() != AFT_TS_PROCESSED)
        parameters.Set("AFT_TRANSFER_STATUS", std::to_string(AFT_TS_IDLE));
    if (!text.empty()) {
        SAS_Log(LT_ERROR,
                "AFT_CURRENT_TRANSACTION is not empty, the transfer status is not AFT_TS_SENT_040 but %d",
                static_cast<int>(GetTransferStatus()));
        parameters.Set("AFT_CURRENT_TRANSACTION", "");
    }
    if (wasPending && !text.empty()) {
        accepted = TSASAftTransaction::FromStr(text);
        TSASAftTransaction record = accepted.value_or(TSASAftTransaction());
        Refuse(record, {AFT_UNEXPECTED_ERROR, "Interrupted by a restart", false, {}});
    }
    if (GetTransferStatus() == AFT_TS_PROCESSED) module.SASExceptionAdd(EXC_AFT_TRANSFER_COMPLETE);
}

void TSASAft::AFTWorkTask() {
    while (worker.Sleep(PASS_MS)) {
        CashOutWin();
        CashOutCredits();
        WatchLock();
        ProcessTransaction(false);
        RemindOfOutcome();
        CashOutAutomatically();
    }
}

// --- The machine asks the host to take credits

// Until the game has ended every transfer is refused.
void TSASAft::CashOutWin() {
    if (parameters.Number(WIN_TO_PAY) == 0 || isWinCashoutRunning || module.IsInGame()) return;
    isWinCashoutRunning = StartCashout();
    if (!isWinCashoutRunning) FailWinCashout();
}

void TSASAft::FailWinCashout() {
    module.Gate.Call([this] {
        module.OnAFTHostWinCashoutFailed(static_cast<uint32_t>(parameters.Number(WIN_TO_PAY)));
        parameters.Set(WIN_TO_PAY, "0");
    });
}

void TSASAft::CashOutCredits() {
    if (module.AFTCashoutCredits == 0) return;
    isCreditCashoutRunning = StartCashout();
    if (!isCreditCashoutRunning) module._HanpdayStart_sasRequest();
    module.AFTCashoutCredits = 0;
}

bool TSASAft::StartCashout() {
    constexpr uint32_t FIRST_PAUSE_MS = 1000, ANSWER_MS = 8000, REPEAT_MS = 800, MESSAGE_MS = 1500;
    const uint8_t request =
        parameters.Number(WIN_TO_PAY) != 0 ? EXC_AFT_WIN_CASHOUT_REQUEST : EXC_AFT_CASHOUT_REQUEST;
    // Of a player who has left. What is on the machine a moment later is the next one's.
    const bool closesSession = request == EXC_AFT_CASHOUT_REQUEST && module.AFTCashoutCredits == 0;
    {
        const auto lock = module.LockState();
        hostCashoutAcknowledged = GetTransferStatus() == AFT_TS_SENT_040 && accepted && accepted->IsToHost();
    }
    worker.Sleep(FIRST_PAUSE_MS);
    if (isCardPresent) {
        const bool isEmpty = module.MeterGet(METER_CREDIT) == 0;
        if (isEmpty) std::puts("************CARDOUT2");
        module.ShowMessage(isEmpty ? "Electronic Card out" : "Electronic Cash Out", 0);
    }

    TSASTimer patience;
    patience.Start(ANSWER_MS);
    const auto isOver = [&] {
        return hostCashoutAcknowledged || module.IsLinkDown() || worker.IsQuitting() ||
               (closesSession && module.MeterGet(METER_CREDIT) != 0);
    };
    while (!isOver() && !patience.IsTimeout()) {
        module.SASExceptionAdd(request);
        worker.WaitFor(REPEAT_MS, isOver);
        ProcessTransaction(true);  // a transfer to the machine keeps the host from taking the credits
    }
    module.SASRemovePriorityException(request);
    if (!patience.IsTimeout()) worker.Sleep(MESSAGE_MS);
    const bool isAnswered = hostCashoutAcknowledged;
    if (isCardPresent || !isAnswered) module.HideMessage();
    return isAnswered;
}

void TSASAft::CashOutAutomatically() {
    constexpr uint32_t FIRST_REQUEST_MS = 5000, NEXT_REQUEST_MS = 15000;
    if (!parameters.IsOn("AFT_AUTO_CASHOUT") || !IsAFTInHouseEnabled()) return;
    const uint64_t state = parameters.Number(AUTO_STATE);
    const bool isEmpty = module.MeterGet(METER_CREDIT) == 0 && !module.HasStake();
    const bool isWaiting = state == AUTO_PLAYED_AWAY || state == AUTO_REQUESTED;
    if (state == AUTO_PAID_IN && isEmpty) parameters.Set(AUTO_STATE, std::to_string(AUTO_PLAYED_AWAY));
    if (isWaiting && !autoCashoutTimer.IsSet())
        autoCashoutTimer.Start(state == AUTO_PLAYED_AWAY ? FIRST_REQUEST_MS : NEXT_REQUEST_MS);
    if (!autoCashoutTimer.IsTimeout()) return;
    autoCashoutTimer.Stop();
    if (!isWaiting) return;
    isCardPresent = false;
    parameters.Set(AUTO_STATE, std::to_string(isEmpty ? AUTO_REQUESTED : AUTO_IDLE));
    if (!isEmpty) return;
    std::puts("************CARDOUT1");
    StartCashout();
}

// --- A request is carried out

TAftSituation TSASAft::Situation() {
    TAftSituation machine;
    machine.Unit = module.Machine.BaseAccountUnit;
    machine.Credits = module.OnReadCredits();
    machine.InLimit = parameters.Limit("AFT_IN_LIMIT");
    machine.OutLimit = parameters.Limit("AFT_MAX_PAY_OUT");
    machine.WinCredits = parameters.Number(WIN_TO_PAY);
    machine.LastId = History.GetLastTransactionID();
    machine.IsPayingOtherwise = module.OnIsPayingOtherwise();
    machine.Currency = module.Machine.Currency;
    return machine;
}

void TSASAft::ProcessTransaction(bool onlyToMachine) {
    auto lock = module.LockState();
    if (GetTransferStatus() != AFT_TS_SENT_040 || !accepted) return;
    if (onlyToMachine && accepted->IsToHost()) return;
    const TSASAftTransaction request = *accepted;
    lock.unlock();

    TSASAftTransaction record = request;
    TAftDecision decision;
    const auto moved = module.Move([&](TSASMovement& movement) {
        const TAftSituation machine = Situation();
        decision = DecideTransfer(request, machine);
        if (decision.IsRefusal()) return false;
        record.TransferStatus = decision.Status;
        movement = BookTransfer(record, decision.Credits, *machine.Credits, module, History);
        movement.Then = [&] {
            // A ticket for which the player waits ends its lock itself.
            if (request.IsToHost())
                module._AFTUnlock(module.TICKETCashoutCredits != 0 ? TSASModule::AFT_LOCK_HOST
                                                                   : TSASModule::AFT_LOCK_ANY);
            module.SASExceptionAdd(EXC_AFT_TRANSFER_COMPLETE);
        };
        return true;
    });
    if (moved == TSASModule::Moved::Interrupted) return;
    isWinCashoutRunning = false;
    const bool isCashout = std::exchange(isCreditCashoutRunning, false);  // the player has asked for it
    if (request.TransferType == AFT_TO_MACHINE) isCardPresent = true;
    if (request.TransferType == AFT_TO_HOST) isCardPresent = false;
    if (moved == TSASModule::Moved::Yes) {
        if (isCashout && record.Cents()->Sum() == 0) module._HanpdayStart_sasRequest();
        return AfterTransfer(record);
    }

    if (!decision.IsRefusal()) decision = {AFT_UNEXPECTED_ERROR, "The station could not book it", false, {}};
    Refuse(record = request, decision);
    const bool isPayingOtherwise = decision.Status == AFT_UNABLE_NOW;
    if (isCashout && !isPayingOtherwise) module._HanpdayStart_sasRequest();
    if (request.TransferType != AFT_WIN_TO_HOST) return;
    isPayingOtherwise ? parameters.Set(WIN_TO_PAY, "0") : FailWinCashout();
}

// A refusal moves nothing, so it holds also while the database is away.
void TSASAft::Refuse(TSASAftTransaction& record, const TAftDecision& decision) {
    constexpr int REASON_SHOWN_MS = 6000;
    record.TransferStatus = decision.Status;
    record.SetCents({});
    GetCountersAndTime(record, {}, module);
    const auto lock = module.LockState();
    parameters.Set(History.CommitToBuffer(record, true));
    module.SASExceptionAdd(EXC_AFT_TRANSFER_COMPLETE);
    SAS_Log(LT_ERROR, "AFT %s: %s: %s", GetAFTTransferStatusCodesTxt(decision.Status).c_str(),
            record.FormatAftTransferEvent(module.Machine.Currency).c_str(), decision.Reason.c_str());
    if (decision.IsToldToPlayer) module.ShowMessage(decision.Reason, REASON_SHOWN_MS);
}

void TSASAft::AfterTransfer(const TSASAftTransaction& record) {
    constexpr uint32_t AMOUNT_SHOWN_MS = 3500;
    SAS_Log(LT_INFO, "AFT: %s", record.FormatAftTransferEvent(module.Machine.Currency).c_str());
    if (const uint64_t cents = record.Cents()->Sum()) {
        if (record.IsToHost()) module.PlaySound("electronic_payout");
        if (record.TransferType == AFT_TO_MACHINE) {
            parameters.Set(AUTO_STATE, std::to_string(AUTO_PAID_IN));
            module.PlaySound("electronic_payin");
        }
        module.ShowMessage("Transferred: " + module.MoneyText(cents), 0);
    }
    messageTimer.Start(AMOUNT_SHOWN_MS);
    if (record.IsToHost()) parameters.Set(AUTO_STATE, std::to_string(AUTO_PAID_OUT));
}

void TSASAft::RemindOfOutcome() {
    const auto lock = module.LockState();
    if (GetTransferStatus() != AFT_TS_PROCESSED) return;
    if (!outcomeTimer.IsSet()) outcomeTimer.Start(OUTCOME_REMINDER_MS);
    if (outcomeTimer.IsDue(OUTCOME_REMINDER_MS)) module.SASExceptionAdd(EXC_AFT_TRANSFER_COMPLETE);
}
