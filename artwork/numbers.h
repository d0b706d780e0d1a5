#pragma once

#include "artwork/canvas.h"
#include "station/gui/numbers/roulette_numbers.h"

// The colours of a number in each kind of picture.
struct NumberPaint {
    Color top;  // of its cell
    Color bottom;
    Color small;   // in a miniature
    Color tile;    // in the history
    Face numeral;  // red and black also differ in weight, for eyes that can't tell red
};

inline const NumberPaint& PaintOf(TNumberColor color) {
    static const NumberPaint red{{0xBF3630}, {0xB02C28}, {0xA32A25}, {0x98231F}, Face::Black};
    static const NumberPaint black{{0x1B1E24}, {0x101216}, {0x191C22}, {0x15181D}, Face::Medium};
    static const NumberPaint green{{0x1A7650}, {0x156846}, {0x14623F}, {0x0F5638}, Face::Black};
    return color == TNumberColor::Red ? red : color == TNumberColor::Black ? black : green;
}

inline const NumberPaint& PaintOf(int number) {
    return PaintOf(NumberColor(number));
}

// 53 x 53, without its number. `bet` marks a game in which the player had bets.
void PaintHistoryTile(Canvas& canvas, TNumberColor color, bool newest, bool bet);
