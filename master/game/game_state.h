#pragma once

#include <cstdint>
#include <optional>

#include "framework/sa_state.h"
#include "master/drivers/vcb_driver.h"
#include "master/game/game_config.h"

class TRGSAObject;

// Every state that the wheel's game can be in. Most are called by their id, which is also the phase that the
// stations see.
enum class TGameState {
    Paused = 0,
    Init = 10,
    Phase20 = 20,
    Phase21a = 2101,
    Phase21b = 2102,
    Phase22 = 22,
    Phase23 = 23,
    Phase24 = 24,
    Phase30 = 30,
    Phase31 = 31,
    GetWinNumber = 3101,
    Phase40 = 40,

    ErrorOpenGame = 51,
    ErrorDatabaseAccess = 52,
    ErrorDatabase = 53,
    ErrorNoBall = 61,
    ErrorWinNumberKnown = 62,
    ErrorCanNotReadWinNumber = 66,
    ErrorSameWinNumber = 67,
    ErrorWinNumberCheck = 68,
    ErrorBoardLink = 71,
    ErrorBoardConfiguration = 73,
    ErrorBallSpeed = 80,
    ErrorDoorOpen = 81,
    ErrorBallOutTimeout = 82,
    ErrorBallLapsCount = 83,
    ErrorBallInEject = 84,
    ErrorBallInCylinder = 85,
    ErrorBallOnWheelAndRim = 86,
    ErrorTwoBalls = 87,
    ErrorBallLost = 88,
    ErrorWheelSpeed = 89,
    ErrorBeforePowerDown = 90,

    Restart = 100,
    RestartStations = 101,
    PowerSave1 = 102,
    PowerSave2 = 103,
    ShutDown = 106,
    RestartStationsHard = 107,
    DatabaseService = 110,
    MoneyCollect = 120,
};

constexpr bool IsErrorPhase(int id) {
    return id >= 51 && id <= 99;
}
// Until somebody lets the wheel go on. 121 still collects money.
constexpr bool StandsStill(int id) {
    return id == 0 || IsErrorPhase(id) || id == 120 || id == 121;
}
constexpr bool AreBetsOpen(int id) {
    return id >= 21 && id <= 24;
}
// Waits and readings between two phases. Stations don't see them.
constexpr int HELPER_STATE = 1000;
constexpr bool WaitsForNumber(int id) {
    return id == 24 || id == 30 || id == 31 || id >= HELPER_STATE;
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

    int GoTo(TGameState next);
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
    bool Begin(int id, const char* description, std::optional<int32_t> closeInMs = {});
};
