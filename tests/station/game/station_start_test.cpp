#include <SDL.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <set>
#include <utility>
#include <vector>

#include "platform/database_server.h"
#include "platform/machine.h"
#include "station/game/application/master_clock.h"
#include "station/game/application/screen_copy.h"
#include "station/game/application/spread_stations.h"
#include "station/game/application/station_address.h"
#include "tests/link/scripted_master.h"

namespace {

TEST(StationStart, NamesTheStationAfterItsAddress) {
    const struct {
        const char *Real, *Number, *Prefix, *InDatabase;
    } cases[] = {
        {"10.1.2.17", "17", "10.1.2.", "192.168.0.17"},
        {"10.1.2.1234567", "12345", "10.1.2.", "192.168.0.12345"},
        {"station", "stati", "", "192.168.0.stati"},
    };
    for (const auto& it : cases) {
        const TStationAddress address(it.Real);
        EXPECT_EQ(address.Number, it.Number);
        EXPECT_EQ(address.NetworkPrefix, it.Prefix);
        EXPECT_EQ(address.InDatabase, it.InDatabase);
        EXPECT_EQ(address.Name, std::string("Playboard_") + it.Number);
    }
}

TEST(StationStart, FindsTheMasterWhereTheDatabaseIs) {
    const struct {
        const char *Server, *WithPort, *Host;
    } cases[] = {{"10.1.2.1", "10.1.2.1/3050", "10.1.2.1"},
                 {"master/3051", "master/3051", "master"},
                 {"", "", "127.0.0.1"}};
    for (const auto& it : cases) {
        EXPECT_EQ(platform::DatabaseServerWithPort(it.Server), it.WithPort);
        EXPECT_EQ(HostOfDatabase(it.Server), it.Host);
    }
}

TEST(StationStart, TakesTheMastersLocalTimeAsItsOwn) {
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    // 12:00 on a winter's and on a summer's day, told as if it were UTC.
    EXPECT_EQ(MomentOfMaster(1705320000), 1705320000 - 3600);
    EXPECT_EQ(MomentOfMaster(1721044800), 1721044800 - 7200);
    unsetenv("TZ");
    tzset();
}

// Else they would also store their bets together, and meet again after every lock conflict.
TEST(StationStart, StationsThatStartInTheSameSecondWaitDifferentTimes) {
    std::set<std::vector<long>> waits;
    for (int station = 0; station < 8; ++station) {
        SeedRandom();
        waits.insert({random(), random()});
    }
    EXPECT_EQ(waits.size(), 8u);
}

// The station may end, or lose its power, while it opens the screen.
TEST(StationStart, SetsItsClockOnceAndRightWhateverTheScreenDoes) {
    const TScriptedMaster master([](const auto&) {
        return "<value><array><data><value><i4>1705320000</i4></value></data></array></value>";
    });
    static std::vector<std::string> notices;
    const auto notice =
        std::exchange(platform::MachineNotice, [](const std::string& text) { notices.push_back(text); });
    setenv("DB_SRV", "127.0.0.1", 1);
    for (const bool hasScreen : {false, true}) {
        setenv("SDL_VIDEODRIVER", hasScreen ? "dummy" : "none", 1);
        notices.clear();
        EXPECT_EQ(SetClockFromMaster(master.Port), hasScreen);
        EXPECT_THAT(notices, testing::ElementsAre(testing::EndsWith(
                                 "set the clock to " + std::to_string(MomentOfMaster(1705320000)))));
        SDL_Quit();
    }
    unsetenv("SDL_VIDEODRIVER");
    unsetenv("DB_SRV");
    platform::MachineNotice = notice;
}

// A picture of any size comes to the screen without a byte beside it, and part by part as well as at once.
TEST(StationStart, PutsPicturesOnTheScreenWhicheverWayItHangs) {
    const auto surface = [](int side, int depth) {
        return SDL_CreateRGBSurface(SDL_SWSURFACE, side, side, depth, 0xF800, 0x07E0, 0x001F, 0);
    };
    const auto pixel = [](const SDL_Surface* from, int x, int y) {
        return *reinterpret_cast<const uint16_t*>(static_cast<uint8_t*>(from->pixels) + y * from->pitch +
                                                  x * from->format->BytesPerPixel);
    };
    constexpr int SIDE = 3;
    for (const auto& [screenDepth, layerDepth] : {std::pair{16, 16}, {32, 32}, {32, 16}}) {
        for (const int size : {2, 3, 5}) {
            for (const bool rotated : {false, true}) {
                SDL_Surface* layer = surface(size, layerDepth);
                SDL_Surface* atOnce = surface(SIDE, screenDepth);
                SDL_Surface* byParts = surface(SIDE, screenDepth);
                for (Sint16 y = 0; y < size; ++y) {
                    for (Sint16 x = 0; x < size; ++x) {
                        SDL_Rect one{x, y, 1, 1};
                        SDL_FillRect(layer, &one, static_cast<Uint32>(0x1234 + 10 * y + x));
                        PutOnScreen(layer, byParts, rotated, one);
                    }
                }
                PutOnScreen(layer, atOnce, rotated, {0, 0, 5, 5});
                SCOPED_TRACE(std::to_string(layerDepth) + " bits, size " + std::to_string(size));
                EXPECT_EQ(pixel(atOnce, rotated ? SIDE - 1 : 0, rotated ? SIDE - 1 : 0), 0x1234);
                for (int i = 0; i < SIDE * SIDE; ++i)
                    EXPECT_EQ(pixel(byParts, i % SIDE, i / SIDE), pixel(atOnce, i % SIDE, i / SIDE));
                for (SDL_Surface* used : {layer, atOnce, byParts}) SDL_FreeSurface(used);
            }
        }
    }
}

}  // namespace
