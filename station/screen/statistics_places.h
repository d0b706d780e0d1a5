#pragma once

#include "station/screen/player_screen_places.h"

// Where everything stands in the statistics window, for its widgets and for its picture.

struct TNumbersPlace {
    TScreenArea area;
    int perLine;
    TScreenFont font;
};

struct TStatisticsPlaces {
    TScreenArea circle;
    TNumbersPlace history;
    TNumbersPlace hot;
    TNumbersPlace cold;
    bool hotAndColdInRows;  // else side by side
};

constexpr TScreenArea STATISTICS_CLOSE_KEY{813, 248, 154, 75};

constexpr TStatisticsPlaces SMALL_STATISTICS{
    {335, 106, 355, 355},
    {{37, 36, 181, 490}, 5, {"AppFontNoBld.ttf", 22}},
    {{788, 5, 198, 128}, 5, {"AppFontNoBld.ttf", 22}},
    {{788, 409, 198, 128}, 5, {"AppFontNoBld.ttf", 22}},
    true,
};
constexpr TStatisticsPlaces LARGE_STATISTICS{
    {391, 130, 400, 400},
    {{57, 40, 127, 592}, 4, {"AppFontNoBld.ttf", 19}},
    {{910, 112, 240, 44}, 1, {"AppFont.ttf", 22}},
    {{910, 165, 240, 44}, 1, {"AppFont.ttf", 22}},
    false,
};
