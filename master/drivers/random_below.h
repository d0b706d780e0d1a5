#pragma once

#include <random>

// A value from 0 to below `limit`. Any thread. Straight from the machine's own source of chance: neither a
// lucky number nor the slot of a played ball may be computable from earlier ones.
inline int RandomBelow(int limit) {
    std::random_device source;
    return std::uniform_int_distribution<int>(0, limit - 1)(source);
}
