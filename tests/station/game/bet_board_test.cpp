#include <gtest/gtest.h>

#include <map>
#include <set>
#include <sstream>

#include "station/game/bets/bet_rules.h"
#include "tests/station/game/board_text.h"

namespace {

using CellSet = std::set<std::pair<int, int>>;

CellSet WinningCells(int number, bool doubleZero) {
    CellSet cells;
    for (const TCell& cell : BetCells(doubleZero).CellsWith(number)) cells.insert({cell.X, cell.Y});
    return cells;
}

// The types of every cell, one row to a line.
const char* TYPES[BET_ROWS] = {"0 4 3 6 3 6 3 6 3 6 3 6 3 6 3 6 3 6 3 6 3 6 3 6 3 0",
                               "0 2 1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 7",
                               "0 3 2 4 2 4 2 4 2 4 2 4 2 4 2 4 2 4 2 4 2 4 2 4 2 0",
                               "1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 7",
                               "0 3 2 4 2 4 2 4 2 4 2 4 2 4 2 4 2 4 2 4 2 4 2 4 2 0",
                               "0 2 1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 2 1 7",
                               "0 4 3 6 3 6 3 6 3 6 3 6 3 6 3 6 3 6 3 6 3 6 3 6 3 0",
                               "0 0 0 11 0 0 0 10 0 0 0 9 0 0 0 9 0 0 0 10 0 0 0 11 0 0",
                               "0 0 0 0 0 8 0 0 0 0 0 0 0 8 0 0 0 0 0 0 0 8 0 0 0 0",
                               "2 2 2 2 2 2 2 2 2 2 2 2 2 2 2 2 2 2 2 2 2 2 2 2 2 2",
                               "2 2 2 2 2 2 2 2 2 2 2 2 0 0 0 0 0 0 0 0 0 0 0 0 0 0"};

TEST(BetBoard, EveryCellHasItsKind) {
    for (bool doubleZero : {false, true}) {
        const std::map<std::pair<int, int>, int> differences = {{{0, 1}, 1}, {{0, 3}, 2}, {{0, 5}, 1},
                                                                {{1, 0}, 5}, {{1, 3}, 3}, {{1, 6}, 5}};
        for (int y = 0; y < BET_ROWS; ++y) {
            std::istringstream row(TYPES[y]);
            for (int x = 0; x < BET_COLUMNS; ++x) {
                int type;
                row >> type;
                if (doubleZero && differences.count({x, y})) type = differences.at({x, y});
                EXPECT_EQ(BetCells(doubleZero).Type(x, y), type)
                    << x << "," << y << " double zero " << doubleZero;
            }
        }
    }
}

// Whatever a player bets on, the house keeps only the zeros: numbers covered times payout is 36, and 35 on
// the five.
TEST(BetBoard, EveryBetPaysFairly) {
    for (bool doubleZero : {false, true}) {
        for (int x = 0; x < BET_COLUMNS; ++x) {
            for (int y = 0; y < BET_ROWS; ++y) {
                const EBetType type = BetCells(doubleZero).Type(x, y);
                const int covered = __builtin_popcountll(BetCells(doubleZero).Numbers(x, y));
                if (covered == 0) continue;
                EXPECT_EQ(covered * PAY_FACTORS[type], type == BET_FIFTH ? 35 : 36)
                    << CellName({x, y}, doubleZero) << " double zero " << doubleZero;
            }
        }
    }
}

TEST(BetBoard, NumbersWinWithTheCellsAroundThem) {
    EXPECT_EQ(WinningCells(0, false),
              (CellSet{{0, 3}, {1, 1}, {1, 3}, {1, 5}, {1, 2}, {1, 4}, {1, 0}, {1, 6}, {10, 10}, {0, 9}}));
    EXPECT_EQ(WinningCells(37, true),
              (CellSet{{0, 1}, {1, 1}, {0, 3}, {1, 2}, {1, 3}, {1, 0}, {1, 6}, {18, 9}, {19, 9}}));
    EXPECT_EQ(
        WinningCells(2, false),
        (CellSet{{2, 3}, {2, 2}, {2, 4}, {3, 3}, {1, 3}, {5, 9}, {6, 9}, {3, 2},  {3, 4},  {1, 0}, {1, 6},
                 {2, 0}, {2, 6}, {1, 2}, {1, 4}, {3, 0}, {3, 6}, {5, 8}, {25, 3}, {11, 7}, {7, 7}, {3, 7}}));
    EXPECT_TRUE(WinningCells(37, false).empty());
}

TEST(BetBoard, WheelNeighboursWrapAround) {
    EXPECT_EQ(BetCells(false).NumberAtWheelIndex(-1), 26);
    EXPECT_EQ(BetCells(true).NumberAtWheelIndex(-1), 1);
    EXPECT_EQ(BetCells(false).NumberAtWheelIndex(37), 0);
    for (bool doubleZero : {false, true}) {
        for (int number = 0; number < (doubleZero ? 38 : 37); ++number) {
            const TBetCells& cells = BetCells(doubleZero);
            const int next = cells.NumberAtWheelIndex(cells.WheelIndex(number) + 1);
            const TCell caval = cells.TrackCavalFrom(number);
            EXPECT_EQ(cells.Numbers(caval.X, caval.Y), TNumberSet(1) << number | TNumberSet(1) << next)
                << number;
        }
    }
}

struct TPatternCase {
    const char* Name;
    EBetPattern Pattern;
    const char* SingleZero;
    const char* DoubleZero;
};

const TPatternCase PATTERNS[] = {
    {"tiers", PATTERN_SERIE_58, "5/8 10/11 13/16 23/24 27/30 33/36", "0 2 4/7 9 11/14 16 23/26 30 28 35"},
    {"orphans", PATTERN_ORPHANS, "1 6/9 14/17 17/20 31/34", "5/6 17/18/20/21 19/22 32/33"},
    {"zero game", PATTERN_ZERO_GAME, "26 0/3 12/15 32/35", "00 1 10/13 24/27 36"},
    {"big series", PATTERN_BIG_SERIES, "0/2/3 0/2/3 25/26/28/29 25/26/28/29 4/7 12/15 18/21 19/22 32/35",
     "00/3 1 8 12/15 10/13 24/27 25 29 36"},
    {"tiers on the track", PATTERN_TRACK_SERIE_58, "16/33 5/24 10/23 8/30 11/36 13/27",
     "3/15 24/36 1/13 00 10/27 25/29 8/12"},
    {"orphans on the track", PATTERN_TRACK_ORPHANS, "9/31 14 1/20 17/34 6/34",
     "21/33 6/18 19/31 20/32 5/17 22/34"},
    {"zero game on the track", PATTERN_TRACK_ZERO_GAME, "12/35 3/26 0 15/32", ""},
    {"big series on the track", PATTERN_TRACK_BIG_SERIES, "18/22 7/29 12/28 3/35 0/26 0/32 15/19 4/21 2/25",
     "4/16 23/35 2/14 0 9/28 26/30 7/11"},
    {"red split", PATTERN_RED_SPLIT, "9/12 18/21 16/19 27/30", "9/12 18/21 16/19 27/30"},
    {"black split", PATTERN_BLACK_SPLIT, "8/11 10/13 17/20 26/29 28/31", "8/11 10/13 17/20 26/29 28/31"},
    {"left reds", PATTERN_RED_LEFT_TRACK, "", "23 16 21 18 19 12"},
};

TEST(CompositeBets, LieWhereTheirNumbersAre) {
    for (const TPatternCase& pattern : PATTERNS) {
        EXPECT_EQ(CellNames(PatternCells(pattern.Pattern, false), false), pattern.SingleZero) << pattern.Name;
        EXPECT_EQ(CellNames(PatternCells(pattern.Pattern, true), true), pattern.DoubleZero) << pattern.Name;
    }
}

// The racetrack's three games share out the whole wheel between them, in either form.
TEST(CompositeBets, TrackGamesCoverTheWheelOnce) {
    for (bool cavals : {false, true}) {
        const std::vector<EBetPattern> games =
            cavals ? std::vector<EBetPattern>{PATTERN_TRACK_SERIE_58, PATTERN_TRACK_ORPHANS,
                                              PATTERN_TRACK_BIG_SERIES}
                   : std::vector<EBetPattern>{PATTERN_TRACK_SERIE_58_NUMBERS, PATTERN_TRACK_ORPHANS_NUMBERS,
                                              PATTERN_TRACK_BIG_SERIES_NUMBERS};
        for (bool doubleZero : {false, true}) {
            TNumberSet covered = 0;
            for (EBetPattern game : games) {
                TNumberSet own = 0;
                for (const TCell& cell : PatternCells(game, doubleZero))
                    own |= BetCells(doubleZero).Numbers(cell.X, cell.Y);
                EXPECT_EQ(covered & own, 0u) << game << " double zero " << doubleZero;
                covered |= own;
            }
            EXPECT_EQ(__builtin_popcountll(covered), doubleZero ? 38 : 37) << cavals << doubleZero;
        }
    }
}

}  // namespace
