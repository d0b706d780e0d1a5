#include "tests/station/devices/simulated/simulated_touch_screen.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <tuple>

namespace {

TSimulatedDevice::TFrame Frame(std::initializer_list<int> bytes) {
    return {bytes.begin(), bytes.end()};
}

TSimulatedDevice::TFrame SmartSet(TSimulatedDevice::TFrame data) {
    data.insert(data.begin(), 0x55);
    data.push_back(static_cast<uint8_t>(std::accumulate(data.begin(), data.end(), 0xAA)));
    return data;
}

}  // namespace

bool TSimulatedTouchScreen::OnOrder(const std::string& verb, const std::vector<long long>& numbers) {
    if (verb == "askew")
        askew = true;
    else if (verb == "turned")
        turned = true;
    else if (verb == "crossed")
        crossed = true;
    else if (verb == "lift")
        SendReport(held = false);
    else if (numbers.size() != 2)
        return false;
    else if (verb == "screen")
        std::tie(width, height) = std::pair<double, double>(numbers[0], numbers[1]);
    else if (verb == "touch" || verb == "hold") {
        std::tie(x, y) = std::pair<double, double>(numbers[0], numbers[1]);
        for (int report = 0; report < 3; ++report) SendReport(true);
        held = verb == "hold";
        if (!held) SendReport(false);
    } else
        return false;
    return true;
}

void TSimulatedTouchScreen::OnTick() {
    if (held) SendReport(true);
}

void TSimulatedTouchScreen::SendReport(bool touching) {
    double across = turned ? 1 - x / width : x / width;
    double down = turned ? 1 - y / height : y / height;
    if (askew) {
        across = 0.17 + 0.78 * across;
        down = 0.02 + 0.81 * down;
    }
    if (Baud() == 9600) Send(Report(touching, across, down));
}

std::pair<int, int> TSimulatedTouchScreen::Wired(double first, double second) const {
    if (crossed) std::swap(first, second);
    return {std::lround(first), std::lround(second)};
}

void TSimulatedMicroTouch::OnReceived(TInput& input) {
    for (TInput::iterator end; (end = std::find(input.begin(), input.end(), 0x0D)) != input.end();) {
        const auto start = std::find(input.begin(), end, 0x01);
        const std::string command(start == end ? end : start + 1, end);
        input.erase(input.begin(), end + 1);
        if (command.empty() || Baud() != 9600) continue;
        resets += command == "R";
        if (command == "R" || command == "FT") tablet = command == "FT";
        const std::string reply = command == "OI"                                       ? "Q10100"
                                  : command == "R" || command == "FT" || command == "Z" ? "0"
                                                                                        : "1";
        const std::string frame = "\x01" + reply + "\r";
        Send({frame.begin(), frame.end()});
    }
}

TSimulatedDevice::TFrame TSimulatedMicroTouch::Report(bool touching, double across, double down) {
    if (!tablet) return {};
    const auto [first, second] = Wired(across * 16383, down * 16383);
    return Frame({touching ? 0xD8 : 0x98, first % 128, first / 128, second % 128, second / 128});
}

void TSimulatedElo::OnReceived(TInput& input) {
    const TFrame reset = {0x55, 0x52, 0, 0, 0, 0, 0, 0, 0, 0x51};
    for (TInput::iterator at;
         (at = std::search(input.begin(), input.end(), reset.begin(), reset.end())) != input.end();) {
        input.erase(input.begin(), at + static_cast<long>(reset.size()));
        ++resets;
        Send(SmartSet({'A', '0', '0', '0', '0', 0, 0, 0}));
    }
}

TSimulatedDevice::TFrame TSimulatedElo::Report(bool touching, double across, double down) {
    const auto [first, second] = Wired(across * 4096, (1 - down) * 4096);
    return SmartSet(
        Frame({'T', touching ? 0x02 : 0x04, first % 256, first / 256, second % 256, second / 256, 0xFF, 0}));
}

void TSimulatedGalax::OnReceived(TInput& input) {
    for (; input.size() >= 3; input.pop_front()) {
        if (input[0] != 0x0A || input[1] != 1 || Baud() != 9600) continue;
        resets += input[2] == 'D';
        if (input[2] == 'D') Send({0x0A, 5, 'D', '1', '.', '0', '7'});
        if (input[2] == 'A') Send({0x0A, 1, 'A'});
    }
}

TSimulatedDevice::TFrame TSimulatedGalax::Report(bool touching, double across, double down) {
    const int most = (1 << bits) - 1;
    const auto [first, second] = Wired(across * most, (1 - down) * most);
    return Frame({0x80 | (bits - 11) << 1 | touching, first / 128, first % 128, second / 128, second % 128});
}
