#pragma once

#include <cstdint>
#include <map>
#include <optional>

#include "master/drivers/board_status.h"

// Ticks wrap.
constexpr bool IsAtOrAfter(uint32_t moment, uint32_t other) {
    return static_cast<int32_t>(moment - other) >= 0;
}

// What the board's reports have told of one throw of the ball, whether or not anybody was looking. Times are
// ticks.
struct TSpinRecord {
    bool HasFallen = false;      // onto the wheel, since it last lay in the eject
    uint32_t UnfallenAt = 0;     // of the last report before that
    uint32_t FallenAt = 0;       // and of the first one after
    uint8_t Slot = NO_SLOT;      // as it was last read since then
    uint32_t SlotReadAt = 0;     // first, and nothing else since
    bool DoorWasOpen = false;    // since the spin began; since the program's start before the first one
    bool WasUnwatched = false;   // the board was out of reach before it had read the ball
    bool WasMoved = false;       // or afterwards, and the ball then lay elsewhere
    bool IsOutOfReach = false;   // the board, now
    uint32_t LostAt = 0;         // when that began
    uint32_t EventsKnownTo = 0;  // what the board remembers of later, it may still tell

    // Whoever knows where the ball lay before recognises it.
    bool MayBeTouched(bool wasReadBefore) const {
        return DoorWasOpen || WasMoved || ((WasUnwatched || IsOutOfReach) && !wasReadBefore);
    }

    static constexpr uint8_t NO_SLOT = 255;
};

// Keeps the record. A door's event can get lost with the line, so what nobody could see counts as well.
class TSpinWitness {
public:
    void Begin(uint32_t now);
    void End() { began.reset(); }
    bool IsSpinning() const { return began.has_value(); }

    void TakeReport(const TBoardStatus& report, bool wasRead, uint32_t now);
    // The age in ms, when the board has told it.
    void TakeEvent(uint8_t event, std::optional<uint64_t> ageMs, uint32_t now);
    void MissAnswer(uint32_t now);

    const TSpinRecord& Record() const { return record; }

private:
    void Hear(uint32_t now);
    void LoseSight();
    void CountEventOfSilence();
    void FollowBall(const TBoardStatus& report, bool wasRead, uint32_t now);
    void TakeSlot(uint8_t slot, uint32_t now);

    static constexpr int EVENT_COMES_WITHIN = 20;  // reports

    TSpinRecord record;
    std::optional<uint32_t> began;
    int sightings = 0;     // of the ball on the wheel, with none elsewhere since
    uint32_t seenAt = 0;   // in a report: nothing else shows the doors
    uint32_t heardAt = 0;  // in one, or in an event
    int reportsUntilEvent = EVENT_COMES_WITHIN;
    uint32_t silenceEndedAt = 0;             // the last one that was long enough for hands
    std::optional<int> eventsOfSilence = 0;  // told since then, until the board has no more
    std::optional<uint32_t> unseenMs;        // silences since the ball was seen out: it may be in a hand
    std::optional<uint8_t> slotBefore;       // the board was out of reach
    std::map<uint8_t, int> falseReadings;    // while the ball circled, by slot
};
