#pragma once

#include "station/sas/line/sas_thread.h"
#include "station/sas/module/sas_parameters.h"
#include "station/sas/tickets/validation_record.h"

class TSASModule;
class TValidationBuffer;

struct TValidationNumber {
    std::string SystemId;  // 2 digits
    std::string Digits;    // 16
    bool operator==(const TValidationNumber& other) const {
        return SystemId == other.SystemId && Digits == other.Digits;
    }
};

struct TValidationRequest {
    bool IsPromotional = false;
    uint64_t Cents = 0;
};

// The 16 digits that secure enhanced validation makes of the low three bytes of both.
std::string CalcValidationNumber(uint32_t validationId, uint32_t sequenceNumber);

// Where a ticket's number comes from: the host gives one for each ticket (system validation), or it gives
// seeds from which the machine counts on (secure enhanced validation).
class TTicketValidation {
public:
    TTicketValidation(TSASModule& module, const TValidationBuffer& buffer);

    bool IsSystemValidation() const { return parameters.Get("TICKET_VALIDATION_TYPE") == "SYSTEM"; }
    bool IsSecureEnhancedValidation() const { return parameters.Get("TICKET_VALIDATION_TYPE") == "ENHANCED"; }
    bool IsSecureEnhancedOrSystemValidation() const {
        return IsSystemValidation() || IsSecureEnhancedValidation();
    }
    bool IsValidationConfigurationSet() const { return parameters.Number("VALIDATION_CONF_SET") == 1; }
    uint32_t GetValidationID() const { return parameters.Number("MACHINE_VALIDATION_ID"); }
    uint32_t GetSeqNum() const { return parameters.Number("VALIDATION_SEQ_NUM"); }
    uint64_t GetIntExpiration(EValidationType type) const;  // days
    std::string GetStrExpiration(EValidationType type) const;

    // --- With the module's state held

    void TakeSeeds(uint32_t id, uint32_t sequenceNumber);
    TValidationRequest ReadRequest();
    bool Receive(const TValidationNumber& number);  // false: it will not be used

    // The number of the next ticket, if it has one. The changes use it up.
    std::optional<TValidationNumber> GetValidationNumber(EValidationType type, TParameterValues& changes);
    void OnNumberUsed();  // when they are stored

    // --- The worker

    std::optional<TValidationNumber> GetSystemValidationNumber(const TValidationRequest& wanted,
                                                               const TSASThread& worker);
    void ForgetGrant();  // no ticket will bear it
    // A number that the host has given, as it is kept until its ticket is made.
    static TParameterValues Kept(const TValidationNumber& number, bool isPromotional);
    void DropKeptNumbers();

private:
    enum ESystemValidationState { NO_REQUEST, RAISED, READ_BY_HOST, UNASKED_NUMBER, DENIED, GRANTED };

    TSASModule& module;
    TSASParameters& parameters;
    const TValidationBuffer& buffer;
    std::atomic<ESystemValidationState> state{NO_REQUEST};
    TValidationRequest request;
    std::optional<TValidationNumber> granted;   // last
    std::optional<uint32_t> newSequenceNumber;  // that the host set since a number was computed
};
