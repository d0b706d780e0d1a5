#pragma once

#include <string>

#include "framework/state_automat.h"

// The states of the round, and the numbers that stand for them.
enum ERoundState {
    STATE_STARTUP = 1,
    STATE_PREPARE_CLIENT = 2,
    STATE_NEW_GAME_INIT = 3,
    STATE_REGISTER_IN_GAME = 4,
    STATE_ALLOW_BETS = 5,
    STATE_CLOSE_BETS = 6,
    STATE_CALCULATE_WINS = 7,
    STATE_WAIT_FOR_GUI_DONE = 8,
    STATE_UNREGISTER = 9,
    STATE_SHUTDOWN = 100,
    STATE_RESTART = 101,
    STATE_RESTART_STATION = 102,
    STATE_POWER_SAVE_1 = 103,
    STATE_POWER_SAVE_2 = 104,
    STATE_DB_SERVICE = 105,
    STATE_MONEY_COLLECT = 106,
    STATE_GAME_PAUSED = 200,
    STATE_GAME_ERROR = 201,
    STATE_REGISTRATION_ERROR = 202,
    STATE_UNREGISTER_ERROR = 203,
    STATE_GAME_ID_ERROR = 204,
    STATE_DB_DISCONNECTED = 205,
    STATE_CALCULATE_WIN_TILT = 206,
    STATE_TRANSFER_WIN_TILT = 207,
    STATE_RPC_ERROR = 208,
    STATE_ONLINE_SYSTEM_ERROR = 209,
};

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

    // It couldn't register, unregister or pay a win. The master's phase doesn't tell of that.
    bool IsInOwnError() {
        const int state = GetCurrentState()->GetStateID();
        return state == STATE_REGISTRATION_ERROR || state == STATE_UNREGISTER_ERROR ||
               state == STATE_CALCULATE_WIN_TILT || state == STATE_TRANSFER_WIN_TILT;
    }

    int RegisteredGameID = -1;
    // POWER_RESTART or POWER_SHUTDOWN while the station follows it. The master is gone by then.
    int EndingPhase = 0;
};
