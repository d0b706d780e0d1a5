#pragma once

#include <random>

// A value from 0 to below `limit`, from the machine's own source of chance. Any thread.
inline int RandomBelow(int limit) {
    std::random_device source;
    return std::uniform_int_distribution<int>(0, limit - 1)(source);
}
