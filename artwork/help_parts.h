#pragma once

#include <vector>

#include "artwork/canvas.h"
#include "station/screen/player_screen_places.h"

// What the help pages of all screens have in common.

constexpr Color HEADING_COLOR = BRASS_LETTERS;
constexpr Color TEXT_COLOR{0xE4DDCB};
constexpr Color DISABLED_CAPTION{0x16202E};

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
