#include "master/drivers/wheel_order.h"

#include <cstdint>
#include <iterator>

namespace {

constexpr uint8_t SINGLE_ZERO[] = {0, 32, 15, 19, 4, 21, 2,  25, 17, 34, 6,  27, 13, 36, 11, 30, 8, 23, 10,
                                   5, 24, 16, 33, 1, 20, 14, 31, 9,  22, 18, 29, 7,  28, 12, 35, 3, 26};
constexpr uint8_t DOUBLE_ZERO[] = {37, 27, 10, 25, 29, 12, 8, 19, 31, 18, 6, 21, 33, 16, 4, 23, 35, 14, 2,
                                   0,  28, 9,  26, 30, 11, 7, 20, 32, 17, 5, 22, 34, 15, 3, 24, 36, 13, 1};

}  // namespace

int NumberInSlot(int slot, int zeroNumberOffset, bool doubleZero) {
    const int slots = doubleZero ? std::size(DOUBLE_ZERO) : std::size(SINGLE_ZERO);
    if (slot < 0 || slot >= slots) return -1;
    const int offset = zeroNumberOffset % slots;
    const int index = (slot + offset + slots) % slots;
    return doubleZero ? DOUBLE_ZERO[index] : SINGLE_ZERO[index];
}
