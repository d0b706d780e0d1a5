#pragma once

constexpr int BET_COLUMNS = 26;  // x
constexpr int BET_ROWS = 11;     // y
constexpr int TABLE_ROWS = 9;    // the others are the racetrack's neighbour bets

enum EBetType : int {
    BET_NONE = 0,
    BET_PLAIN = 1,
    BET_CAVAL = 2,
    BET_TRANSVERSAL = 3,
    BET_CARRE = 4,
    BET_FIFTH = 5,
    BET_SIXAIN = 6,
    BET_LINE = 7,
    BET_THIRD = 8,
    BET_COLOUR = 9,
    BET_ODD_EVEN = 10,
    BET_HALF = 11,
    BET_TYPES = 12,
};

// One cell of the betting board.
struct TBetField {
    int Bet = 0;      // credits
    int Win = 0;      // credits, of the last winning number
    int PrevBet = 0;  // credits, before the last change
    int Type = BET_NONE;
    int LastGameBet = 0;  // virtual credits
    int MemoryBet = 0;    // virtual credits
    int PossibleWin = 0;  // credits
};

// One complete configuration of the board: its cells, limits and chips. Limits are in virtual credits, 0 is
// off.
struct TBetStake {
    int StakeValue = 0;  // the minimum on a plain number, by which a stake is chosen
    TBetField Fields[BET_COLUMNS][BET_ROWS];
    int MaxBet[BET_TYPES] = {};
    int PayFactor[BET_TYPES] = {};  // the stake included
    int MinBet[BET_TYPES] = {};
    int BetMaxPB = 0;
    int MaxBetsCountOnTable = 0;
    int MaxWinPB = 0;
    int ChipValue[6] = {};  // credits
};
