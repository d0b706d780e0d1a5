#include <SDL.h>
#include <gtest/gtest.h>

#include "station/game/master_clock.h"
#include "station/game/screen_copy.h"
#include "station/game/station_address.h"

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
        EXPECT_EQ(DatabaseServerWithPort(it.Server), it.WithPort);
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

// A picture of any size is turned without a byte beside the screen.
TEST(StationStart, TurnsThePictureForAScreenThatHangsUpsideDown) {
    for (int depth : {16, 32}) {
        for (int size : {2, 3, 5}) {
            const auto surface = [depth](int side) {
                return SDL_CreateRGBSurface(SDL_SWSURFACE, side, side, depth, 0xF800, 0x07E0, 0x001F, 0);
            };
            SDL_Surface* screen = surface(3);
            SDL_Surface* layer = surface(size);
            SDL_Rect corner{0, 0, 1, 1};
            SDL_FillRect(layer, &corner, 0x1234);
            PutOnScreen(layer, screen, true);
            const auto* last = static_cast<uint8_t*>(screen->pixels) + 2 * screen->pitch + 2 * depth / 8;
            EXPECT_EQ(*reinterpret_cast<const uint16_t*>(last), 0x1234) << depth << " bits, size " << size;
            SDL_FreeSurface(layer);
            SDL_FreeSurface(screen);
        }
    }
}

}  // namespace
