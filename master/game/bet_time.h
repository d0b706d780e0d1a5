#pragma once

#include <cstdint>

// How long bets stay open in one game. All lengths are ms; the random parts are already drawn.
struct TBetTimeRules {
    int DemoMs = 60000;     // while no station has credits; 0: wait until one has
    int GameMs = 20000;     // once a station has credits or bets
    int BetPlacedMs = 0;    // bets close that long after the last bet; 0: never
    int ClosingMs = 10000;  // what the closing of the bets and the ball's way out take
};

struct TBetTime {
    uint32_t Start = 0;      // ticks; FullMs, GameEndMs and EndMs count from here
    int FullMs = 0;          // what 100 percent are
    int GameEndMs = 0;       // the latest end
    int EndMs = 0;           // bets close then
    bool Demo = true;        // no station had credits so far
    bool BetPlaced = false;  // the last bet has set the end
};

struct TBetTimeView {
    int16_t Seconds = 0;  // rounded up: 0 only when the time is over
    int32_t LeftMs = 0;
    int32_t FullGameMs = 0;  // -1 once a bet has set the end
    int32_t FullBetMs = 0;
    int16_t Percent = 0;
};

TBetTime OpenBets(const TBetTimeRules& rules, uint32_t now);
// What the stations told since the last call.
TBetTime StationsReported(TBetTime time, const TBetTimeRules& rules, uint32_t now, bool bet, bool credit);
// Every player has pressed start, or there is none to wait for.
TBetTime AllPlayersReady(TBetTime time, const TBetTimeRules& rules, uint32_t now);
// There is no ball to blow yet, so the closing can't begin.
TBetTime BallNotReady(TBetTime time, const TBetTimeRules& rules, uint32_t now);
// The game stood still for that long.
TBetTime Interrupted(TBetTime time, uint32_t milliseconds);

TBetTimeView View(const TBetTime& time, const TBetTimeRules& rules, uint32_t now);
