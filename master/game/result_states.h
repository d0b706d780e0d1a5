#pragma once

#include "master/game/game_state.h"
#include "master/game/win_number.h"

// Bets are closed, the ball is on its way.
class TSPhase30 : public TSPhase {
public:
    using TSPhase::TSPhase;
    int OnCreate() override { return Raise("RGSAPhase30Create"); }
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override;
};

// The ball lies in a slot: its number is read until the readings agree.
class TSPhase31 : public TSPhase {
public:
    using TSPhase::TSPhase;
    int OnCreate() override;
    int OnEnter() override;
    int OnExecute() override;

private:
    // The ball never left the eject, or fell back into it.
    void BlowAgain(const char* reason);
    int Finish(int number);

    int GetWinNumberRetries = 0;
};

// Takes readings at one speed of the wheel and goes back with what they agree on.
class TSGetWinNumber : public TSAStateMyBase {
public:
    explicit TSGetWinNumber(TRGSAObject* game);
    int OnCreate() override;
    int OnExecute() override;

private:
    TWinNumberReadings readings;
    uint32_t lookedAt = 0;  // ticks
    uint32_t unheardMs = 0;
};

// The number is known; the game ends when the stations have taken it.
class TSPhase40 : public TSPhase {
public:
    using TSPhase::TSPhase;
    int OnCreate() override { return Raise("RGSAPhase40Create"); }
    int OnEnter() override;
    int OnExecute() override;
    int OnExit() override { return Raise("RGSAPhase40Exit"); }

private:
    int StoreNumber();  // below 0 as SaveGameState

    bool isStored = false;
    uint32_t countedAt = 0;
};
