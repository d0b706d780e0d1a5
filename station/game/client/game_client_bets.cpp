#include <climits>

#include "framework/action_names.h"
#include "framework/application.h"
#include "link/game_phases.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client_object.h"
#include "station/screen/board_graphics.h"

using namespace brix2;

namespace {

constexpr int FILL_CELL = 100000;      // more than any limit
constexpr int EMPTY_TAPS_TO_CHIP = 3;  // taps with the eraser on empty cells before a chip is offered again

}  // namespace

int TGameClientObject::_AddBet(int x, int y, int wanted) {
    if (PlayboardLock) return Refuse(Action::PlayboardLockOnNoneGiven, -41);
    if (IsPlayerLockedOut()) return Refuse(Action::ClientLockOnNoneGiven, -40);
    if (!AreBetsAllowed()) return Refuse(Action::ClientBetsDeniedNoneGiven, -10);
    const int playCredit = GetClientPlayCredit();
    if (playCredit <= 0) return Refuse(Action::ClientNotEnoughCreditNoneGiven, -20);
    if (wanted <= 0 || pBets->checkBet(x, y) != 0 || !BetCells(IsDoubleZero).Numbers(x, y)) return 0;

    const long long present = pBets->getBet(x, y);
    const int minimum = pBets->GetMinimalLimit(x, y);
    long long credits = wanted;
    // The maximum chip is worth as many whole virtual credits as there are.
    if (BettingChipValue == CHIP_MAX_BET && wanted >= CHIP_MAX_BET)
        credits = VirtualCreditToCredit(std::max(1LL, CreditToVirtualCredit(std::min(wanted, playCredit))));
    if (present + credits < minimum) credits = minimum;

    bool belowMinimum = false;
    if (credits > playCredit) {
        credits = playCredit;
        if (present + credits < minimum) {
            belowMinimum = IgnoreMinimalBetIfNoBalance != 0 && GetClientBetCredit() == 0;
            if (!belowMinimum) return Refuse(Action::ClientNotEnoughCreditNoneGiven, -20);
        }
    }
    const long long sum = present + credits;
    if (VirtualCreditToCredit(CreditToVirtualCredit(sum)) != sum)
        return Refuse(Action::ClientNotEnoughCreditNoneGiven, -20);

    const int room = pBets->GetValueToLimit(x, y);
    if (room >= 0 && credits > room) {
        credits = room;
        if (credits == 0) Raise(Action::ClientBetsLimitedMAX);
        if (present + credits < minimum) Raise(Action::ClientBetsLimitedMIN);
    }

    pBets->MinimalEnabled = !belowMinimum;
    const int refused = pBets->addBetXY(x, y, static_cast<int>(credits));
    pBets->MinimalEnabled = true;
    if (refused) return Refuse(Action::ClientBetsLimited, -1);

    TakeForBet(onTable, balance, static_cast<int>(credits));
    if (Board())
        Board()->setBet(x, y, pBets->getBet(x, y));
    else
        pApplication->WriteLog(LT_DEBUG_INFO,
                               "CRITICAL: Unable to set bet on NULL=BoardGraphics!!!!!!!!!!!!!!!!!!!!!!!!!!");
    master->SetBetFlag();
    master->SetStakeWaits(onTable.Sum() != 0);
    return 0;
}

int TGameClientObject::PlaceTouch(int x, int y, int credits) {
    const int before = pBets->getBet(x, y);
    if (_AddBet(x, y, credits) != 0 || pBets->getBet(x, y) == before) return 0;
    pApplication->PlaySound("bet_place_normal.wav");
    return 1;
}

int TGameClientObject::AddBet(int x, int y) {
    if (!AreBetsAllowed()) return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
    if (BettingChipValue == CHIP_ERASER && GetClientBetCredit() == 0) {
        SelectDefaultChip();
        return 0;
    }
    if (BettingChipValue != CHIP_ERASER || pBets->getBet(x, y) != 0) {
        EmptyTapCount = 0;
    } else if (++EmptyTapCount > EMPTY_TAPS_TO_CHIP) {
        SelectDefaultChip();
        return 0;
    }
    LateralWidth = 1;
    TakeUndoSnap();
    if (FinaliPending) return Finali();
    if (LateralPending) return Lateral(LateralCount, LateralType);
    if (MaxBetPending) return MaxBet();
    if (MagicRingPending) return MagicRing();

    if (BettingChipValue == CHIP_ERASER) {
        if (_ClrBet(x, y) != 0) return 0;
        pApplication->PlaySound("bet_clear_current.wav");
        return 1;
    }
    if (BettingChipValue == CHIP_MAX_BET) return PlaceTouch(x, y, FILL_CELL);
    if (BettingChipValue < 0) return -3;
    if (WideBet > 0 && pBets->getBetType(x, y) == BET_PLAIN) return Lateral(WideBet, LATERAL_CAVALS);
    return PlaceTouch(x, y, BettingChipValue);
}

int TGameClientObject::AddBet(int x, int y, int credits) {
    if (placer == EPlacer::STORED_BETS) return PlaceStoredBet(x, y, credits);
    LateralWidth = 1;
    if (credits == 0)
        ClrBet(x, y);
    else if (credits > 0)
        _AddBet(x, y, credits);
    return 0;
}

int TGameClientObject::_ClrBet(int x, int y) {
    if (!AreBetsAllowed()) return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
    const int bet = pBets->getBet(x, y);
    Raise(Action::ClientClearBet);
    if (bet == 0) Raise("ClientClearEmptyBet");
    SetCurrentBet(-1, -1);
    if (pBets->clrBetXY(x, y) != 0) return 1;
    GiveBackBet(onTable, bet);
    if (Board()) Board()->clrBet(x, y);
    master->SetBetFlag();
    master->SetStakeWaits(onTable.Sum() != 0);
    return 0;
}

int TGameClientObject::ClrBet(int x, int y) {
    const bool holdsBet = pBets->getBet(x, y) != 0;
    if (AreBetsAllowed() && holdsBet) TakeUndoSnap();
    if (WideBet > 0 && IsCurrentCellNumber()) {
        // Clearing moves the current cell away.
        const TBetCells& cells = BetCells(IsDoubleZero);
        const int middle = cells.WheelIndex(CurrentNumber());
        for (int distance = WideBet; distance > 0; --distance) {
            for (int index : {middle - distance, middle + distance}) {
                const TCell caval = cells.TrackCavalFrom(cells.NumberAtWheelIndex(index));
                if (pBets->getBet(caval.X, caval.Y) != 0) _ClrBet(caval.X, caval.Y);
            }
        }
    }
    if (holdsBet) pApplication->PlaySound("bet_clear_current.wav");
    return _ClrBet(x, y);
}

int TGameClientObject::ButtonClear(bool all) {
    OnFunctionPendingClear();
    const bool nothingCleared = ClrLastBet() == 1;
    if (!nothingCleared || !all) return 0;
    return ClrBets() == 0 ? 1 : -1;
}

void TGameClientObject::ClearTable() {
    Raise(Action::ClientClearBets);
    pBets->BtnClearBets();
    if (Board()) Board()->clearChips();
    SetCurrentBet(-1, -1);
    onTable = {};
    cSavedBetCredit = 0;
}

bool TGameClientObject::MayClearAll() {
    const int phase = master->GamePhase();
    const bool beforeBlow = phase >= PREPARING_BALL_STATE && phase <= BETS_ARE_CLOSING_STATE;
    return beforeBlow || !DisableClearAllAfterBlow;
}

int TGameClientObject::ClrBets() {
    if (!AreBetsOpen()) return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
    if (!MayClearAll()) return -2;
    if (pBets->Count() != 0) {
        pApplication->PlaySound("bet_clear_all.wav");
        TakeUndoSnap();
    }
    ClearTable();
    return 0;
}

bool TGameClientObject::CanTakeChipsBack() {
    return AreBetsOpen() ? MayClearAll() : isRoundInError || master->GamePhase() == GAME_PAUSED_STATE;
}

// What an interruption keeps on the table would play when the game goes on, and he has left.
void TGameClientObject::TakeChipsBack() {
    if (AreBetsOpen())
        ClrBets();
    else if (CanTakeChipsBack() && onTable.Sum() != 0)  // stored ones are the wheel's
        ClearTable();
}

int TGameClientObject::MoveBet(int x1, int y1, int x2, int y2) {
    if (!AreBetsAllowed()) return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
    TakeUndoSnap();
    LateralWidth = 1;
    const int bet = pBets->getBet(x1, y1);
    if (bet <= 0) return -1;
    _ClrBet(x1, y1);
    const int there = pBets->getBet(x2, y2);
    _AddBet(x2, y2, bet);
    const bool hadRoom = pBets->getBet(x2, y2) != there;
    if (!hadRoom) _AddBet(x1, y1, bet);
    // Where it lies now: CLEAR takes the last bet.
    hadRoom ? SetCurrentBet(x2, y2) : SetCurrentBet(x1, y1);
    return 0;
}

// --- Chips. The maximum-bet chip has the same value whatever a virtual credit is worth.

int TGameClientObject::SetBettingChipValue(int virtualCredits) {
    const int credits =
        virtualCredits == CHIP_MAX_BET
            ? CHIP_MAX_BET
            : static_cast<int>(std::min(VirtualCreditToCredit(virtualCredits), 0LL + INT_MAX));
    if (credits == BettingChipValue) return 0;
    pApplication->PlaySound("selection.wav");
    BettingChipValue = credits;
    if (credits == CHIP_ERASER) OnFunctionPendingClear();  // the next touch takes a chip away
    Raise(Action::ClientOnChipValueChange, GetBettingChipValue());
    return 0;
}

int TGameClientObject::GetBettingChipValue() {
    return BettingChipValue == CHIP_MAX_BET ? CHIP_MAX_BET
                                            : static_cast<int>(CreditToVirtualCredit(BettingChipValue));
}

void TGameClientObject::SelectDefaultChip() {
    if (pBets->pCurrentStake) SetBettingChipValue(pBets->pCurrentStake->ChipValue[1]);
}

void TGameClientObject::SetWideBet(int count) {
    if (count != WideBet) pApplication->PlaySound("selection.wav");
    WideBet = count;
}

// --- Whole boards: undo, repeat, memory

int TGameClientObject::PlaceOnEveryCell(const std::function<long long(const TBetField& field)>& credits) {
    int result = 0;
    for (int x = 0; x < BET_COLUMNS; ++x) {
        for (int y = 0; y < BET_ROWS; ++y) {
            const long long wanted = credits(*pBets->GetBetField(x, y));
            if (wanted > 0) result |= _AddBet(x, y, static_cast<int>(std::min(wanted, 0LL + INT_MAX)));
        }
    }
    return result;
}

int TGameClientObject::_restoreSnap(const THistorySnap* snap) {
    if (!snap) return -1;
    if (!AreBetsOpen()) return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
    ClearTable();
    pBets->setStake(snap->pStake->StakeValue);
    // The player may see his credits in another denomination by now, and can't bet parts of one.
    const auto inWholeCredits = [this](int bet) {
        return static_cast<int>(VirtualCreditToCredit(std::max(1LL, CreditToVirtualCredit(bet))));
    };
    int result = 0;
    for (int x = 0; x < BET_COLUMNS; ++x)
        for (int y = 0; y < BET_ROWS; ++y)
            if (const int bet = snap->Fields[x][y].Bet; bet > 0) result |= _AddBet(x, y, inWholeCredits(bet));
    Raise(Action::ToggleTrackMode);
    return result != 0 ? -1 : 2;
}

int TGameClientObject::BetsUndo() {
    if (!AreBetsOpen()) return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
    if (BettingChipValue == CHIP_ERASER) SelectDefaultChip();
    const THistorySnap* snap = undoHistory->getUndoSnap(true);
    if (snap && snap->IsUpToDate(pBets->pCurrentStake))  // of a touch that was refused
        snap = undoHistory->getUndoSnap(true);
    if (!snap) return -1;
    pApplication->PlaySound("bet_clear_current.wav");
    return _restoreSnap(snap);
}

int TGameClientObject::RepeatBets() {
    if (!AreBetsAllowed()) return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
    if (BettingChipValue == CHIP_ERASER) SelectDefaultChip();
    TakeUndoSnap();
    pApplication->PlaySound("bet_repeat.wav");
    const bool doubleThem = GetClientBetCredit() != 0;
    const int result = PlaceOnEveryCell([&](const TBetField& field) {
        return doubleThem ? field.Bet : VirtualCreditToCredit(field.LastGameBet);
    });
    Raise(Action::ToggleTrackMode);
    return result != 0 ? -2 : 1;
}

int TGameClientObject::RepeatSnap(const THistorySnap* snap) {
    if (!AreBetsOpen()) return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
    if (!snap) return -1;
    TakeUndoSnap();
    pApplication->PlaySound("bet_repeat.wav");
    return _restoreSnap(snap);
}

int TGameClientObject::RepeatBetsFromPreviousGame() {
    return RepeatSnap(gameHistory->getLastSnap());
}

int TGameClientObject::RepeatBetsFromGame(long gameId) {
    return RepeatSnap(gameHistory->getSnapByID(static_cast<int>(gameId)));
}

int TGameClientObject::GetBetsValueFromGame(long gameId) {
    const THistorySnap* snap = gameHistory->getSnapByID(static_cast<int>(gameId));
    return snap ? snap->TotalBet : 0;
}

int TGameClientObject::MemoryGame() {
    if (pBets->Count() > 0) {
        // After a lost game the table looks empty, and he wants his pattern back.
        if (GetClientBetCredit() == 0 && cWinCredit == 0)
            return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
        pApplication->PlaySound("bet_store_to_memory.wav");
        pBets->ClearMemory();
        pBets->StoreInMemory();
        return 1;
    }
    TakeUndoSnap();
    const int result =
        PlaceOnEveryCell([&](const TBetField& field) { return VirtualCreditToCredit(field.MemoryBet); });
    Raise(Action::ToggleTrackMode);
    if (pBets->Count() != 0) pApplication->PlaySound("bet_restore_from_memory.wav");
    if (result != 0) return -1;
    return pBets->Count() != 0 ? 2 : 0;
}
