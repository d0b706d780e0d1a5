#pragma once

#include <string>

#include "station/game/bets/composite_bets.h"

// Cells as a croupier names them: "0", "00", "17/20", "0/2/3", and by their kind when they cover many
// numbers.
inline std::string NumberName(int number) {
    return number == NUMBER_DOUBLE_ZERO ? "00" : std::to_string(number);
}

inline std::string CellName(TCell cell, bool doubleZero) {
    std::string name;
    const TNumberSet numbers = BetCells(doubleZero).Numbers(cell.X, cell.Y);
    for (int number : {0, 37}) {
        if (numbers >> number & 1) name += (name.empty() ? "" : "/") + NumberName(number);
    }
    for (int number = 1; number <= 36; ++number) {
        if (numbers >> number & 1) name += (name.empty() ? "" : "/") + NumberName(number);
    }
    return name;
}

inline std::string CellNames(const TCells& cells, bool doubleZero) {
    std::string names;
    for (const TCell& cell : cells) names += (names.empty() ? "" : " ") + CellName(cell, doubleZero);
    return names;
}
