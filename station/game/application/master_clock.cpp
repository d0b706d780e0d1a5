#include "station/game/application/master_clock.h"

#include <SDL.h>

#include <cstdio>
#include <cstdlib>
#include <string>

#include "link/client/whclientdrv.h"
#include "platform/clock.h"
#include "platform/machine.h"
#include "station/game/application/station_address.h"

namespace {

constexpr double ANSWER_SECONDS = 1.0;

}  // namespace

time_t MomentOfMaster(time_t localTime) {
    tm parts{};
    gmtime_r(&localTime, &parts);
    parts.tm_isdst = -1;
    return mktime(&parts);
}

bool SetClockFromMaster(int masterPort) {
    const char* server = std::getenv("DB_SRV");
    if (!server) return true;  // the start ends soon, and tells why
    const int answer = whclientdrv::AskTimestamp(HostOfDatabase(server), masterPort, ANSWER_SECONDS);
    if (answer == 0) {
        std::puts(
            "WARNING: Error occoured while fetching clock from master PC. Clock sinhronization failed!!!!");
        if (platform::IsCabinet()) platform::SleepMs(1000);
        return true;
    }
    if (answer < 0) return true;

    const time_t moment = MomentOfMaster(answer);
    platform::SetSystemClock(moment);
    tm parts{};
    localtime_r(&moment, &parts);
    std::printf("Setting localtime to %02d.%02d.%04d %02d:%02d\n", parts.tm_mday, parts.tm_mon + 1,
                parts.tm_year + 1900, parts.tm_hour, parts.tm_min);

    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_NOPARACHUTE) != 0) {
        std::printf("Can not init SDL: %s\nExiting...\n", SDL_GetError());
        if (platform::IsCabinet()) platform::SleepMs(10000);
        return false;
    }
    return true;
}
