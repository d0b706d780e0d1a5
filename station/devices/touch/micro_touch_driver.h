#pragma once

#include "station/devices/touch/touch_driver.h"

namespace mtdrv {

// A MicroTouch controller in its tablet format.
class TDriver : public TTouchDriver {
public:
    explicit TDriver(const TTouchSetup& setup);

private:
    bool CheckDevicePresent() override;
    void StateReset() override;
    void EnterOperation() override;
    void OnNoSignOfLife() override;
    void TakeReport(const TTouchMessage& report) override;

    unsigned reports = 0;
};

}  // namespace mtdrv
