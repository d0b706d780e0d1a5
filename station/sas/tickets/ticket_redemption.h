#pragma once

#include "station/sas/module/sas_module_base.h"
#include "station/sas/tickets/redemption_status.h"
#include "station/sas/tickets/ticket_validation.h"

// The texts of these two are digits: ten of cents, and eighteen of a validation number.
struct TRedemptionRequest {
    uint8_t TransferCode = TICKET_STATUS_REQUEST;
    std::string Amount;
    std::string Number;
    std::string Expiration;
    uint16_t PoolId = 0;
};

struct TRedemptionAnswer {
    uint8_t Status = TICKET_NO_INFORMATION;
    std::string Amount = "0000000000";
    std::string Number = "000000000000000000";
};

// The way of an inserted ticket: the host is told, fetches its number, says what it is worth and hears
// "pending"; once that answer has arrived the ticket is credited and stacked, or returned, and the host reads
// which.
class TTicketRedemption {
public:
    TTicketRedemption(TSASModule& module, const TTicketValidation& validation)
        : module(module), parameters(module.Parameters), validation(validation) {}

    void Init();
    void Step();  // the worker

    // --- Main thread

    void TicketIn(const std::string& barCode);
    void OnTicketGone();  // stacked or returned

    // --- The channel's thread, with the module's state held

    std::string TicketInAfter070();  // the number of the ticket that is held, if any
    // Nothing when the request doesn't fit the redemption in progress.
    std::optional<TRedemptionAnswer> TicketInAfter071(const TRedemptionRequest& request);
    TRedemptionAnswer AskStatus();
    void Acknowledged(const TRedemptionAnswer& sent);

private:
    enum ERedemptionState {
        IDLE = 0,
        REPORTED = 1,
        NUMBER_SENT = 2,
        PENDING_SENT = 5,
        TO_REDEEM = 6,
        ENDED = 7,
        READ = 9
    };

    void RefuseInterrupted();
    void TellUntoldCredit();
    void WatchTicket();
    void RedeemTicket();
    std::optional<ETicketStatus> FindRefusal(const std::optional<TSASAmounts>& balance) const;
    void PlanCredit(TSASMovement& movement);
    void End(uint8_t status);
    void Refuse(ETicketStatus status);
    void StopReedemption(ETicketStatus status);
    void StackTicket(const std::string& number);
    void ReturnTicket(const std::string& reason);

    TSASModule& module;
    TSASParameters& parameters;
    const TTicketValidation& validation;

    ERedemptionState state = IDLE;
    bool isCrediting = false;
    // Credited, not stacked and not told to the host, who would ask for a new ticket first and never hear of
    // it.
    bool mayBeRedeemedAgain = false;
    std::string insertedTicketNumber;
    std::string lp70ValidationData;
    TRedemptionRequest granted;
    TRedemptionAnswer answer;
    TSASTimer fetchTimer;
    TSASTimer ticketInTimer;
    TSASTimer redemptionDoneTimer;
};
