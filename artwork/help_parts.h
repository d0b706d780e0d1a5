#pragma once

#include <functional>
#include <string>
#include <vector>

#include "artwork/canvas.h"
#include "station/screen/player_screen_places.h"

// What the help pages of all screens have in common.

constexpr Color HEADING_COLOR = BRASS_LETTERS;
constexpr Color TEXT_COLOR{0xE4DDCB};
constexpr Color DISABLED_CAPTION{0x16202E};

constexpr int HELP_PAGES = 4;

// The pages stand below each other in one picture.
struct HelpPainters {
    std::function<void(Canvas&, int page, const char* title)> frame;
    std::function<void(Canvas&)> game, bets, racetrack, keys;
};
void PaintHelpPages(Canvas& canvas, const Box& screen, const HelpPainters& painters);
std::string HelpPageNumber(int page);  // "1 / 4" for page 0

// A kind of bet, and the cell on which it is shown.
struct HelpBet {
    const char* letter;
    TScreenPoint cell;
    const char* name;
    const char* covers;
    const char* pays;
};
std::vector<HelpBet> HelpBets(bool doubleZero);

// A piece of the player's screen inside a frame, drawn at that scale around a point of the screen.
template <typename PaintPiece>
void PaintScreenPiece(Canvas& canvas, const Box& frame, Point middle, double scale, PaintPiece paintPiece) {
    {
        canvas.Rounded(frame, 6);
        const Canvas::Clip clip(canvas);
        const Canvas::Moved toMiddle(canvas, frame.CentreX(), frame.CentreY());
        cairo_scale(canvas.Context(), scale, scale);
        cairo_translate(canvas.Context(), -middle.x, -middle.y);
        paintPiece();
    }
    canvas.Hairline(frame, 6, BRASS_QUIET);
}
