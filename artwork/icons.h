#pragma once

#include "artwork/canvas.h"

enum class Icon {
    None,
    Repeat,
    Undo,
    Neighbours,
    Racetrack,
    Table,
    Bookmark,
    Up,
    Down,
    Start,
    Question,
    Dots,
    Crown,
    SingleZero,
    DoubleZero,
    Back,
    Forward,
    Close,
};

// One line weight, round ends, no filled clip art; the middle of the icon at (x, y).
void PaintIcon(Canvas& canvas, Icon icon, double x, double y, Color color);
