#pragma once

#include <array>

#include "station/devices/system_devices.h"

// The cabinet without an I/O board: no doors are sensed, and what the mechanical counters owe is kept.
class TSystemDevicesObject : public TSystemDevices {
public:
    int Load(void* data) override;
    int Unload() override { return 0; }
    int Poll() override { return 0; }
    int Open() override;  // the accounting link, when there is one

    int GetDoorStatus(bool lockingOnly) override;
    int IncrementMechanicalCounter(short counter, unsigned long count) override;
    bool isMechanicalCountersStatusReady() override { return false; }
    int ClearMechanicalCounterError() override { return 0; }

private:
    static constexpr int COUNTERS = 8;
    std::array<unsigned long long, COUNTERS> pendingSteps{};
};
