#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

#include "station/screen/player_screen_places.h"
#include "tests/station/screen/trial_board.h"

namespace {

constexpr int NUMBERS = 38;
constexpr int CHIP = 5;

bool IsNear(const TScreenPolygon& outline, int x, int y) {
    std::vector<MyUtils::TPoint> corners;
    for (const TScreenPoint& corner : outline) corners.push_back({corner.x, corner.y});
    const TBoardShape shape(std::move(corners));
    for (const int dx : {-7, 0, 7})
        for (const int dy : {-7, 0, 7})
            if (shape.Contains(x + dx, y + dy)) return true;
    return false;
}

int Distance(const TScreenArea& area, int x, int y) {
    return std::max({0, area.x - x, x - area.x - area.width, area.y - y, y - area.y - area.height});
}

// What a player expects a chip at that place to cover, from the drawn places alone.
bool LooksCovered(bool track, int number, int x, int y) {
    if (track) {
        for (const TTrackSegmentPlace& place : TRACK_SEGMENT_PLACES)
            if (place.button == number) return IsNear(place.shape, x, y);
    }
    for (const TBoardButtonPlace& place : TABLE_BUTTON_PLACES) {
        if (place.button != number) continue;
        TScreenArea area = place.area;
        const bool onEdge = y < 460 || (y > 700 && y < 730);  // a chip there takes the whole street
        if (onEdge) area = {area.x, 444, area.width, 272};
        return Distance(area, x, y) <= (onEdge ? 20 : 8);
    }
    return false;
}

struct TPlayed {
    TTrialBoard board;
    TOpenBoard::TView& view;
    const bool track;

    explicit TPlayed(bool track) : view(board.Board->View(track)), track(track) {
        board.Raise("ToggleTrackMode", track ? 1 : 2);
    }
    void NextGame() {
        board.Raise("SAPrepareClientEnter");
        board.Game.Client.PrepareForBets();
        board.Game.Client.AllowBets();
    }
    std::vector<bool> Lit(bool (TBoardButton::*look)() const) const {
        std::vector<bool> lit;
        for (int number = 0; number < NUMBERS; ++number) lit.push_back((view.Buttons[number].get()->*look)());
        return lit;
    }
};

void CheckCell(TPlayed& played, int x, int y) {
    TTrialBoard& board = played.board;
    THotSpot& spot = *played.view.Spots[x][y];
    const int screenX = spot.GetSnapX() + TBoardGraphics::pbX;
    const int screenY = spot.GetSnapY() + TBoardGraphics::pbY;
    board.Frame();
    const int cloth = board.Pixel(screenX, screenY + 14);

    board.Finger(SDL_MOUSEBUTTONDOWN, screenX, screenY);
    const std::vector<bool> highlighted = played.Lit(&TBoardButton::IsHigh);
    board.Finger(SDL_MOUSEBUTTONUP, screenX, screenY);

    ASSERT_EQ(board.Game.Bets.getBet(x, y), CHIP);
    EXPECT_EQ(board.Game.Bets.Count(), CHIP) << "and nowhere else";
    board.Frame();
    EXPECT_NE(board.Pixel(screenX, screenY + 14), cloth) << "the chip lies under the finger";

    const bool isOutside = x == 25 || y == 7 || y == 8;
    int covered = -1, uncovered = -1;
    for (int number = 0; number < NUMBERS; ++number) {
        const bool pays = board.Game.Bets.CalculatePossibleWinCredits(number) > 0;
        EXPECT_EQ(highlighted[number], pays) << "number " << number;
        if (!isOutside || played.track) {
            EXPECT_EQ(LooksCovered(played.track, number, screenX, screenY), pays) << "number " << number;
        }
        (pays ? covered : uncovered) = number;
    }

    for (const int winner : {covered, uncovered}) {
        board.Win(winner);
        EXPECT_EQ(spot.GetLook(), winner == covered ? TChipLook::Won : TChipLook::Lost)
            << "number " << winner;
        const std::vector<bool> won = played.Lit(&TBoardButton::IsWon);
        EXPECT_TRUE(won[winner]);
        EXPECT_EQ(std::count(won.begin(), won.end(), true), 1);
        board.Raise("SAGameInitExit");
        board.Raise("SACloseBetsEnter");
    }
    played.NextGame();
    EXPECT_TRUE(spot.IsEmpty());
}

// The touch, the bet, the chip's place, the numbers that light up and the look after the win all tell the
// same.
TEST(BoardCells, WhatIsTouchedIsBetShownAndPaid) {
    for (const bool track : {false, true}) {
        TPlayed played(track);
        int cells = 0;
        for (int x = 0; x < BET_COLUMNS; ++x) {
            for (int y = 0; y < BET_ROWS; ++y) {
                if (!played.view.Spots[x][y]) continue;
                SCOPED_TRACE((track ? "racetrack " : "table ") + std::to_string(x) + "," + std::to_string(y));
                CheckCell(played, x, y);
                ++cells;
            }
        }
        EXPECT_EQ(cells, track ? 76 : 183);
    }
}

}  // namespace
