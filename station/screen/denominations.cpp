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
    if (coefficient == coefficients[0] && IsOffered(1)) return 1;
    if (coefficient == coefficients[1] && IsOffered(2)) return 2;
    return 0;
}

std::array<int, DENOMINATIONS> DenominationPlaces(const TDenominations& denominations, int screenWidth) {
    const int third = screenWidth / 3;
    const int quarter = screenWidth / 4;
    if (!denominations.IsOffered(1)) return {third - SELECT_KEY_WIDTH, 0, 2 * third};
    if (!denominations.IsOffered(2)) return {third - SELECT_KEY_WIDTH, 2 * third, 0};
    return {quarter - SELECT_KEY_WIDTH, 2 * quarter - SELECT_KEY_WIDTH / 2, 3 * quarter};
}

std::vector<int> StakePlaces(int stakes) {
    constexpr int LEFT = 253;
    constexpr int WIDTH = 803;
    std::vector<int> places;
    for (int i = 1; i <= stakes; ++i) {
        const int step = WIDTH / stakes;
        places.push_back(LEFT + i * step - step / 2 - SELECT_KEY_WIDTH / 2);
    }
    return places;
}
