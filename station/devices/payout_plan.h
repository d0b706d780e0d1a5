#pragma once

#include <array>

// A hopper or the recycler, as a plan sees it.
struct TPayerOffer {
    int ValueCents = 0;   // of its coin or bill
    bool Usable = false;  // it answers, and what it pays can be booked
    int Stock = 0;
};

// Each array has hopper 1, hopper 2 and the recycler.
struct TPayoutPlan {
    std::array<int, 3> Counts{};
    int RestCents = 0;
};

// Bills first, as far as the recycler has them, then the larger coin. The smaller coin never pays alone.
TPayoutPlan PlanPayout(int cents, const std::array<TPayerOffer, 3>& payers, bool ignoreHopperStock);
