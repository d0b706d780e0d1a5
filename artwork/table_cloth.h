#pragma once

#include "artwork/skin_look.h"
#include "station/gui/numbers/roulette_numbers.h"

// A bet outside the numbers, inside its lines. The name stands in the upper band, so that a chip in the lower
// one never covers it.
struct OutsideBet {
    const char* text;
    Box field;
    double bandHeight;  // 0: one field without bands
    TNumberColor color = TNumberColor::None;
};

struct TableStyle {
    double numeralSize;
    double outsideSize;
    Point light;
};

// The fields of a table, over its lines. A number's numeral stands in the middle of `box`.
void PaintNumberField(Canvas& canvas, int number, const Box& box, const Box& field, const TableStyle& style,
                      SkinLook look);
void PaintOutsideBet(Canvas& canvas, const OutsideBet& bet, const TableStyle& style, SkinLook look);

// The betting table of the screen of 1280 x 1024: numbers, columns, dozens and even chances.
void PaintTable(Canvas& canvas, SkinLook look);
