#pragma once

#include "platform/easyserial.h"

// ID-003 on bytes alone: 0xFC, length, command or status, data, CRC-16/KERMIT low, high.
namespace ebadrv {

using TMessage = easyserial::TMessage;

enum ECommand : uint8_t {
    CMD_STATUS = 0x11,
    CMD_RESET = 0x40,
    CMD_STACK_1 = 0x41,
    CMD_STACK_2 = 0x42,
    CMD_RETURN = 0x43,
    CMD_HOLD = 0x44,
    ACK = 0x50,  // in both directions
    CMD_VERSION = 0x88,
    CMD_BOOT_VERSION = 0x89,
    // The validator repeats a setting as its answer.
    SET_DENOMINATIONS = 0xC0,
    SET_SECURITY = 0xC1,
    SET_INHIBIT = 0xC3,
    SET_BAR_CODE = 0xC6,
    SET_BAR_INHIBIT = 0xC7,
};

enum EStatus : uint8_t {
    ST_IDLING = 0x11,
    ST_ACCEPTING = 0x12,
    ST_ESCROW = 0x13,
    ST_STACKING = 0x14,
    ST_VEND_VALID = 0x15,
    ST_STACKED = 0x16,
    ST_REJECTING = 0x17,
    ST_RETURNING = 0x18,
    ST_HOLDING = 0x19,
    ST_INHIBITED = 0x1A,
    ST_INITIALIZE = 0x1B,
    ST_POWER_UP = 0x40,
    ST_POWER_UP_BILL_IN_ACCEPTOR = 0x41,
    ST_POWER_UP_BILL_IN_STACKER = 0x42,
    ST_STACKER_FULL = 0x43,
    ST_STACKER_OPEN = 0x44,
    ST_JAM_IN_ACCEPTOR = 0x45,
    ST_JAM_IN_STACKER = 0x46,
    ST_PAUSE = 0x47,
    ST_CHEATED = 0x48,
    ST_FAILURE = 0x49,
    ST_COMMUNICATION_ERROR = 0x4A,
};

constexpr int ESCROW_UNKNOWN = 0;
constexpr int ESCROW_TICKET = 100;

std::vector<uint8_t> EncodeRequest(const TMessage& message);

// Takes the answer to that command out of `received`. Frames carry no number, so a late answer to another
// kind of command is told by its code.
std::optional<TMessage> DecodeAnswer(std::deque<uint8_t>& received, uint8_t command);

// Of the data of an escrow status: bill type 1 to 9, ESCROW_TICKET or ESCROW_UNKNOWN.
int EscrowType(const std::vector<uint8_t>& data);
uint8_t EscrowCode(int billType);  // as it stands there
bool IsDeviceError(uint8_t status);
const char* RejectReason(uint8_t code);  // null for one without a text

}  // namespace ebadrv
