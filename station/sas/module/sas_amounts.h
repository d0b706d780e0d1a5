#pragma once

#include <cstdint>

// Cents on the line, credits in the station. Restricted money can only be played; nonrestricted money is a
// gift that may be cashed out, and the station books it as cashable.
struct TSASAmounts {
    uint64_t Cashable = 0;
    uint64_t Restricted = 0;
    uint64_t Nonrestricted = 0;

    uint64_t Sum() const { return Cashable + Restricted + Nonrestricted; }
    TSASAmounts operator*(uint64_t unit) const {
        return {Cashable * unit, Restricted * unit, Nonrestricted * unit};
    }
    TSASAmounts operator/(uint64_t unit) const {
        return {Cashable / unit, Restricted / unit, Nonrestricted / unit};
    }
};

constexpr uint64_t MOST_CREDITS = INT32_MAX;
constexpr uint64_t CENTS = 100;  // of a currency unit
