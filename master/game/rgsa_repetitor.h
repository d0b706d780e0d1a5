#pragma once

#include "framework/app_module.h"
#include "link/client/whclientdrv.h"
#include "master/game/rgsa.h"

// Module "GameMan1" of a master without a wheel: shows its stations the game of another master. Whoever wants
// to command the game asks that one.
class TRGSARepetitor : public brix2::TAppModule, public TRGSA {
public:
    int Load(void* data) override;  // -1 when the other master's address can't be used
    int Unload() override;
    int Poll() override;

    int GetGameData(uint32_t* gameId, int16_t* timeLeft, int32_t* fullGameTime, int32_t* fullBetTime,
                    int16_t* remainingTimePercent, int16_t* gamePhase, int16_t* winNumber,
                    int16_t* luckyNumber, int32_t* gamePhaseSubId) override;
    int GamePause() override { return REFUSED; }
    int GameResume() override { return REFUSED; }
    int ResumeFromError() override { return REFUSED; }
    int GameReset() override { return REFUSED; }
    int SAReset() override { return REFUSED; }
    int GameSetNextPhase(uint16_t) override { return REFUSED; }
    int SetAfterGameFinishState(uint16_t) override { return REFUSED; }
    int generateStationEvent(int, int) override { return REFUSED; }
    // The wheel's master counts the players here with its own.
    int SetBetCreditStatus(bool betPlaced, bool creditOnTable) override;
    int ClientBettingFinished() override { return REFUSED; }

private:
    static constexpr int REFUSED = -2;

    whclientdrv::TMyData* master = nullptr;
    uint32_t lastGameId = 0;
};
