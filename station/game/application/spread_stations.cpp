#include "station/game/application/spread_stations.h"

#include <cstdint>
#include <cstdlib>
#include <random>

#include "platform/clock.h"
#include "platform/machine.h"

void SeedRandom() {
    srandom(std::random_device()());
}

void SpreadStations(int fixedSeconds, int randomSeconds) {
    if (platform::IsCabinet())
        platform::SleepMs(1000 * static_cast<uint32_t>(fixedSeconds + random() % randomSeconds));
}
