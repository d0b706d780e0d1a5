#pragma once

#include "station/devices/touch/calibration_layout.h"

namespace screen1024 {

constexpr TCalibrationLayout CALIBRATION{
    1024, 768, {128, 672}, {896, 96}, {101, 611, 174, 79}, {731, 611, 189, 79}};

}  // namespace screen1024
