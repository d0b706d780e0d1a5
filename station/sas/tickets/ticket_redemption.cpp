#include "station/sas/tickets/ticket_redemption.h"

#include "station/sas/line/sas_exceptions.h"
#include "station/sas/line/sas_log.h"
#include "station/sas/line/sas_text.h"
#include "station/sas/tickets/ticket_queue.h"

using namespace brix2;

namespace {

constexpr uint32_t FETCH_MS = 10000;
constexpr uint32_t CYCLE_MS = 30000;
constexpr uint32_t REMINDER_MS = 15000;
constexpr size_t NUMBER_DIGITS = 18;
// The credited tickets of which the host hasn't heard, joined by "#", the last one first; and one that a
// power cut has interrupted.
constexpr char RESULTS[] = "TICKET_REDEMPTION_RESULT";
// From before the host hears of a ticket until it knows how that ended.
constexpr char BEING_REDEEMED[] = "TICKET_BEING_REDEEMED";
constexpr size_t LONGEST_VALUE = 1000;  // of a stored parameter

// By transfer code.
constexpr struct {
    const char* Type;
    ETicketKind Kind;
    EMeter Cents, Count, Credits;
    EMeter RestCents, RestCount;
} TICKET_KINDS[] = {
    {CASHOUT_TICKET, TICKET_KIND_CASHABLE, METER_CASHABLE_TICKET_IN_CENTS, METER_CASHABLE_TICKET_IN_QTY,
     METER_CASHABLE_TICKET_IN_CREDITS, METER_CASHABLE_TICKET_OUT_CENTS, METER_CASHABLE_TICKET_OUT_QTY},
    {PLAYABLE_ONLY, TICKET_KIND_RESTRICTED, METER_RESTRICTED_TICKET_IN_CENTS, METER_RESTRICTED_TICKET_IN_QTY,
     METER_RESTRICTED_TICKET_IN_CREDITS, METER_RESTRICTED_TICKET_OUT_CENTS, METER_RESTRICTED_TICKET_OUT_QTY},
    {NONRESTRICTED_TICKET, TICKET_KIND_NONRESTRICTED, METER_NONRESTRICTED_TICKET_IN_CENTS,
     METER_NONRESTRICTED_TICKET_IN_QTY, METER_NONRESTRICTED_TICKET_IN_CREDITS,
     METER_CASHABLE_TICKET_OUT_CENTS, METER_CASHABLE_TICKET_OUT_QTY},
};

std::string ResultText(const TRedemptionAnswer& answer) {
    return std::to_string(answer.Status) + "|" + answer.Amount + "|" + answer.Number;
}

}  // namespace

void TTicketRedemption::Init() {
    RefuseInterrupted();
    TellUntoldCredit();
    mayBeRedeemedAgain = state == ENDED;
}

// The validator has given it back, and the host may have granted it.
void TTicketRedemption::RefuseInterrupted() {
    const std::string number = parameters.Get(BEING_REDEEMED), untold = parameters.Get(RESULTS);
    if (number.empty()) return;
    parameters.Set({{BEING_REDEEMED, ""},
                    {RESULTS, ResultText({TICKET_UNABLE_NOW, TRedemptionAnswer().Amount, number}) +
                                  (untold.empty() ? "" : "#" + untold)}});
}

// Also after a power cut, or when the next ticket came before the host had read how the last one ended.
void TTicketRedemption::TellUntoldCredit() {
    const std::string results = parameters.Get(RESULTS);
    if (results.empty()) return;
    const std::vector<std::string> fields = Split(Split(results, '#').front(), '|');
    const uint64_t code = ToNumber(fields.front()).value_or(TICKET_STATUS_REQUEST);
    const bool isOutcome = code <= TICKET_NONRESTRICTED || code == TICKET_UNABLE_NOW;
    if (fields.size() != 3 || !isOutcome || !ToNumber(fields[1]) || !ToNumber(fields[2])) {
        SAS_Log(LT_ERROR, "An entry of %s can not be read and was removed.", RESULTS);
        parameters.Set(RESULTS, WithoutFirstTicket(results));
        return TellUntoldCredit();
    }
    answer.Amount = granted.Amount = fields[1];
    answer.Number = granted.Number = fields[2];
    End(static_cast<uint8_t>(code));
}

// --- The validator

void TTicketRedemption::TicketIn(const std::string& barCode) {
    const auto lock = module.LockState();
    const std::string number = LastDigits(barCode, NUMBER_DIGITS);
    if (number == insertedTicketNumber) return;
    insertedTicketNumber.clear();  // the end of the one before may have gone untold
    module.TicketWaitingInBA = true;
    const bool isOffered = parameters.IsOn("TICKET_REDEMPTION") || parameters.IsOn("TICKET_PROMO_REDEMPTION");
    // The host would take a copy of it for the ticket itself, come back.
    const bool isUntoldCredit = parameters.Get(RESULTS).find(number) != std::string::npos;
    if (!isOffered || module.IsLinkDown() || isCrediting || mayBeRedeemedAgain || isUntoldCredit)
        return module.Request(&TSASModule::OnTicket_BA_ReturnRequest);

    insertedTicketNumber = number;
    lp70ValidationData.clear();
    if (state == PENDING_SENT || state == TO_REDEEM)
        answer = {TICKET_VALIDATOR_FAILURE, TRedemptionAnswer().Amount, answer.Number};
    state = REPORTED;
    if (!parameters.IsOn("TICKET_REDEMPTION") || !validation.IsSecureEnhancedOrSystemValidation()) {
        return Refuse(TICKET_REDEMPTION_DISABLED);
    }
    fetchTimer.Start(FETCH_MS);
    ticketInTimer.Start(CYCLE_MS);
    parameters.Set(BEING_REDEEMED, number);
    SAS_Log(LT_INFO, "Ticket in start: %s", MaskedTicketNumber(number).c_str());
    module.ReleaseAFTLock();
    module.SASExceptionAdd(EXC_TICKET_INSERTED);
}

void TTicketRedemption::OnTicketGone() {
    const auto lock = module.LockState();
    module.TicketWaitingInBA = false;
    insertedTicketNumber.clear();
}

// A frame after its booking, which may have taken so long that the validator holds another ticket.
void TTicketRedemption::StackTicket(const std::string& number) {
    auto lock = module.LockState();
    if (number != insertedTicketNumber) return;
    mayBeRedeemedAgain = false;
    lock.unlock();
    module.OnTicket_BA_StackRequest();
}

void TTicketRedemption::ReturnTicket(const std::string& reason) {
    if (insertedTicketNumber.empty()) return;
    SAS_Log(LT_INFO, "Ticket in error: %s (Code: %s)", reason.c_str(),
            MaskedTicketNumber(insertedTicketNumber).c_str());
    insertedTicketNumber.clear();
    module.Request(&TSASModule::OnTicket_BA_ReturnRequest);
    module.ReleaseAFTLock();
}

// --- The host

std::string TTicketRedemption::TicketInAfter070() {
    if (!insertedTicketNumber.empty() && state <= NUMBER_SENT) {
        state = NUMBER_SENT;
        lp70ValidationData = insertedTicketNumber;
        answer = {TICKET_WAITING_FOR_HOST, TRedemptionAnswer().Amount, insertedTicketNumber};
    }
    return insertedTicketNumber;
}

std::optional<TRedemptionAnswer> TTicketRedemption::TicketInAfter071(const TRedemptionRequest& request) {
    if (state > NUMBER_SENT) {
        const bool isRepeated = request.Number == answer.Number &&
                                (request.Amount == granted.Amount || request.Amount == answer.Amount);
        if (isRepeated) mayBeRedeemedAgain = false;
        return isRepeated ? std::optional(answer) : std::nullopt;
    }
    if (request.Number.empty() || request.Number != lp70ValidationData) {
        answer.Status = TICKET_NUMBER_MISMATCH;
        return answer;
    }
    granted = request;
    if (request.TransferCode <= TICKET_NONRESTRICTED) {
        answer = {TICKET_PENDING, request.Amount, request.Number};
        state = PENDING_SENT;
        parameters.Set(BEING_REDEEMED, request.Number);
    } else {
        answer.Status = TICKET_REJECTED_BY_HOST;
        state = READ;
        ReturnTicket(GetTicketTransferTxt(request.TransferCode));
    }
    return answer;
}

TRedemptionAnswer TTicketRedemption::AskStatus() {
    mayBeRedeemedAgain = false;
    return answer;
}

void TTicketRedemption::Acknowledged(const TRedemptionAnswer& sent) {
    if (state == PENDING_SENT && sent.Status == TICKET_PENDING) state = TO_REDEEM;
    if (state == ENDED && ResultText(sent) == ResultText(answer)) state = READ;
    std::string untold;
    for (const std::string& result : Split(parameters.Get(RESULTS), '#')) {
        if (result != ResultText(sent)) untold += (untold.empty() ? "" : "#") + result;
    }
    parameters.Set(RESULTS, untold);
    if (state == READ) TellUntoldCredit();
}

// --- The worker

void TTicketRedemption::Step() {
    auto lock = module.LockState();
    if (state == ENDED && redemptionDoneTimer.IsDue(REMINDER_MS))
        module.SASExceptionAdd(EXC_TICKET_TRANSFER_COMPLETE);
    if (insertedTicketNumber.empty() && state <= NUMBER_SENT) TellUntoldCredit();
    WatchTicket();
    if (state == READ || (state <= NUMBER_SENT && insertedTicketNumber.empty()))
        parameters.Set(BEING_REDEEMED, "");
    if (state != TO_REDEEM) return;
    isCrediting = true;
    lock.unlock();
    RedeemTicket();
}

void TTicketRedemption::WatchTicket() {
    // Granted, but the player has it back.
    if (insertedTicketNumber.empty() && state == PENDING_SENT) StopReedemption(TICKET_VALIDATOR_FAILURE);
    if (insertedTicketNumber.empty()) return;
    if (state <= NUMBER_SENT && module.IsLinkDown()) {
        Refuse(TICKET_LINK_DOWN);
    } else if ((state == REPORTED && fetchTimer.IsTimeout()) ||
               (state < TO_REDEEM && ticketInTimer.IsTimeout())) {
        StopReedemption(TICKET_TIMEOUT);
    }
}

void TTicketRedemption::RedeemTicket() {
    std::optional<ETicketStatus> refusal;
    const auto moved = module.Move([&](TSASMovement& movement) {
        const std::optional<TSASAmounts> balance = module.OnReadCredits();
        const auto lock = module.LockState();
        refusal = FindRefusal(balance);
        if (!refusal) PlanCredit(movement);
        return !refusal;
    });
    const auto lock = module.LockState();
    if (moved == TSASModule::Moved::No) StopReedemption(refusal.value_or(TICKET_UNABLE_NOW));
    isCrediting = false;
}

std::optional<ETicketStatus> TTicketRedemption::FindRefusal(const std::optional<TSASAmounts>& balance) const {
    const uint64_t unit = module.Machine.BaseAccountUnit;
    const std::optional<uint64_t> cents = ToNumber(granted.Amount);
    if (!parameters.IsOn("TICKET_REDEMPTION") ||
        (granted.TransferCode != TICKET_CASHABLE && !parameters.IsOn("TICKET_PROMO_REDEMPTION")))
        return TICKET_REDEMPTION_DISABLED;
    if (unit == 0 || !balance) return TICKET_UNABLE_NOW;
    if (!cents) return TICKET_INVALID_AMOUNT;
    if (*cents < unit) return TICKET_NOT_WHOLE_CREDITS;
    const uint64_t limit = parameters.Limit("TICKET_IN_LIMIT");
    const uint64_t credits = balance->Sum() + *cents / unit;
    if (credits > MOST_CREDITS || (limit != 0 && credits > limit)) return TICKET_OVER_LIMIT;
    if (*cents % unit != 0 && !(module.TicketCanPrint && parameters.IsOn("TICKET_VALIDATION")))
        return TICKET_NOT_WHOLE_CREDITS;
    if (insertedTicketNumber != granted.Number) return TICKET_VALIDATOR_FAILURE;
    return std::nullopt;
}

void TTicketRedemption::PlanCredit(TSASMovement& movement) {
    const auto& kind = TICKET_KINDS[granted.TransferCode];
    const uint64_t cents = *ToNumber(granted.Amount);
    const uint64_t credits = cents / module.Machine.BaseAccountUnit;
    movement.Booking = [this, credits, &kind] { return module.OnTicketPayIn(credits, kind.Kind); };
    movement.Meters = {{METER_TICKET_IN_QTY, 1},
                       {METER_TICKET_IN_CREDITS, credits},
                       {kind.Cents, cents},
                       {kind.Count, 1},
                       {kind.Credits, credits}};
    if (granted.TransferCode == TICKET_RESTRICTED)
        movement.Parameters = RestrictedTerms(granted.Expiration, granted.PoolId);
    movement.Parameters[BEING_REDEEMED] = "";
    const std::string untold = parameters.Get(RESULTS);
    std::string& results = movement.Parameters[RESULTS];
    results = ResultText({granted.TransferCode, granted.Amount, granted.Number});
    if (!untold.empty()) results += "#" + untold;
    if (results.size() > LONGEST_VALUE) results.erase(results.rfind('#'));
    movement.Then = [this, cents] {
        SAS_Log(LT_INFO, "Ticket in finish: %s %s", module.MoneyText(cents).c_str(),
                MaskedTicketNumber(granted.Number).c_str());
        End(granted.TransferCode);
        mayBeRedeemedAgain = true;
        module.Gate.Post([this, number = granted.Number] { StackTicket(number); });
        module.ReleaseAFTLock();
    };
    if (const uint64_t rest = cents % module.Machine.BaseAccountUnit) {
        movement.Meters.insert({{kind.RestCents, rest}, {kind.RestCount, 1}});
        AddTicketToValidate(movement, rest, kind.Type, module);
    }
}

void TTicketRedemption::End(uint8_t status) {
    answer.Status = status;
    state = ENDED;
    module.SASExceptionAdd(EXC_TICKET_TRANSFER_COMPLETE);
    redemptionDoneTimer.Start(REMINDER_MS);
}

void TTicketRedemption::Refuse(ETicketStatus status) {
    // A ticket that the host never fetched must not be told under the number of the one before.
    if (state == REPORTED) answer = {};
    answer.Status = status;
    answer.Amount = TRedemptionAnswer().Amount;
    ReturnTicket(GetGamingMachineStatusTxt(status));
}

void TTicketRedemption::StopReedemption(ETicketStatus status) {
    Refuse(status);
    End(status);
}
