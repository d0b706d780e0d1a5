#pragma once

#include <array>
#include <cstddef>
#include <vector>

#include "station/gui/drawing/screen_area.h"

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

constexpr int SELECT_KEY_WIDTH = 148;  // as which a key is placed, however wide it is

struct TSelectKeyKind {
    const char* pictures;  // their files' names, without the look
    int width;
    int height;
};

// A picture below keys, which shows what they choose. Below a denomination it is the key itself, and has its
// looks.
struct TSelectFrame {
    const char* picture = nullptr;
    TScreenArea area{};
};

// A layout's selector covers the whole screen. Its keys are placed in the pixels of its window. They stand in
// one row, unless they would lie on each other or be cut off there: then they are packed in the middle, in
// two lines or as smaller keys.
struct TSelectorPlaces {
    TScreenArea window;
    TScreenArea inView;  // of the screen: how long the bets are open
    const char* background;
    TSelectKeyKind key;
    TSelectKeyKind packedKey;
    int denominationY;
    int stakeY;
    int stakesLeft;
    int stakesWidth;
    int middleY;
    TSelectFrame denominationFrame{};  // of each key, from the key's corner
    TSelectFrame stakesFrame{};        // of all of them
};
constexpr TSelectorPlaces SELECTOR_1280{{0, 0, 1280, 1024},
                                        {0, 324, 1280, 110},
                                        "PlayerSelectPanel.png",
                                        {"PlayerSelectButton", 148, 80},
                                        {"PlayerSelectButton", 148, 80},
                                        506,
                                        502,
                                        253,
                                        803,
                                        546,
                                        {"PlayerSelectValue", {-70, -64, 288, 164}},
                                        {"PlayerSelectLimits.png", {120, 450, 1040, 264}}};

// Left edges of the keys in their row
std::array<int, DENOMINATIONS> DenominationPlaces(const TDenominations& denominations, int selectorWidth);
std::vector<int> StakePlaces(int stakes, const TSelectorPlaces& selector = SELECTOR_1280);

struct TSelectKeys {
    const char* pictures;
    std::vector<TScreenArea> areas;
};
TSelectKeys PlaceSelectKeys(const std::vector<int>& row, int y, const TSelectorPlaces& selector,
                            int selectorWidth);
