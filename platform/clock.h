#pragma once

#include <cstdint>

namespace platform {

// Milliseconds since the program started. Everything that waits or measures time reads this one clock,
// so a test can run an evening in seconds.
uint32_t Ticks();

// Sleeps for that long by the clock above: when a test has taken the clock over, it only moves it.
void SleepMs(uint32_t milliseconds);

// For tests: the clock stands still and moves only by AdvanceClock and SleepMs.
void TakeOverClock();
void AdvanceClock(uint32_t milliseconds);
void ReleaseClock();

}  // namespace platform
