#pragma once

#include "station/devices/touch/touch_driver.h"

namespace galaxtouchdrv {

// An eGalax controller.
class TDriver : public TTouchDriver {
public:
    explicit TDriver(const TTouchSetup& setup);

private:
    bool CheckDevicePresent() override;
    void StateReset() override;
};

}  // namespace galaxtouchdrv
