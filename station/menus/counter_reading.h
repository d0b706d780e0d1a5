#pragma once

#include <optional>
#include <string>

#include "framework/return_codes.h"
#include "station/data/game_db_srv.h"

// In credits. Empty when it could not be read, and so is all that is reckoned from it.
using TCounterValue = std::optional<long long>;

// A counter that has never counted stands at 0.
inline TCounterValue ReadCounter(TGameDBSrv& database, const std::string& address, int id,
                                 std::string* countingFrom = nullptr) {
    int64_t value = 0;
    const int result = database.GetCounter(address, id, &value, countingFrom);
    return result == RET_OK || result == RET_NO_ACCOUNT ? TCounterValue(value) : std::nullopt;
}

inline TCounterValue Plus(TCounterValue a, TCounterValue b) {
    return a && b ? TCounterValue(*a + *b) : std::nullopt;
}

inline TCounterValue Minus(TCounterValue a, TCounterValue b) {
    return a && b ? TCounterValue(*a - *b) : std::nullopt;
}
