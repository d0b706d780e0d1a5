#pragma once

#include <cstdint>

namespace platform {

// For whoever finds a row held by another transaction: rolled back, the whole unit may be done again after a
// pause, but not for ever. Only what the database has refused is done again, never a commit without an
// answer.
class LockPatience {
public:
    explicit LockPatience(int tries = 11, uint32_t shortestPauseMs = 100, uint32_t longestPauseMs = 499)
        : triesLeft(tries - 1), shortestPauseMs(shortestPauseMs), longestPauseMs(longestPauseMs) {}

    bool IsOver() const { return triesLeft <= 0; }
    // Waits until it is time for the next try. False at once when there is none.
    bool Wait();

private:
    int triesLeft;
    const uint32_t shortestPauseMs, longestPauseMs;
};

}  // namespace platform
