#pragma once

#include "artwork/skin_look.h"
#include "station/screen/player_screen_places.h"

// The keys of the player's screen, each in its rectangle. Their captions are the program's.
void PaintScreenKeys(Canvas& canvas, SkinLook look, TScreenView view);

// One of the eight presets, or the key that closes their pop-up.
void PaintPresetKey(Canvas& canvas, const TButtonPlace& place, KeyLook look);
