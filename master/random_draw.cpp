#include "master/random_draw.h"

#include <algorithm>
#include <mutex>
#include <random>

int DrawBelow(int count) {
    if (count <= 1) return 0;
    // Straight from the system: a lucky number or a bonus must not be computable from earlier ones.
    static std::mutex mutex;
    static std::random_device source;
    std::lock_guard<std::mutex> lock(mutex);
    return std::uniform_int_distribution<int>(0, count - 1)(source);
}

int DrawBetween(int from, int to) {
    const auto [low, high] = std::minmax(from, to);
    return low + DrawBelow(high - low + 1);
}
