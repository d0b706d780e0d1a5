#include "station/game/bets/stake_settings.h"

#include <algorithm>

#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"
#include "station/game/bets/bet_rules.h"

namespace {

struct TStakeParameter {
    const char* Name;
    int Default;
    const char* Caption;
    const char* Description;
    void (*Store)(TBetStake& stake, int value);
};

const char CHIP_DESCRIPTION[] = "Vrednost na zetonu, v kreditih. 0-zeton za brisanje, 33333-Max bet";

const TStakeParameter PARAMETERS[] = {
    {"MIN_BET_35_1", 1, "MinimalBet Plain", "Minimalna stava na stevilko 35:1",
     [](TBetStake& s, int v) { s.MinBet[BET_PLAIN] = v; }},
    {"MIN_BET_17_1", 1, "MinimalBet Caval", "Minimalna stava na dve stevilki 17:1",
     [](TBetStake& s, int v) { s.MinBet[BET_CAVAL] = v; }},
    {"MIN_BET_11_1", 1, "MinimalBet Trasvesals", "Minimalna stava na tri stevilke 11:1",
     [](TBetStake& s, int v) { s.MinBet[BET_TRANSVERSAL] = v; }},
    {"MIN_BET_8_1", 1, "MinimalBet Carres", "Minimalna stava na stiri stevilke 8:1",
     [](TBetStake& s, int v) { s.MinBet[BET_CARRE] = v; }},
    {"MIN_BET_6_1", 2, "MinimalBet Fifth", "Minimalna stava na pet stevilk 6:1 (samo pri double zero)",
     [](TBetStake& s, int v) { s.MinBet[BET_FIFTH] = v; }},
    {"MIN_BET_5_1", 2, "MinimalBet Sestins", "Minimalna stava na sest stevilk 5:1",
     [](TBetStake& s, int v) { s.MinBet[BET_SIXAIN] = v; }},
    {"MIN_BET_2_1", 3, "MinimalBet Third", "Minimalna stava na dvanajst stevilk 2:1",
     [](TBetStake& s, int v) { s.MinBet[BET_LINE] = s.MinBet[BET_THIRD] = v; }},
    {"MIN_BET_1_1", 4, "MinimalBet Half", "Minimalna stava na osemnajst stevilk 1:1",
     [](TBetStake& s, int v) { s.MinBet[BET_COLOUR] = s.MinBet[BET_ODD_EVEN] = s.MinBet[BET_HALF] = v; }},
    {"MAX_BET_35_1", 30, "MaximumBet Plain", "Maksimalna stava na eno stevilko 35:1",
     [](TBetStake& s, int v) { s.MaxBet[BET_PLAIN] = v; }},
    {"MAX_BET_17_1", 60, "MaximumBet Caval", "Maksimalna stava na dve stevilki 17:1",
     [](TBetStake& s, int v) { s.MaxBet[BET_CAVAL] = v; }},
    {"MAX_BET_11_1", 80, "MaximumBet Trasvesals", "Maksimalna stava na tri stevilke 11:1",
     [](TBetStake& s, int v) { s.MaxBet[BET_TRANSVERSAL] = v; }},
    {"MAX_BET_8_1", 120, "MaximumBet Carres", "Maksimalna stava na stiri stevilke 8:1",
     [](TBetStake& s, int v) { s.MaxBet[BET_CARRE] = v; }},
    {"MAX_BET_6_1", 240, "MaximumBet Fifth", "Maksimalna stava na pet stevilk 6:1 (samo pri double zero)",
     [](TBetStake& s, int v) { s.MaxBet[BET_FIFTH] = v; }},
    {"MAX_BET_5_1", 180, "MaximumBet Sestins", "Maksimalna stava na sest stevilk 5:1",
     [](TBetStake& s, int v) { s.MaxBet[BET_SIXAIN] = v; }},
    {"MAX_BET_2_1", 350, "MaximumBet Third", "Maksimalna stava na dvanajst stevilk 2:1",
     [](TBetStake& s, int v) { s.MaxBet[BET_LINE] = s.MaxBet[BET_THIRD] = v; }},
    {"MAX_BET_1_1", 500, "MaximumBet Half", "Maksimalna stava na osemnajst stevilk 1:1",
     [](TBetStake& s, int v) { s.MaxBet[BET_COLOUR] = s.MaxBet[BET_ODD_EVEN] = s.MaxBet[BET_HALF] = v; }},
    {"BET_MAX_PB", 1500, "Playboard maximum bet", "Maksimalna vsota vseh stav na igralni povrsini. 0=OFF",
     [](TBetStake& s, int v) { s.BetMaxPB = v; }},
    {"MAX_BETS_COUNT_ON_TABLE", 70, "Max chips on table", "Maksimalno število žetonov na tabli. 0=OFF",
     [](TBetStake& s, int v) { s.MaxBetsCountOnTable = v; }},
    {"MAX_WIN_PB", 0, "Max Table Win",
     "Omejitev stav glede na maksimalni mozni dobitek, omejitev je aktivna ze pri postavitvi stav. 0=OFF.",
     [](TBetStake& s, int v) { s.MaxWinPB = v; }},
    {"CHIP_1_VALUE", 0, "Chip 1 Value", CHIP_DESCRIPTION, [](TBetStake& s, int v) { s.ChipValue[0] = v; }},
    {"CHIP_2_VALUE", 1, "Chip 2 Value", CHIP_DESCRIPTION, [](TBetStake& s, int v) { s.ChipValue[1] = v; }},
    {"CHIP_3_VALUE", 2, "Chip 3 Value", CHIP_DESCRIPTION, [](TBetStake& s, int v) { s.ChipValue[2] = v; }},
    {"CHIP_4_VALUE", 5, "Chip 4 Value", CHIP_DESCRIPTION, [](TBetStake& s, int v) { s.ChipValue[3] = v; }},
    {"CHIP_5_VALUE", 10, "Chip 5 Value", CHIP_DESCRIPTION, [](TBetStake& s, int v) { s.ChipValue[4] = v; }},
    {"CHIP_6_VALUE", 33333, "Chip 6 Value", CHIP_DESCRIPTION,
     [](TBetStake& s, int v) { s.ChipValue[5] = v; }},
};

}  // namespace

int DenominationMode(TGameDBSrv& database, const std::string& clientIP) {
    return static_cast<int>(
        database.ReadOrAddNumber(clientIP, "DENOMINATION_MODE", MODE_SINGLE, "DenominationMode",
                                 "0-Single, 1-MultiDenomination, 2-Stakes", DEFAULT_LANGUAGE));
}

std::string StakePrefix(int slot) {
    return slot < 0 ? "" : "STAKE" + std::to_string(slot) + "_";
}

int StakeDefault(const std::string& name) {
    for (const TStakeParameter& parameter : PARAMETERS)
        if (name == parameter.Name) return parameter.Default;
    return 0;
}

TBetStake LoadStake(TGameDBSrv& database, const std::string& clientIP, int slot, bool doubleZero) {
    TBetStake stake;
    const TBetCells& cells = BetCells(doubleZero);
    for (int x = 0; x < BET_COLUMNS; ++x)
        for (int y = 0; y < BET_ROWS; ++y) stake.Fields[x][y].Type = cells.Type(x, y);
    std::copy(std::begin(PAY_FACTORS), std::end(PAY_FACTORS), stake.PayFactor);

    const std::string prefix = StakePrefix(slot);
    database.InTransaction([&] {
        for (const TStakeParameter& parameter : PARAMETERS) {
            int64_t value = parameter.Default;
            database.ReadOrAddParamPS(clientIP, prefix + parameter.Name, &value, nullptr, parameter.Default,
                                      nullptr, parameter.Caption, parameter.Description, PARAMETER_LANGUAGE);
            parameter.Store(stake, static_cast<int>(value));
        }
        return 0;
    });
    stake.StakeValue = stake.MinBet[BET_PLAIN];
    return stake;
}
