#include "master/game/spin.h"

#include <utility>

#include "master/game/deciding_ball.h"

namespace {

using TObjection = std::pair<TVerdict, const char*>;

bool FellAfterTheLastBet(const TSpin& spin, const TSpinRecord& record) {
    return spin.ShownClosedAt && IsAtOrAfter(record.UnfallenAt, *spin.ShownClosedAt + LAST_BETS_TRUSTED_MS) &&
           IsAtOrAfter(record.UnfallenAt, spin.SavingEndsAt);
}

// The number that was read before the wheel was out of reach and is read after it decides: a cut may neither
// choose a number nor have a losing ball thrown again.
TObjection Find(const TSpin& spin, const TSpinRecord& record) {
    const int numberBefore = spin.TakenUp.value_or(NO_NUMBER);
    const bool isOther = numberBefore != NO_NUMBER && spin.Number != NO_NUMBER && spin.Number != numberBefore;
    if (numberBefore == TOUCHED_BALL)
        return {TVerdict::Touched,
                "a door of the wheel was open, or it was out of reach, before the restart"};
    if (spin.DoorWasOpen || record.DoorWasOpen) return {TVerdict::Touched, "a door of the wheel was open"};
    if (spin.CardWasMissing) return {TVerdict::Touched, "the card reader has lost the cover's card"};
    if (record.WasMoved || isOther)
        return {TVerdict::Touched, "the ball lay elsewhere after the wheel had been out of reach"};
    if (record.WasUnwatched && numberBefore == NO_NUMBER)
        return {TVerdict::Touched, "the wheel was out of reach before the ball was read"};
    if (record.HasFallen && !spin.TakenUp && !FellAfterTheLastBet(spin, record))
        return {TVerdict::Seen, "the ball fell before the last bets were saved"};
    if (spin.Stakes == TSpin::LOST)
        return {TVerdict::Unstaked,
                "the database or the stations were out of reach while stakes had to be stored"};
    return {TVerdict::Fair, nullptr};
}

}  // namespace

TVerdict Judge(const TSpin& spin, const TSpinRecord& record) {
    if (!spin.IsBlown) return TVerdict::NotBlown;
    const TVerdict found = Find(spin, record).first;
    if (found != TVerdict::Fair) return found;
    const bool isAllKnown = spin.Number != NO_NUMBER && spin.Stakes == TSpin::STORED &&
                            IsAtOrAfter(record.EventsKnownTo, record.SlotReadAt);
    return isAllKnown ? TVerdict::Fair : TVerdict::Undecided;
}

const char* Objection(const TSpin& spin, const TSpinRecord& record) {
    return Find(spin, record).second;
}
