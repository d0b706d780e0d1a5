#pragma once

#include <cstdint>
#include <optional>

#include "master/drivers/spin_record.h"

// The game's side of one throw of the ball: from the blow, or from its being taken up after a restart, until
// bets open again. All times are ticks.
struct TSpin {
    int32_t GameID = 0;
    bool IsBlown = false;
    bool IsTakenUp = false;    // from a master before this one, which stored phase 30 only for an unseen ball
    bool DoorWasOpen = false;  // also one that the board doesn't know
    bool IsNotedSpoilt = false;
    std::optional<uint32_t> ShownClosedAt;  // when stations were first told that bets are closed
    uint32_t BlownAt = 0;
    uint32_t SavingEndsAt = 0;  // from when the database refuses bets, at the latest
};

enum class TVerdict {
    NotBlown,
    Undecided,
    Touched,  // a hand may have moved the ball
    Seen,     // it may have been seen on the wheel while bets were taken
    Fair,
};

// The one rule: a number decides a game only if nobody could know or choose it while bets were taken.
// That includes their saving: whoever holds it up can still choose between his bet and his stake.
TVerdict Judge(const TSpin& spin, const TSpinRecord& record);

// Ticks wrap.
constexpr bool IsAtOrAfter(uint32_t moment, uint32_t other) {
    return static_cast<int32_t>(moment - other) >= 0;
}
