#include "master/game/bet_time.h"

#include <algorithm>

namespace {

int Elapsed(const TBetTime& time, uint32_t now) {
    return static_cast<int>(now - time.Start);
}

// Demo games are off and nobody can play: the time stands still.
bool WaitsForPlayers(const TBetTime& time, const TBetTimeRules& rules) {
    return time.Demo && rules.DemoMs <= 0;
}

TBetTime Begin(uint32_t now, int milliseconds) {
    TBetTime time;
    time.Start = now;
    time.FullMs = time.GameEndMs = time.EndMs = milliseconds;
    return time;
}

}  // namespace

TBetTime OpenBets(const TBetTimeRules& rules, uint32_t now) {
    return Begin(now, rules.DemoMs > 0 ? rules.DemoMs : rules.GameMs);
}

TBetTime StationsReported(TBetTime time, const TBetTimeRules& rules, uint32_t now, bool bet, bool credit) {
    if (time.Demo && (bet || credit)) {
        const int left = WaitsForPlayers(time, rules) ? rules.GameMs : time.EndMs - Elapsed(time, now);
        const int fullBefore = std::min(rules.GameMs, time.FullMs);
        time = Begin(now, std::min(rules.GameMs, std::max(left, 0)));
        time.FullMs = std::max(time.FullMs, fullBefore);  // or the players' bar would jump back
        time.Demo = false;
    }
    if (bet && rules.BetPlacedMs > 0) {
        if (!time.BetPlaced) time.FullMs = rules.BetPlacedMs;
        time.BetPlaced = true;
        time.EndMs = std::min(time.GameEndMs, Elapsed(time, now) + rules.BetPlacedMs);
    }
    return time;
}

TBetTime AllPlayersReady(TBetTime time, const TBetTimeRules& rules, uint32_t now) {
    if (WaitsForPlayers(time, rules)) {
        time = Begin(now, rules.ClosingMs);
        time.Demo = false;
    }
    time.EndMs = std::min(time.EndMs, Elapsed(time, now) + rules.ClosingMs);
    time.GameEndMs = std::min(time.GameEndMs, time.EndMs);
    return time;
}

TBetTime BallNotReady(TBetTime time, const TBetTimeRules& rules, uint32_t now) {
    time.EndMs = std::max(time.EndMs, Elapsed(time, now) + rules.ClosingMs);
    time.GameEndMs = std::max(time.GameEndMs, time.EndMs);
    return time;
}

TBetTime Interrupted(TBetTime time, uint32_t milliseconds) {
    time.Start += milliseconds;
    return time;
}

TBetTimeView View(const TBetTime& time, const TBetTimeRules& rules, uint32_t now) {
    TBetTimeView view;
    view.LeftMs = WaitsForPlayers(time, rules) ? std::max(time.FullMs, rules.ClosingMs + 1)
                                               : std::max(0, time.EndMs - Elapsed(time, now));
    view.Seconds = static_cast<int16_t>(std::min((view.LeftMs + 999) / 1000, 32767));
    view.FullGameMs = time.BetPlaced ? -1 : time.FullMs;
    view.FullBetMs = time.FullMs;
    if (time.FullMs > 0) {
        view.Percent = static_cast<int16_t>(std::min<int64_t>(100, int64_t{100} * view.LeftMs / time.FullMs));
    }
    return view;
}
