#include "variants/station-1024/board_places.h"

namespace screen1024 {
namespace {

constexpr int GRID_COLUMNS = 24;  // from 1
constexpr int GRID_ROWS = 7;      // from 0

constexpr struct {
    int button;
    TScreenPoint cell;
    TScreenArea area;
    TScreenPoint chip;  // from the corner
} OUTSIDE[] = {
    {BUTTON_DOZEN_1, {5, 8}, {85, 534, 283, 66}, {141, 30}},
    {BUTTON_DOZEN_2, {13, 8}, {369, 534, 283, 66}, {141, 30}},
    {BUTTON_DOZEN_3, {21, 8}, {654, 534, 283, 66}, {141, 30}},
    {BUTTON_LOW_HALF, {3, 7}, {85, 602, 140, 66}, {70, 30}},
    {BUTTON_EVEN, {7, 7}, {228, 602, 140, 66}, {70, 30}},
    {BUTTON_RED, {15, 7}, {369, 602, 140, 66}, {70, 30}},
    {BUTTON_BLACK, {11, 7}, {512, 602, 140, 66}, {70, 30}},
    {BUTTON_ODD, {19, 7}, {654, 602, 140, 66}, {70, 30}},
    {BUTTON_HIGH_HALF, {23, 7}, {796, 602, 140, 66}, {70, 30}},
    {BUTTON_COLUMN_3, {25, 1}, {935, 297, 70, 78}, {35, 39}},
    {BUTTON_COLUMN_2, {25, 3}, {935, 375, 70, 78}, {35, 39}},
    {BUTTON_COLUMN_1, {25, 5}, {935, 455, 70, 78}, {35, 39}},
};

TTableSpotPlace Centred(TScreenPoint cell, const TScreenArea& area) {
    return {cell, area, {area.x + area.width / 2, area.y + area.height / 2}};
}

// Strips without gaps, over the numbers and over the lines between them. The top row stands lower, so that
// its chips stay on the board.
TScreenArea GridArea(int column, int row) {
    return {68 + 71 * ((column - 1) / 2) + 36 * ((column - 1) % 2), 279 + 39 * row + (row == 0 ? 4 : 0),
            column % 2 == 1 ? 36 : 35, 39};
}

}  // namespace

std::vector<TBoardButtonPlace> TableButtons(bool doubleZero) {
    std::vector<TBoardButtonPlace> buttons{{0, {14, 297, 70, 234}}};
    if (doubleZero) buttons = {{0, {14, 415, 70, 117}}, {BUTTON_DOUBLE_ZERO, {14, 297, 70, 117}}};
    for (int number = 1; number <= 36; ++number)
        buttons.push_back({number, {86 + 71 * ((number - 1) / 3), 453 - 78 * ((number - 1) % 3), 70, 78}});
    for (const auto& bet : OUTSIDE) buttons.push_back({bet.button, bet.area});
    return buttons;
}

std::vector<TTableSpotPlace> TableSpots(bool doubleZero) {
    std::vector<TTableSpotPlace> spots{Centred({0, 3}, {12, 297, 56, 236})};
    if (doubleZero)
        spots = {Centred({0, 1}, {12, 297, 56, 88}), Centred({0, 3}, {12, 385, 56, 60}),
                 Centred({0, 5}, {12, 445, 56, 88})};
    for (int column = 1; column <= GRID_COLUMNS; ++column)
        for (int row = 0; row < GRID_ROWS; ++row)
            spots.push_back(Centred({column, row}, GridArea(column, row)));
    for (const auto& bet : OUTSIDE)
        spots.push_back({bet.cell, bet.area, {bet.area.x + bet.chip.x, bet.area.y + bet.chip.y}});
    return spots;
}

}  // namespace screen1024
