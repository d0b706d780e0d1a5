#pragma once

#include <string>

#include "framework/app_module.h"
#include "link/counter_ids.h"
#include "station/data/transaction_listener.h"

// "CounterSystem1": the station's meters. They live in the database and change together with its transaction.
class TCounterSystem : public brix2::TAppModule, public TTransactionListener {
public:
    // -1 when it can't be read. `force` reads the database also when the value is known.
    virtual long long GetCounter(int id, std::string* countingFrom, bool force) = 0;
    virtual int GetCounter(int id, long long* value, std::string* countingFrom, bool force) = 0;
    virtual void ReadTotals() = 0;  // those that aren't known yet, with one question for all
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
