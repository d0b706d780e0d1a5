#include "platform/lock_patience.h"

#include <random>

#include "platform/clock.h"

namespace platform {

bool LockPatience::Wait() {
    if (IsOver()) return false;
    --triesLeft;
    // By chance: two that waited equally long would meet again.
    std::random_device source;
    SleepMs(std::uniform_int_distribution<uint32_t>(shortestPauseMs, longestPauseMs)(source));
    return true;
}

}  // namespace platform
