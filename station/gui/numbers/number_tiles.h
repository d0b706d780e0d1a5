#pragma once

#include <algorithm>
#include <array>

#include "station/gui/drawing/pictures.h"
#include "station/gui/numbers/roulette_numbers.h"

// Pictures of the number tiles: one to a colour, and larger ones for the newest number.
struct TNumberTiles {
    TPicture empty, red, green, black;
    TPicture redLarge, greenLarge, blackLarge;

    const TPicture& Of(TNumberColor color, bool large) const;
};

struct TNumberSlot {
    TNumberColor color = TNumberColor::None;
    int number = -1;
    int value = 0;  // the owner's
};

// The last numbers, the newest in slot 0.
template <size_t Count>
class TNumberSlots : public std::array<TNumberSlot, Count> {
public:
    void SetLast(int number, int value) { this->front() = {NumberColor(number), number, value}; }
    void Add(int number, int value) {
        std::rotate(this->begin(), this->end() - 1, this->end());
        SetLast(number, value);
    }
};
