#pragma once

#include <cstdint>
#include <optional>

#include "link/game_phases.h"
#include "master/drivers/spin_record.h"
#include "master/game/win_number.h"

// The game's side of one throw of the ball: from the blow, or from its being taken up after a restart, until
// bets open again. All times are ticks.
struct TSpin {
    enum TStakes { NOT_KNOWN, STORED, LOST };

    int32_t GameID = 0;
    bool IsBlown = false;
    bool IsGivenUp = false;       // it decides nothing, and nobody waits for it
    bool IsCounted = false;       // among the balls that were lost
    std::optional<int> TakenUp;   // the number that a master before this one has read, or NO_NUMBER
    std::optional<int> Noted;     // the same, for the master after this one
    bool DoorWasOpen = false;     // also one that the board doesn't know
    bool CardWasMissing = false;  // below the cover
    int Number = NO_NUMBER;       // as last read
    TStakes Stakes = NOT_KNOWN;
    std::optional<uint32_t> ShownClosedAt;  // when stations were first told that bets are closed
    uint32_t BlownAt = 0;
    uint32_t SavingEndsAt = 0;         // from when the database refuses bets, at the latest
    unsigned Database = 0;             // the connection when it was blown
    std::optional<uint32_t> StoredAt;  // when the database has answered after that
};

enum class TVerdict {
    NotBlown,
    Undecided,  // it isn't read, or something that speaks against it may still be told
    Touched,    // a hand may have moved the ball
    Unstaked,   // the stations could not store all stakes
    Seen,       // it may have been seen on the wheel while bets were taken
    Fair,
};

// The one rule: a number decides a game only if nobody could know or choose it while bets were taken, nor
// choose whether it counts. That includes the bets' saving: whoever holds it up can still choose between his
// bet and his stake.
TVerdict Judge(const TSpin& spin, const TSpinRecord& record);

constexpr bool IsVoid(TVerdict verdict) {
    return verdict == TVerdict::Touched || verdict == TVerdict::Unstaked || verdict == TVerdict::Seen;
}

// What speaks against the ball, for the log; null for nothing.
const char* Objection(const TSpin& spin, const TSpinRecord& record);
