#include "platform/lock_patience.h"

#include <cstdlib>

#include "platform/clock.h"

namespace platform {

bool LockPatience::Wait() {
    if (IsOver()) return false;
    --triesLeft;
    // By chance: two that waited equally long would meet again.
    const uint32_t choices = longestPauseMs - shortestPauseMs + 1;
    SleepMs(shortestPauseMs + static_cast<uint32_t>(random()) % choices);
    return true;
}

}  // namespace platform
