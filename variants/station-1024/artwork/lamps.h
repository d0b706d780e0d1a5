#pragma once

#include "artwork/canvas.h"

// The wheel at the top right, around the start key.
namespace screen1024 {

constexpr Point WHEEL_CENTRE{872, 143};
constexpr double START_KEY_RADIUS = 66;

// Its pockets bear no numbers. With two zeros the lamps lie on them.
void PaintStartWheel(Canvas& canvas, bool doubleZero);
void PaintLamp(Canvas& canvas, int lamp, int look);  // ELampLook

}  // namespace screen1024
