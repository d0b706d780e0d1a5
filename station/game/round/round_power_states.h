#pragma once

#include "platform/power_script.h"
#include "station/game/round/round_state.h"

// What the master orders between two games. The first three end the station's run, the others end with the
// order.

class TPowerState : public TRoundState {
public:
    using TRoundState::TRoundState;

protected:
    void EndStation() const;  // and its machine, as POWER_STATE says
    // The next start reads there why the last run ended.
    void StorePowerState(const char* state) const;
    // Without a game: the order comes between two of them.
    void Tell(const char* text) const;
};

class TStateShutdown : public TPowerState {
public:
    using TPowerState::TPowerState;
    int OnEnter() override;
    int OnExecute() override;

private:
    platform::PowerScript script{"shutdown.sh"};
};

class TStateRestart : public TPowerState {
public:
    using TPowerState::TPowerState;
    int OnEnter() override;
    int OnExecute() override;

private:
    platform::PowerScript script{"restart.sh"};
    bool isDue = false;
};

class TStateRestartPlaystation : public TPowerState {
public:
    using TPowerState::TPowerState;
    int OnEnter() override;
    int OnExecute() override;
};

class TStatePowerSave1 : public TPowerState {
public:
    using TPowerState::TPowerState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;
};

class TStatePowerSave2 : public TPowerState {
public:
    using TPowerState::TPowerState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;
};

class TStateRegularDBService : public TPowerState {
public:
    using TPowerState::TPowerState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;
};

class TStateMoneyCollect : public TPowerState {
public:
    using TPowerState::TPowerState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;
};
