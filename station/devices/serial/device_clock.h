#pragma once

#include <chrono>
#include <cstdint>
#include <mutex>

// The clock of all drivers. Devices keep real time, whatever a test does with the program's clock.
class TDeviceClock {
public:
    static int64_t NowMs() {
        std::lock_guard lock(mutex);
        return Elapsed().count() / 1000;
    }

    // How long that many of its milliseconds really take.
    static std::chrono::microseconds Real(int64_t ms) {
        std::lock_guard lock(mutex);
        return std::chrono::microseconds(ms * 1000 / speed);
    }

    // For tests: from now on it runs that many times as fast.
    static void SetSpeed(int factor) {
        std::lock_guard lock(mutex);
        before = Elapsed();
        since = std::chrono::steady_clock::now();
        speed = factor;
    }

private:
    static std::chrono::microseconds Elapsed() {
        const auto real = std::chrono::steady_clock::now() - since;
        return before + std::chrono::duration_cast<std::chrono::microseconds>(real) * speed;
    }

    static inline std::mutex mutex;
    static inline std::chrono::steady_clock::time_point since = std::chrono::steady_clock::now();
    static inline std::chrono::microseconds before{0};
    static inline int speed = 1;
};

// Runs from its making.
class TStopwatch {
public:
    void Restart() { start = TDeviceClock::NowMs(); }
    int64_t Ms() const { return TDeviceClock::NowMs() - start; }

private:
    int64_t start = TDeviceClock::NowMs();
};
