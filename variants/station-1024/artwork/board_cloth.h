#pragma once

#include "artwork/skin_look.h"

namespace screen1024 {

constexpr Point LIGHT{512, 490};  // on the cloth

void PaintTable(Canvas& canvas, bool doubleZero, SkinLook look);
void PaintRacetrack(Canvas& canvas, bool doubleZero, SkinLook look);

}  // namespace screen1024
