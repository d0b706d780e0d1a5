#pragma once

#include <string>

// Two points in the touch device's own units: what it reports at the first and at the second target.
struct TCalibration {
    int X1 = 0, Y1 = 0, X2 = 0, Y2 = 0;

    bool HasSpan() const { return X1 != X2 && Y1 != Y2; }
    bool IsComplete() const { return X1 && Y1 && X2 && Y2; }
    // The defaults for each value that is 0, and for all when nothing can be mapped between the points.
    TCalibration Or(const TCalibration& defaults) const {
        const TCalibration filled{X1 ? X1 : defaults.X1, Y1 ? Y1 : defaults.Y1, X2 ? X2 : defaults.X2,
                                  Y2 ? Y2 : defaults.Y2};
        return filled.HasSpan() ? filled : defaults;
    }
};

// A touch screen. Touches come as SDL's mouse buttons, its other news as the touch events of device_codes.h.
class TTouchScreen {
public:
    virtual ~TTouchScreen() = default;

    virtual int CalibrateDevice() = 0;  // -2: it has been asked already
    // Also ends a calibration that is under way, and nothing of that is kept.
    virtual void SetCalibrationData(const TCalibration& calibration) = 0;
    virtual TCalibration GetCalibrationData() = 0;
};
