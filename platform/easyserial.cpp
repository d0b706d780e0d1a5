#include "platform/easyserial.h"

#include <algorithm>

#include "platform/digest.h"

namespace easyserial {

namespace {

constexpr size_t SUM_SIZE = 2;

void Append(std::vector<uint8_t>& frame, uint16_t sum) {
    frame.push_back(sum & 0xFF);
    frame.push_back(sum >> 8);
}

bool EndsWith(const std::vector<uint8_t>& bytes, size_t end, uint16_t sum) {
    return bytes[end - 2] == (sum & 0xFF) && bytes[end - 1] == (sum >> 8);
}

}  // namespace

std::vector<uint8_t> Encode(const TMessage& message, Signature signature) {
    const bool isSigned = signature == Signature::Crc16MY;
    const size_t length = message.Data.size() + FRAME_OVERHEAD + (isSigned ? SUM_SIZE : 0);
    if (length > 255) return {};

    std::vector<uint8_t> frame = {SYNC, static_cast<uint8_t>(length), message.Command};
    frame.insert(frame.end(), message.Data.begin(), message.Data.end());
    if (isSigned) Append(frame, digest::Crc_16_MY(0, frame.data(), frame.size()));
    Append(frame, digest::Crc_16(0, frame.data(), frame.size()));
    return frame;
}

std::optional<TMessage> Decode(std::deque<uint8_t>& received, Signature signature) {
    const bool isSigned = signature == Signature::Crc16MY;
    const size_t shortest = FRAME_OVERHEAD + (isSigned ? SUM_SIZE : 0);

    while (true) {
        received.erase(received.begin(), std::find(received.begin(), received.end(), SYNC));
        if (received.size() < 2) return std::nullopt;

        const size_t length = received[1];
        if (length >= shortest) {
            if (received.size() < length) return std::nullopt;
            const std::vector<uint8_t> frame(received.begin(), received.begin() + length);
            size_t end = length;
            bool good = EndsWith(frame, end, digest::Crc_16(0, frame.data(), end - SUM_SIZE));
            end -= SUM_SIZE;
            if (good && isSigned) {
                good = EndsWith(frame, end, digest::Crc_16_MY(0, frame.data(), end - SUM_SIZE));
                end -= SUM_SIZE;
            }
            if (good) {
                received.erase(received.begin(), received.begin() + length);
                return TMessage{frame[2], std::vector<uint8_t>(frame.begin() + 3, frame.begin() + end)};
            }
        }
        // Only the sync byte is dropped: its length may have been damaged, and a good frame lie behind it.
        received.pop_front();
    }
}

}  // namespace easyserial
