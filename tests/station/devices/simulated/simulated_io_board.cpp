#include "tests/station/devices/simulated/simulated_io_board.h"

#include <algorithm>
#include <cstdio>
#include <ctime>

#include "platform/digest.h"

void TSimulatedIOBoard::OnReceived(TInput& input) {
    for (TInput::iterator end; (end = std::find(input.begin(), input.end(), '\r')) != input.end();) {
        const std::string text(input.begin(), end);
        input.erase(input.begin(), end + 1);
        TFrame frame;
        for (size_t at = 0; at + 1 < text.size(); at += 2)
            frame.push_back(static_cast<uint8_t>(std::strtol(text.substr(at, 2).c_str(), nullptr, 16)));
        // Summed with its own CRC, a whole frame gives 0.
        if (Baud() == 115200 && frame.size() >= 5 && frame[0] == frame.size() &&
            digest::Crc_CCITT_jcm(0, frame.data(), frame.size()) == 0)
            Obey(frame);
    }
}

void TSimulatedIOBoard::Obey(const TFrame& request) {
    const bool isIncrement = request[1] == 0x09;
    if (isIncrement && deaf) return;
    if (lastSequence == request[2]) {
        ++duplicates;
        if (!isIncrement || !mute) Answer(0xF0, {});
        return;
    }
    lastSteps = {};
    auto values = Act(request[1], {request.begin() + 3, request.end() - 2});
    if (!values) return Answer(0xFF, {});
    lastSequence = request[2];
    values->insert(values->begin(), 0);
    if (!isIncrement || !mute) Answer(request[1], *values);
}

std::optional<TSimulatedDevice::TFrame> TSimulatedIOBoard::Act(uint8_t command, const TFrame& data) {
    switch (command) {
        case 0x01:
            return TFrame{'W', 'N', 'J', 24, 3, 15, 1, 2, 14};
        case 0x03:
            configuration = data;
            break;
        case 0x05:
            return Clock();
        case 0x06:
            driftSeconds = 0;
            break;
        case 0x07:
            return TFrame{0x0A, 0xB8, 0x0B};
        case 0x09:
            if (refusals > 0 && refusals--) return std::nullopt;
            meters.at(data.at(0)) += lastSteps.at(data.at(0)) = data.at(1) + 256 * data.at(2);
            if (std::exchange(cutAfterIncrement, false)) SetSilent(true);
            break;
        case 0x0B:
            return TFrame{static_cast<uint8_t>((enabled ? 0x80 : 0) | (wired ? 0x02 : 0)), 0};
        case 0x0C:
        case 0x0D:
            enabled = command == 0x0C;
            break;
        case 0x0F:
            return TFrame{levels};
        case 0x10: {
            TFrame values = events.empty() ? TFrame(8) : events.front();
            values.insert(values.begin(), static_cast<uint8_t>(std::min<size_t>(events.size(), 255)));
            return values;
        }
        case 0x11:
            if (!events.empty()) events.pop_front();
            break;
        case 0x12:
            return TFrame(9);
        case 0x0A:
        case 0x0E:
        case 0x13:
            break;
        default:
            return std::nullopt;
    }
    return TFrame{};
}

void TSimulatedIOBoard::Answer(uint8_t command, const TFrame& data) {
    TFrame frame = {static_cast<uint8_t>(data.size() + 4), command};
    for (const uint8_t byte : data) frame.push_back(byte);
    const uint16_t sum = digest::Crc_CCITT_jcm(0, frame.data(), frame.size());
    frame.insert(frame.end(), {static_cast<uint8_t>(sum), static_cast<uint8_t>(sum >> 8)});
    TFrame text;
    for (const uint8_t byte : frame) {
        char digits[3];
        std::snprintf(digits, sizeof digits, "%02X", byte);
        text.insert(text.end(), digits, digits + 2);
    }
    text.push_back('\r');
    Send(text);
}

TSimulatedDevice::TFrame TSimulatedIOBoard::Clock() const {
    const time_t now = time(nullptr) + driftSeconds;
    tm local{};
    localtime_r(&now, &local);
    const int values[] = {local.tm_year - 100, local.tm_mon + 1, local.tm_mday,
                          local.tm_hour,       local.tm_min,     local.tm_sec};
    return {std::begin(values), std::end(values)};
}

void TSimulatedIOBoard::OnPowerOff() {
    lastSequence.reset();
    for (size_t i = 0; i < meters.size(); ++i) forgotten[i] += std::exchange(lastSteps[i], 0);
    enabled = false;
}

bool TSimulatedIOBoard::OnOrder(const std::string& verb, const std::vector<long long>& numbers) {
    if (numbers.empty()) return false;
    const bool rises = verb == "open" || verb == "release";
    if (rises || verb == "close" || verb == "press") {
        const int bit = 1 << (numbers[0] & 7);
        const uint8_t before = std::exchange(levels, rises ? levels | bit : levels & ~bit);
        TFrame event = Clock();
        event.insert(event.begin(), {levels, before});
        if (levels != before) events.push_back(event);
    } else if (verb == "wires") {
        wired = numbers[0] != 0;
    } else if (verb == "mute" || verb == "deaf") {
        (verb == "mute" ? mute : deaf) = numbers[0] != 0;
    } else if (verb == "refuse") {
        refusals = numbers[0];
    } else if (verb == "drift") {
        driftSeconds = numbers[0];
    } else {
        return false;
    }
    return true;
}
