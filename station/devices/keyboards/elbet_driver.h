#pragma once

#include <array>

#include "link/guarded.h"
#include "station/devices/keyboards/key_maps.h"
#include "station/devices/serial/command_queue.h"
#include "station/devices/serial/serial_driver.h"

namespace key_elbet_drv {

// The ELBET keyboard: a byte for each press; lamps, a progress bar and two door motors. It never answers.
class TDriver : public TSerialDriver {
public:
    TDriver();

    // Lamps 1 to 64. Each channel: 0 off, 1 on, anything else as it is. LedsUpdate sends them.
    void SetLed(int lamp, int channel1, int channel2, int channel3);
    void LedsUpdate();
    int SetSelectedChip(int position);   // 0 to 3, else -1
    int ProgressBarUpdate(int percent);  // 0 to 100, else -1

    void Led1Command();
    void Motor1Command();
    void Motor2Command();

private:
    void Pass() override;

    const TKeyMap keyMap = ElbetKeyCodes();
    TGuarded<std::array<uint8_t, 32>> lamps;  // two to a byte
    TCommandQueue<TBytes> commands;
};

}  // namespace key_elbet_drv
