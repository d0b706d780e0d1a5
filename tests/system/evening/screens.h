#pragma once

#include "tests/system/evening/roulette_rules.h"

// Where a finger finds things on the screens of the two builds.
namespace evening {

struct Point {
    int X, Y;
};

struct Screen {
    const char* Program;
    const char* Artwork;
    Point Size;
    Point TableFrom, TableTo;       // with the outside bets
    Point DoubleZeroCorner, Field;  // the cell (0, 0), and the size of a number's field
    Point Chips[3], Repeat, Undo, Series, CashOut;
    Point Menu;  // the corner of the attendant's keys
    Zeros Table = Zeros::Two;

    Point PlaceOf(int number) const {
        const auto [column, row] = CellOf(number, Table);
        return {DoubleZeroCorner.X + column * Field.X / 2, DoubleZeroCorner.Y + row * Field.Y / 2};
    }
};

constexpr Screen LARGE_SCREEN{
    "kv7",       "artwork",   {1280, 1024}, {100, 440},
    {1175, 905}, {55, 445},   {90, 90},     {{966, 965}, {1032, 965}, {1096, 965}},
    {1227, 769}, {1227, 862}, {58, 965},    {713, 288},
    {490, 265},
};

constexpr Screen SMALL_SCREEN{
    "kv7-1024", "artwork-1024", {1024, 768}, {86, 290},
    {935, 665}, {50, 298},      {71, 78},    {{547, 716}, {633, 716}, {719, 716}},
    {981, 574}, {981, 642},     {42, 719},   {395, 719},
    {362, 89},
};

constexpr Screen SMALL_SCREEN_WITH_ONE_ZERO = [] {
    Screen screen = SMALL_SCREEN;
    screen.CashOut = {467, 719};
    screen.Table = Zeros::One;
    return screen;
}();

}  // namespace evening
