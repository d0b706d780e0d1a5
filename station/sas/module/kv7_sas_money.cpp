// The station's credits and counters.

#include <algorithm>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/formatted.h"
#include "station/data/game_db_srv.h"
#include "station/game/client/game_client.h"
#include "station/game/counters/counter_system.h"
#include "station/sas/line/sas_log.h"
#include "station/sas/module/kv7_sas.h"

using namespace brix2;

namespace {

std::string AmountText(const TSASAmounts& credits) {
    return "Amount=" + std::to_string(credits.Cashable) + "c+" + std::to_string(credits.Restricted) + "r";
}

std::string TransferText(const TSASAmounts& credits) {
    return AmountText(credits) + "+" + std::to_string(credits.Nonrestricted) + "nr,";
}

}  // namespace

// --- Meters follow counters

void Tkv7SAS::MirrorCounter(intptr_t id) {
    if (id >= METER_RESTRICTED_CREDIT && id <= METER_NONRESTRICTED_CREDIT)
        return MirrorCredits(!pGameClient->IsCreditPollEnabled());
    if (id < 1 || id >= METER_CASHABLE_AND_NONRESTRICTED_TICKET_IN_CREDITS) return;
    const long long value = pCounterSystem->GetCounter(static_cast<int>(id), nullptr, false);
    if (value < 0) {
        unreadCounters.insert(id);
        return;
    }
    unreadCounters.erase(id);
    MeterCacheSet(static_cast<int>(id), static_cast<uint64_t>(value));
    MeterCacheSet(
        METER_CASHABLE_AND_NONRESTRICTED_TICKET_IN_CREDITS,
        MeterGet(METER_CASHABLE_TICKET_IN_CREDITS) + MeterGet(METER_NONRESTRICTED_TICKET_IN_CREDITS));
}

void Tkv7SAS::MirrorUnreadCounters() {
    for (intptr_t id : std::set(unreadCounters)) {
        MirrorCounter(id);
        if (unreadCounters.count(id)) return;  // the database is still away
    }
}

void Tkv7SAS::MirrorCredits(bool fromAccounts) {
    const auto credits = [](int count) { return static_cast<uint64_t>(std::max(0, count)); };
    const std::optional<TSASAmounts> balance =
        fromAccounts ? OnReadCredits()
                     : TSASAmounts{credits(pGameClient->GetClientCashableCredit()),
                                   credits(pGameClient->GetClientRestrictedPlayableCredit()),
                                   credits(pGameClient->GetClientNonRestrictedPlayableCredit())};
    if (!balance) return;
    const auto lock = LockState();
    MeterCacheSet(METER_RESTRICTED_CREDIT, balance->Restricted);
    MeterCacheSet(METER_NONRESTRICTED_CREDIT, balance->Nonrestricted);
    MeterCacheSet(METER_CREDIT, balance->Sum());
}

std::optional<TSASAmounts> Tkv7SAS::OnReadCredits() {
    long long cashable = -1, restricted = -1;
    pGameDBSrv->InTransaction([&] {
        cashable = pCounterSystem->GetCounter(ACCOUNT_CASHABLE, nullptr, true);
        restricted = pCounterSystem->GetCounter(ACCOUNT_PLAYABLE, nullptr, true);
        return 0;
    });
    if (cashable < 0 || restricted < 0) return std::nullopt;
    MirrorUnreadCounters();  // the record of a transfer tells them
    return TSASAmounts{static_cast<uint64_t>(cashable), static_cast<uint64_t>(restricted), 0};
}

bool Tkv7SAS::OnMeterAdd(EMeter meter, int64_t count) {
    return (count < 0 ? pCounterSystem->DecrementCounter(meter, -count)
                      : pCounterSystem->IncrementCounter(meter, count)) == 0;
}

void Tkv7SAS::OnMovementEnded(const TSASMovement& movement, bool isStored) {
    if (movement.Booking) {
        if (!isStored) SAS_Log(LT_ERROR, "A SAS booking was taken back: no credit has moved.");
        pGameClient->_getClientCredit();  // it takes a new balance before the transaction has ended
        MirrorCredits(!pGameClient->IsCreditPollEnabled());
    }
    if (!isStored) return;
    // Not a frame later: the host reads them as soon as it hears of the outcome.
    for (const auto& meter : movement.Meters) MirrorCounter(meter.first);
    for (EMeter meter : {METER_TOTAL_DROP, METER_TOTAL_CREDIT_CANCEL, METER_TOTAL_OUT}) MirrorCounter(meter);
    if (!movement.Booking) return;
    // A bonus has no news but the hand pay above the ceiling, and what the attendant pays doesn't stay there.
    if (movement.HandpayCredits != 0) {
        const auto credits = static_cast<intptr_t>(movement.HandpayCredits);
        RequestHandpay(credits);
        // The bonus itself is paid, not the restricted credit that is there already.
        pApplication->GenerateAction(Action::OnCashableCreditsRestored, credits);
    } else {
        bookingNews.Tell();
    }
    SAS_Log(LT_CRITICAL_INFO, "%s", bookingLine.c_str());
}

// --- Bookings, inside the movement's transaction

bool Tkv7SAS::Book(const std::string& logText, const std::function<bool()>& bookings) {
    const int before = pGameClient->GetClientPlayCredit();
    if (!bookingNews.Collect(bookings)) return false;
    bookingLine = Formatted("%s Credit before = %d, Credit After = %d", logText.c_str(), before,
                            pGameClient->GetClientPlayCredit());
    return true;
}

bool Tkv7SAS::PayIn(int mcid, uint64_t credits) {
    if (credits == 0) return true;
    const long wanted = static_cast<long>(credits);
    long assigned = 0;
    if (pGameClient->PayIN(mcid, pGameClient->CreditToMoney(wanted), 1, &assigned, false) != 0) return false;
    if (assigned != wanted)
        SAS_Log(LT_ERROR, "Conversion row %d gives %ld credits for the money of %ld.", mcid, assigned,
                wanted);
    return assigned == wanted;
}

bool Tkv7SAS::PayOut(int mcid, uint64_t credits) {
    return credits == 0 || pGameClient->PayOUT(mcid, static_cast<long>(credits), 0) == 0;
}

bool Tkv7SAS::OnAFTPayIn(const TSASAmounts& credits) {
    return Book("AFT Payin: " + TransferText(credits), [&] {
        return PayIn(MCID_AFT_CASHABLE, credits.Cashable) && PayIn(MCID_AFT_PLAYABLE, credits.Restricted) &&
               PayIn(MCID_AFT_CASHABLE, credits.Nonrestricted);
    });
}

bool Tkv7SAS::OnAFTPayOut(const TSASAmounts& credits) {
    return Book("AFT Payout: " + TransferText(credits), [&] {
        return PayOut(MCID_AFT_CASHABLE, credits.Cashable) && PayOut(MCID_AFT_PLAYABLE, credits.Restricted) &&
               PayOut(MCID_AFT_CASHABLE, credits.Nonrestricted);
    });
}

// A bonus has no restricted part, and its two others go to the same account.
bool Tkv7SAS::OnAFTExternalBonusAward(const std::string& source, const TSASAmounts& credits,
                                      bool attendantPay) {
    return Book((attendantPay ? "AFT Bonus IN(win): " : "AFT Bonus IN(jackpot): ") + TransferText(credits),
                [&] {
                    pGameClient->WinCreditType = ACCOUNT_CASHABLE;
                    return credits.Sum() == 0 ||
                           pGameClient->WinCreditsPayin(source, static_cast<unsigned>(credits.Sum())) == 0;
                });
}

bool Tkv7SAS::OnTicketPayIn(uint64_t credits, ETicketKind kind) {
    return Book(Formatted("TICKET Payin: Type=%d.", kind), [&] {
        return PayIn(kind == TICKET_KIND_RESTRICTED ? MCID_TICKET_PLAYABLE : MCID_TICKET_CASHABLE, credits);
    });
}

bool Tkv7SAS::OnTicketPayOut(const TSASAmounts& credits) {
    return Book("TICKET Payout: " + AmountText(credits) + ",", [&] {
        return PayOut(MCID_TICKET_CASHABLE, credits.Cashable) &&
               PayOut(MCID_TICKET_PLAYABLE, credits.Restricted);
    });
}

bool Tkv7SAS::OnTicketPayOutBack(const TSASAmounts& credits) {
    const auto giveBack = [this](int mcid, uint64_t part) {
        return pGameClient->AbortPaidCreditsAndStartHandpay(static_cast<int>(part), mcid) == 0;
    };
    return Book("TICKET Payout taken back: " + AmountText(credits) + ",", [&] {
        return giveBack(MCID_TICKET_CASHABLE, credits.Cashable) &&
               giveBack(MCID_TICKET_PLAYABLE, credits.Restricted);
    });
}
