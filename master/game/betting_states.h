#pragma once

#include "master/game/game_state.h"

// Bets are open.
class TSPhase22 : public TSPhase {
public:
    using TSPhase::TSPhase;
    int OnCreate() override { return Raise("RGSAPhase22Create"); }
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override { return Raise("RGSAPhase22Exit"); }

protected:
    // True when the game can't go on from here without another look at its ball.
    virtual bool HasBallTrouble();

private:
    void RestMotorWhileThereIsTime();

    bool MotorDisabled = false;
};

// Bets are announced to close.
class TSPhase23 : public TSPhase {
public:
    using TSPhase::TSPhase;
    int OnCreate() override { return Raise("RGSAPhase23Create"); }
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override { return Raise("RGSAPhase23Exit"); }

protected:
    virtual void ForgetBallOnWheel();
    virtual bool HasBallTrouble();
};

// The ball is blown out, the last bets are taken.
class TSPhase24 : public TSPhase {
public:
    using TSPhase::TSPhase;
    int OnCreate() override { return Raise("RGSAPhase24Create"); }
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override { return Raise("RGSAPhase24Exit"); }

private:
    // From the slot of the last number up to `highestNumber` when operators want that, else at once.
    void Blow(int highestNumber);
    void FollowBall();
    int Leave(uint32_t closedAt);

    bool SecondMotorSpeedSet = false;
};
