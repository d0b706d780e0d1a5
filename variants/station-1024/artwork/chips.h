#pragma once

#include "artwork/canvas.h"

namespace screen1024 {

// A chip on the cloth. Its value is written in white, so its face is dark.
void PaintPlacedChip(Canvas& canvas, Point centre, int level, bool won);

}  // namespace screen1024
