#pragma once

#include "artwork/canvas.h"

constexpr int CHIP_LEVELS = 6;  // lowest to highest value of the stake

// A chip on the cloth, 42 pixels wide, its numeral left to the program.
void PaintPlacedChip(Canvas& canvas, double x, double y, int level, bool won);

// A chip to choose, in its button's rectangle.
void PaintChipButton(Canvas& canvas, int level, bool chosen);

// The ring that marks the current cell: one frame of its slow breath.
void PaintCellCursor(Canvas& canvas, int frame, int frames);
