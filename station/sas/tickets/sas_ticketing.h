#pragma once

#include "station/sas/tickets/ticket_printing.h"
#include "station/sas/tickets/ticket_redemption.h"

// Tickets in and out, and the worker that moves them on.
class TSASTicketing {
public:
    explicit TSASTicketing(TSASModule& module);

    void Init();
    void Close() { worker.Stop(); }

    // Credits are taken only when their ticket can get a number and a record.
    bool CanTicketFollow();
    void EndPrintedRecord();                 // at once: the next paper would hide that it is out
    uint64_t OwedCents(uint64_t least = 0);  // for tickets of at least so much that have not come out
    TSASMovement TakeBackUnprinted();        // nothing to book when the printer has them all
    bool ValidatesHandPays() const;
    TSASMovement HandpayReceipt(uint32_t credits);

    TValidationBuffer Buffer;
    TTicketValidation Validation;
    TTicketRedemption Redemption;

private:
    void TicketingWorkTask();
    void CashOut();
    bool CancelCreditByTicket(uint64_t credits);
    std::optional<TParameterValues> GetValidationNumbers(const TSASAmounts& cents);
    void PlanCashout(TSASMovement& movement, const TSASAmounts& credits);
    void RemindHost();

    TSASModule& module;
    TSASParameters& parameters;
    TTicketPrinting printing;
    TSASTimer configurationTimer;
    bool isFullReported = false;
    TSASThread worker;
};
