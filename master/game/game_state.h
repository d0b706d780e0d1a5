#pragma once

#include <cstdint>
#include <optional>

#include "framework/sa_state.h"
#include "link/game_phases.h"
#include "master/drivers/vcb_driver.h"
#include "master/game/game_config.h"

class TRGSAObject;

// Until somebody lets the wheel go on.
constexpr bool StandsStill(int id) {
    return id == GAME_PAUSED_STATE || IsErrorPhase(id) || id == POWER_MONEY_COLLECT ||
           id == POWER_MONEY_COLLECT_DOORS_NOT_CLOSED;
}
// Whoever has only losing balls thrown again does it now and then.
constexpr int LOST_BALLS_MAX = 3, GAMES_OF_LOST_BALLS = 20;
// Waits and readings between two phases. Stations don't see them.
constexpr int HELPER_STATE = 1000;
constexpr auto CHECKING_LAST_NUMBER_STATE = static_cast<TGamePhase>(2101);
constexpr auto READING_SLOT_STATE = static_cast<TGamePhase>(3101);
constexpr bool WaitsForNumber(int id) {
    return id == BALL_OUT_STATE || id == WAITING_WIN_NUMBER_STATE || id == READING_WIN_NUMBER_STATE ||
           id >= HELPER_STATE;
}

// What the log says about the ball; older masters word it differently.
struct TGameTexts {
    const char* BallIsFound = "Ball is found and ready.";
    const char* BlowingFrom = "Blowing from %d with blowtime %d[ms]";
    const char* BlowTimeIs = "BlowTime is %d[ms]";
    const char* BallMadeLaps = "The ball made %d laps.";
    const char* TooFewLaps = "Ball laps count error. Ball made only %d laps.";
};

class TSAStateMyBase : public brix2::TSAState {
public:
    explicit TSAStateMyBase(TRGSAObject* game);

    // The attendant lets the game go on.
    virtual int Continue() { return 0; }

protected:
    TRGSAObject& Game() const;
    TVCBDriver& Board() const;
    const TConfigData& Config() const;

    int GoTo(TGamePhase next);
    // Forgets readings of a ball that lay there before; their number.
    int DropReadings();
    int Raise(const char* action);
    // Since the state was entered; not within OnEnter.
    uint32_t TimeInState() const;
    bool HasLasted(uint32_t milliseconds) const { return TimeInState() > milliseconds; }
    // Writes to the log, under the game's number.
    void Log(unsigned type, const char* format, ...) const __attribute__((format(printf, 3, 4)));
};

// A regular phase of a game.
class TSPhase : public TSAStateMyBase {
public:
    using TSAStateMyBase::TSAStateMyBase;

protected:
    // Shows the phase to everybody and stores it. False when the database failed: the game then waits for it
    // and comes back into this state.
    bool Begin(TGamePhase phase, const char* description, std::optional<int32_t> closeInMs = {});
};
