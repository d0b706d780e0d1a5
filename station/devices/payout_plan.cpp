#include "station/devices/payout_plan.h"

#include <algorithm>

#include "station/data/money_channels.h"

namespace {

constexpr size_t RECYCLER = PAYER_RECYCLER - 1;
constexpr int MOST_COINS = 0xFFFF;  // of one command

}  // namespace

TPayoutPlan PlanPayout(int cents, const std::array<TPayerOffer, 3>& payers, bool ignoreHopperStock) {
    TPayoutPlan plan;
    plan.RestCents = cents;
    const auto take = [&](size_t index) {
        const TPayerOffer& payer = payers[index];
        if (!payer.Usable || payer.ValueCents <= 0) return false;
        const int most = index != RECYCLER && ignoreHopperStock ? MOST_COINS : std::max(0, payer.Stock);
        plan.Counts[index] = std::min(plan.RestCents / payer.ValueCents, most);
        plan.RestCents -= plan.Counts[index] * payer.ValueCents;
        return true;
    };
    take(RECYCLER);
    const size_t primary = payers[0].ValueCents >= payers[1].ValueCents ? 0 : 1;
    if (take(primary)) take(1 - primary);
    return plan;
}
