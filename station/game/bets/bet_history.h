#pragma once

#include <deque>

#include "station/game/bets/bet_stake.h"

class TBets;

// A copy of the whole board.
struct THistorySnap {
    explicit THistorySnap(TBetStake* stake, int id);

    bool IsUpToDate(const TBetStake* current) const;  // the same bets lie on the board

    TBetField Fields[BET_COLUMNS][BET_ROWS];
    TBetStake* pStake;  // not owned
    int TotalBet = 0;   // credits
    int SnapID;         // the game's id in the history of games
};

// The last boards, oldest first, with a cursor for undo and redo. Snapshots stay ours until the next change.
class TBetHistory {
public:
    TBetHistory(TBets* bets, int maxSnaps) : pBets(bets), maxSnaps(maxSnaps) {}

    // Saves the board behind the cursor; an unchanged board is saved once unless forced.
    void CreateSnap(int id, bool force);
    const THistorySnap* getUndoSnap(bool move);
    const THistorySnap* getRedoSnap(bool move);
    const THistorySnap* getLastSnap() const;
    const THistorySnap* getSnapByID(int id) const;  // the oldest with that id
    void DropLastSnap();
    void ClearHistory();

private:
    const THistorySnap* At(int index) const;

    TBets* pBets;
    const int maxSnaps;
    int position = 0;
    std::deque<THistorySnap> snaps;
};
