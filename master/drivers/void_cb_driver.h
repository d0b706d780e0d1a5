#pragma once

#include <cstdint>

#include "master/drivers/board_driver.h"
#include "master/drivers/simulated_wheel.h"

// Module "CBDriver_VOID": plays the wheel itself, so that the whole game runs on a machine without one.
class TVoidCBDriver : public TBoardDriver {
public:
    int Load(void* data) override;
    int Unload() override { return 0; }
    void SetWheel(bool doubleZero, int zeroNumberOffset) override;
    int GetWheelSpeedAtBlow() override { return 0; }  // no wheel has turned

protected:
    int Send(easyserial::TMessage message) override;
    void Refresh(TCylinderState& now) override;

    TSimulatedWheel board;  // under the lock of the state

private:
    uint32_t lastRefresh = 0;
    bool loaded = false;
};
