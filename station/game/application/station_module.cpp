#include "station/game/application/station_module.h"

#include <algorithm>

std::vector<TStationModule> InOrderOf(int TStationModule::*place, std::vector<TStationModule> modules) {
    std::stable_sort(modules.begin(), modules.end(),
                     [place](const auto& one, const auto& other) { return one.*place < other.*place; });
    return modules;
}
