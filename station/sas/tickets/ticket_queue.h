#pragma once

#include <optional>
#include <string>

#include "station/sas/module/sas_module_base.h"
#include "station/sas/tickets/validation_record.h"

// Tickets that are owed and have no record yet: "cents~type", joined by "#", the oldest first. Only the main
// thread changes the queue.
constexpr char TICKETS_TO_PRINT[] = "TICKETS_TO_PRINT";
// The position of the record whose ticket has not come out yet, or nothing.
constexpr char TICKET_REC_TO_PRINT[] = "TICKET_REC_TO_PRINT";

constexpr uint64_t LARGEST_TICKET = 9'999'999'999;  // cents

constexpr char CASHOUT_TICKET[] = "CASHOUT TICKET";
constexpr char PLAYABLE_ONLY[] = "PLAYABLE ONLY";
constexpr char NONRESTRICTED_TICKET[] = "NONRESTRICTED TICKET";
constexpr char HANDPAY_RECEIPT[] = "HANDPAY RECEIPT";

struct TQueuedTicket {
    uint64_t Cents = 0;
    EValidationType Type = VALIDATION_CASHABLE;
};

std::optional<TQueuedTicket> FirstTicket(const std::string& queue);  // nothing when it can't be read
std::string WithoutFirstTicket(const std::string& queue);
const char* TicketTypeText(uint8_t validationType);

// The ticket joins the queue with the movement.
void AddTicketToValidate(TSASMovement& movement, uint64_t cents, const char* type, const TSASModule& module);
