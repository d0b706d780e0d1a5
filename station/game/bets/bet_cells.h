#pragma once

#include <cstdint>
#include <vector>

#include "link/wheel_order.h"
#include "station/game/bets/bet_stake.h"

constexpr int NUMBER_ZERO = 0;
constexpr int NUMBERS = 38;

using TNumberSet = uint64_t;  // bit n stands for number n

struct TCell {
    int X = -1;
    int Y = -1;
    bool operator==(const TCell& other) const { return X == other.X && Y == other.Y; }
};

// The betting board of one game: what every cell is and covers, and the order of the numbers on the wheel.
class TBetCells {
public:
    explicit TBetCells(bool doubleZero);

    static bool IsOnGrid(int x, int y) { return x >= 0 && x < BET_COLUMNS && y >= 0 && y < BET_ROWS; }
    EBetType Type(int x, int y) const { return IsOnGrid(x, y) ? cells[x][y].Type : BET_NONE; }
    TNumberSet Numbers(int x, int y) const { return IsOnGrid(x, y) ? cells[x][y].Numbers : 0; }
    // Every cell that wins with the number.
    const std::vector<TCell>& CellsWith(int number) const;
    bool HasNumber(int number) const { return number >= 0 && number < NumbersOnWheel(doubleZero); }
    TCell CellOfNumber(int number) const;  // (-1, -1) when the game has no such number

    // The wheel, clockwise. An index one round too far either way is taken back once.
    int WheelIndex(int number) const;  // -1 when it isn't on the wheel
    int NumberAtWheelIndex(int index) const;
    // The racetrack's caval of the number and the next one clockwise.
    TCell TrackCavalFrom(int number) const;

private:
    struct TCover {
        EBetType Type = BET_NONE;
        TNumberSet Numbers = 0;
    };

    const bool doubleZero;
    TCover cells[BET_COLUMNS][BET_ROWS];
    std::vector<TCell> cellsWith[NUMBERS];
};

const TBetCells& BetCells(bool doubleZero);

// With the values that "numToColor" answers.
enum class TNumberColor { None = -1, Black = 0, Red = 1, Green = 3 };

TNumberColor NumberColor(int number);  // None for what is no number of a wheel
