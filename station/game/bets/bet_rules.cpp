#include "station/game/bets/bet_rules.h"

#include <algorithm>

const int PAY_FACTORS[BET_TYPES] = {0, 36, 18, 12, 9, 7, 6, 3, 3, 2, 2, 2};

long long TotalBet(const TBetStake& stake) {
    long long total = 0;
    for (const auto& column : stake.Fields)
        for (const TBetField& field : column) total += field.Bet;
    return total;
}

long long TotalLastGameBet(const TBetStake& stake) {
    long long total = 0;
    for (const auto& column : stake.Fields)
        for (const TBetField& field : column) total += field.LastGameBet;
    return total;
}

int CountBets(const TBetStake& stake) {
    int count = 0;
    for (const auto& column : stake.Fields)
        for (const TBetField& field : column) count += field.Bet > 0;
    return count;
}

long long WinOfCell(const TBetStake& stake, const TBetField& field) {
    return static_cast<long long>(field.Bet) * stake.PayFactor[field.Type];
}

long long WinOfNumber(const TBetStake& stake, const TBetCells& cells, int number) {
    long long win = 0;
    for (const TCell& cell : cells.CellsWith(number)) win += WinOfCell(stake, stake.Fields[cell.X][cell.Y]);
    return win;
}

long long HighestWin(const TBetStake& stake, const TBetCells& cells) {
    long long highest = 0;
    for (int number = 0; number < NUMBERS; ++number)
        highest = std::max(highest, WinOfNumber(stake, cells, number));
    return highest;
}

bool IsEnoughToBet(const TBetStake* stake, long long credits, long long coefficient) {
    return stake && credits >= std::max(1, stake->StakeValue) * coefficient;
}

bool IsBelowMinimum(const TBetStake& stake, const TBetField& field, long long amount, long long coefficient) {
    const long long minimum = stake.MinBet[field.Type] * coefficient;
    return minimum > 0 && field.Bet + amount < minimum;
}

bool IsAboveMaximum(const TBetStake& stake, const TBetField& field, long long amount, long long coefficient) {
    const int chips = CountBets(stake) + (field.Bet > 0 ? 0 : 1);
    if (stake.MaxBetsCountOnTable > 0 && chips > stake.MaxBetsCountOnTable) return true;
    if (stake.BetMaxPB > 0 && TotalBet(stake) + amount > stake.BetMaxPB * coefficient) return true;
    return stake.MaxBet[field.Type] > 0 && field.Bet + amount > stake.MaxBet[field.Type] * coefficient;
}

long long RoomOnCell(const TBetStake& stake, const TBetField& field, long long coefficient) {
    const bool tableLimited = stake.BetMaxPB > 0;
    const bool typeLimited = stake.MaxBet[field.Type] > 0;
    if (!tableLimited && !typeLimited) return -1;
    const long long table = stake.BetMaxPB * coefficient - TotalBet(stake);
    const long long type = stake.MaxBet[field.Type] * coefficient - field.Bet;
    const long long room = !typeLimited ? table : !tableLimited ? type : std::min(table, type);
    return std::max(room, 0LL);
}
