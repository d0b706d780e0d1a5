#pragma once

#include "artwork/skin_look.h"

// The betting table: numbers, columns, dozens and even chances.
void PaintTable(Canvas& canvas, SkinLook look);
