// What the channel's thread asks of funds transfer: it has to answer at once.

#include "station/sas/transfer/sas_aft.h"

#include <algorithm>
#include <utility>

#include "station/sas/line/sas_exceptions.h"
#include "station/sas/module/sas_module_base.h"

namespace {

constexpr uint32_t LOCK_REMINDER_MS = 5000;
constexpr uint32_t LOCK_MESSAGE_MS = 2000;

}  // namespace

TSASAft::TSASAft(TSASModule& module)
    : History(module.Parameters), module(module), parameters(module.Parameters) {}

bool TSASAft::IsAFTInHouseEnabled() const {
    return parameters.IsOn("AFT_SUPPORTED") && parameters.IsOn("AFT_INHOUSE_ENABLED");
}

bool TSASAft::IsAFTBonusEnabled() const {
    return parameters.IsOn("AFT_SUPPORTED") && parameters.IsOn("AFT_BONUS_ENABLED");
}

uint64_t TSASAft::GetTransferStatus() const {
    return parameters.Number("AFT_TRANSFER_STATUS");
}

bool TSASAft::TransferToGamingMachinePosible() const {
    return IsAFTInHouseEnabled() && GetTransferStatus() == AFT_TS_IDLE && !module.IsLinkDown();
}

bool TSASAft::TransferFromGamingMachinePosible() const {
    return module.CurrentBetValue == 0 && TransferToGamingMachinePosible();
}

bool TSASAft::BonusAwardToGamingMachinePosible() const {
    return IsAFTBonusEnabled() && TransferToGamingMachinePosible();
}

TSASAmounts TSASAft::GetCurrentAmounts() const {
    TSASAmounts credits{0, module.MeterGet(METER_RESTRICTED_CREDIT),
                        module.MeterGet(METER_NONRESTRICTED_CREDIT)};
    credits.Cashable = std::max(module.MeterGet(METER_CREDIT), credits.Sum()) - credits.Sum();
    return credits * module.Machine.BaseAccountUnit;
}

uint64_t TSASAft::GetRoomInCents() const {
    constexpr uint64_t TEN_DIGITS = 9'999'999'999;
    const uint64_t limit = module.Machine.BaseAccountUnit == 0 ? 0 : parameters.Limit("AFT_IN_LIMIT") * CENTS;
    return std::min(limit - std::min(limit, GetCurrentAmounts().Sum()), TEN_DIGITS);
}

// --- The host's lock

void TSASAft::LockRequest(uint8_t condition, uint32_t timeoutMs) {
    constexpr uint8_t TO_MACHINE = 0x01, FROM_MACHINE = 0x02, BONUS = 0x08;
    const bool isPossible = ((condition & TO_MACHINE) && TransferToGamingMachinePosible()) ||
                            ((condition & FROM_MACHINE) && TransferFromGamingMachinePosible()) ||
                            ((condition & BONUS) && BonusAwardToGamingMachinePosible());
    if (!isPossible) return;
    module._AFTLock(TSASModule::AFT_LOCK_HOST);
    module.SASExceptionAdd(EXC_GAME_LOCKED);
    module.Request(&TSASModule::OnBillAcceptorDisable);
    isBillAcceptorLocked = true;
    lockTimer.Start(timeoutMs);
    lockExceptionTimer.Start(LOCK_REMINDER_MS);
    module.ShowMessage("Electronic money transfer. Please wait.", 0);
}

void TSASAft::LockCancel() {
    if (!module.IsAFTLock(TSASModule::AFT_LOCK_HOST)) return;
    messageTimer.Start(LOCK_MESSAGE_MS);
    module._AFTUnlock(TSASModule::AFT_LOCK_HOST);
}

void TSASAft::OnLockEnded() {
    lockTimer.Stop();
    lockExceptionTimer.Stop();
    if (std::exchange(isBillAcceptorLocked, false)) module.Request(&TSASModule::OnBillAcceptorEnable);
}

void TSASAft::WatchLock() {
    const auto lock = module.LockState();
    if (messageTimer.IsTimeout()) {
        messageTimer.Stop();
        module.HideMessage();
    }
    if (!module.IsAFTLock()) return;
    if (lockExceptionTimer.IsDue(LOCK_REMINDER_MS)) module.SASExceptionAdd(EXC_GAME_LOCKED);
    if (lockTimer.IsTimeout() || module.IsLinkDown()) LockCancel();
    // A ticket for which the player waits ends its lock itself, or becomes a hand pay.
    if (module.IsLinkDown() && module.TICKETCashoutCredits == 0) module.ReleaseAFTLock();
}

// --- Requests

std::optional<TSASAftTransaction> TSASAft::FindRepeated(const TSASAftTransaction& request) const {
    if (GetTransferStatus() == AFT_TS_IDLE) return std::nullopt;
    const std::optional<TSASAftTransaction> present = History.GetTransaction(0);
    // An outcome no longer tells what was asked for, so after a restart the ID and the type have to do.
    const bool isSame = present && present->TransactionId == request.TransactionId &&
                        present->TransferType == request.TransferType &&
                        (!accepted || accepted->Amounts == request.Amounts);
    return isSame ? present : std::nullopt;
}

bool TSASAft::IsTypeEnabled(const TSASAftTransaction& request) const {
    if (request.IsBonus()) return IsAFTBonusEnabled();
    if (request.IsToHost()) return IsAFTInHouseEnabled();
    const auto isRefused = [this](const char* parameter, const std::string& amount) {
        return parameters.Get(parameter) == "0" && amount.find_first_not_of('0') != amount.npos;
    };
    return request.TransferType == AFT_TO_MACHINE && IsAFTInHouseEnabled() &&
           !isRefused("AFT_RESTRICTED_ENABLED", request.Amounts[1]) &&
           !isRefused("AFT_NONRESTRICTED_ENABLED", request.Amounts[2]);
}

EAftStatus TSASAft::TransferFundsResponse(const TSASAftTransaction& request) const {
    if (!IsTypeEnabled(request)) return AFT_UNSUPPORTED;
    if (request.TransferFlags & AFT_FLAG_RECEIPT) return AFT_NO_RECEIPT_DEVICE;
    if (!module.AFTTransactionsEnabled(request.IsToHost()) || GetTransferStatus() != AFT_TS_IDLE ||
        (request.IsToHost() ? module.HandpayPending.load() : module.OwedTicketCents() != 0))
        return AFT_UNABLE_NOW;
    if (request.AssetNumber == 0 || request.AssetNumber != parameters.Number("AFT_ASSET_NUMBER"))
        return AFT_WRONG_ASSET;
    // Hosts send a key of zeros for transfers within the house.
    const bool hasKey = request.RegistrationKey.find_first_not_of('0') != std::string::npos;
    if (hasKey && parameters.IsOn("AFT_REGISTRATION_STATUS") &&
        request.RegistrationKey != parameters.Get("AFT_REGISTRATION_KEY"))
        return AFT_WRONG_KEY;
    if (request.TransactionIndex != 0) return AFT_INVALID_FUNCTION;
    if (!request.HasValidId()) return AFT_INVALID_ID;
    return request.TransactionId == History.GetLastTransactionID() ? AFT_ID_NOT_UNIQUE : AFT_PENDING;
}

void TSASAft::Accept(const TSASAftTransaction& request) {
    accepted = request;
    parameters.Set("AFT_CURRENT_TRANSACTION", request.ToStr());
    parameters.Set("AFT_TRANSFER_STATUS", std::to_string(AFT_TS_SENT_040));
    if (request.IsToHost()) hostCashoutAcknowledged = true;
}

void TSASAft::OnOutcomeRead() {
    parameters.Set("AFT_TRANSFER_STATUS", std::to_string(AFT_TS_IDLE));
    outcomeTimer.Stop();
}
