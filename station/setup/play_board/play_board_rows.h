#pragma once

#include "station/setup/common/settings_panel.h"

// The selectors of the play-board panel.
namespace play_board {

constexpr char BASE_MONEY[] = "BILL_CURRENCY_TO_CREDIT";
constexpr char BASE_CREDITS[] = "BILL_CREDIT_TO_CURRENCY";
constexpr char CURRENCY[] = "BILL_CURRENCY";
constexpr char MODE[] = "DENOMINATION_MODE";
constexpr char SELECT_WHILE_PLAYING[] = "ALLOW_DENOMINATION_SELECT_WHILE_PLAYING";
constexpr char INDIVISIBLE[] = "ALLOW_INDIVISIBLE_DENOMINATIONS";
constexpr const char* DENOMINATIONS[] = {"VIRTUAL_CREDIT_COEFF_1", "VIRTUAL_CREDIT_COEFF_2",
                                         "VIRTUAL_CREDIT_COEFF_3"};

enum : TConditions {
    RAM_CLEARED = 1,
    NOT_RAM_CLEARED = 2,
    MULTI = 4,
    NOT_MULTI = 8,
    STAKES = 16,
    PLAYS_BY_BOARD_LIMITS = 32,
    FIRST_IS_BASE = 64,
    FIRST_STAKE_ON = 128,  // and the seven bits above it
};

std::vector<TSelectorRow> DenominationRows();
std::vector<TSelectorRow> StationRows();

}  // namespace play_board
