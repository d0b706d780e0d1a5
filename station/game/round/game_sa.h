#pragma once

#include <string>

#include "framework/state_automat.h"

// "GameSA1": leads the station through a round, following the master's phases.
class TGameSA : public brix2::TStateAutomat {
public:
    virtual bool AreBetsOpen(short phase) = 0;
    virtual bool IsGameError(short phase) = 0;
    // 0 when a state was set for the error or the power command, -1 when there is none.
    virtual int RouteGameError(short phase) = 0;
    virtual int RoutePowerCommand(short phase) = 0;
    virtual std::string GetGamePhaseDescription(short phase) = 0;
    virtual void SetGUIAfterGameDone() = 0;
    virtual void setOnlineCommunicationError() = 0;
    virtual void setOnlineCommunicationOk() = 0;

    // It couldn't register, unregister or pay a win (states 202, 203, 206, 207). The master's phase doesn't
    // tell of that.
    bool IsInOwnError() {
        const int state = GetCurrentState()->GetStateID();
        return state == 202 || state == 203 || state == 206 || state == 207;
    }

    int RegisteredGameID = -1;
    bool PreparingClient = false;
    // POWER_RESTART or POWER_SHUTDOWN while the station follows it. The master is gone by then.
    int EndingPhase = 0;
};
