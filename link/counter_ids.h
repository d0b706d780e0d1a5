#pragma once

#include <cstdint>

// The counters that the database keeps for every station and for the wheel. Where accounting asks for one, it
// has another name in station/sas/polls/sas_meters.h, which also names those that only accounting counts.
enum ECounter : int {
    // Kept by the day only.
    DAY_COUNTER_IN = -1,
    DAY_COUNTER_OUT = -2,
    DAY_COUNTER_BET = -3,
    DAY_COUNTER_WIN = -4,

    // How far the mechanical counters were driven.
    MECHANICAL_COUNTER_IN = 1,
    MECHANICAL_COUNTER_OUT = 2,
    MECHANICAL_COUNTER_BET = 3,
    MECHANICAL_COUNTER_WIN = 4,
    MECHANICAL_COUNTER_GAMES = 5,
    MECHANICAL_COUNTER_DOOR_OPENINGS = 6,
    MECHANICAL_COUNTER_JACKPOT_CREDITS = 7,
    MECHANICAL_COUNTER_8 = 8,  // of what MCNT_8_MODE says

    // Credits. Stations use the first two accounts, the database keeps them up to the last.
    ACCOUNT_PLAYABLE = 10,
    ACCOUNT_CASHABLE = 11,
    LAST_ACCOUNT = 15,

    LIFETIME_COUNTER_IN = 51,
    LIFETIME_COUNTER_OUT = 52,
    LIFETIME_COUNTER_BET = 53,
    LIFETIME_COUNTER_WIN = 54,
    COUNTER_RESTRICTED_BETS = 55,

    // The sets that a key's owner may reset.
    PERSONAL_COUNTER1_IN = 101,  // the other three follow
    PERSONAL_COUNTER2_IN = 105,
    PERSONAL_COUNTER2_OUT = 106,
    PERSONAL_COUNTER2_BET = 107,
    PERSONAL_COUNTER2_WIN = 108,
    OWNER_COUNTER1_IN = 201,  // the other three follow
    OWNER_COUNTER2_IN = 205,
    OWNER_COUNTER2_OUT = 206,
    OWNER_COUNTER2_BET = 207,
    OWNER_COUNTER2_WIN = 208,

    COUNTER_GAMES = 300,
    COUNTER_GAMES_WON = 301,
    COUNTER_GAMES_LOST = 302,
    COUNTER_GAMES_SINCE_POWER_UP = 303,
    COUNTER_GAMES_SINCE_DOOR_CLOSED = 304,
    COUNTER_POWER_UPS = 305,
    COUNTER_DOOR_OPENINGS = 306,

    COUNTER_BILLS_IN_STACKER = 320,
    COUNTER_BILL_CREDITS_IN_STACKER = 321,
    COUNTER_BILL_CREDITS = 322,
    COUNTER_BILL_MONEY = 323,
    COUNTER_RECYCLER_CREDITS_OUT = 324,
    COUNTER_FIRST_BILL_VALUE = 331,  // the others follow in the order of BILL_VALUES
    COUNTER_COIN_CREDITS_IN = 400,
    COUNTER_HOPPER_CREDITS_OUT = 401,
    COUNTER_COINS_IN = 402,

    COUNTER_KEY_CREDITS_IN = 500,
    COUNTER_KEY_CREDITS_OUT = 501,
    COUNTER_HANDPAY_CREDITS = 504,
    COUNTER_JACKPOT_CREDITS = 517,
    COUNTER_JACKPOTS = 518,
    COUNTER_BONUS_SPIN_CREDITS = 527,
    COUNTER_BONUS_SPINS = 528,
    COUNTER_ATTENDANT_CREDITS_IN = 700,
    COUNTER_ATTENDANT_CREDITS_OUT = 701,

    COUNTER_ACCOUNTING_CYCLES = 820,
    COUNTER_PAYOUT_ROUNDING = 826,
    COUNTER_CYCLES_AT_LAST_PURGE = 891,
};

// Every counter below this id has a copy for each of the last years.
constexpr int YEARLY_COPIES = 1000;
constexpr int YEARS_KEPT = 5;
constexpr int CopiesOfYear(int year) {  // how much higher their ids are
    return (year % YEARS_KEPT + 1) * YEARLY_COPIES;
}

// Bills of these values, in money, are counted one value to a counter.
constexpr uint32_t BILL_VALUES[] = {1,     2,     5,     10,     20,     25,     50,     100,
                                    200,   250,   500,   1000,   2000,   2500,   5000,   10000,
                                    20000, 25000, 50000, 100000, 200000, 250000, 500000, 1000000};
