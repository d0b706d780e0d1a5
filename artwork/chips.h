#pragma once

#include "artwork/picture.h"

constexpr int CHIP_LEVELS = 6;  // lowest to highest value of the stake

struct Chip {
    Color rim;
    Color face;  // light enough for a black numeral
    int spots;
};

const Chip& ChipOfLevel(int level);
void PaintChip(Canvas& canvas, Point centre, double radius, double rimWidth, const Chip& chip);

// A chip on the cloth, 42 pixels wide, its numeral left to the program.
void PaintPlacedChip(Canvas& canvas, double x, double y, int level, bool won);

// A chip to choose, in its button's rectangle.
void PaintChipButton(Canvas& canvas, int level, bool chosen);

// The ring that marks the current cell, around a chip of that radius: the frames of its slow breath.
Picture CellCursor(double chipRadius);
