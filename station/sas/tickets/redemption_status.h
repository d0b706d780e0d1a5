#pragma once

#include <cstdint>
#include <string>

// What the host says of an inserted ticket; any other code rejects it. A credited ticket has its code as
// status.
enum ETicketTransferCode : uint8_t {
    TICKET_CASHABLE = 0x00,
    TICKET_RESTRICTED = 0x01,
    TICKET_NONRESTRICTED = 0x02,
    TICKET_STATUS_REQUEST = 0xFF,
};

enum ETicketStatus : uint8_t {
    TICKET_WAITING_FOR_HOST = 0x20,
    TICKET_PENDING = 0x40,
    TICKET_REJECTED_BY_HOST = 0x80,
    TICKET_NUMBER_MISMATCH = 0x81,
    TICKET_INVALID_AMOUNT = 0x83,
    TICKET_OVER_LIMIT = 0x84,
    TICKET_NOT_WHOLE_CREDITS = 0x85,
    TICKET_UNABLE_NOW = 0x87,
    TICKET_TIMEOUT = 0x88,
    TICKET_LINK_DOWN = 0x89,
    TICKET_REDEMPTION_DISABLED = 0x8A,
    TICKET_VALIDATOR_FAILURE = 0x8B,
    TICKET_NOT_COMPATIBLE = 0xC0,
    TICKET_NO_INFORMATION = 0xFF,
};

std::string GetGamingMachineStatusTxt(uint8_t status);
std::string GetTicketTransferTxt(uint8_t code);
