#pragma once

#include <vector>

constexpr int NUMBER_DOUBLE_ZERO = 37;  // how "00" is written everywhere

constexpr int NumbersOnWheel(bool doubleZero) {
    return doubleZero ? 38 : 37;
}

// The numbers clockwise, from "00" on where the wheel has one, else from 0.
inline const std::vector<int>& WheelOrder(bool doubleZero) {
    static const std::vector<int> oneZero = {0,  32, 15, 19, 4,  21, 2,  25, 17, 34, 6, 27, 13,
                                             36, 11, 30, 8,  23, 10, 5,  24, 16, 33, 1, 20, 14,
                                             31, 9,  22, 18, 29, 7,  28, 12, 35, 3,  26};
    static const std::vector<int> twoZeros = {37, 27, 10, 25, 29, 12, 8,  19, 31, 18, 6,  21, 33,
                                              16, 4,  23, 35, 14, 2,  0,  28, 9,  26, 30, 11, 7,
                                              20, 32, 17, 5,  22, 34, 15, 3,  24, 36, 13, 1};
    return doubleZero ? twoZeros : oneZero;
}

// The number in a slot of the wheel, slots counted from the zero mark; -1 for a slot that the wheel doesn't
// have.
inline int NumberInSlot(int slot, int zeroNumberOffset, bool doubleZero) {
    const int slots = NumbersOnWheel(doubleZero);
    if (slot < 0 || slot >= slots) return -1;
    return WheelOrder(doubleZero)[(slot + zeroNumberOffset % slots + slots) % slots];
}
