#pragma once

#include "station/game/bets/bet_cells.h"
#include "station/game/bets/bet_stake.h"

// What the bets of a board win and what its limits allow. Amounts are credits; the stake's limits are virtual
// credits, each worth `coefficient` credits.

// The payout of every kind of bet, the stake included.
extern const int PAY_FACTORS[BET_TYPES];

long long TotalBet(const TBetStake& stake);
long long TotalLastGameBet(const TBetStake& stake);  // virtual credits
int CountBets(const TBetStake& stake);

long long WinOfCell(const TBetStake& stake, const TBetField& field);
long long WinOfNumber(const TBetStake& stake, const TBetCells& cells, int number);
long long HighestWin(const TBetStake& stake, const TBetCells& cells);

// For any bet. A rest that isn't is no credit to play with.
bool IsEnoughToBet(const TBetStake* stake, long long credits, long long coefficient);
bool IsBelowMinimum(const TBetStake& stake, const TBetField& field, long long amount, long long coefficient);
bool IsAboveMaximum(const TBetStake& stake, const TBetField& field, long long amount, long long coefficient);
// What may still be added to the cell; -1 when nothing limits it.
long long RoomOnCell(const TBetStake& stake, const TBetField& field, long long coefficient);
