#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "master/drivers/board_status.h"
#include "platform/easyserial.h"

// What is said on the link to the version 3 control board. Numbers are sent low byte first, durations of
// pulses and blows in tenths of a second, slots as 0..37 or 255 for "at once".
namespace cb3 {

enum TCode : uint8_t {
    BLOW = 0x01,                 // slot, duration, PWM value
    RAISE_DRUM = 0x02,           // slot, PWM value, duration
    SET_MOTOR_SPEED = 0x03,      // slot, speed 0..7
    SET_MOTOR_SPEED_RAW = 0x04,  // slot, register
    STOP_WHEEL = 0x05,           // slot of the ball, duration
    ERROR_CLEAR = 0x06,
    COVER_OPEN = 0x07,
    COVER_CLOSE = 0x08,
    COVER_STOP = 0x09,
    RELAY_ON = 0x0A,
    RELAY_OFF = 0x0B,
    COUNTER_INCREMENT = 0x0C,  // counter, count (4 bytes), mark: the same mark again is a repeat
    LIGHTS = 0x0D,             // pattern
    RESET = 0x0E,

    STATUS_REQUEST = 0x11,
    STATUS_REQUEST_RESPONSE = 0x12,
    EVENT_AGAIN = 0x13,           // how many it has told since that one
    EVENT_STACK_RESPONSE = 0x14,  // event, age in seconds (4 bytes), data
    GET_VERSION = 0x15,
    GET_VERSION_RESPONSE = 0x16,  // major, minor, serial number (2 bytes)

    ACK = 0x50,  // this and the next two may repeat the code that they answer
    COMMAND_ERROR = 0x55,
    UNKNOWN_COMMAND = 0x56,
    DEVICE_NOT_INITIALIZED = 0x57,

    SET_PARAM_BYTE = 0xA1,  // index, value
    GET_PARAM_BYTE = 0xA3,
    GET_PARAM_BYTE_RESPONSE = 0xA4,  // index, value
    SET_PARAM_WORD = 0xA5,           // index, value (2 bytes)
    GET_PARAM_WORD = 0xA7,
    GET_PARAM_WORD_RESPONSE = 0xA8,  // index, value (2 bytes)

    FIRMWARE_BEGIN = 0xB0,  // size (4 bytes)
    FIRMWARE_DATA = 0xB1,   // offset (4 bytes), at least one byte of the image
    FIRMWARE_END = 0xB2,    // CRC-16 of the image
};

// A request and the answer that grants it. With AnyLength the lengths are the least allowed.
struct TRequest {
    TCode Code;
    int DataLength;
    TCode Answer;
    int AnswerLength;
    bool AnyLength;
};
const TRequest* FindRequest(uint8_t code);  // null for a code that is no request

// Whether a frame may be taken as the answer; late answers to something else are told by what they repeat.
bool IsAnswerTo(const easyserial::TMessage& request, const easyserial::TMessage& answer);

constexpr int BYTE_PARAMS = 82;
constexpr int WORD_PARAMS = 2;
constexpr size_t FIRMWARE_BLOCK = 128;

inline uint8_t Low(unsigned value) {
    return value & 0xFF;
}
inline uint8_t High(unsigned value) {
    return (value >> 8) & 0xFF;
}
inline uint32_t Number(const std::vector<uint8_t>& data, size_t first, size_t bytes) {
    uint32_t number = 0;
    for (size_t i = 0; i < bytes && first + i < data.size(); ++i)
        number |= uint32_t{data[first + i]} << (8 * i);
    return number;
}

std::vector<uint8_t> EncodeStatus(const TBoardStatus& status);
// Nothing for data that is too short. One odd value must not hide the others.
std::optional<TBoardStatus> DecodeStatus(const std::vector<uint8_t>& data);

}  // namespace cb3
