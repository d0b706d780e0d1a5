#pragma once

#include <array>
#include <cstddef>
#include <vector>

constexpr int DENOMINATIONS = 3;

// What one credit on the screen may be worth, in credits of the account. The first is always offered, a 1 at
// a later place means that there is none.
struct TDenominations {
    std::array<int, DENOMINATIONS> coefficients{1, 1, 1};
    bool allowIndivisible = true;  // also those in which the balance can't be shown whole

    bool IsOffered(int slot) const { return slot == 0 || coefficients[static_cast<size_t>(slot)] != 1; }
    bool HasChoice() const { return IsOffered(1) || IsOffered(2); }
    bool Fits(int slot, int credits) const;

    // The coefficient that comes into force when the search begins at that slot.
    int ValidFrom(int slot, int credits) const;
    int SlotAfter(int coefficient) const;  // where the search for the next one begins
};

// Left edges of the keys on the selector, for a screen of that width.
std::array<int, DENOMINATIONS> DenominationPlaces(const TDenominations& denominations, int screenWidth);
std::vector<int> StakePlaces(int stakes);

constexpr int SELECT_KEY_WIDTH = 148;
