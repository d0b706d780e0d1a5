#include "station/sas/transfer/aft_rules.h"

#include <algorithm>

#include "station/sas/module/sas_money_texts.h"

namespace {

TAftDecision Refusal(EAftStatus status, std::string reason = "", bool isToldToPlayer = false) {
    return {status, std::move(reason), isToldToPlayer, {}};
}

TAftDecision Granted(EAftStatus status, const TSASAmounts& credits) {
    return {status, "", false, credits};
}

TAftDecision CheckRequest(const TSASAftTransaction& request, const TAftSituation& machine) {
    const bool isWin = request.TransferType == AFT_WIN_TO_HOST;
    TAftDecision decision;
    if (machine.Unit == 0) decision = Refusal(AFT_NO_DENOMINATION);
    if (!request.Cents()) decision = Refusal(AFT_INVALID_AMOUNT);
    if (request.TransactionId == machine.LastId) decision = Refusal(AFT_ID_NOT_UNIQUE);
    if (machine.WinCredits != 0 && !isWin)
        decision = Refusal(AFT_UNEXPECTED_ERROR, "Win from game is waiting to be paid");
    if (machine.WinCredits == 0 && isWin) decision = Refusal(AFT_NO_WIN, "No win credits for cashout");
    if (!machine.Credits) decision = Refusal(AFT_UNEXPECTED_ERROR, "Cant get credits");
    if (request.IsBonus() && request.Cents() && request.Cents()->Restricted != 0)
        decision = Refusal(AFT_INVALID_FUNCTION, "Bonus transfer cannot have restricted amounts");
    // The attendant or a hopper would pay the same credits again.
    if (request.IsToHost() && machine.IsPayingOtherwise) decision = Refusal(AFT_UNABLE_NOW);
    return decision;
}

TAftDecision PartToMachine(const TSASAmounts& cents, const TAftSituation& machine) {
    const uint64_t limit = std::min(machine.InLimit * CENTS / machine.Unit, MOST_CREDITS);
    uint64_t room = limit - std::min(limit, machine.Credits->Sum());
    const uint64_t first = cents.Cashable     ? cents.Cashable
                           : cents.Restricted ? cents.Restricted
                                              : cents.Nonrestricted;
    if (first != 0 && first < machine.Unit) return Refusal(AFT_NOT_WHOLE_CREDITS);
    if (room == 0) return Refusal(AFT_OVER_LIMIT);

    TSASAmounts credits = cents / machine.Unit;
    for (uint64_t* part : {&credits.Restricted, &credits.Nonrestricted, &credits.Cashable}) {
        *part = std::min(*part, room);
        room -= *part;
    }
    return Granted(AFT_PARTIAL_DONE, credits);
}

TAftDecision AllToMachine(const TSASAmounts& cents, bool isBonus, const TAftSituation& machine) {
    const TSASAmounts credits = cents / machine.Unit;
    if (credits.Sum() * machine.Unit != cents.Sum()) return Refusal(AFT_NOT_WHOLE_CREDITS);
    const uint64_t balance = machine.Credits->Sum() + credits.Sum();
    if (!isBonus && balance > machine.InLimit * CENTS / machine.Unit)
        return Refusal(AFT_OVER_LIMIT, "Transfer limit reached", true);
    if (balance > MOST_CREDITS) return Refusal(AFT_OVER_LIMIT, "Credit limit reached", true);
    return Granted(AFT_FULL_DONE, credits);
}

TAftDecision PartToHost(const TSASAmounts& cents, const TSASAmounts& there, const TAftSituation& machine) {
    const uint64_t limit = machine.OutLimit * CENTS / machine.Unit;
    uint64_t room = limit == 0 ? UINT64_MAX : limit;
    TSASAmounts credits = cents / machine.Unit;
    for (const auto part : {&TSASAmounts::Cashable, &TSASAmounts::Restricted, &TSASAmounts::Nonrestricted}) {
        credits.*part = std::min({credits.*part, there.*part, room});
        room -= credits.*part;
    }
    return Granted(AFT_PARTIAL_DONE, credits);
}

TAftDecision AllToHost(const TSASAmounts& cents, const TSASAmounts& there, const TAftSituation& machine) {
    constexpr struct {
        uint64_t TSASAmounts::*Part;
        const char* Name;
    } PARTS[] = {{&TSASAmounts::Cashable, "Credit"},
                 {&TSASAmounts::Restricted, "Restricted credit"},
                 {&TSASAmounts::Nonrestricted, "NonRestricted credit"}};
    TAftDecision decision = Granted(AFT_FULL_DONE, there);
    for (const auto& [part, name] : PARTS) {
        const uint64_t has = there.*part * machine.Unit;
        if (has == cents.*part) continue;
        decision =
            Refusal(AFT_NO_PARTIAL_TO_HOST, name + (" on GM (" + FormatToCurrency(has, machine.Currency)) +
                                                (has > cents.*part ? ") greater" : ") smaller") +
                                                " than the requested amount to transfer to host (" +
                                                FormatToCurrency(cents.*part, machine.Currency) + ").");
    }
    const uint64_t limit = machine.OutLimit * CENTS / machine.Unit;
    if (limit != 0 && limit < there.Sum())
        return Refusal(AFT_OVER_LIMIT, "Transfer amount exceeds max AFT payout limit");
    return decision;
}

}  // namespace

TAftDecision DecideTransfer(const TSASAftTransaction& request, const TAftSituation& machine) {
    if (const TAftDecision checked = CheckRequest(request, machine); checked.IsRefusal()) return checked;
    const TSASAmounts cents = *request.Cents();
    const bool isPartial = request.TransferCode == AFT_PARTIAL;
    if (!request.IsToHost())
        return isPartial ? PartToMachine(cents, machine) : AllToMachine(cents, request.IsBonus(), machine);

    const bool isWin = request.TransferType == AFT_WIN_TO_HOST;
    if (isWin && machine.WinCredits * machine.Unit > cents.Cashable)
        return Refusal(AFT_UNEXPECTED_ERROR, "Cannot transfer just a part of win from game");
    const TSASAmounts there = isWin ? TSASAmounts{machine.WinCredits, 0, 0} : *machine.Credits;
    return isPartial ? PartToHost(cents, there, machine) : AllToHost(cents, there, machine);
}
