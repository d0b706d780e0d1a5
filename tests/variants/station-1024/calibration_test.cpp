#include <SDL.h>
#include <gtest/gtest.h>

#include "station/devices/touch/calibration_screen.h"
#include "variants/station-1024/calibration_places.h"

namespace {

// Where text stands on the page of the two targets, as columns.
std::pair<int, int> WrittenColumns(const std::string& text) {
    constexpr int WIDTH = screen1024::CALIBRATION.Width, HEIGHT = screen1024::CALIBRATION.Height;
    const auto page = [&](const std::string& words) {
        const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> layer(
            SDL_CreateRGBSurface(SDL_SWSURFACE, WIDTH, HEIGHT, 16, 0xF800, 0x07E0, 0x001F, 0),
            SDL_FreeSurface);
        TCalibrationScreen(layer.get(), BUILD_DIR "/artwork-1024/OEM_SKIN2").ShowTargets(words);
        const auto* pixels = static_cast<const Uint16*>(layer->pixels);
        return std::vector<Uint16>(pixels, pixels + layer->pitch / 2 * HEIGHT);
    };
    const auto with = page(text), without = page("");
    std::pair<int, int> columns{WIDTH, 0};
    for (size_t at = 0; at < with.size(); ++at) {
        if (with[at] == without[at]) continue;
        columns.first = std::min(columns.first, static_cast<int>(at % WIDTH));
        columns.second = std::max(columns.second, static_cast<int>(at % WIDTH));
    }
    return columns;
}

TEST(SmallCalibration, ItsTextLeavesTheSecondTargetFree) {
    ASSERT_EQ(TTF_Init(), 0);
    const auto [first, last] = WrittenColumns(
        "Starting Calibration... (please connect your touchscreen device on /dev/ttyUSB0 or "
        "wait 10 seconds to abort)");
    EXPECT_GE(first, 80);
    EXPECT_GT(last, 600);
    EXPECT_LT(last, screen1024::CALIBRATION.SecondTarget.X - 48);
    TTF_Quit();
}

}  // namespace
