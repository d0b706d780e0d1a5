#pragma once

#include "platform/clock.h"

// While the database server is away, not every single request may hold up the screen with a try to reach it.
class ReconnectPause {
public:
    bool Over() const { return !failed || platform::Ticks() - failedAt >= PAUSE_MS; }
    void Reached() { failed = false; }
    void Failed() {
        failed = true;
        failedAt = platform::Ticks();
    }

private:
    static constexpr uint32_t PAUSE_MS = 2000;

    bool failed = false;
    uint32_t failedAt = 0;
};
