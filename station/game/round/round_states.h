#pragma once

#include <cstdint>

#include "station/game/round/round_state.h"

// A game as the station lives it: 3 wait for it, 4 register, 5 bets open, 6 bets closed, 7 wins, 8 show them,
// 9 unregister. 1 and 2 come before the first one and after an error.

// The master must answer before anything else.
class TStateStartup : public TRoundState {
public:
    using TRoundState::TRoundState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;

private:
    int ShowWhatPlayerHas();

    bool isStakeKnown = false;
};

// The database tells whether a game was interrupted, and what the station still owes for it.
class TStatePrepareClient : public TRoundState {
public:
    using TRoundState::TRoundState;
    int OnCreate() override;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;

private:
    int AskAgain();
    void TellOfLostBets();
    int RecoverOpenGame();
    int RecoverClosedGame();
    int ReturnStake();
    int PayWins(int number);

    bool BetsOnTable = false;
    bool hasComplained = false;
    bool hasToldPlayer = false;
};

class TStateNewGameInit : public TRoundState {
public:
    using TRoundState::TRoundState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;
};

class TStateRegisterInGame : public TRoundState {
public:
    using TRoundState::TRoundState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;

private:
    int Try();

    bool databaseWasAway = false;
};

class TStateAllowBets : public TRoundState {
public:
    using TRoundState::TRoundState;
    int OnCreate() override;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;
};

class TStateCloseBets : public TRoundState {
public:
    using TRoundState::TRoundState;
    int OnCreate() override;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;
};

class TStateCalculateWins : public TRoundState {
public:
    TStateCalculateWins(TGameSAObject& round, int16_t winNumber);
    int OnCreate() override;
    int OnExecute() override;
    int OnExit() override;

private:
    const int WinNumber;
    int WinResult = 0;
};

// The player sees the result before the next game begins.
class TStateWaitForGuiDone : public TRoundState {
public:
    using TRoundState::TRoundState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;

private:
    uint32_t WaitStart = 0;
};

class TStateUnregisterFromGame : public TRoundState {
public:
    using TRoundState::TRoundState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;

private:
    int Try();

    bool databaseWasAway = false;
};
