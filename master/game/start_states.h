#pragma once

#include "master/dbcon.h"
#include "master/game/game_state.h"
#include "master/game/win_number.h"

// Where a master that was stopped in the middle of a game goes on.
TGamePhase ResumePoint(const dbcon::TLastGame& lastGame);

// The wheel gets ready after the program's start.
class TSInitRG : public TSPhase {
public:
    using TSPhase::TSPhase;
    int OnCreate() override;
    int OnExecute() override;
    int OnExit() override;

protected:
    virtual void ReadBetsOpenMode();

private:
    void ReadLastNumber();

    dbcon::TLastGame lastGame;
    int AllowRepairs();
    TGamePhase TakeUpBall(TGamePhase next);

    uint32_t waitMs = 0;
    bool isReady = false;
    bool hasBallOfClosedBets = false;
};

// A new game is opened.
class TSPhase20 : public TSPhase {
public:
    using TSPhase::TSPhase;
    int OnCreate() override;
    int OnEnter() override;
    int OnExecute() override;

private:
    bool isOpened = false;
};

// The number of the last game is read once more, while the ball still lies there.
class TSPhase21a : public TSPhase {
public:
    using TSPhase::TSPhase;
    int OnCreate() override;
    int OnEnter() override;
    int OnExecute() override;

protected:
    virtual void DropOldReadings();

private:
    TWinNumberReadings readings;
};

// The drum takes the ball back into the eject.
class TSPhase21b : public TSPhase {
public:
    using TSPhase::TSPhase;
    int OnCreate() override;
    int OnEnter() override;
    int OnExecute() override;

protected:
    virtual bool IsDrumPending() { return Board().IsDrumCommandPending(); }

private:
    bool HasSearchFailed();
    // After the next state was set: it begins when the drum has come to rest.
    void WaitForPendingDrum();

    int SerchForBallRetries = 0;
    uint32_t raisedAt = 0;  // ticks of the last retry
};

// Lets a raise of the drum end before the state that was set before this one.
class TStateWaitForRaise : public TSAStateMyBase {
public:
    TStateWaitForRaise(TRGSAObject* game, uint32_t maxMs);
    int OnEnter() override;
    int OnExecute() override;

private:
    const uint32_t maxMs;
    uint32_t raisedAt = 0;  // ticks; 0 while the drum moves
};
