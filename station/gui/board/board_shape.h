#pragma once

#include <SDL.h>

#include <vector>

#include "framework/my_utils.h"
#include "station/gui/drawing/screen_area.h"

// The outline of a place on the betting board, in pixels of the board.
class TBoardShape {
public:
    explicit TBoardShape(const TScreenArea& rectangle);
    explicit TBoardShape(std::vector<MyUtils::TPoint> corners);

    bool Contains(int x, int y) const;
    MyUtils::TPoint Centre() const;
    MyUtils::TPoint Origin() const { return line.front(); }  // the first corner
    const TScreenArea& Box() const { return box; }
    // What lies inside, on a surface of the box's size that is see-through elsewhere; the caller owns it.
    SDL_Surface* Cut(SDL_Surface* board) const;

private:
    int Corners() const { return static_cast<int>(line.size()) - 1; }

    std::vector<MyUtils::TPoint> line;  // the last point repeats the first
    TScreenArea box;
};
