#pragma once

#include "master/game/betting_states.h"
#include "master/game/error_states.h"
#include "master/game/service_states.h"
#include "master/game/start_states.h"

class TSLegacyInitRG : public TSInitRG {
public:
    using TSInitRG::TSInitRG;
    int OnExit() override { return 0; }  // only the first new game makes the module initialised

protected:
    void ReadBetsOpenMode() override {}  // part of the configuration
};

class TSLegacyPhase21a : public TSPhase21a {
public:
    using TSPhase21a::TSPhase21a;

protected:
    void DropOldReadings() override;
};

// Nothing here waits for the drum, and nothing watches the ball once it was seen in the eject.
class TSLegacyPhase21b : public TSPhase21b {
public:
    using TSPhase21b::TSPhase21b;

protected:
    bool IsDrumPending() override { return false; }
};

class TSLegacyPhase22 : public TSPhase22 {
public:
    using TSPhase22::TSPhase22;

protected:
    bool HasBallTrouble() override { return false; }
};

class TSLegacyPhase23 : public TSPhase23 {
public:
    using TSPhase23::TSPhase23;

protected:
    void ForgetBallOnWheel() override {}
    bool HasBallTrouble() override { return false; }
};

class TSLegacyPhase24 : public TSPhase24 {
public:
    using TSPhase24::TSPhase24;
    int OnEnter() override;
};

class TSLegacyCanNotFindBall : public TSCanNotFindBallToStartNewGame {
public:
    using TSCanNotFindBallToStartNewGame::TSCanNotFindBallToStartNewGame;
    bool IsTooOften() const override;

protected:
    // Never the ball that the game is about to take over: it would run while bets are open.
    uint32_t BlowAtPoll() const override { return Board().IsBallReady() ? 0 : 40; }
    bool MayGoOn() override { return Board().IsBallReady() && MayResumeByItself(); }
};

class TSLegacyPowerSave2 : public TSPowerSave2 {
public:
    using TSPowerSave2::TSPowerSave2;

protected:
    int32_t DelayBeforeShutdownMS() override;

private:
    int32_t delayMs = 0;
    bool isDelayRead = false;
};
