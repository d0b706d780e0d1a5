#pragma once

#include "artwork/skin_look.h"

// The numbers in the order of the wheel, around an oval.
void PaintRacetrack(Canvas& canvas, SkinLook look);
