#pragma once

#include <cstdint>

// What the board's reports have told of the ball's way, whether or not anybody was looking.
struct TSpinRecord {
    bool HasFallen = false;    // onto the wheel, since it last lay in the eject
    uint32_t UnfallenAt = 0;   // ticks of the last report before that
    uint32_t FallenAt = 0;     // and of the first one after
    bool DoorWasOpen = false;  // since the spin began; since the program's start before the first one
    bool EventsWait = false;   // in the board: one of them may tell of a door
};
