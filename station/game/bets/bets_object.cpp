#include "station/game/bets/bets_object.h"

#include <algorithm>
#include <climits>

#include "framework/action_names.h"
#include "framework/application.h"
#include "platform/clock.h"
#include "station/data/game_db_srv.h"
#include "station/game/bets/bet_rules.h"
#include "station/game/bets/stake_settings.h"
#include "station/game/client/game_client.h"

namespace {

// A bet that is taken back so shortly before a new game still counts as the last game's.
constexpr uint32_t REGRET_TIME = 2000;

// Which kind of bet sets which bit of IsNumberCovered.
constexpr int TRACK_CAVAL_BIT = 0x1000;

int CoverBit(EBetType type, int row) {
    return type == BET_CAVAL && row >= 9 ? TRACK_CAVAL_BIT : 1 << type;
}

}  // namespace

template <class Action>
void TBetsObject::ForEachField(Action action) {
    if (!pCurrentStake) return;
    for (auto& column : pCurrentStake->Fields)
        for (TBetField& field : column) action(field);
}

int TBetsObject::Load(void*) {
    pGameClient = pApplication->FindModule<TGameClient>("GameClient1");
    auto* database = pApplication->FindModule<TGameDBSrv>("GameDBSrv1");
    if (!pGameClient || !database) return 1;

    doubleZero = pApplication->GetParam("IS_DOUBLE_ZERO")->AsInteger() != 0;
    const std::string client = pApplication->GetParam("ClientIP")->AsString();
    const std::string wheel = pApplication->GetParam("RouletteIP")->AsString();

    // A station may have flags of its own that nobody has cleared.
    const bool playsStakes = DenominationMode(*database, client) == MODE_STAKES;
    pCurrentStake = nullptr;
    for (int slot = 0; slot < STAKE_SLOTS; ++slot) {
        stakes[slot].reset();
        const bool enabled =
            pApplication
                ->GetOrSetParam(wheel, "STAKE_" + std::to_string(slot) + "_ENABLE", "0", true,
                                "Stake " + std::to_string(slot + 1) + " Enable",
                                "Enable or disable current stake. If 0, the stake will not be loaded.", false)
                ->AsInteger() != 0;
        if (!enabled || !playsStakes) continue;
        stakes[slot] = std::make_unique<TBetStake>(LoadStake(*database, client, slot, doubleZero));
        if (!pCurrentStake) pCurrentStake = stakes[slot].get();
    }
    if (!pCurrentStake) {
        stakes[0] = std::make_unique<TBetStake>(LoadStake(*database, client, -1, doubleZero));
        pCurrentStake = stakes[0].get();
    }

    LimitsEnabled = MinimalEnabled = true;
    lastClear = {};
    lastClearTime = 0;
    MaxTableWin = 0;
    clearBetsNewGame();
    return 0;
}

int TBetsObject::Unload() {
    pCurrentStake = nullptr;
    for (auto& stake : stakes) stake.reset();
    return 0;
}

long long TBetsObject::Coefficient() {
    return pGameClient ? pGameClient->GetVirtualCreditCoefficient() : 1;
}

TBetField* TBetsObject::GetBetField(int x, int y) {
    return pCurrentStake && TBetCells::IsOnGrid(x, y) ? &pCurrentStake->Fields[x][y] : nullptr;
}

int TBetsObject::getBet(int x, int y) {
    const TBetField* field = GetBetField(x, y);
    return field ? field->Bet : 0;
}

int TBetsObject::getWin(int x, int y) {
    const TBetField* field = GetBetField(x, y);
    return field ? field->Win : 0;
}

int TBetsObject::getBetType(int x, int y) {
    const TBetField* field = GetBetField(x, y);
    return field ? field->Type : -1;
}

int TBetsObject::Count() {
    return pCurrentStake ? static_cast<int>(TotalBet(*pCurrentStake)) : 0;
}

int TBetsObject::CountChipsOnPlayboard() {
    return pCurrentStake ? CountBets(*pCurrentStake) : 0;
}

int TBetsObject::GetNumberXY(int number, int* x, int* y) {
    const TCell cell = Cells().CellOfNumber(number);
    if (number > NUMBER_DOUBLE_ZERO) return -1;
    *x = cell.X;
    *y = cell.Y;
    return cell.X < 0 ? -1 : 0;
}

int TBetsObject::GetNumberFromXY(int x, int y) {
    if (x == 0) return y == 1 ? NUMBER_DOUBLE_ZERO : NUMBER_ZERO;
    return x / 2 * 3 + (7 - y) / 2 - 3;
}

int TBetsObject::FindNumberIndex(int x, int y) {
    return Cells().WheelIndex(GetNumberFromXY(x, y));
}

int TBetsObject::GetNumberByIndex(int index) {
    return Cells().NumberAtWheelIndex(index);
}

int TBetsObject::CheckMinimal(int x, int y, int amount) {
    const TBetField* field = GetBetField(x, y);
    return LimitsEnabled && MinimalEnabled && field &&
           IsBelowMinimum(*pCurrentStake, *field, amount, Coefficient());
}

int TBetsObject::CheckLimit(int x, int y, int amount) {
    const TBetField* field = GetBetField(x, y);
    return LimitsEnabled && field && IsAboveMaximum(*pCurrentStake, *field, amount, Coefficient());
}

int TBetsObject::GetMinimalLimit(int x, int y) {
    const TBetField* field = GetBetField(x, y);
    if (!LimitsEnabled || !MinimalEnabled || !field) return 0;
    return static_cast<int>(
        std::clamp(pCurrentStake->MinBet[field->Type] * Coefficient(), 0LL, 0LL + INT_MAX));
}

int TBetsObject::GetValueToLimit(int x, int y) {
    const TBetField* field = GetBetField(x, y);
    if (!LimitsEnabled || !field) return -1;
    return static_cast<int>(std::min(RoomOnCell(*pCurrentStake, *field, Coefficient()), 0LL + INT_MAX));
}

int TBetsObject::addBetXY(int x, int y, int amount) {
    TBetField* field = GetBetField(x, y);
    if (!field || !Cells().Numbers(x, y)) return -1;  // a bet there could never win
    if (CheckMinimal(x, y, amount)) return 1;
    if (CheckLimit(x, y, amount)) return 2;
    if (0LL + field->Bet + amount > INT_MAX) return 2;

    const TBetField before = *field;
    field->PrevBet = field->Bet;
    field->Bet += amount;
    const long long highest = HighestWin(*pCurrentStake, Cells());
    const bool overLimit =
        LimitsEnabled && pCurrentStake->MaxWinPB > 0 && highest > pCurrentStake->MaxWinPB * Coefficient();
    if (overLimit || highest > INT_MAX || TotalBet(*pCurrentStake) > INT_MAX) {
        pApplication->WriteLog(brix2::LT_INFO, "DEBUG: MAX TABLE WIN LIMIT REACHED!!!!!!!!!!!!!!!!!");
        *field = before;
        return 2;
    }
    MaxTableWin = static_cast<int>(highest);
    return 0;
}

int TBetsObject::clrBetXY(int x, int y) {
    TBetField* field = GetBetField(x, y);
    if (!field) return -1;
    if (field->Bet == 0) return 1;
    lastClear = {x, y};
    lastClearTime = platform::Ticks();
    field->PrevBet = field->Bet;
    field->Bet = 0;
    CalculateTableMaxWinCredits();
    return 0;
}

int TBetsObject::BtnClearBets() {
    const bool empty = Count() == 0;
    ForEachField([](TBetField& field) { field.Bet = field.PrevBet = 0; });
    MaxTableWin = 0;
    return empty;
}

int TBetsObject::clearBetsNewGame() {
    if (Count() == 0) return 1;
    // What still plays is the bet as it lies there: the cleared chip may have been moved.
    const bool isInPlay = pGameClient && pGameClient->GetClientBetCredit() != 0;
    const bool regretted = !isInPlay && lastClear.X >= 0 && platform::Ticks() - lastClearTime <= REGRET_TIME;
    const TBetField* lastCleared = regretted ? GetBetField(lastClear.X, lastClear.Y) : nullptr;
    ForEachField([&](TBetField& field) {
        const int bet = &field == lastCleared ? field.PrevBet : field.Bet;
        field.LastGameBet = pGameClient ? static_cast<int>(pGameClient->CreditToVirtualCredit(bet)) : 0;
        field.Bet = field.PrevBet = 0;
    });
    MaxTableWin = 0;
    return 0;
}

void TBetsObject::clearWins() {
    ForEachField([](TBetField& field) { field.Win = 0; });
}

int TBetsObject::StoreInMemory() {
    ForEachField([this](TBetField& field) {
        field.MemoryBet = static_cast<int>(pGameClient->CreditToVirtualCredit(field.Bet));
    });
    return 0;
}

int TBetsObject::ClearMemory() {
    ForEachField([](TBetField& field) { field.MemoryBet = 0; });
    return 0;
}

int TBetsObject::Calculate(int number) {
    if (!pCurrentStake || !Cells().HasNumber(number)) return -1;
    clearWins();
    long long total = 0;
    for (const TCell& cell : Cells().CellsWith(number)) {
        TBetField& field = pCurrentStake->Fields[cell.X][cell.Y];
        field.Win = static_cast<int>(WinOfCell(*pCurrentStake, field));
        total += field.Win;
        if (field.Type == BET_PLAIN && field.Win != 0)
            pApplication->GenerateAction(Action::BetsPlainWin, field.Win);
    }
    return static_cast<int>(total);
}

int TBetsObject::CalculatePossibleWinCredits(int number) {
    if (!pCurrentStake || !Cells().HasNumber(number)) return 0;
    ForEachField([](TBetField& field) { field.PossibleWin = 0; });
    for (const TCell& cell : Cells().CellsWith(number)) {
        TBetField& field = pCurrentStake->Fields[cell.X][cell.Y];
        field.PossibleWin = static_cast<int>(WinOfCell(*pCurrentStake, field));
    }
    return static_cast<int>(WinOfNumber(*pCurrentStake, Cells(), number));
}

int TBetsObject::CalculateTableMaxWinCredits() {
    MaxTableWin = pCurrentStake ? static_cast<int>(HighestWin(*pCurrentStake, Cells())) : 0;
    return MaxTableWin;
}

int TBetsObject::IsNumberCovered(int number) {
    int kinds = 0;
    for (const TCell& cell : Cells().CellsWith(number))
        if (getBet(cell.X, cell.Y) > 0) kinds |= CoverBit(Cells().Type(cell.X, cell.Y), cell.Y);
    return kinds;
}

int TBetsObject::isPlainWin() {
    int win = 0;
    ForEachField([&](const TBetField& field) {
        if (win == 0 && field.Type == BET_PLAIN) win = field.Win;
    });
    return win;
}

int TBetsObject::CheckBetsBoardCompatibility() {
    bool fitsTable = true;
    bool fitsTrack = true;
    for (int x = 0; x < BET_COLUMNS; ++x) {
        for (int y = 0; y < BET_ROWS; ++y) {
            if (getBet(x, y) <= 0) continue;
            if (y >= TABLE_ROWS)
                fitsTable = false;
            else if (getBetType(x, y) != BET_PLAIN)
                fitsTrack = false;
        }
    }
    return (fitsTable ? FITS_TABLE : 0) | (fitsTrack ? FITS_TRACK : 0);
}

int TBetsObject::FindStake(int value) const {
    for (int slot = 0; slot < STAKE_SLOTS; ++slot)
        if (stakes[slot] && stakes[slot]->StakeValue == value) return slot;
    return -1;
}

int TBetsObject::setStake(int value) {
    const int slot = FindStake(value);
    if (slot < 0 || Count() != 0) return 0;
    pCurrentStake = stakes[slot].get();
    pApplication->GenerateAction(Action::OnBetsStakeChange, reinterpret_cast<intptr_t>(pCurrentStake));
    return 1;
}

int TBetsObject::StakeValueBeside(int value, int step) const {
    const int slot = FindStake(value);
    for (int i = 1; slot >= 0 && i < STAKE_SLOTS; ++i) {
        const int other = (slot + i * step + STAKE_SLOTS * STAKE_SLOTS) % STAKE_SLOTS;
        // Of two with one value only the first is ever played.
        if (stakes[other] && FindStake(stakes[other]->StakeValue) == other) return stakes[other]->StakeValue;
    }
    return pCurrentStake ? pCurrentStake->StakeValue : 0;
}

int TBetsObject::getMinimalStakeValueCredits() {
    int minimal = 0;
    for (const auto& stake : stakes)
        if (stake && stake->StakeValue != 0 && (minimal == 0 || stake->StakeValue < minimal))
            minimal = stake->StakeValue;
    return minimal;
}

int TBetsObject::getMaximalStakeValueCredits() {
    int maximal = 0;
    for (const auto& stake : stakes)
        if (stake) maximal = std::max(maximal, stake->StakeValue);
    return maximal;
}
