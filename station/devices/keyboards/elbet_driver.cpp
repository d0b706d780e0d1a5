#include "station/devices/keyboards/elbet_driver.h"

#include <numeric>

#include "station/data/device_codes.h"

namespace key_elbet_drv {
namespace {

constexpr int CHIP_LAMPS[] = {62, 58, 59, 60};
constexpr int BAR_STEPS = 40;
constexpr int LOOK_FOR_COMMANDS_MS = 50;

// The top bits of a byte tell which kind of frame it belongs to.
TBytes WithCheck(TBytes frame, uint8_t sumBits, uint8_t kindBits) {
    frame.push_back(
        static_cast<uint8_t>((std::accumulate(frame.begin(), frame.end(), 0) & sumBits) | kindBits));
    return frame;
}

}  // namespace

TDriver::TDriver() : TSerialDriver({"key_elbet_drv", {9600}, 0, 0, {}}) {
    LedsUpdate();
    ProgressBarUpdate(100);
}

void TDriver::SetLed(int lamp, int channel1, int channel2, int channel3) {
    lamps.With([&](auto& all) {
        uint8_t& pair = all.at((lamp - 1) / 2);
        int bit = lamp % 2 ? 0x01 : 0x08;
        for (const int channel : {channel1, channel2, channel3}) {
            if (channel == 0) pair &= ~bit;
            if (channel == 1) pair |= bit;
            bit <<= 1;
        }
    });
}

void TDriver::LedsUpdate() {
    TBytes frame = {0x0F};
    for (const uint8_t pair : lamps.Get()) frame.push_back(pair);
    commands.Push(WithCheck(frame, 0x3F, 0));
}

int TDriver::SetSelectedChip(int position) {
    if (position < 0 || position >= static_cast<int>(std::size(CHIP_LAMPS))) return -1;
    for (const int lamp : CHIP_LAMPS) {
        const bool lit = lamp == CHIP_LAMPS[position];
        SetLed(lamp, lit, lit, 0);
    }
    LedsUpdate();
    return 0;
}

int TDriver::ProgressBarUpdate(int percent) {
    if (percent < 0 || percent > 100) return -1;
    commands.Push(WithCheck({0x8F, static_cast<uint8_t>(percent * BAR_STEPS / 100 | 0x80)}, 0xFF, 0x80));
    return 0;
}

void TDriver::Led1Command() {
    commands.Push({'O', 'L'});
}

void TDriver::Motor1Command() {
    commands.Push(WithCheck({'O', 'I'}, 0x3F, 0x40));
}

void TDriver::Motor2Command() {
    commands.Push(WithCheck({'O', 'J'}, 0x3F, 0x40));
}

void TDriver::Pass() {
    if (!Port.IsOpen() && KeepOpen()) LedsUpdate();
    // Without a line a command is lost: a door must not open hours after it was asked to.
    while (const auto command = commands.Pop()) Send(*command);
    if (const auto key = Receive(TakeByte, LOOK_FOR_COMMANDS_MS))
        Post(DEVICE_ELBET | EVENT_KEY_PRESSED, keyMap[*key].Column, keyMap[*key].Row);
}

}  // namespace key_elbet_drv
