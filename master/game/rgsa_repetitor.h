#pragma once

#include <atomic>

#include "framework/app_module.h"
#include "link/client/whclientdrv.h"
#include "link/game_phases.h"
#include "link/guarded.h"
#include "master/game/rgsa.h"

struct TGameStatus;

// Module "GameMan1" of a master without a wheel: plays the games of another master as its own, so that its
// stations find them in its database. Whoever wants to command the game asks that one.
class TRGSARepetitor : public brix2::TAppModule, public TRGSA {
public:
    int Load(void* data) override;  // -1 when the other master's address or the last game can't be used
    int Unload() override;
    int Poll() override;

    int GetGameData(uint32_t* gameId, int16_t* timeLeft, int32_t* fullGameTime, int32_t* fullBetTime,
                    int16_t* remainingTimePercent, int16_t* gamePhase, int16_t* winNumber,
                    int16_t* luckyNumber, int32_t* gamePhaseSubId) override;
    int GamePause() override { return Refuse(); }
    int GameResume() override { return Refuse(); }
    int ResumeFromError() override { return Refuse(); }
    int GameReset() override { return Refuse(); }
    int SAReset() override { return Refuse(); }
    int GameSetNextPhase(uint16_t) override { return REFUSED; }
    int SetAfterGameFinishState(uint16_t) override { return Refuse(); }
    int generateStationEvent(int, int) override { return REFUSED; }
    // The wheel's master counts the players here with its own.
    int SetBetCreditStatus(bool betPlaced, bool creditOnTable) override;
    int ClientBettingFinished() override { return REFUSED; }

private:
    static constexpr int REFUSED = -2;
    static constexpr int NO_NUMBER = -1;
    static int Refuse();  // the log says where to order it

    struct TGame {
        uint32_t ForeignID = 0;  // the other master's id of it; each counts its own games
        int32_t ID = 0;
        int Phase = GAME_INIT_STATE;  // the last one that was stored
        int ToldNumber = NO_NUMBER;   // by the other master
        int WinNumber = NO_NUMBER;    // the same, stored
        int LuckyNumber = NO_NUMBER;
    };

    TGameStatus Listen();
    // These are false when the database has failed.
    bool Follow(const TGameStatus& told);
    bool OpenGame(uint32_t foreignId);
    bool Store(const TGame& now, int phase, int number, int closeInMs);

    whclientdrv::TMyData* master = nullptr;
    TGuarded<TGame> game;
    std::atomic<bool> isDatabaseAway{false};
    uint32_t repairedAt = 0;  // ticks
    bool isDoubleZero = true;
};
