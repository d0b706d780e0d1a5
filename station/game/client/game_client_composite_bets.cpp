#include <algorithm>
#include <cstdio>

#include "framework/action_names.h"
#include "framework/application.h"
#include "station/data/game_db_srv.h"
#include "station/game/bets/bets.h"
#include "station/game/client/game_client_object.h"
#include "station/screen/board_graphics.h"

namespace {

constexpr int PENDING_TIME = 5000;  // ms in which the player may choose a number
constexpr int MAX_LATERAL = 10;
constexpr int MAX_DISTANCE = 17;  // further away the two sides of the wheel meet
constexpr uint32_t NEIGHBOURS_RESET_TIME = 20000;
constexpr uint32_t GROW_RESET_TIME = 1100;

}  // namespace

void TGameClientObject::StartGroupBet() {
    if (BettingChipValue == CHIP_ERASER) SelectDefaultChip();
    TakeUndoSnap();
    pApplication->PlaySound("bet_place_group.wav");
}

int TGameClientObject::PlaceChips(const TCells& cells) {
    int result = 0;
    for (const TCell& cell : cells) result |= _AddBet(cell.X, cell.Y, BettingChipValue);
    return result;
}

int TGameClientObject::PlaceCells(const TCells& cells) {
    if (!AreBetsAllowed()) return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
    OnFunctionPendingClear();
    StartGroupBet();
    SetCurrentBet(-1, -1);
    const int result = PlaceChips(cells);
    Raise(Action::ToggleTrackMode);
    return result;
}

int TGameClientObject::PlacePattern(EBetPattern pattern) {
    return PlaceCells(PatternCells(pattern, IsDoubleZero));
}

int TGameClientObject::TrackBigSeries(bool cavals) {
    return PlacePattern(cavals ? PATTERN_TRACK_BIG_SERIES : PATTERN_TRACK_BIG_SERIES_NUMBERS);
}

int TGameClientObject::TrackZerroGame(bool cavals) {
    if (IsDoubleZero) std::puts("TODO: DBLZERO ZEROGAME TRACK");
    return PlacePattern(cavals ? PATTERN_TRACK_ZERO_GAME : PATTERN_TRACK_ZERO_GAME_NUMBERS);
}

int TGameClientObject::TrackOrphans(bool cavals) {
    return PlacePattern(cavals ? PATTERN_TRACK_ORPHANS : PATTERN_TRACK_ORPHANS_NUMBERS);
}

int TGameClientObject::TrackSerie58(bool cavals) {
    return PlacePattern(cavals ? PATTERN_TRACK_SERIE_58 : PATTERN_TRACK_SERIE_58_NUMBERS);
}

int TGameClientObject::ColdNumbers(int count) {
    if (!AreBetsAllowed()) return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
    if (const int failed = pGameDBSrv->LoadHotCold(TGameDBSrv::GAMES_FOR_HOT_AND_COLD)) return failed;
    std::vector<int> numbers = pGameDBSrv->WinNumbers;  // the rarest first
    numbers.resize(std::clamp<size_t>(count, 0, numbers.size()));
    return PlaceCells(NumberCells(numbers, IsDoubleZero));
}

int TGameClientObject::HotNumbers(int count) {
    if (!AreBetsAllowed()) return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
    if (const int failed = pGameDBSrv->LoadHotCold(TGameDBSrv::GAMES_FOR_HOT_AND_COLD)) return failed;
    std::vector<int> numbers(pGameDBSrv->WinNumbers.rbegin(), pGameDBSrv->WinNumbers.rend());
    numbers.resize(std::clamp<size_t>(count, 0, numbers.size()));
    return PlaceCells(NumberCells(numbers, IsDoubleZero));
}

// --- Bets around a number that the player touches, before or after choosing the bet

bool TGameClientObject::IsCurrentCellNumber() {
    return pBets->getBetType(currentBet.X, currentBet.Y) == BET_PLAIN;
}

int TGameClientObject::CurrentNumber() {
    return pBets->GetNumberFromXY(currentBet.X, currentBet.Y);
}

int TGameClientObject::WrongNumber() {
    Raise(Action::ClientWrongBetTypeNoneGiven, (currentBet.X & 0xFF) | (currentBet.Y & 0xFF) << 8);
    return -2;
}

int TGameClientObject::WaitForNumber(bool& pending, int lastButton) {
    const bool wasPending = pending;
    OnFunctionPendingClear();
    if (wasPending) return WrongNumber();
    pending = true;
    HighestAwaitedNumber = lastButton;
    if (Board()) {
        for (int number = 0; number <= lastButton; ++number)
            Board()->setButtonState(static_cast<EBoardButtons>(number), BUTTON_MARK);
        Board()->setChipsTransparent(PENDING_TIME);
    }
    pPendingClearTask->Enable();
    return -2;
}

void TGameClientObject::OnFunctionPendingClear() {
    pPendingClearTask->Disable();
    if ((FinaliPending || LateralPending || MaxBetPending || MagicRingPending) && Board()) {
        Board()->clearButtonsMarkedAll();
        Board()->setChipsOpaque();
    }
    FinaliPending = LateralPending = MaxBetPending = MagicRingPending = false;
    HighestAwaitedNumber = -1;
}

int TGameClientObject::Finali() {
    if (!AreBetsAllowed()) return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
    StartGroupBet();
    const int number = CurrentNumber();
    if (!IsCurrentCellNumber() || number == NUMBER_DOUBLE_ZERO) return WaitForNumber(FinaliPending, 9);
    const bool digitExpected = FinaliPending;
    OnFunctionPendingClear();
    if (digitExpected && number > 9) return WrongNumber();

    std::vector<int> numbers = FinalsOf(number);
    const int present = GetBet(currentBet.X, currentBet.Y);
    if (present != 0 && present != BettingChipValue)
        numbers.erase(std::remove(numbers.begin(), numbers.end(), number), numbers.end());
    const int result = PlaceChips(NumberCells(numbers, IsDoubleZero));
    Raise(Action::ToggleTrackMode);
    return result;
}

int TGameClientObject::MaxBet() {
    if (!AreBetsAllowed()) return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
    StartGroupBet();
    if (!IsCurrentCellNumber()) return WaitForNumber(MaxBetPending, IsDoubleZero ? 37 : 36);
    OnFunctionPendingClear();

    TCells cells = CellsAround(currentBet, IsDoubleZero);
    const auto holdsBet = [this](const TCell& cell) { return GetBet(cell.X, cell.Y) != 0; };
    if (!holdsBet(currentBet) || std::all_of(cells.begin(), cells.end(), holdsBet))
        cells.insert(cells.begin(), currentBet);
    const int result = PlaceChips(cells);
    Raise(Action::ToggleTrackMode);
    return result;
}

int TGameClientObject::MagicRing() {
    if (!AreBetsAllowed()) return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
    if (!IsCurrentCellNumber()) return WaitForNumber(MagicRingPending, IsDoubleZero ? 37 : 36);
    OnFunctionPendingClear();
    const int number = CurrentNumber();
    const int around = MaxBet();
    if (number == NUMBER_ZERO || number == NUMBER_DOUBLE_ZERO) return around;
    const int result = PlaceChips(OutsideBetsOf(number));
    Raise(Action::ToggleTrackMode);
    return result;
}

// --- Neighbours on the wheel

void TGameClientObject::RestartWidthReset(uint32_t interval) {
    pLateralResetTask->Interval = interval;
    pLateralResetTask->Enable();
}

void TGameClientObject::OnLateralWidthReset() {
    pLateralResetTask->Disable();
    LateralWidth = 1;
}

int TGameClientObject::Lateral(int count, int type) {
    if (!AreBetsAllowed()) return Refuse(Action::ClientBetsDeniedNoneGiven, -1);
    LateralType = type;
    LateralCount = count;
    if (BettingChipValue == CHIP_ERASER) SelectDefaultChip();
    TakeUndoSnap();
    if (!IsCurrentCellNumber()) return WaitForNumber(LateralPending, IsDoubleZero ? 37 : 36);
    OnFunctionPendingClear();
    pApplication->PlaySound("bet_place_group.wav");

    const int width = std::min(count, MAX_LATERAL);
    switch (type) {
        case LATERAL_NEIGHBOURS:
            // The first press bets the neighbours, the next ones the number too.
            RestartWidthReset(NEIGHBOURS_RESET_TIME);
            for (int distance = width; distance >= (LateralWidth == 1 ? 1 : 0); --distance)
                _Lateral(distance, BettingChipValue);
            ++LateralWidth;
            return 0;
        case LATERAL_SPREAD: {
            const int bet = GetBet(currentBet.X, currentBet.Y);
            if (bet <= 0) return -1;
            const int share = count < 0 || count > 30 ? 0 : bet >> count;
            if (share <= 0 || _Lateral(count, share) != 0) return 1;
            return share == 1 || count > MAX_DISTANCE ? 1 : 0;
        }
        case LATERAL_GROW: {
            RestartWidthReset(GROW_RESET_TIME);
            if (LateralWidth > width && width > 0) {
                for (int distance = LateralWidth - 1; distance >= 0; --distance)
                    _Lateral(distance, BettingChipValue);
                return 0;
            }
            if (GetBet(currentBet.X, currentBet.Y) == 0)
                _AddBet(currentBet.X, currentBet.Y, BettingChipValue);
            return _Lateral(LateralWidth++, BettingChipValue);
        }
        case LATERAL_CAVALS: {
            // The touched number first: the credit may not be enough for all.
            const int result = _Lateral(0, BettingChipValue);
            int distance = width;
            for (; distance > 1; distance -= 2) _LateralCavalTrack(distance, BettingChipValue);
            if (distance == 1) _Lateral(1, BettingChipValue);
            return result;
        }
        case LATERAL_ONLY_SIDES:
            for (int distance = width; distance >= 1; --distance) _Lateral(distance, BettingChipValue);
            return 0;
        default:
            return _Lateral(count, BettingChipValue);
    }
}

int TGameClientObject::_Lateral(int distance, int credits) {
    return PlaceBeside(distance, distance, &TBetCells::CellOfNumber, credits);
}

// A caval holds its number and the next one, so the right one begins a number earlier.
int TGameClientObject::_LateralCavalTrack(int distance, int credits) {
    return PlaceBeside(distance, distance - 1, &TBetCells::TrackCavalFrom, credits);
}

int TGameClientObject::PlaceBeside(int left, int right, TCell (TBetCells::*cellOf)(int number) const,
                                   int credits) {
    if (!IsCurrentCellNumber()) {
        WrongNumber();
        return -1;
    }
    if (left > MAX_DISTANCE) return 1;
    const TBetCells& cells = BetCells(IsDoubleZero);
    const int middle = cells.WheelIndex(CurrentNumber());
    const auto place = [&](int index) {
        const TCell cell = (cells.*cellOf)(cells.NumberAtWheelIndex(index));
        return _AddBet(cell.X, cell.Y, credits);
    };
    const int result = place(middle - left);
    return left == 0 ? result : place(middle + right);
}
