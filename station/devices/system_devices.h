#pragma once

#include "framework/app_module.h"

constexpr int DOOR_BIG = 0x1;
constexpr int DOOR_DEPOSIT_BOX = 0x2;
constexpr int DOOR_LOGIC = 0x4;
constexpr int DOOR_SMALL = 0x8;

// "SystemDevices1": the cabinet itself: doors, mechanical counters, tower light, and the accounting link.
class TSystemDevices : public brix2::TAppModule {
public:
    virtual int GetDoorStatus(bool lockingOnly) = 0;  // a bit set per open door
    virtual int IncrementMechanicalCounter(short counter, unsigned long count) = 0;
    virtual bool isMechanicalCountersStatusReady() = 0;
    virtual int ClearMechanicalCounterError() = 0;

    int IOBoardType = 0;  // 0: none
};
