#include "variants/station-1024/artwork/wheel_parts.h"

#include "station/screen/board_graphics.h"

namespace screen1024 {

// With two zeros the keys and the sectors of one name lie on opposite sides of the wheel.
const std::vector<WheelPart>& WheelParts(bool doubleZero) {
    static const std::vector<WheelPart> single{
        {"ZERO GAME", "btnZerroGame", PATTERN_ZERO_GAME, BUTTON_TRACK_ZERO_GAME, PATTERN_TRACK_ZERO_GAME},
        {"BIG SERIES", "btnBigSeries", PATTERN_BIG_SERIES, BUTTON_TRACK_BIG_SERIES, PATTERN_TRACK_BIG_SERIES},
        {"ORPHANS", "btnOrphans", PATTERN_ORPHANS, BUTTON_TRACK_ORPHANS, PATTERN_TRACK_ORPHANS},
        {"SERIES 5/8", "btnSeries58", PATTERN_SERIE_58, BUTTON_TRACK_SERIE_58, PATTERN_TRACK_SERIE_58},
    };
    static const std::vector<WheelPart> twofold{
        {"DOUBLE ZERO", "btnBigSeries", PATTERN_BIG_SERIES, BUTTON_TRACK_SERIE_58, PATTERN_TRACK_SERIE_58},
        {"SINGLE ZERO", "btnSeries58", PATTERN_SERIE_58, BUTTON_TRACK_BIG_SERIES, PATTERN_TRACK_BIG_SERIES},
        {"ORPHANS", "btnOrphans", PATTERN_ORPHANS, BUTTON_TRACK_ORPHANS, PATTERN_TRACK_ORPHANS},
    };
    return doubleZero ? twofold : single;
}

TNumberSet NumbersOf(EBetPattern pattern, bool doubleZero) {
    TNumberSet numbers = 0;
    for (const TCell& cell : PatternCells(pattern, doubleZero))
        numbers |= BetCells(doubleZero).Numbers(cell.X, cell.Y);
    return numbers;
}

}  // namespace screen1024
