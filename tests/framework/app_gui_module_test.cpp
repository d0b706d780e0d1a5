#include "framework/app_gui_module.h"

#include <memory>

#include "tests/framework/test_application.h"

namespace {

using brix2::TAppGuiModule;
using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

constexpr Uint32 MAGENTA = 0xFF00FF;

Surface Own(SDL_Surface* surface) {
    return {surface, SDL_FreeSurface};
}

// A strip of three 4 x 4 slides: red, green and blue from left to right.
Surface Strip() {
    Surface strip = Own(SDL_CreateRGBSurface(SDL_SWSURFACE, 12, 4, 32, 0xFF0000, 0xFF00, 0xFF, 0));
    for (int i = 0; i < 3; ++i) {
        SDL_Rect slide{static_cast<Sint16>(i * 4), 0, 4, 4};
        SDL_FillRect(strip.get(), &slide, 0xFF0000u >> (8 * i));
    }
    return strip;
}

Uint32 ColourAt(SDL_Surface* surface, int x, int y) {
    Uint8 r = 0, g = 0, b = 0;
    const auto* pixel =
        static_cast<const Uint8*>(surface->pixels) + y * surface->pitch + x * surface->format->BytesPerPixel;
    Uint32 value = 0;
    std::copy(pixel, pixel + surface->format->BytesPerPixel, reinterpret_cast<Uint8*>(&value));
    SDL_GetRGB(value, surface->format, &r, &g, &b);
    return static_cast<Uint32>(r << 16 | g << 8 | b);
}

TEST(Pictures, AreCutIntoSlides) {
    const Surface strip = Strip();
    const Surface second = Own(TAppGuiModule::GetSlideFromImage(strip.get(), 4, 4, 1));
    ASSERT_TRUE(second);
    EXPECT_EQ(second->w, 4);
    EXPECT_EQ(ColourAt(second.get(), 3, 3), 0x00FF00u);
    const struct { int width, height, index; } none[] = {{4, 4, 3}, {4, 4, -1}, {5, 5, 0}, {0, 4, 0}};
    for (const auto& slide : none) {
        EXPECT_EQ(TAppGuiModule::GetSlideFromImage(strip.get(), slide.width, slide.height, slide.index),
                  nullptr);
    }
}

TEST(Pictures, KeepTheirColoursAndTextsInAPng) {
    TemporaryFolder folder;
    const std::string file = folder.Path("game.png");
    const TAppGuiModule::TPNGTexts texts = {
        {"Game", "17"}, {"Bets", std::string(10000, 'b')}, {"Game", "18"}};
    ASSERT_EQ(TAppGuiModule::SavePNG(Strip().get(), file, texts), 0);
    TAppGuiModule::TPNGTexts read;
    EXPECT_EQ(TAppGuiModule::GetPNGInfo(file, read), 0);
    EXPECT_EQ(read, texts);
    const Surface picture = Own(TAppGuiModule::LoadImage(file));
    ASSERT_TRUE(picture);
    EXPECT_EQ(ColourAt(picture.get(), 0, 0), 0xFF0000u);
    EXPECT_EQ(ColourAt(picture.get(), 11, 3), 0x0000FFu);

    EXPECT_LT(TAppGuiModule::SavePNG(Strip().get(), folder.Path("no/such/folder.png"), texts), 0);
    EXPECT_LT(TAppGuiModule::SavePNG(nullptr, file, texts), 0);
    std::ofstream(folder.Path("broken.png")) << "\x89PNG\r\n\x1a\n broken";
    for (const char* bad : {"broken.png", "missing.png"}) {
        EXPECT_EQ(TAppGuiModule::GetPNGInfo(folder.Path(bad), read), -1) << bad;
        EXPECT_EQ(TAppGuiModule::LoadImage(folder.Path(bad)), nullptr) << bad;
    }
}

TEST(Pictures, TransparentLayerLetsWhatIsBelowThrough) {
    const Surface screen = Strip();
    const Surface layer = Own(TAppGuiModule::CreateLayer(screen.get(), 12, 4, true, 255, 0, 255, 16));
    ASSERT_TRUE(layer);
    EXPECT_EQ(ColourAt(layer.get(), 0, 0), MAGENTA);
    SDL_FillRect(layer.get(), TAppGuiModule::CreateRect(1, 0, 1, 1), 0xFFFFFF);
    SDL_BlitSurface(layer.get(), nullptr, screen.get(), nullptr);
    EXPECT_EQ(ColourAt(screen.get(), 0, 0), 0xFF0000u);
    EXPECT_EQ(ColourAt(screen.get(), 1, 0), 0xFFFFFFu);
    EXPECT_EQ(TAppGuiModule::CreateLayer(nullptr, 12, 4, true, 255, 0, 255, 16), nullptr);
}

}  // namespace
