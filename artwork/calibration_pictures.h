#pragma once

#include "artwork/picture.h"
#include "station/devices/touch/calibration_layout.h"

// The two pages of the touch calibration. The station writes its white lines from (80, 80) on.
Pictures CalibrationPictures(const TCalibrationLayout& layout);
