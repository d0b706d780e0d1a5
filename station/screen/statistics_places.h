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

constexpr TScreenArea STATISTICS_CLOSE_KEY{813, 248, 154, 75};
constexpr int STATISTICS_KEY_INSIDE_FRAME = 10;  // as it is drawn

constexpr TStatisticsPlaces SMALL_STATISTICS{
    {335, 106, 355, 355},
    {{37, 36, 181, 490}, 5, {"AppFontNoBld.ttf", 19}, {37, 10, 181, 22}, {20, 8, 215, 472}},
    {{788, 5, 198, 126}, 5, {"AppFontNoBld.ttf", 19}, {788, 16, 198, 22}, {734, 8, 264, 120}},
    {{788, 409, 198, 126}, 5, {"AppFontNoBld.ttf", 19}, {788, 420, 198, 22}, {734, 412, 264, 120}},
    true,
    {803, 238, 174, 95},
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
