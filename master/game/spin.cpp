#include "master/game/spin.h"

#include "link/game_phases.h"

namespace {

bool FellAfterTheLastBet(const TSpin& spin, const TSpinRecord& record) {
    return spin.ShownClosedAt && IsAtOrAfter(record.UnfallenAt, *spin.ShownClosedAt + LAST_BETS_TRUSTED_MS) &&
           IsAtOrAfter(record.UnfallenAt, spin.SavingEndsAt);
}

}  // namespace

TVerdict Judge(const TSpin& spin, const TSpinRecord& record) {
    if (!spin.IsBlown) return TVerdict::NotBlown;
    if (spin.DoorWasOpen || record.DoorWasOpen) return TVerdict::Touched;
    if (!record.HasFallen) return TVerdict::Undecided;
    if (!spin.IsTakenUp && !FellAfterTheLastBet(spin, record)) return TVerdict::Seen;
    return record.EventsWait ? TVerdict::Undecided : TVerdict::Fair;
}
