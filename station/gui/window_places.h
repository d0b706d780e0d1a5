#pragma once

#include "station/gui/drawing/screen_area.h"

// Where the GUI host puts its own windows, in pixels of the screen.
struct TWindowPlaces {
    TScreenArea MessageBox;
    TScreenArea HopperBox;
    const char* HopperPicture;
    int HopperFontSize;  // 0: that of the messages
    TScreenArea AttendantMenu;
    TScreenArea AttendantPicture;  // inside the menu
    TScreenArea PinDialog;
    const char* PinPicture;
    int MessageBoxYBelowMenu;  // while the menu or the PIN dialog is open
};

constexpr TWindowPlaces WINDOW_PLACES_1280{
    {278, 721, 724, 98}, {425, 451, 430, 185}, "HopperPanel.png", 18,  {0, 0, 1280, 1024},
    {0, 0, 1280, 1024},  {487, 260, 306, 504}, "PowerPanel.png",  769,
};
