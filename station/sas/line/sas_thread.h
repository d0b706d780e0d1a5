#pragma once

#include <atomic>
#include <chrono>
#include <cstdio>
#include <functional>
#include <thread>

#include "station/sas/line/sas_timer.h"

// A thread whose every wait ends when it is asked to quit.
class TSASThread {
public:
    ~TSASThread() { Stop(); }

    void Start(std::function<void()> body) {
        quitRequest = false;
        thread = std::thread(std::move(body));
    }
    void Stop() {
        quitRequest = true;
        if (thread.joinable()) thread.join();
    }
    // The same, with a line that tells how long it took.
    void Stop(const char* name) {
        if (!thread.joinable()) return;
        const uint32_t start = platform::Ticks();
        Stop();
        std::printf("%s thread stoped within %u ms\n", name, TSASTimer::Since(start));
    }
    bool IsQuitting() const { return quitRequest; }

    // Whether the condition came true in that time.
    bool WaitFor(uint32_t milliseconds, const std::function<bool()>& condition) const {
        const uint32_t start = platform::Ticks();
        while (!condition()) {
            if (quitRequest || TSASTimer::Since(start) >= milliseconds) return false;
            std::this_thread::sleep_for(STEP);
        }
        return true;
    }
    // False when the thread is to end.
    bool Sleep(uint32_t milliseconds) const {
        WaitFor(milliseconds, [] { return false; });
        return !quitRequest;
    }

private:
    static constexpr std::chrono::milliseconds STEP{20};
    std::atomic<bool> quitRequest{false};
    std::thread thread;
};
