#pragma once

#include <cstdio>
#include <functional>

#include "platform/worker_thread.h"
#include "station/sas/line/sas_timer.h"

// A worker whose waits keep the program's clock, as the host's patience does.
class TSASThread : public platform::WorkerThread {
public:
    using WorkerThread::Stop;
    // The same, with a line that tells how long it took.
    void Stop(const char* name) {
        if (!IsRunning()) return;
        const uint32_t start = platform::Ticks();
        Stop();
        std::printf("%s thread stoped within %u ms\n", name, TSASTimer::Since(start));
    }

    // Whether the condition came true in that time.
    bool WaitFor(uint32_t milliseconds, const std::function<bool()>& condition) const {
        const uint32_t start = platform::Ticks();
        while (!condition()) {
            if (TSASTimer::Since(start) >= milliseconds || !Wait(STEP)) return false;
        }
        return true;
    }
    // False when the thread is to end.
    bool Sleep(uint32_t milliseconds) const {
        WaitFor(milliseconds, [] { return false; });
        return !IsQuitting();
    }

private:
    static constexpr std::chrono::milliseconds STEP{20};
};
