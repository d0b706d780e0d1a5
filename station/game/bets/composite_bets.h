#pragma once

#include <vector>

#include "station/game/bets/bet_cells.h"

using TCells = std::vector<TCell>;

// Bets that one press places. The Track patterns lie on the racetrack as cavals, or as single numbers.
enum EBetPattern : int {
    PATTERN_SERIE_58,
    PATTERN_ORPHANS,
    PATTERN_ZERO_GAME,
    PATTERN_BIG_SERIES,
    PATTERN_TRACK_SERIE_58,
    PATTERN_TRACK_SERIE_58_NUMBERS,
    PATTERN_TRACK_ORPHANS,
    PATTERN_TRACK_ORPHANS_NUMBERS,
    PATTERN_TRACK_ZERO_GAME,
    PATTERN_TRACK_ZERO_GAME_NUMBERS,
    PATTERN_TRACK_BIG_SERIES,
    PATTERN_TRACK_BIG_SERIES_NUMBERS,
    PATTERN_RED_LEFT_TRACK,
    PATTERN_BLACK_LEFT_TRACK,
    PATTERN_RED_RIGHT_TRACK,
    PATTERN_BLACK_RIGHT_TRACK,
    PATTERN_RED_SPLIT,
    PATTERN_BLACK_SPLIT,
    PATTERN_RED_SNAKE,
    PATTERN_BLACK_SNAKE,
    PATTERN_PRISON_BETS,
    BET_PATTERNS,
};

// One chip to a cell, in this order; a cell named twice gets two. Empty when the game hasn't got the pattern.
const TCells& PatternCells(EBetPattern pattern, bool doubleZero);

TCells NumberCells(const std::vector<int>& numbers, bool doubleZero);

// Every number that ends like this one, itself included.
std::vector<int> FinalsOf(int number);
// The inside bets around a number's cell, without the number itself.
TCells CellsAround(TCell number, bool doubleZero);
// Colour, odd or even, half and dozen of a number from 1 to 36.
TCells OutsideBetsOf(int number);
