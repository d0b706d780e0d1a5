#include "station/gui/numbers/roulette_numbers.h"

std::string NumberCaption(int number) {
    if (number < 0 || number > NUMBER_DOUBLE_ZERO) return "";
    return number == NUMBER_DOUBLE_ZERO ? "00" : std::to_string(number);
}

int NumberOnWheel(bool doubleZero, int position) {
    return BetCells(doubleZero).NumberAtWheelIndex(-position % NumbersOnWheel(doubleZero));
}

int NumberClockwiseFromZero(bool doubleZero, int pockets) {
    return NumberOnWheel(doubleZero, -BetCells(doubleZero).WheelIndex(NUMBER_ZERO) - pockets);
}
