#pragma once

#include <functional>
#include <vector>

#include "framework/app_module.h"

// One module of the station, and its places in the orders of the station's life. Name and maker are enough:
// it is then loaded at once, and ends while all others are still there. What it does regularly is a timed
// task that its Load starts: the main loop polls only a few, by name.
struct TStationModule {
    using TMaker = std::function<brix2::TAppModule*()>;
    enum TEnd {
        ALWAYS,     // before the machine of a cabinet restarts: whoever has a device, or something to note
        ELSEWHERE,  // outside a cabinet only
        AFTER_LOG,  // the same, once the log has ended
        NEVER,      // nothing of it is left to do, and others use it to the last
    };
    static constexpr int NOW = 0;  // a station without it doesn't start
    static constexpr int IF_IT_CAN = -1;

    const char* Name;
    TMaker Create;  // none: another module makes it

    int Load = NOW;  // or from 1 on: its place in the second pass, when all others can be found
    int Events = 0;  // its place among those who are offered events; 0: it gets none
    TEnd End = ALWAYS;
    int EndPlace = 0;  // among those who end at the same time
};

// By the places in one column. Of equal ones the upper row comes first.
std::vector<TStationModule> InOrderOf(int TStationModule::*place, std::vector<TStationModule> modules);
