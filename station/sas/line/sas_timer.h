#pragma once

#include <cstdint>
#include <mutex>

#include "platform/clock.h"

// A period in milliseconds that several threads may look at.
class TSASTimer {
public:
    void Start(uint32_t milliseconds) {
        std::lock_guard<std::mutex> lock(mutex);
        startTicks = platform::Ticks();
        durationMs = milliseconds;
        isSet = true;
        hasRunOut = false;
    }
    void Stop() {
        std::lock_guard<std::mutex> lock(mutex);
        isSet = hasRunOut = false;
    }
    bool IsSet() {
        std::lock_guard<std::mutex> lock(mutex);
        return isSet;
    }
    // Stays true until the timer is stopped or started again, also when the ticks wrap.
    bool IsTimeout() {
        std::lock_guard<std::mutex> lock(mutex);
        hasRunOut = hasRunOut || (isSet && Since(startTicks) > durationMs);
        return hasRunOut;
    }
    // True once for each period, and the next one begins.
    bool IsDue(uint32_t nextMilliseconds) {
        if (!IsTimeout()) return false;
        Start(nextMilliseconds);
        return true;
    }

    // 0 for a moment that the clock hasn't reached.
    static uint32_t Since(uint32_t ticks) {
        const uint32_t elapsed = platform::Ticks() - ticks;
        return elapsed > INT32_MAX ? 0 : elapsed;
    }

private:
    std::mutex mutex;
    uint32_t startTicks = 0;
    uint32_t durationMs = 0;
    bool isSet = false;
    bool hasRunOut = false;
};
