#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <vector>

#include "platform/digest.h"

// The framed link of the wheel's control board and of the card reader, on bytes alone:
// 0xFC, length of the whole frame, command, data, [signature], CRC-16 low, high.
namespace easyserial {

constexpr uint8_t SYNC = 0xFC;
constexpr size_t FRAME_OVERHEAD = 5;

struct TMessage {
    uint8_t Command = 0;
    std::vector<uint8_t> Data;
};

// Some boards also sign each message; both ends must agree on it.
enum class Signature { None, Crc16MY };

using TSum = uint16_t (*)(uint16_t initial, const uint8_t* data, size_t length);  // at the frame's end

// Data beyond what a frame can carry gives an empty result.
std::vector<uint8_t> Encode(const TMessage& message, Signature signature = Signature::None,
                            TSum sum = digest::Crc_16);

// Takes the next whole frame out of `received`. Noise before it and damaged frames are dropped; an unfinished
// frame stays.
std::optional<TMessage> Decode(std::deque<uint8_t>& received, Signature signature = Signature::None,
                               TSum sum = digest::Crc_16);

}  // namespace easyserial
