#include "station/gui/numbers/roulette_numbers.h"

#include <algorithm>

namespace {
// The wheels, counter-clockwise.
constexpr int SINGLE_ZERO_WHEEL[] = {0,  26, 3, 35, 12, 28, 7,  29, 18, 22, 9,  31, 14, 20, 1, 33, 16, 24, 5,
                                     10, 23, 8, 30, 11, 36, 13, 27, 6,  34, 17, 25, 2,  21, 4, 19, 15, 32};
constexpr int DOUBLE_ZERO_WHEEL[] = {37, 1, 13, 36, 24, 3, 15, 34, 22, 5, 17, 32, 20, 7, 11, 30, 26, 9,  28,
                                     0,  2, 14, 35, 23, 4, 16, 33, 21, 6, 18, 31, 19, 8, 12, 29, 25, 10, 27};

constexpr int ZERO_ON_DOUBLE_ZERO_WHEEL = 19;
constexpr int RED_NUMBERS[] = {1, 3, 5, 7, 9, 12, 14, 16, 18, 19, 21, 23, 25, 27, 30, 32, 34, 36};
}  // namespace

TNumberColor NumberColor(int number) {
    if (number < 0 || number > DOUBLE_ZERO_NUMBER) return TNumberColor::None;
    if (number == 0 || number == DOUBLE_ZERO_NUMBER) return TNumberColor::Green;
    const bool red =
        std::find(std::begin(RED_NUMBERS), std::end(RED_NUMBERS), number) != std::end(RED_NUMBERS);
    return red ? TNumberColor::Red : TNumberColor::Black;
}

std::string NumberCaption(int number) {
    if (number < 0 || number > DOUBLE_ZERO_NUMBER) return "";
    return number == DOUBLE_ZERO_NUMBER ? "00" : std::to_string(number);
}

int NumberOnWheel(bool doubleZero, int position) {
    const int pockets = doubleZero ? 38 : 37;
    const int pocket = (position % pockets + pockets) % pockets;
    return doubleZero ? DOUBLE_ZERO_WHEEL[pocket] : SINGLE_ZERO_WHEEL[pocket];
}

int NumberClockwiseFromZero(bool doubleZero, int pockets) {
    return NumberOnWheel(doubleZero, (doubleZero ? ZERO_ON_DOUBLE_ZERO_WHEEL : 0) - pockets);
}
