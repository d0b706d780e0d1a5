#include "station/sas/tickets/ticket_queue.h"

#include "station/sas/line/sas_log.h"
#include "station/sas/line/sas_text.h"

namespace {

constexpr size_t AMOUNT_DIGITS = 10;

constexpr struct {
    const char* Text;
    EValidationType Type;
} TICKET_TYPES[] = {
    {CASHOUT_TICKET, VALIDATION_CASHABLE},
    {PLAYABLE_ONLY, VALIDATION_RESTRICTED},
    {HANDPAY_RECEIPT, VALIDATION_HANDPAY_RECEIPT},
    {NONRESTRICTED_TICKET, VALIDATION_CASHABLE},  // the rest of one, which was booked as cashable
};

}  // namespace

std::optional<TQueuedTicket> FirstTicket(const std::string& queue) {
    const std::vector<std::string> parts = Split(Split(queue, '#').front(), '~');
    const uint64_t cents = ToNumber(parts.front()).value_or(0);
    if (parts.size() != 2 || cents == 0 || parts.front().size() > AMOUNT_DIGITS) return std::nullopt;
    for (const auto& known : TICKET_TYPES) {
        if (parts.back() == known.Text) return TQueuedTicket{cents, known.Type};
    }
    return std::nullopt;
}

std::string WithoutFirstTicket(const std::string& queue) {
    const size_t end = queue.find('#');
    return end == queue.npos ? "" : queue.substr(end + 1);
}

const char* TicketTypeText(uint8_t validationType) {
    for (const auto& known : TICKET_TYPES) {
        if (known.Type == validationType) return known.Text;
    }
    return "";
}

void AddTicketToValidate(TSASMovement& movement, uint64_t cents, const char* type, const TSASModule& module) {
    std::string& queue =
        movement.Parameters.emplace(TICKETS_TO_PRINT, module.Parameters.Get(TICKETS_TO_PRINT)).first->second;
    queue += (queue.empty() ? "" : "#") + std::to_string(cents) + "~" + type;
    movement.Then = [before = movement.Then, type, amount = module.MoneyText(cents)] {
        if (before) before();
        SAS_Log(brix2::LT_INFO, "Ticket type %s for %s has to be printed", type, amount.c_str());
    };
}
