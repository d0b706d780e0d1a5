#pragma once

#include "master/game/game_state.h"

// What is particular to one error.
struct TErrorRule {
    TGamePhase State;
    const char* Name;  // of its action "RGSAErrorEnter_<Name>"
    const char* Description;
    int32_t TConfigData::*AutoResume;
    bool (TVCBDriver::*IsPresent)();  // null: it is over, or the search for the ball ends it
    bool GoodValue;                   // what IsPresent answers once the cause is gone
    int RepeatsMax;                   // more of them in the last games need the attendant
};

// The game stands still until the cause is gone or the attendant lets it go on; then it is played again from
// the search for the ball, with open bets.
class TSErrorState : public TSAStateMyBase {
public:
    TSErrorState(TRGSAObject* game, const TErrorRule& rule) : TSAStateMyBase(game), rule(rule) {}
    int OnEnter() override;
    int OnExecute() override;
    int Continue() override;
    virtual bool IsTooOften() const;  // to go on without an attendant

protected:
    void Show(const char* description);
    virtual bool IsCausePresent();
    virtual int GamesRemembered() const { return 3; }
    bool MayResumeByItself();
    void CallAttendant();  // once the cause is gone, and the game stands all the same

    const TErrorRule& rule;

private:
    bool isAttendantCalled = false;
};

// 61: no ball in the eject. Raises the drum, tries a long blow, and waits for the ball.
class TSCanNotFindBallToStartNewGame : public TSErrorState {
public:
    using TSErrorState::TSErrorState;
    int OnEnter() override;
    int OnExecute() override;

protected:
    virtual uint32_t BlowAtPoll() const { return 45; }
    virtual bool MayGoOn();

private:
    uint32_t tRecoveryBlowAnchor = 0;  // ticks of the blow; 0 none
};

// 62
class TSNumberKnownError : public TSErrorState {
public:
    using TSErrorState::TSErrorState;
    int OnEnter() override;
};

// 81: tells the stations which doors are open.
class TSErrorDoorOpen : public TSErrorState {
public:
    using TSErrorState::TSErrorState;
    int OnEnter() override;
    int OnExecute() override;

protected:
    bool IsCausePresent() override;
    int GamesRemembered() const override { return GAMES_OF_LOST_BALLS; }
};

// 71
class TSBoardLinkError : public TSErrorState {
public:
    using TSErrorState::TSErrorState;
    int OnEnter() override;
    int Continue() override;

protected:
    bool IsCausePresent() override;
};

// 83
class TSBallLapsCountError : public TSErrorState {
public:
    using TSErrorState::TSErrorState;
    int OnEnter() override;
};

// 87: told by the board, or by two of its sensors.
class TSTwoBallsError : public TSErrorState {
public:
    using TSErrorState::TSErrorState;
    int OnEnter() override;

protected:
    bool IsCausePresent() override;
};

// 51 to 53: the stations let go of the database while the master repairs its connection.
class TSDBError : public TSErrorState {
public:
    using TSErrorState::TSErrorState;
    int OnEnter() override;
    int OnExecute() override;
    int Continue() override;
};

const TErrorRule* FindErrorRule(TGamePhase state);  // null for a state that is no error
TSAStateMyBase* NewErrorState(TRGSAObject* game, TGamePhase state);
