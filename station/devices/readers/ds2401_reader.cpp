#include "station/devices/readers/ds2401_reader.h"

#include <algorithm>
#include <cstdio>

#include "station/data/device_codes.h"

namespace ds2401drv {
namespace {

constexpr int RESET_BAUD = 9600;
constexpr int SLOT_BAUD = 115200;
constexpr uint8_t RESET_PULSE = 0xF0;
constexpr uint8_t SLOT_ONE = 0xFF;  // also asks the key for a bit
constexpr uint8_t SLOT_ZERO = 0x00;
constexpr uint8_t READ_ROM = 0x0F;
constexpr int PRESENCE_TRIES = 5;
constexpr int ECHO_WITHIN_MS = 50;
constexpr int SETTLE_MS = 80;

// CRC-8/MAXIM
uint8_t calc_crc(uint8_t byte, uint8_t crc) {
    crc ^= byte;
    for (int bit = 0; bit < 8; ++bit) crc = crc & 1 ? (crc >> 1) ^ 0x8C : crc >> 1;
    return crc;
}

// An untouched pulse is an empty bus, a swallowed one a short circuit.
bool IsPresencePulse(std::optional<uint8_t> echo) {
    return echo && *echo >= 0x10 && *echo <= 0xE0;
}

}  // namespace

std::optional<TBytes> KeyCodeOf(const TRom& rom) {
    const TBytes code(rom.rbegin() + 1, rom.rend());
    if (code == TBytes(code.size())) {
        std::puts("ShortCircuit - read only zeros");
        return std::nullopt;
    }
    uint8_t crc = 0;
    for (size_t at = 0; at < code.size(); ++at) crc = calc_crc(rom[at], crc);
    return crc == rom.back() ? std::optional(code) : std::nullopt;
}

TDriver::TDriver()
    : TSerialDriver({"ds2401drv",
                     {RESET_BAUD},
                     50,
                     0,
                     platform::USB_PORTS_FIRST,
                     true,
                     {"owos: Device file opened successfuly.", "owos: Device file closed."}}),
      TKeySlot(DEVICE_DS2401) {}

std::optional<uint8_t> TDriver::Echo(uint8_t byte) {
    return Exchange({byte}, TakeByte, 1, ECHO_WITHIN_MS);
}

bool TDriver::CheckDevicePresent() {
    const auto echo = Echo(RESET_PULSE);
    if (!echo || Receive(TakeByte, ECHO_WITHIN_MS)) return false;  // another device would say more
    return *echo == RESET_PULSE || IsKeyPresent();
}

bool TDriver::IsKeyPresent() {
    // The further tries keep a key through a shaky contact. Without one, the next pass is soon enough.
    for (int tries = HasKey() ? PRESENCE_TRIES : 1; tries > 0; --tries) {
        if (IsPresencePulse(Echo(RESET_PULSE))) return true;
    }
    return false;
}

std::optional<TRom> TDriver::ReadRom() {
    for (int bit = 0; bit < 8; ++bit) {
        if (!Echo(READ_ROM >> bit & 1 ? SLOT_ONE : SLOT_ZERO)) return std::nullopt;
    }
    TRom rom{};
    for (size_t bit = 0; bit < 8 * rom.size(); ++bit) {
        const auto echo = Echo(SLOT_ONE);
        if (!echo) return std::nullopt;
        if (*echo == SLOT_ONE) rom[bit / 8] |= 1 << bit % 8;
    }
    return rom;
}

void TDriver::Pass() {
    if (!KeepOpen() || !IsKeyPresent()) return RemoveKey();
    if (HasKey() || !Wait(SETTLE_MS)) return;
    Port.SetBaud(SLOT_BAUD);
    const auto rom = ReadRom();
    Port.SetBaud(RESET_BAUD);
    const auto code = rom ? KeyCodeOf(*rom) : std::nullopt;
    std::printf("Reading...%s\n", code ? "OK." : "ERROR");
    if (code) InsertKey(*code);
}

}  // namespace ds2401drv
