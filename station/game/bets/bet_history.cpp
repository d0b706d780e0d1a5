#include "station/game/bets/bet_history.h"

#include <algorithm>

#include "station/game/bets/bets.h"

THistorySnap::THistorySnap(TBetStake* stake, int id) : pStake(stake), SnapID(id) {
    for (int x = 0; x < BET_COLUMNS; ++x) {
        for (int y = 0; y < BET_ROWS; ++y) {
            Fields[x][y] = stake->Fields[x][y];
            TotalBet += Fields[x][y].Bet;
        }
    }
}

bool THistorySnap::IsUpToDate(const TBetStake* current) const {
    if (!current) return false;
    for (int x = 0; x < BET_COLUMNS; ++x)
        for (int y = 0; y < BET_ROWS; ++y)
            if (Fields[x][y].Bet != current->Fields[x][y].Bet) return false;
    return true;
}

void TBetHistory::CreateSnap(int id, bool force) {
    if (!pBets->pCurrentStake) return;
    while (static_cast<int>(snaps.size()) > position) snaps.pop_back();
    if (force || snaps.empty() || !snaps.back().IsUpToDate(pBets->pCurrentStake)) {
        snaps.emplace_back(pBets->pCurrentStake, id);
        if (static_cast<int>(snaps.size()) > maxSnaps) snaps.pop_front();
    }
    position = static_cast<int>(snaps.size());
}

const THistorySnap* TBetHistory::At(int index) const {
    return index >= 0 && index < static_cast<int>(snaps.size()) ? &snaps[index] : nullptr;
}

const THistorySnap* TBetHistory::getUndoSnap(bool move) {
    if (position == 0) return nullptr;
    if (move) --position;
    return At(position);
}

const THistorySnap* TBetHistory::getRedoSnap(bool move) {
    const THistorySnap* snap = At(position);
    if (snap && move) ++position;
    return snap;
}

const THistorySnap* TBetHistory::getLastSnap() const {
    return At(position - 1);
}

const THistorySnap* TBetHistory::getSnapByID(int id) const {
    const auto found = std::find_if(snaps.begin(), snaps.end(),
                                    [id](const THistorySnap& snap) { return snap.SnapID == id; });
    return found == snaps.end() ? nullptr : &*found;
}

void TBetHistory::DropLastSnap() {
    if (!snaps.empty()) snaps.pop_back();
}

void TBetHistory::ClearHistory() {
    snaps.clear();
    position = 0;
}
