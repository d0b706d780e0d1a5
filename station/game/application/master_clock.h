#pragma once

#include <ctime>

// The master tells its local time as if it were UTC; this is the moment it means.
time_t MomentOfMaster(time_t localTime);

// Before everything else: the station takes over the master's clock. False when the screen can't be opened.
bool SetClockFromMaster(int masterPort = 6666);
