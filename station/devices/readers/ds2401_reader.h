#pragma once

#include <array>

#include "station/devices/readers/key_reader.h"
#include "station/devices/serial/serial_driver.h"

namespace ds2401drv {

using TRom = std::array<uint8_t, 8>;  // family, serial number from its low byte, CRC

// The serial number from its high byte, then the family. Nothing when the CRC is wrong.
std::optional<TBytes> KeyCodeOf(const TRom& rom);

// A DS2401 key on a 1-Wire bus. The adapter puts each byte on the bus and gives back what the bus made of it:
// a slow byte is a reset pulse, a fast one the slot of one bit.
class TDriver : public TSerialDriver, public TKeySlot {
public:
    TDriver();

private:
    bool CheckDevicePresent() override;
    void Pass() override;

    std::optional<uint8_t> Echo(uint8_t byte);
    bool IsKeyPresent();
    std::optional<TRom> ReadRom();
};

}  // namespace ds2401drv
