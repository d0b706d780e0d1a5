#pragma once

#include <cstdint>

#include "station/devices/touch/touch_screen.h"

// From a touch device's units to the screen's pixels.

struct TTouchPoint {
    int X = 0, Y = 0;
};

struct TTouchSetup {
    int ScreenWidth = 0, ScreenHeight = 0;
    bool Rotate180 = false;
    bool ExchangeAxes = false;
};

// How far `raw` is on the way from `first` to `second`, when that way is `length` long. Cut off towards zero.
inline int64_t PartOfWay(int64_t raw, int64_t first, int64_t second, int64_t length) {
    return (raw - first) * length / (second - first);
}

// The average of what the device reports while one target is held.
class TTouchSamples {
public:
    void Add(int64_t x, int64_t y) {
        sumX += x;
        sumY += y;
        ++count;
    }
    int64_t Count() const { return count; }
    TTouchPoint Average() const { return {static_cast<int>(sumX / count), static_cast<int>(sumY / count)}; }

private:
    int64_t sumX = 0, sumY = 0, count = 0;
};
