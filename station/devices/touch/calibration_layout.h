#pragma once

#include "station/devices/touch/touch_mapping.h"
#include "station/gui/drawing/screen_area.h"

// Where things stand on the two pictures of the touch calibration.
struct TCalibrationLayout {
    int Width = 0, Height = 0;
    // The drivers count on an eighth of the screen from its edges.
    TTouchPoint FirstTarget, SecondTarget;
    TScreenArea Save, Discard;
};

constexpr TCalibrationLayout CALIBRATION_1280{
    1280, 1024, {160, 896}, {1120, 128}, {181, 769, 331, 133}, {772, 769, 327, 133}};
