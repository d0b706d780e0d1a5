#pragma once

#include <memory>

#include "station/devices/bills/bill_validator.h"

struct TMoneySettings;

// The bill validators that a station may have on a port of their own.
struct TValidatorKind {
    int Type;          // BILL_ACC_TYPE
    const char* Name;  // these three as the log and the panels have them
    const char* Protocol;
    const char* PortError;
    bool TellsAfterPowerCut;  // what became of the bill that it was taking
    std::unique_ptr<TBillValidator> (*Start)(const TMoneySettings& settings, TUnbookedMoneyFile* unbooked);
};

const TValidatorKind* FindValidatorKind(int type);  // null for none
