#pragma once

#include <cstdint>

#include "station/game/round/round_state.h"

// What interrupts a game. The states log and tell "SAEnterError...", "SAOn..." and "SAExitError...".

class TStateGamePaused : public TRoundState {
public:
    using TRoundState::TRoundState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;
};

class TStateGameError : public TRoundState {
public:
    using TRoundState::TRoundState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;

private:
    bool CommunicationLost = false;
};

// A database that doesn't answer is waited for; one that contradicts the station needs an operator.
class TStateRegistrationError : public TRoundState {
public:
    TStateRegistrationError(TGameSAObject& round, bool databaseWasAway)
        : TRoundState(round), databaseWasAway(databaseWasAway) {}
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;

private:
    int Decide();

    bool databaseWasAway;
};

class TStateUnregisterError : public TRoundState {
public:
    TStateUnregisterError(TGameSAObject& round, bool databaseWasAway)
        : TRoundState(round), databaseWasAway(databaseWasAway) {}
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;

private:
    int Decide();

    bool databaseWasAway;
};

class TStateGameIDError : public TRoundState {
public:
    using TRoundState::TRoundState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;
};

// The master repairs the database: both connections stay closed meanwhile.
class TStateErrorDbDisconnect : public TRoundState {
public:
    using TRoundState::TRoundState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;
};

// The two tilts end with the station's restart. It stays registered, so that the restart finds and settles
// the game.
class TStateErrorCalculateWinTilt : public TRoundState {
public:
    using TRoundState::TRoundState;
    int OnEnter() override;
    int OnExecute() override;
};

class TStateErrorTransferWinTilt : public TRoundState {
public:
    TStateErrorTransferWinTilt(TGameSAObject& round, int amount, int creditType)
        : TRoundState(round), Amount(amount), CreditType(creditType) {}
    int OnEnter() override;
    int OnExecute() override;

private:
    const int Amount;
    const int CreditType;
};

class TStateRPCError : public TRoundState {
public:
    using TRoundState::TRoundState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;
};

class TStateOnlineCommunicationError : public TRoundState {
public:
    using TRoundState::TRoundState;
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;

private:
    bool CommunicationLost = false;
};
