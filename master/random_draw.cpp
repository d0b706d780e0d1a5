#include "master/random_draw.h"

#include <algorithm>

#include "master/drivers/random_below.h"

int DrawBelow(int count) {
    return count <= 1 ? 0 : RandomBelow(count);
}

int DrawBetween(int from, int to) {
    const auto [low, high] = std::minmax(from, to);
    return low + DrawBelow(high - low + 1);
}
