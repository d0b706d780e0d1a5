#include "platform/easyserial.h"

namespace easyserial {

namespace {

constexpr size_t SUM_SIZE = 2;

void Append(std::vector<uint8_t>& frame, uint16_t sum) {
    frame.push_back(sum & 0xFF);
    frame.push_back(sum >> 8);
}

// Takes the sum off the end; false when it isn't that of the bytes before it.
bool TakeSum(std::vector<uint8_t>& frame, TSum sumOf) {
    if (frame.size() < FRAME_OVERHEAD) return false;
    const uint16_t sum = static_cast<uint16_t>(frame[frame.size() - 2] | frame.back() << 8);
    frame.resize(frame.size() - SUM_SIZE);
    return sum == sumOf(0, frame.data(), frame.size());
}

std::optional<TMessage> Open(std::vector<uint8_t> frame, Signature signature, TSum sum) {
    if (!TakeSum(frame, sum)) return std::nullopt;
    if (signature == Signature::Crc16MY && !TakeSum(frame, digest::Crc_16_MY)) return std::nullopt;
    return TMessage{frame[2], std::vector<uint8_t>(frame.begin() + 3, frame.end())};
}

}  // namespace

std::vector<uint8_t> Encode(const TMessage& message, Signature signature, TSum sum) {
    const bool isSigned = signature == Signature::Crc16MY;
    const size_t length = message.Data.size() + FRAME_OVERHEAD + (isSigned ? SUM_SIZE : 0);
    if (length > 255) return {};

    std::vector<uint8_t> frame = {SYNC, static_cast<uint8_t>(length), message.Command};
    frame.insert(frame.end(), message.Data.begin(), message.Data.end());
    if (isSigned) Append(frame, digest::Crc_16_MY(0, frame.data(), frame.size()));
    Append(frame, sum(0, frame.data(), frame.size()));
    return frame;
}

std::optional<TMessage> Decode(std::deque<uint8_t>& received, Signature signature, TSum sum) {
    // What looks like the beginning of a long frame may be noise, so a whole frame behind it goes first.
    auto unfinished = received.end();
    for (auto start = received.begin(); start != received.end(); ++start) {
        if (*start != SYNC) continue;
        const auto available = static_cast<size_t>(received.end() - start);
        const size_t length = available < 2 ? FRAME_OVERHEAD : start[1];
        if (available < length) {
            if (unfinished == received.end()) unfinished = start;
            continue;
        }
        if (auto message =
                Open(std::vector<uint8_t>(start, start + static_cast<long>(length)), signature, sum)) {
            received.erase(received.begin(), start + static_cast<long>(length));
            return message;
        }
    }
    received.erase(received.begin(), unfinished);
    return std::nullopt;
}

}  // namespace easyserial
