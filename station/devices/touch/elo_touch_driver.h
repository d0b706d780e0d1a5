#pragma once

#include "station/devices/touch/touch_driver.h"

namespace etdrv {

// An ELO controller that speaks SmartSet. It is never asked whether it is there: only a line that is gone
// shows.
class TDriver : public TTouchDriver {
public:
    explicit TDriver(const TTouchSetup& setup);

private:
    bool CheckDevicePresent() override;
    bool AnswersAgain() override;
    void StateReset() override;
};

}  // namespace etdrv
