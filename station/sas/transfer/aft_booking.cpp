#include "station/sas/transfer/aft_booking.h"

namespace {

struct TPartMeters {
    EMeter Cents;
    EMeter Count;
};
// Cashable, restricted, nonrestricted. A bonus has no restricted part.
using TMeters = std::array<std::optional<TPartMeters>, 3>;

constexpr TMeters TO_MACHINE_METERS = {
    TPartMeters{METER_IN_HOUSE_CASHABLE_TO_GM_CENTS, METER_IN_HOUSE_CASHABLE_TO_GM_QTY},
    TPartMeters{METER_IN_HOUSE_RESTRICTED_TO_GM_CENTS, METER_IN_HOUSE_RESTRICTED_TO_GM_QTY},
    TPartMeters{METER_IN_HOUSE_NONRESTRICTED_TO_GM_CENTS, METER_IN_HOUSE_NONRESTRICTED_TO_GM_QTY}};
constexpr TMeters BONUS_METERS = {
    TPartMeters{METER_BONUS_CASHABLE_TO_GM_CENTS, METER_BONUS_CASHABLE_TO_GM_QTY}, std::nullopt,
    TPartMeters{METER_BONUS_NONRESTRICTED_TO_GM_CENTS, METER_BONUS_NONRESTRICTED_TO_GM_QTY}};
constexpr TMeters TO_HOST_METERS = {
    TPartMeters{METER_IN_HOUSE_CASHABLE_TO_HOST_CENTS, METER_IN_HOUSE_CASHABLE_TO_HOST_QTY},
    TPartMeters{METER_IN_HOUSE_RESTRICTED_TO_HOST_CENTS, METER_IN_HOUSE_RESTRICTED_TO_HOST_QTY},
    TPartMeters{METER_IN_HOUSE_NONRESTRICTED_TO_HOST_CENTS, METER_IN_HOUSE_NONRESTRICTED_TO_HOST_QTY}};

const TMeters& MetersOf(const TSASAftTransaction& record) {
    return record.IsToHost() ? TO_HOST_METERS : record.IsBonus() ? BONUS_METERS : TO_MACHINE_METERS;
}

EMeter TotalMeterOf(const TSASAftTransaction& record) {
    if (record.TransferType == AFT_BONUS) return METER_TOTAL_MACHINE_PAID_EXTERNAL_BONUS_WIN;
    if (record.TransferType == AFT_BONUS_JACKPOT) return METER_TOTAL_ATTENDANT_PAID_EXTERNAL_BONUS_WIN;
    return record.IsToHost() ? METER_TOTAL_ELECTONIC_TRANSFERS_TO_HOST
                             : METER_TOTAL_ELECTONIC_TRANSFERS_TO_GM;
}

std::array<uint64_t, 3> Parts(const TSASAmounts& amounts) {
    return {amounts.Cashable, amounts.Restricted, amounts.Nonrestricted};
}

// Restricted credits keep their expiration and their pool for as long as they are on the machine.
TParameterValues FollowRestrictedCredits(TSASAftTransaction& record, bool areAllGone,
                                         const TSASParameters& parameters) {
    if (!record.IsToHost()) return RestrictedTerms(record.Expiration, record.PoolId);
    record.Expiration = parameters.Get("PREV_RESTRICTED_EXPIRATION");
    record.PoolId = static_cast<uint32_t>(parameters.Number("PREV_POOL_ID"));
    return areAllGone ? RestrictedTerms("", 0) : TParameterValues{};
}

}  // namespace

void GetCountersAndTime(TSASAftTransaction& record, const TSASAmounts& cents, const TSASModule& module) {
    for (size_t part = 0; part < record.CumulativeAmounts.size(); ++part) {
        const auto& meters = MetersOf(record)[part];
        record.CumulativeAmounts[part] =
            meters ? std::to_string(module.MeterGet(meters->Cents) + Parts(cents)[part]) : "";
    }
    const TSASTime now = TSASTime::Now();
    record.TransactionDate = now.Date;
    record.TransactionTime = now.Time;
}

TSASMovement BookTransfer(TSASAftTransaction& record, const TSASAmounts& credits, const TSASAmounts& balance,
                          TSASModule& module, const TSASAftHistoryBuf& history) {
    TSASMovement movement;
    movement.Booking = [&module, credits, request = record] {
        if (request.IsToHost()) return module.OnAFTPayOut(credits);
        if (!request.IsBonus()) return module.OnAFTPayIn(credits);
        return module.OnAFTExternalBonusAward("External Bonus", credits,
                                              request.TransferType == AFT_BONUS_JACKPOT);
    };

    if (record.TransferType == AFT_BONUS_JACKPOT) movement.HandpayCredits = credits.Sum();

    const TSASAmounts cents = credits * module.Machine.BaseAccountUnit;
    movement.Meters[TotalMeterOf(record)] = credits.Sum();
    for (size_t part = 0; part < Parts(cents).size(); ++part) {
        if (Parts(cents)[part] == 0) continue;
        movement.Meters[MetersOf(record)[part]->Cents] = Parts(cents)[part];
        movement.Meters[MetersOf(record)[part]->Count] = 1;
    }

    if (credits.Restricted != 0)
        movement.Parameters =
            FollowRestrictedCredits(record, credits.Restricted == balance.Restricted, module.Parameters);
    if (!record.IsToHost() && (record.TransferFlags & AFT_FLAG_SETS_FLAGS))
        movement.Parameters["AFT_TRANSFER_FLAGS"] = std::to_string(record.TransferFlags);
    if (record.TransferType == AFT_WIN_TO_HOST) movement.Parameters["AFT_WIN_CREDITS_TO_PAY"] = "0";

    const bool save = !record.IsToHost() || record.Cents()->Sum() != 0;
    record.SetCents(cents);
    GetCountersAndTime(record, cents, module);
    movement.Parameters.merge(history.CommitToBuffer(record, save));
    return movement;
}
