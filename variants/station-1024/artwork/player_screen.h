#pragma once

#include "artwork/skin_look.h"
#include "variants/station-1024/panel_places.h"

namespace screen1024 {

constexpr Box LAST_WIN_WELL{82, 14, 293, 140};
constexpr Box STATUS_WELL{82, 226, 620, 52};

// One whole skin of the player's screen.
void PaintPlayerScreen(Canvas& canvas, bool doubleZero, TScreenView view, SkinLook look);

void PaintStatusWell(Canvas& canvas, bool isTimeLeft);
// Empty, over the walnut. Black and white letters are both read on its lower band.
void PaintJackpotWell(Canvas& canvas);

}  // namespace screen1024
