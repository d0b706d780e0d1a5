#include "station/sas/tickets/ticket_validation.h"

#include <numeric>

#include "station/sas/line/sas_exceptions.h"
#include "station/sas/line/sas_log.h"
#include "station/sas/line/sas_text.h"
#include "station/sas/module/sas_module_base.h"
#include "station/sas/tickets/validation_buffer.h"

using namespace brix2;

namespace {

constexpr size_t NUMBER_DIGITS = 16;

const char* KeptNumberName(bool isPromotional) {
    return isPromotional ? "VALIDATION_NUMBER_FOR_PROMOTIONAL" : "VALIDATION_NUMBER_FOR_CASHABLE";
}

// The two tickets of one cash-out may be validated by different systems.
const char* KeptSystemName(bool isPromotional) {
    return isPromotional ? "VALIDATION_SYSTEM_ID_PROMO" : "VALIDATION_SYSTEM_ID";
}

// Three bytes have at most 1 as the first of eight digits, which leaves room there for the check value.
std::string EightCheckedDigits(uint32_t value) {
    std::string digits = LastDigits(std::to_string(value), 8);
    const int sum = std::accumulate(digits.begin(), digits.end(), 0) - 8 * '0';
    digits[0] = static_cast<char>(digits[0] | 2 * (sum % 5));
    return digits;
}

}  // namespace

std::string CalcValidationNumber(uint32_t validationId, uint32_t sequenceNumber) {
    const std::vector<uint8_t> id = TSASPoll().AppendInt(validationId, 3).Data;
    const std::vector<uint8_t> sequence = TSASPoll().AppendInt(sequenceNumber, 3).Data;
    const int mixed[] = {sequence[0],         sequence[1],         sequence[0] ^ sequence[2],
                         sequence[1] ^ id[0], sequence[0] ^ id[1], sequence[1] ^ id[2]};
    const std::vector<uint8_t> bytes(std::begin(mixed), std::end(mixed));
    TSASPoll sums;
    for (size_t at = 0; at < bytes.size(); at += 2) sums.AppendInt(TSASPoll::CcittCrc(&bytes[at], 2), 2);
    return EightCheckedDigits(sums.GetInt(3, 3)) + EightCheckedDigits(sums.GetInt(0, 3));
}

TTicketValidation::TTicketValidation(TSASModule& module, const TValidationBuffer& buffer)
    : module(module), parameters(module.Parameters), buffer(buffer) {}

uint64_t TTicketValidation::GetIntExpiration(EValidationType type) const {
    constexpr uint64_t USUAL_DAYS = 30;
    const std::string days =
        parameters.Get(type == VALIDATION_RESTRICTED ? "RESTRICTED_EXPIRATION_7B" : "EXPIRATION_7B");
    return ToNumber(days.empty() ? parameters.Get("TICKET_EXPIRATION") : days).value_or(USUAL_DAYS);
}

std::string TTicketValidation::GetStrExpiration(EValidationType type) const {
    const std::string ofCredit =
        type == VALIDATION_RESTRICTED ? parameters.Get("PREV_RESTRICTED_EXPIRATION") : "";
    return ofCredit.empty() ? std::to_string(GetIntExpiration(type)) : ofCredit;
}

// A host that says the same again, also after a restart, must not make the machine use a number twice.
void TTicketValidation::TakeSeeds(uint32_t id, uint32_t sequenceNumber) {
    if (id == 0) return;  // it only asks
    const std::string seeds = Formatted("%u#%u", id, sequenceNumber);
    if (seeds == parameters.Get("VALIDATION_LAST_SEEDS") && GetValidationID() == id &&
        GetSeqNum() >= sequenceNumber)
        return parameters.Set("VALIDATION_CONF_SET", "1");  // an operator may have asked for them again
    parameters.Set({{"MACHINE_VALIDATION_ID", std::to_string(id)},
                    {"VALIDATION_SEQ_NUM", std::to_string(sequenceNumber)},
                    {"VALIDATION_CONF_SET", "1"},
                    {"VALIDATION_LAST_SEEDS", seeds}});
    newSequenceNumber = sequenceNumber;
}

std::optional<TValidationNumber> TTicketValidation::GetValidationNumber(EValidationType type,
                                                                        TParameterValues& changes) {
    newSequenceNumber.reset();
    if (IsSecureEnhancedValidation() && IsValidationConfigurationSet()) {
        TValidationNumber number{"00", ""};
        uint32_t sequenceNumber = GetSeqNum();
        do {
            number.Digits = CalcValidationNumber(GetValidationID(), ++sequenceNumber);
        } while (buffer.HasTicket(number.SystemId, number.Digits));  // the host may have counted back
        changes["VALIDATION_SEQ_NUM"] = std::to_string(sequenceNumber);
        return number;
    }
    const char* const name = KeptNumberName(type == VALIDATION_RESTRICTED);
    const std::string digits = parameters.Get(name);
    if (!IsSystemValidation() || digits.size() != NUMBER_DIGITS || !ToNumber(digits)) return std::nullopt;
    changes[name] = "";
    uint64_t system = parameters.Number(KeptSystemName(type == VALIDATION_RESTRICTED));
    if (system == 0) system = parameters.Number(KeptSystemName(false));
    return TValidationNumber{LastDigits(std::to_string(system), 2), digits};
}

void TTicketValidation::OnNumberUsed() {
    if (newSequenceNumber) parameters.Set("VALIDATION_SEQ_NUM", std::to_string(*newSequenceNumber));
}

// --- System validation

TValidationRequest TTicketValidation::ReadRequest() {
    if (state == RAISED) state = READ_BY_HOST;
    return request;
}

bool TTicketValidation::Receive(const TValidationNumber& number) {
    if (number == granted) return true;  // the host has missed the answer
    if (state == NO_REQUEST || state == GRANTED) return false;
    const bool isUsable = ToNumber(number.SystemId) && ToNumber(number.Digits) &&
                          !buffer.HasTicket(number.SystemId, number.Digits);
    if (!isUsable || number.SystemId == "00")
        state = DENIED;
    else
        state = state == READ_BY_HOST ? GRANTED : UNASKED_NUMBER;
    if (state == GRANTED) granted = number;
    return isUsable;
}

std::optional<TValidationNumber> TTicketValidation::GetSystemValidationNumber(
    const TValidationRequest& wanted, const TSASThread& worker) {
    constexpr uint32_t ANSWER_MS = 10000, REPEAT_MS = 800;
    auto lock = module.LockState();
    request = wanted;
    state = RAISED;
    TSASTimer patience;
    patience.Start(ANSWER_MS);
    const auto isOver = [&] { return state > READ_BY_HOST || patience.IsTimeout() || worker.IsQuitting(); };
    while (!isOver()) {
        if (state == RAISED) module.SASExceptionAdd(EXC_SYSTEM_VALIDATION_REQUEST);
        lock.unlock();
        worker.WaitFor(REPEAT_MS, isOver);
        lock.lock();
    }
    module.SASRemovePriorityException(EXC_SYSTEM_VALIDATION_REQUEST);
    const ESystemValidationState end = state.exchange(NO_REQUEST);
    if (end == GRANTED) return granted;
    SAS_Log(LT_INFO, end > READ_BY_HOST
                         ? "WARNING: SYSTEM validation denied by host."
                         : "WARNING: SYSTEM validation number not received within 10 seconds.");
    return std::nullopt;
}

void TTicketValidation::ForgetGrant() {
    const auto lock = module.LockState();
    granted.reset();
}

TParameterValues TTicketValidation::Kept(const TValidationNumber& number, bool isPromotional) {
    return {{KeptSystemName(isPromotional), number.SystemId}, {KeptNumberName(isPromotional), number.Digits}};
}

void TTicketValidation::DropKeptNumbers() {
    parameters.Set({{KeptNumberName(false), ""}, {KeptNumberName(true), ""}});
}
