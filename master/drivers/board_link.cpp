#include "master/drivers/board_link.h"

#include <chrono>
#include <deque>
#include <thread>

#include "master/drivers/cb3_protocol.h"

namespace {

platform::SerialSettings LineSettings() {
    platform::SerialSettings settings;
    settings.Baud = 38400;
    return settings;
}

}  // namespace

std::optional<easyserial::TMessage> TBoardLink::SendReceiveMessage(const easyserial::TMessage& request,
                                                                   int tries, int waitMs) {
    const std::vector<uint8_t> frame = easyserial::Encode(request);
    if (frame.empty()) return std::nullopt;
    for (int attempt = 0; attempt < tries; ++attempt) {
        if (!port.IsOpen() && !port.Open(device, LineSettings())) {
            // A port that is gone is asked no more often than a silent board: each failure is a line in the
            // log.
            std::this_thread::sleep_for(std::chrono::milliseconds(waitMs));
            continue;
        }
        port.DropInput();
        if (!port.Write(frame.data(), frame.size())) {
            port.Close();
            continue;
        }
        if (auto answer = Receive(request, waitMs)) return answer;
    }
    return std::nullopt;
}

std::optional<easyserial::TMessage> TBoardLink::Receive(const easyserial::TMessage& request, int waitMs) {
    // The board's answer takes real time, also while a test has taken the program's clock over.
    using Clock = std::chrono::steady_clock;
    const auto deadline = Clock::now() + std::chrono::milliseconds(waitMs);
    std::deque<uint8_t> received;
    while (true) {
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - Clock::now()).count();
        if (left <= 0) return std::nullopt;
        uint8_t buffer[256];
        const int count = port.Read(buffer, sizeof buffer, static_cast<int>(left));
        if (count < 0) {
            port.Close();
            return std::nullopt;
        }
        received.insert(received.end(), buffer, buffer + count);
        while (auto answer = easyserial::Decode(received)) {
            if (cb3::IsAnswerTo(request, *answer)) return answer;
        }
    }
}
