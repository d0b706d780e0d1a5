#pragma once

#include <cstdint>
#include <string>

#include "framework/app_module.h"
#include "station/data/transaction_listener.h"

enum ECounter : int {
    MECHANICAL_COUNTER_IN = 1,
    MECHANICAL_COUNTER_OUT = 2,
    MECHANICAL_COUNTER_BET = 3,
    MECHANICAL_COUNTER_WIN = 4,
    MECHANICAL_COUNTER_GAMES = 5,
    LIFETIME_COUNTER_IN = 51,
    LIFETIME_COUNTER_OUT = 52,
    LIFETIME_COUNTER_BET = 53,
    LIFETIME_COUNTER_WIN = 54,
    COUNTER_RESTRICTED_BETS = 55,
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
    COUNTER_KEY_CREDITS_IN = 500,
    COUNTER_KEY_CREDITS_OUT = 501,
    COUNTER_HANDPAY_CREDITS = 504,
    COUNTER_JACKPOT_CREDITS = 517,
    COUNTER_JACKPOTS = 518,
    COUNTER_ATTENDANT_CREDITS_IN = 700,
    COUNTER_ATTENDANT_CREDITS_OUT = 701,
};

// Every counter below this id has a copy for each of the last years.
constexpr int YEARLY_COPIES = 1000;
constexpr int YEARS_KEPT = 5;
constexpr int CopiesOfYear(int year) {  // how much higher their ids are
    return (year % YEARS_KEPT + 1) * YEARLY_COPIES;
}

// Bills of these values, in money, are counted one value to a counter.
constexpr int COUNTER_FIRST_BILL_VALUE = 331;
constexpr uint32_t BILL_VALUES[] = {1,     2,     5,     10,     20,     25,     50,     100,
                                    200,   250,   500,   1000,   2000,   2500,   5000,   10000,
                                    20000, 25000, 50000, 100000, 200000, 250000, 500000, 1000000};

// "CounterSystem1": the station's meters. They live in the database and change together with its transaction.
class TCounterSystem : public brix2::TAppModule, public TTransactionListener {
public:
    // -1 when it can't be read. `force` reads the database also when the value is known.
    virtual long long GetCounter(int id, std::string* countingFrom, bool force) = 0;
    virtual int GetCounter(int id, long long* value, std::string* countingFrom, bool force) = 0;
    virtual int IncrementCounter(int id, long long amount) = 0;
    virtual int DecrementCounter(int id, long long amount) = 0;
    virtual int ResetCounter(int id) = 0;

    virtual int CountBill(int value) = 0;  // that went into the stacker; in money
    virtual int IncrementPayINCounters(unsigned long credits) = 0;
    virtual int IncrementPayOUTCounters(unsigned long credits) = 0;
    virtual int IncrementBetsCounters(unsigned long credits) = 0;
    virtual int IncrementWinsCounters(unsigned long credits) = 0;
    virtual int DecrementPayINCounters(unsigned long credits) = 0;
    virtual int DecrementPayOUTCounters(unsigned long credits) = 0;
    virtual int DecrementBetsCounters(unsigned long credits) = 0;
    virtual int DecrementWinsCounters(unsigned long credits) = 0;

    virtual int MechanicalCountersPoll(int id, long long amount, bool force) = 0;
};
