#pragma once

#include <vector>

#include "station/screen/player_screen_places.h"

// The betting board of the screen of 1024 x 768, in pixels of the screen. The touches and the pictures are
// both made from these tables.
namespace screen1024 {

constexpr TScreenArea SCREEN{0, 0, 1024, 768};
constexpr TScreenArea BOARD{0, 284, 1024, 391};
constexpr int CHIP_SIZE = 35;

// --- The table

std::vector<TBoardButtonPlace> TableButtons(bool doubleZero);
std::vector<TTableSpotPlace> TableSpots(bool doubleZero);

// --- The racetrack

struct TTrackSpot {
    TScreenPolygon touch;
    TScreenPoint chip;  // its centre, from the first corner
};

struct TPocketPlace {
    int number;
    TScreenPolygon shape;
    TTrackSpot plain;
    TTrackSpot split;          // with the next pocket
    bool isWinOnChip = false;  // in a bend the usual place of its possible win may be in another pocket
};

// A part of the wheel that one touch bets on.
struct TSectorPlace {
    int button;  // EBoardButtons
    TScreenPoint cell;
    TScreenPolygon shape;
    TScreenPolygon touch;
};

struct TRacetrackPlaces {
    TPlaces<TPocketPlace> pockets;  // clockwise from 0
    TPlaces<TSectorPlace> sectors;
};
const TRacetrackPlaces& Racetrack(bool doubleZero);

}  // namespace screen1024
