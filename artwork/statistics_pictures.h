#pragma once

#include "artwork/picture.h"
#include "station/screen/statistics_places.h"

Picture StatisticsWindow(const TScreenArea& window, const TStatisticsPlaces& places, bool doubleZero);
Pictures StatisticsTiles();
