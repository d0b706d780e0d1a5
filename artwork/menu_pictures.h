#pragma once

#include "artwork/canvas.h"

// Pictures of the attendant's menus. Each fills a canvas of whatever size.
void PaintCountersPanel(Canvas& canvas);
void PaintNoLastGame(Canvas& canvas);
void PaintStatisticsWheel(Canvas& canvas, bool doubleZero);  // its middle is left to the program's spikes
