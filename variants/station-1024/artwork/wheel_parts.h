#pragma once

#include <vector>

#include "station/game/bets/composite_bets.h"

namespace screen1024 {

// A part of the wheel that has a name. What it covers and costs is asked of the game's own patterns.
struct WheelPart {
    const char* name;
    const char* key;  // that places it on the table
    EBetPattern onTable;
    int sector;  // EBoardButtons
    EBetPattern onTrack;
};
const std::vector<WheelPart>& WheelParts(bool doubleZero);

TNumberSet NumbersOf(EBetPattern pattern, bool doubleZero);

}  // namespace screen1024
