#pragma once

#include "artwork/skin_look.h"
#include "station/screen/player_screen_places.h"

// One whole skin of the player's screen.
void PaintPlayerScreen(Canvas& canvas, TScreenView view, SkinLook look);

// The wheel seen from the player's chair. It bears no numbers, so that nobody takes it for a result.
void PaintWheel(Canvas& canvas, Point centre, double radius);

// In ten parts, so that the time left is counted at a glance.
void PaintTimeBar(Canvas& canvas, bool full, const Box& bar = TIME_BAR_AREA);

// The empty frame of the jackpot area, over the walnut.
void PaintJackpotFrame(Canvas& canvas);
