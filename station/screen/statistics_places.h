#pragma once

#include "station/screen/player_screen_places.h"

// Where everything stands in the statistics window, for its widgets and for its picture.

struct TNumbersPlace {
    TScreenArea area;
    int perLine;
    TScreenFont font;
    TScreenArea heading;
    TScreenArea frame;
};

struct TStatisticsPlaces {
    TScreenArea circle;
    TNumbersPlace history;
    TNumbersPlace hot;
    TNumbersPlace cold;
    bool hotAndColdInRows;  // else side by side
    TScreenArea closeKeyFrame;
    int numberRing;  // its width
    int rim;         // around it
};

constexpr int STATISTICS_KEY_INSIDE_FRAME = 10;  // as it is drawn

constexpr TStatisticsPlaces SMALL_STATISTICS{
    {369, 54, 280, 280},
    {{37, 36, 253, 340}, 7, {"AppFontNoBld.ttf", 19}, {37, 10, 253, 22}, {20, 8, 287, 372}},
    {{788, 5, 198, 126}, 5, {"AppFontNoBld.ttf", 19}, {788, 16, 198, 22}, {734, 8, 264, 120}},
    {{788, 257, 198, 126}, 5, {"AppFontNoBld.ttf", 19}, {788, 268, 198, 22}, {734, 260, 264, 120}},
    true,
    {803, 147, 174, 95},
    22,
    24,
};
constexpr TStatisticsPlaces LARGE_STATISTICS{
    {391, 130, 400, 400},
    {{57, 40, 127, 540}, 4, {"AppFontNoBld.ttf", 19}, {40, 13, 161, 22}, {26, 8, 189, 574}},
    {{910, 76, 240, 44}, 1, {"AppFontNoBld.ttf", 19}, {910, 54, 240, 22}, {815, 46, 430, 76}},
    {{910, 165, 240, 44}, 1, {"AppFontNoBld.ttf", 19}, {910, 143, 240, 22}, {815, 135, 430, 76}},
    false,
    {815, 238, 162, 95},
    18,
    0,
};
