#include "station/gui/roulette_numbers.h"

#include <algorithm>

namespace {
constexpr int RED_NUMBERS[] = {1, 3, 5, 7, 9, 12, 14, 16, 18, 19, 21, 23, 25, 27, 30, 32, 34, 36};
}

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
