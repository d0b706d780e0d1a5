#include "framework/my_utils.h"

#include <SDL.h>

#include <limits>

#include "tests/framework/test_application.h"

namespace {

using namespace MyUtils;

TEST(IsTime, TellsWhenMoreThanTheIntervalHasPassed) {
    StoppedClock clock;
    platform::AdvanceClock(10000);
    const uint32_t now = platform::Ticks();
    const struct {
        const char* name;
        uint32_t last, interval;
        bool due;
        uint32_t lastAfterwards;
    } cases[] = {
        {"exactly the interval", now - 500, 500, false, now - 500},
        {"one more", now - 501, 500, true, now},
        {"never yet", 0, 500, true, now},
        {"the count began anew", now + 500, 0, false, now},
    };
    for (const auto& expected : cases) {
        uint32_t last = expected.last;
        EXPECT_EQ(IsTime(last, expected.interval, true), expected.due) << expected.name;
        EXPECT_EQ(last, expected.lastAfterwards) << expected.name;
    }
    uint32_t last = now - 501;
    EXPECT_TRUE(IsTime(last, 500, false));
    EXPECT_EQ(last, now - 501);
}

TEST(Numbers, AreWrittenPlainOrInTheNumberFormatOfTheProgram) {
    decimal_separator = ',';
    thousand_separator = '.';
    thousand_grouping = "\3";
    number_format = std::locale(std::locale(), new myseparators);
    const std::pair<std::string, std::string> cases[] = {
        {itos(-1234567), "-1234567"},
        {int2str(1234567), "1.234.567"},
        {itoa(255, 16), "ff"},
        {itoa(std::numeric_limits<int64_t>::min(), 10), "-9223372036854775808"},
        {itoa(0, 2), "0"},
        {dtos(0.00005), "5e-05"},
        {dtos(1234.5), "1234.5"},
        {double2string(1234.5), "1.234,5"},
        {currency2string(1234.5), "1.234,50"},
        {dtos(MyUtils::round(2.345, 1)), "2.3"},
        {dtos(MyUtils::round(-0.5, 0)), "0"},
        {NumberToText("1234"), "ONE THOUNSAND TWO HUNDRED THIRTY FOUR "},
        {NumberToText("5000019"), "FIVE MILLION NINETEEN "},
        {NumberToText("0"), ""},
    };
    number_format = std::locale();
    for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

TEST(Texts, ChangeOnlyWhatTheyShould) {
    EXPECT_EQ(trim("  a b \t "), "a b \t");
    EXPECT_EQ(trim("   "), "");
    EXPECT_EQ(ToUppercase("Žeton 5a"),
              "Ž"
              "ETON 5A");
    EXPECT_EQ(ToLowercase("ŽETON"),
              "Ž"
              "eton");
    EXPECT_EQ(BinHexToASCIIHex({0x0F, 0xA0}), "0FA0");
    EXPECT_EQ(ASCIIHexToBinHex("abCD01", 10), (std::vector<uint8_t>{0xAB, 0xCD, 0x01}));
    EXPECT_EQ(ASCIIHexToBinHex("FABCD", 2), (std::vector<uint8_t>{0xAB, 0xCD}));
    EXPECT_EQ(ASCIIHexToBinHex("FAB", 10), (std::vector<uint8_t>{0x0F, 0xAB}));
}

TEST(Polygons, KnowTheirInsideAndTheirMiddle) {
    const TPoint cell[] = {{12, 297}, {68, 297}, {68, 533}, {12, 533}, {12, 297}};
    EXPECT_NE(wn_PnPoly({12, 297}, cell, 4), 0);
    EXPECT_EQ(wn_PnPoly({68, 300}, cell, 4), 0);
    EXPECT_EQ(wn_PnPoly({30, 533}, cell, 4), 0);
    const TPoint middle = compute2DPolygonCentroid(cell, 4);
    EXPECT_EQ(middle.x, 39);
    EXPECT_EQ(middle.y, 414);
}

TEST(Polygons, CopyOnlyWhatLiesInside) {
    const auto surface = [](Uint32 colour) {
        SDL_Surface* made = SDL_CreateRGBSurface(SDL_SWSURFACE, 20, 20, 32, 0xFF0000, 0xFF00, 0xFF, 0);
        SDL_FillRect(made, nullptr, colour);
        return std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>(made, SDL_FreeSurface);
    };
    // An L of two arms, 2 pixels wide.
    const TPoint corner[] = {{4, 4}, {6, 4}, {6, 8}, {10, 8}, {10, 10}, {4, 10}, {4, 4}};
    const auto source = surface(0xFFFFFF), destination = surface(0);
    SDL_Rect place{0, 0, 0, 0};
    EXPECT_EQ(PolygonBlit(source.get(), destination.get(), &place, corner, 6), 0);
    std::string picture;
    for (int y = 0; y < 7; ++y) {
        const auto* row = reinterpret_cast<const Uint32*>(static_cast<const char*>(destination->pixels) +
                                                          y * destination->pitch);
        for (int x = 0; x < 7; ++x) picture += row[x] ? '#' : '.';
        picture += '\n';
    }
    EXPECT_EQ(picture, "##.....\n##.....\n##.....\n##.....\n######.\n######.\n.......\n");
    EXPECT_EQ(PolygonBlit(source.get(), nullptr, &place, corner, 6), -1);
}

}  // namespace
