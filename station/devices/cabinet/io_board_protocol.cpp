#include "station/devices/cabinet/io_board_protocol.h"

#include <algorithm>
#include <cctype>

#include "platform/digest.h"

namespace cntswserial {
namespace {

constexpr size_t ANSWER_OVERHEAD = 4;
constexpr size_t MAX_FRAME = 128;
// Data bytes of the answers to the commands from CMD_GET_ID on.
constexpr size_t ANSWER_LENGTHS[] = {10, 2, 1, 1, 7, 1, 4, 3, 1, 1, 3, 1, 1, 1, 2, 10, 1, 10, 1, 5};

bool HasItsLength(const TMessage& answer) {
    if (answer.Command == CMD_DUP || answer.Command == CMD_ERR) return true;
    if (answer.Command == CMD_CLR_SW_EV || answer.Command == CMD_CLR_SW_NV) return true;  // never looked into
    return answer.Command >= CMD_GET_ID && answer.Command <= CMD_GET_RND &&
           answer.Data.size() == ANSWER_LENGTHS[answer.Command - CMD_GET_ID];
}

template <class Text>
uint8_t ByteAt(Text digits) {
    const auto value = [](uint8_t digit) { return digit <= '9' ? digit - '0' : (digit | 0x20) - 'a' + 10; };
    return static_cast<uint8_t>(value(digits[0]) << 4 | value(digits[1]));
}

std::optional<TMessage> Open(const std::vector<uint8_t>& frame) {
    const size_t summed = frame.size() - 2;
    if (digest::Crc_CCITT_jcm(0, frame.data(), summed) != (frame[summed] | frame.back() << 8))
        return std::nullopt;
    const TMessage answer{frame[1], {frame.begin() + 2, frame.end() - 2}};
    return HasItsLength(answer) ? std::optional(answer) : std::nullopt;
}

}  // namespace

std::vector<uint8_t> EncodeRequest(const TMessage& request, uint8_t sequence) {
    std::vector<uint8_t> frame = {static_cast<uint8_t>(request.Data.size() + 5), request.Command, sequence};
    for (const uint8_t byte : request.Data) frame.push_back(byte);
    const uint16_t sum = digest::Crc_CCITT_jcm(0, frame.data(), frame.size());
    frame.push_back(sum & 0xFF);
    frame.push_back(sum >> 8);

    std::vector<uint8_t> text;
    for (const uint8_t byte : frame) {
        for (const int digit : {byte >> 4, byte & 0xF}) text.push_back("0123456789abcdef"[digit]);
    }
    text.push_back('\r');
    return text;
}

std::optional<TMessage> DecodeAnswer(std::deque<uint8_t>& received) {
    // Noise may look like the beginning of a long frame, so a whole frame behind it goes first.
    auto unfinished = received.end();
    auto digitsEnd = received.begin();
    for (auto start = received.begin(); start != received.end(); ++start) {
        if (digitsEnd <= start) digitsEnd = std::find_if_not(start, received.end(), isxdigit);
        const auto bytes = static_cast<size_t>(digitsEnd - start) / 2;
        const size_t length = bytes == 0 ? ANSWER_OVERHEAD : ByteAt(start);
        if (length < ANSWER_OVERHEAD || length > MAX_FRAME) continue;
        if (bytes < length) {
            if (digitsEnd == received.end()) unfinished = std::min(unfinished, start);
            continue;
        }
        std::vector<uint8_t> frame;
        auto end = start;
        for (; frame.size() < length; end += 2) frame.push_back(ByteAt(end));
        if (auto answer = Open(frame)) {
            received.erase(received.begin(), end);
            return answer;
        }
    }
    received.erase(received.begin(), unfinished);
    return std::nullopt;
}

}  // namespace cntswserial
