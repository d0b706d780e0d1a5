#include "platform/clock.h"

#include <atomic>
#include <chrono>
#include <thread>

namespace platform {
namespace {

using Steady = std::chrono::steady_clock;
const Steady::time_point PROGRAM_START = Steady::now();

std::atomic<bool> takenOver{false};
std::atomic<uint32_t> standing{0};  // what a clock that was taken over shows
std::atomic<uint32_t> ahead{0};     // how far tests have moved it, so that it never runs backwards afterwards

uint32_t MachineTicks() {
    return static_cast<uint32_t>(
        std::chrono::duration_cast<std::chrono::milliseconds>(Steady::now() - PROGRAM_START).count());
}

}  // namespace

uint32_t Ticks() {
    return takenOver ? standing.load() : MachineTicks() + ahead;
}

void SleepMs(uint32_t milliseconds) {
    if (takenOver) {
        AdvanceClock(milliseconds);
        std::this_thread::yield();
    } else {
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    }
}

void TakeOverClock() {
    standing = Ticks();
    takenOver = true;
}

void AdvanceClock(uint32_t milliseconds) {
    standing += milliseconds;
}

void ReleaseClock() {
    if (!takenOver) return;
    ahead = standing - MachineTicks();
    takenOver = false;
}

}  // namespace platform
