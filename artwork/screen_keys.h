#pragma once

#include "artwork/skin_look.h"
#include "station/screen/player_screen_places.h"

// The keys of the player's screen, each in its rectangle. Their captions are the program's.
void PaintScreenKeys(Canvas& canvas, SkinLook look, TScreenView view);

// One key with its icon, also of the presets pop-up.
void PaintScreenKey(Canvas& canvas, const TButtonPlace& place, KeyLook look);
