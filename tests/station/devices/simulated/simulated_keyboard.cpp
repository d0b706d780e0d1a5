#include "tests/station/devices/simulated/simulated_keyboard.h"

#include <algorithm>

void TSimulatedKeyboard::OnReceived(TInput& input) {
    while (input.size() >= 5) {
        const size_t length = input[1];
        if (input[0] != 0xFC || length < 5 || length > 8 || Baud() != 115200) {
            input.pop_front();
            continue;
        }
        if (input.size() < length) return;
        const TFrame frame(input.begin(), input.begin() + static_cast<long>(length));
        input.erase(input.begin(), input.begin() + static_cast<long>(length));
        if (frame != SyncFrame(frame[2], {frame.begin() + 3, frame.end() - 2})) continue;
        if (frame[2] != 0x11) commands.push_back(frame);
        Send(frame[2] == 0x11 ? SyncFrame(0x12, Status()) : SyncFrame('P', {}));
    }
}

TSimulatedDevice::TFrame TSimulatedKeyboard::Status() {
    TFrame status = {static_cast<uint8_t>(key ? 0x04 : 0), 0};
    if (!news.empty()) {
        status[0] |= news.front().first;
        status[1] = news.front().second;
        news.pop_front();
    }
    for (int at = 0; at < 7; ++at) status.push_back(key ? (*key)[at] : 0);
    return status;
}

bool TSimulatedKeyboard::OnOrder(const std::string& verb, const std::vector<long long>& numbers) {
    if (verb != "press" || numbers.empty()) return TSimulatedKeyReader::OnOrder(verb, numbers);
    news.emplace_back(0x01, numbers[0]);
    news.emplace_back(0x02, numbers[0]);
    return true;
}

void TSimulatedElbet::OnReceived(TInput& input) {
    for (const uint8_t byte : std::exchange(input, {})) heard.push_back(byte);
    while (heard.size() > 4096) heard.pop_front();
}

bool TSimulatedElbet::OnOrder(const std::string& verb, const std::vector<long long>& numbers) {
    if (verb != "press" || numbers.empty()) return false;
    Send({static_cast<uint8_t>(numbers[0])});
    return true;
}
