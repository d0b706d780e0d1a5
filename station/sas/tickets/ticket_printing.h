#pragma once

#include "station/sas/tickets/ticket_queue.h"
#include "station/sas/tickets/ticket_validation.h"
#include "station/sas/tickets/validation_buffer.h"

// A ticket is queued, then recorded for the host, then printed. Each step is stored, so a restart goes on
// where the station stopped. All of it is the worker's.
class TTicketPrinting {
public:
    TTicketPrinting(TSASModule& module, TTicketValidation& validation, TValidationBuffer& buffer,
                    const TSASThread& worker)
        : module(module),
          parameters(module.Parameters),
          validation(validation),
          buffer(buffer),
          worker(worker) {}

    void Step();
    bool IsPrinting() const { return isPrinting; }  // it will tell itself how that ends

private:
    bool HasBegun() const;
    void PrintTicket();
    void DropUnreadableEntry();
    bool HasValidationNumber(const TQueuedTicket& ticket);
    bool MakeRecord(TSASMovement& movement);
    void PrintTicketToPrinter();
    TTicketTexts TextsOf(const structValidationRecord& record) const;
    bool Print(const TTicketTexts& texts, uint64_t cents, const std::string& position, std::string& error);
    std::string GetPrintingTicketText();

    TSASModule& module;
    TSASParameters& parameters;
    TTicketValidation& validation;
    TValidationBuffer& buffer;
    const TSASThread& worker;
    TSASTimer askTimer;    // for a number that the host hasn't given
    TSASTimer retryTimer;  // after a failure
    size_t ticketsAll = 0;
    std::atomic<bool> isPrinting{false};
};
