#pragma once

#include <chrono>
#include <ctime>
#include <thread>

// For a test that counts by the day or the year: in the last minutes of a day it waits for the next one.
inline void StayWithinOneDay(int minutes = 2) {
    for (;; std::this_thread::sleep_for(std::chrono::seconds(1))) {
        const std::time_t now = std::time(nullptr);
        std::tm local{};
        localtime_r(&now, &local);
        if (local.tm_hour < 23 || local.tm_min < 60 - minutes) return;
    }
}
