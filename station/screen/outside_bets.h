#pragma once

#include "station/screen/board_graphics.h"

// The bets around the numbers: each has a button of its own and one cell of the bet grid.
struct TOutsideBet {
    EBoardButtons button;
    int x;
    int y;
};

constexpr TOutsideBet OUTSIDE_BETS[] = {
    {BUTTON_DOZEN_1, 5, 8},   {BUTTON_DOZEN_2, 13, 8},  {BUTTON_DOZEN_3, 21, 8}, {BUTTON_COLUMN_3, 25, 1},
    {BUTTON_COLUMN_2, 25, 3}, {BUTTON_COLUMN_1, 25, 5}, {BUTTON_LOW_HALF, 3, 7}, {BUTTON_EVEN, 7, 7},
    {BUTTON_BLACK, 11, 7},    {BUTTON_RED, 15, 7},      {BUTTON_ODD, 19, 7},     {BUTTON_HIGH_HALF, 23, 7},
};
