#pragma once

constexpr int DOUBLE_ZERO_NUMBER = 37;  // how "00" is written everywhere

// The number in a slot of the wheel, slots counted from the zero mark; -1 for a slot that the wheel doesn't
// have.
int NumberInSlot(int slot, int zeroNumberOffset, bool doubleZero);
