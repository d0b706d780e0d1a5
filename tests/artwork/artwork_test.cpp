#include <SDL_image.h>
#include <SDL_ttf.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <memory>
#include <string>
#include <vector>

#include "station/gui/numbers/roulette_numbers.h"

namespace {

const std::string IMAGES = BUILD_DIR "/artwork/OEM_SKIN2/";
const std::string SOUNDS = BUILD_DIR "/artwork/AUDIO/";

struct TExpected {
    std::string file;
    int width;  // 0: any that fits what it covers
    int height;
};

// Everything that the 1280 x 1024 station loads by name.
std::vector<TExpected> ExpectedPictures() {
    std::vector<TExpected> pictures = {
        {"MsgPanel.png", 724, 98},
        {"HopperPanel.png", 430, 185},
        {"AdminPanel.png", 1280, 1024},
        {"CountersPanel.png", 306, 504},
        {"NoLastGame.png", 1280, 1024},
        {"StatisticsWheel.png", 557, 557},
        {"00_StatisticsWheel.png", 557, 557},
        {"PowerPanel.png", 306, 504},
        {"PayPanel.png", 300, 500},
        {"SetupPanel.png", 820, 710},
        {"ClientLock.png", 400, 300},
        {"JackpotBack.png", 497, 75},
        {"JackpotBackDisabled.png", 497, 75},
        {"JackpotWin.png", 1280, 1024},
        {"PlayerSelectPanel.png", 1280, 1024},
        {"PlayerSelectLimits.png", 1040, 264},
        {"00_StatisticsWindow.png", 1280, 590},
        {"chips.png", 84, 42},
        {"CurrentChips.bmp", 0, 50},
        {"IndicoPremioPanel.png", 132, 17},
        {"00MiniTrack/Background.png", 439, 267},
        {"00MiniTable/Background.png", 439, 267},
        {"00_WinNumbers/LastWinNone.png", 237, 125},
        {"00_Help_11.png", 1280, 0},
        {"ScreenSaver.bmp", 1280, 0},
        {"ConsoleFont.bmp", 0, 0},
        {"../Loading.png", 1280, 1024},
    };
    for (const char* look : {"normal", "hover", "disable_win"})
        for (const char* view : {"00_Screen1280_", "00_Track1280_"})
            pictures.push_back({std::string(view) + look + ".png", 1280, 1024});
    for (const char* look : {"N", "H", "P", "D"}) {
        pictures.push_back({std::string("PlayerSelectButton") + look + ".png", 148, 80});
        pictures.push_back({std::string("PlayerSelectValue") + look + ".png", 288, 164});
        pictures.push_back({std::string("smallButton") + look + ".png", 80, 54});
        pictures.push_back({std::string("bigButton") + look + ".png", 140, 54});
    }
    for (const char* look : {"N", "H", "D"})
        pictures.push_back({std::string("PresetsPanel") + look + ".png", 1280, 1024});
    for (int level = 0; level < 6; ++level) {
        pictures.push_back({"chips" + std::to_string(level) + ".png", 84, 42});
        for (const char* look : {"_D.png", "_N.png"})
            pictures.push_back({"chip" + std::to_string(level) + look, 96, 99});
    }
    for (const char* color : {"Blk", "Red", "Grn"}) {
        pictures.push_back({std::string("LuckyNumber") + color + ".png", 31, 31});
        for (const char* kind : {"Num_full", "NumL_full", "Num_empty", "NumL_empty"})
            pictures.push_back({std::string(color) + kind + ".png", 53, 53});
    }
    for (int number = 0; number <= NUMBER_DOUBLE_ZERO; ++number) {
        pictures.push_back({"00_WinNumbers/LastWin" + NumberCaption(number) + ".png", 237, 125});
        pictures.push_back({"00MiniTrack/MiniLight_" + std::to_string(number) + ".png", 0, 0});
        pictures.push_back({"00MiniTable/MiniLight_" + std::to_string(number) + ".png", 0, 0});
    }
    return pictures;
}

// A pixel that was blended with the key colour would show as a pink edge.
int PinkPixels(SDL_Surface* picture) {
    int pink = 0;
    SDL_LockSurface(picture);
    for (int y = 0; y < picture->h; ++y)
        for (int x = 0; x < picture->w; ++x) {
            const auto* bytes = static_cast<Uint8*>(picture->pixels) + y * picture->pitch +
                                x * picture->format->BytesPerPixel;
            Uint32 pixel = 0;
            std::copy(bytes, bytes + picture->format->BytesPerPixel, reinterpret_cast<Uint8*>(&pixel));
            Uint8 r, g, b, a;
            SDL_GetRGBA(pixel, picture->format, &r, &g, &b, &a);
            const bool key = r == 255 && g == 0 && b == 255;
            if (!key && a > 0 && r > g + 90 && b > g + 90) ++pink;
        }
    SDL_UnlockSurface(picture);
    return pink;
}

TEST(Artwork, EveryPictureIsThereInItsSizeWithoutAPinkEdge) {
    for (const TExpected& expected : ExpectedPictures()) {
        const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> picture(
            IMG_Load((IMAGES + expected.file).c_str()), SDL_FreeSurface);
        if (!picture) {
            ADD_FAILURE() << expected.file << ": " << IMG_GetError();
            continue;
        }
        if (expected.width) {
            EXPECT_EQ(picture->w, expected.width) << expected.file;
        }
        if (expected.height) {
            EXPECT_EQ(picture->h, expected.height) << expected.file;
        }
        EXPECT_EQ(PinkPixels(picture.get()), 0) << expected.file;
    }
}

TEST(Artwork, FontsCanWriteEveryLanguageOfTheStation) {
    ASSERT_EQ(TTF_Init(), 0);
    for (const char* file : {"AppFont.ttf", "AppFontBold.ttf", "AppFontSlim.ttf", "AppFontNoBld.ttf",
                             "GameStatusFont.ttf", "NumbersHistoryFont.ttf", "BoardChipsFont.ttf"}) {
        TTF_Font* font = TTF_OpenFont((IMAGES + file).c_str(), 18);
        ASSERT_TRUE(font) << file;
        for (const Uint16 letter : u"09AzŽčöñçłÐš€") {
            if (letter) {
                EXPECT_TRUE(TTF_GlyphIsProvided(font, letter)) << file << " lacks letter " << letter;
            }
        }
        TTF_CloseFont(font);
    }
    TTF_Quit();
}

// The mixer runs at this rate; anything else would play too high, too low or not at all.
TEST(Artwork, SoundsFitTheMixerAndStayShort) {
    const struct {
        const char* file;
        double longest;  // seconds
    } sounds[] = {
        {"button_press.wav", 0.3},
        {"menu_select.wav", 0.6},
        {"menu_back.wav", 0.6},
        {"menu_validate.wav", 0.8},
        {"selection.wav", 0.6},
        {"correct.wav", 1},
        {"credit_transfer.wav", 1.5},
        {"bet_place_normal.wav", 0.3},
        {"bet_place_group.wav", 0.6},
        {"bet_place_error.wav", 0.8},
        {"bet_repeat.wav", 0.8},
        {"bet_clear_current.wav", 0.6},
        {"bet_clear_all.wav", 0.8},
        {"bet_store_to_memory.wav", 1},
        {"bet_restore_from_memory.wav", 1},
        {"wrong.wav", 0.8},
        {"plain_win.wav", 5},
        {"bonus_spin_win.wav", 6},
        {"jackpot_win.wav", 10},
        {"intro.wav", 8},
    };
    for (const auto& sound : sounds) {
        std::ifstream file(SOUNDS + sound.file, std::ios::binary);
        const std::string data((std::istreambuf_iterator<char>(file)), {});
        ASSERT_GT(data.size(), 44u) << sound.file;
        EXPECT_EQ(data.substr(20, 16), std::string("\1\0\2\0\x22\x56\0\0\x88\x58\1\0\4\0\x10\0", 16))
            << sound.file;
        const double seconds = (data.size() - 44) / 4 / 22050.0;
        EXPECT_LT(seconds, sound.longest) << sound.file;
        EXPECT_GT(*std::max_element(data.begin() + 44, data.end()), 20) << sound.file << " is silent";
    }
}

}  // namespace
