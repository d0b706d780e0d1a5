#include "station/screen/denominations.h"

bool TDenominations::Fits(int slot, int credits) const {
    return allowIndivisible || credits % coefficients[static_cast<size_t>(slot)] == 0;
}

int TDenominations::ValidFrom(int slot, int credits) const {
    for (int i = 0; i < DENOMINATIONS; ++i) {
        const int next = (slot + i) % DENOMINATIONS;
        if (slot >= 0 && Fits(next, credits)) return coefficients[static_cast<size_t>(next)];
    }
    return coefficients[0];
}

int TDenominations::SlotAfter(int coefficient) const {
    bool isBehind = false;
    for (int slot = 0; slot < DENOMINATIONS; ++slot) {
        const bool isSame = coefficients[static_cast<size_t>(slot)] == coefficient;
        if (isBehind && !isSame && IsOffered(slot)) return slot;
        isBehind |= isSame;
    }
    return 0;
}

std::array<int, DENOMINATIONS> DenominationPlaces(const TDenominations& denominations, int selectorWidth) {
    const int third = selectorWidth / 3;
    const int quarter = selectorWidth / 4;
    if (!denominations.IsOffered(1)) return {third - SELECT_KEY_WIDTH, 0, 2 * third};
    if (!denominations.IsOffered(2)) return {third - SELECT_KEY_WIDTH, 2 * third, 0};
    return {quarter - SELECT_KEY_WIDTH, 2 * quarter - SELECT_KEY_WIDTH / 2, 3 * quarter};
}

std::vector<int> StakePlaces(int stakes, const TSelectorPlaces& selector) {
    std::vector<int> places;
    for (int i = 1; i <= stakes; ++i) {
        const int step = selector.stakesWidth / stakes;
        places.push_back(selector.stakesLeft + i * step - step / 2 - SELECT_KEY_WIDTH / 2);
    }
    return places;
}

TSelectKeys PlaceSelectKeys(const std::vector<int>& row, int y, const TSelectorPlaces& selector,
                            int selectorWidth) {
    TSelectKeys keys{selector.key.pictures, {}};
    bool fits = true;
    int free = 0;  // the first column that no key has
    for (const int x : row) {
        keys.areas.push_back({x, y, selector.key.width, selector.key.height});
        fits = fits && x >= free;
        free = x + selector.key.width;
    }
    if (fits && free <= selectorWidth) return keys;

    constexpr int MOST_IN_A_LINE = 4;
    const int count = static_cast<int>(row.size());
    const TSelectKeyKind& kind =
        count * selector.key.width <= selectorWidth ? selector.key : selector.packedKey;
    const int lines = count > MOST_IN_A_LINE ? 2 : 1;
    const int perLine = (count + lines - 1) / lines;
    const int top = selector.middleY - lines * kind.height / 2;
    keys = {kind.pictures, {}};
    for (int i = 0; i < count; ++i) {
        const int line = i / perLine;
        const int left = (selectorWidth - std::min(perLine, count - line * perLine) * kind.width) / 2;
        keys.areas.push_back(
            {left + i % perLine * kind.width, top + line * kind.height, kind.width, kind.height});
    }
    return keys;
}
