#pragma once

#include <cstdint>

namespace platform {

// For whoever leaves work for the main loop, on any thread: ends its rest, or prevents the next one.
void WakeMainLoop();

// On its own thread: the next rest is to end by these ticks.
void NeedMainLoopAt(uint64_t ticks);
// The time until the earliest of them, which are then forgotten.
uint32_t TakeAllowedRest(uint32_t atMost);

// Ends early when it is woken, or when there is something to read from `input` (-1: none).
void RestMainLoop(uint32_t milliseconds, int input);

}  // namespace platform
