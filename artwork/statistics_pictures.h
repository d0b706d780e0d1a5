#pragma once

#include "artwork/picture.h"
#include "station/screen/statistics_places.h"

// On the cloth of the screen of 1280 x 1024, or a panel over whatever lies there.
Picture StatisticsWindow(const TScreenArea& window, const TStatisticsPlaces& places, bool doubleZero,
                         bool isOnCloth = false);
Pictures StatisticsTiles();
