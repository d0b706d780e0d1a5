#include "master/drivers/spin_record.h"

#include <algorithm>
#include <utility>

#include "master/drivers/board_event.h"

namespace {

// Nobody lifts the cover, lays the ball elsewhere and closes it in less.
constexpr uint32_t HANDS_NEED_MS = 1000;

}  // namespace

void TSpinWitness::Begin(uint32_t now) {
    began = now;
    unseenMs.reset();
    record.DoorWasOpen = record.WasUnwatched = record.WasMoved = false;
    record.Slot = TSpinRecord::NO_SLOT;
    slotBefore.reset();
    eventsOfSilence.reset();
}

void TSpinWitness::TakeReport(const TBoardStatus& report, bool wasRead, uint32_t now) {
    Hear(now);
    if (record.IsOutOfReach) {
        const uint32_t silence = unseenMs.value_or(0) + (now - seenAt);
        if (silence >= HANDS_NEED_MS) LoseSight();
        if (unseenMs) unseenMs = silence;
    }
    // What lies on the wheel may be another one.
    if (report.BallRotating && !report.BallOnWheel) unseenMs = 0;
    record.IsOutOfReach = false;
    seenAt = now;
    FollowBall(report, wasRead, now);
    for (const bool isOpen : report.DoorOpen) record.DoorWasOpen |= isOpen;
    // The board tells one at every other question, unless that bit is stuck.
    if (!report.EventWaiting) reportsUntilEvent = EVENT_COMES_WITHIN;
    if (report.EventWaiting && reportsUntilEvent > 0) return void(--reportsUntilEvent);
    record.EventsKnownTo = now;
    eventsOfSilence.reset();
}

// The master may end before the next answer.
void TSpinWitness::MissAnswer(uint32_t now) {
    if (!std::exchange(record.IsOutOfReach, true)) record.LostAt = now;
    if (unseenMs.value_or(0) + (now - seenAt) >= HANDS_NEED_MS) LoseSight();
}

// While nobody asks, as when this program stands, the board keeps what it has to tell.
void TSpinWitness::Hear(uint32_t now) {
    if (now - heardAt >= HANDS_NEED_MS) {
        silenceEndedAt = now;
        eventsOfSilence = 0;
    }
    heardAt = now;
}

void TSpinWitness::LoseSight() {
    if (record.Slot == TSpinRecord::NO_SLOT) {
        record.WasUnwatched = true;
    } else if (!slotBefore) {
        slotBefore = record.Slot;
    }
}

void TSpinWitness::FollowBall(const TBoardStatus& report, bool wasRead, uint32_t now) {
    // A single one may be a false signal. What comes back to the rim has never fallen, nor is it read.
    constexpr int SIGHTINGS_THAT_COUNT = 2;
    const bool wasOnWheel = report.BallSeenOnWheel || (wasRead && !report.BallRotating);
    if (report.BallOnWheel || (wasOnWheel && !report.BallReady)) {
        if (sightings == 0) record.FallenAt = now;
        sightings = std::min(sightings + 1, SIGHTINGS_THAT_COUNT);
    } else if (report.BallReady || report.BallSeenInEject ||
               (report.BallRotating && sightings < SIGHTINGS_THAT_COUNT)) {
        sightings = 0;
    }
    record.HasFallen = sightings == SIGHTINGS_THAT_COUNT;
    if (report.BallReady) falseReadings.clear();
    if (sightings == 0) {
        record.UnfallenAt = now;
        TakeSlot(TSpinRecord::NO_SLOT, now);
        if (wasRead && report.BallRotating) ++falseReadings[report.WinSlot];
    } else if (wasRead && falseReadings[report.WinSlot] < SIGHTINGS_THAT_COUNT) {
        TakeSlot(report.WinSlot, now);
    }
}

void TSpinWitness::TakeSlot(uint8_t slot, uint32_t now) {
    if (slot != record.Slot) record.SlotReadAt = now;
    record.Slot = slot;
    record.WasMoved |= slotBefore && slot != *slotBefore;
}

// A board that tells as many events as it can keep, and has still more, may have forgotten older ones, of a
// door too.
void TSpinWitness::CountEventOfSilence() {
    if (!eventsOfSilence || ++*eventsOfSilence < BOARD_EVENTS_KEPT) return;
    eventsOfSilence.reset();
    if (record.Slot != TSpinRecord::NO_SLOT && IsAtOrAfter(record.SlotReadAt, silenceEndedAt)) {
        record.WasUnwatched = true;
    } else {
        LoseSight();
    }
}

void TSpinWitness::TakeEvent(uint8_t event, std::optional<uint64_t> ageMs, uint32_t now) {
    constexpr uint32_t AGE_STEP_MS = 1000;
    Hear(now);
    reportsUntilEvent = EVENT_COMES_WITHIN;
    const uint64_t oldestMs = ageMs ? *ageMs + AGE_STEP_MS : UINT64_MAX;
    CountEventOfSilence();
    // Nobody has watched the ball that a new master finds, unless it was read first.
    if (event == EVENT_BOARD_STARTED && !began)
        record.WasUnwatched |= record.Slot == TSpinRecord::NO_SLOT || oldestMs >= now - record.SlotReadAt;
    if (event < EVENT_COVER_OPENED || event > EVENT_LAST_TIMED) return;
    const bool isDoor = event <= EVENT_SMALL_DOOR_CLOSED;
    if (isDoor && (!began || ageMs.value_or(0) <= now - *began)) record.DoorWasOpen = true;
    // They come in the order in which they have happened.
    if (!eventsOfSilence && oldestMs < now - record.EventsKnownTo)
        record.EventsKnownTo = now - static_cast<uint32_t>(oldestMs);
}
