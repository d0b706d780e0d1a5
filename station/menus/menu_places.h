#pragma once

#include "station/gui/drawing/screen_area.h"

struct TMenuPoint {
    int x, y;
};

// The bar of the last-games panel: its place on the screen, and that of its buttons in it.
struct TLastGamesBar {
    TScreenArea Area;
    TMenuPoint TenBack, Back, Details, Exit, Forward, TenForward;
};

// All that differs by the screen's size in the attendant's menus. Places are in the main menu.
struct TMenuPlaces {
    TScreenArea SmallPanel;    // the menu's own buttons, and the panels that open over them
    TScreenArea LargePanel;    // setup menu, other stations, hoppers, the totals' details
    const char* PlainPicture;  // behind the power menu and the hoppers' error
    int NoKeysWarningY;
    TLastGamesBar LastGamesBar;
};

constexpr TMenuPlaces MENU_PLACES_1280 = {
    {490, 265, 306, 504},
    {231, 157, 820, 710},
    "PowerPanel.png",
    1024 - 85,
    {{10, 917, 724, 98}, {32, 22}, {121, 22}, {257, 22}, {390, 22}, {521, 22}, {611, 22}},
};
