#pragma once

#include <vector>

#include "station/station_build.h"

// The whole life of a station; answers the program's exit code. `moreModules` are made after its own.
int RunStation(const TStationBuild& build, const std::vector<TStationModule>& moreModules = {});
