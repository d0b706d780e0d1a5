#pragma once

#include <chrono>
#include <thread>

// Asks until the condition holds, and does `meanwhile` between two questions. False when the time, by the
// real clock, is up.
template <class Condition, class Step>
bool HoldsWithin(int seconds, Condition&& condition, Step meanwhile) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds);
    while (!condition()) {
        if (std::chrono::steady_clock::now() >= end) return false;
        meanwhile();
    }
    return true;
}

inline auto Sleeping(std::chrono::microseconds pause) {
    return [pause] { std::this_thread::sleep_for(pause); };
}
