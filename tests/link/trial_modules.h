#pragma once

#include <atomic>
#include <filesystem>
#include <string>

#include "framework/application.h"
#include "master/drivers/board_driver.h"
#include "master/game/rgsa.h"
#include "master/jackpot/jackpot_server.h"

// What the server works on, with answers that show what it was asked.

class TTrialApplication : public brix2::TApplication {
public:
    TTrialApplication() {
        OutputToConsole = false;
        TLogManager::Init("/dev/null", false);
    }
    ~TTrialApplication() override { TLogManager::Destroy(); }
    int Init() override { return 0; }
    int Destroy() override { return 0; }
    int Run() override { return 0; }
};

class TTrialBoard : public TBoardDriver {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    int SetUniversalRelay() override { return ++PowerOn, 0; }
    int ResetUniversalRelay() override { return ++PowerOff, 0; }
    int RaiseDrum(int slot, int pwm, int duration) override { return slot * 1000 + pwm * 100 + duration; }
    int Blow(int slot, int ms, int pwm) override { return slot * 10000 + ms + pwm; }
    int SetMotorSpeed(int slot, int speed) override { return slot * 1000 + speed; }
    int SetMotorSpeedRaw(int slot, int value) override { return slot * 1000 + value; }
    int GetDoorStatus(int door, bool) override { return door == 1 ? 3 : 2; }
    int GetWheelSpeed() override { return 1; }
    int GetBallOnCircumferenceCounter() override { return 12; }
    int GetLastBlowTime() override { return 1500; }
    int GetSerialNumber(uint16_t* serial) override { return *serial = 54321, 0; }
    bool IsBallReady() override { return true; }
    bool IsZeroSlot() override { return true; }
    bool IsBusy() override { return Busy; }

    std::atomic<int> PowerOn{0}, PowerOff{0};
    std::atomic<bool> Busy{false};

protected:
    int Send(easyserial::TMessage) override { return 0; }
};

class TTrialGame : public brix2::TAppModule, public TRGSA {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    int GetGameData(uint32_t* gameId, int16_t* timeLeft, int32_t* fullGameTime, int32_t* fullBetTime,
                    int16_t* remainingTimePercent, int16_t* gamePhase, int16_t* winNumber, int16_t*,
                    int32_t* gamePhaseSubId) override {
        *gameId = 4000000000u;
        *timeLeft = 17;
        *fullGameTime = 60000;
        *fullBetTime = 30000;
        *remainingTimePercent = 56;
        *gamePhase = 22;
        *winNumber = Flags;  // so that a test sees what the stations have told
        *gamePhaseSubId = 4;
        return 0;
    }
    int GamePause() override { return -2; }
    int GameResume() override { return -3; }
    int ResumeFromError() override { return NeedsAttendant ? -4 : -3; }
    int ContinueByAttendant() override { return 0; }
    int GameReset() override { return 0; }
    int SAReset() override { return 0; }
    int GameSetNextPhase(uint16_t phase) override { return phase >= 10 && phase <= 66 ? 0 : -1; }
    int SetAfterGameFinishState(uint16_t command) override { return command == 101 ? 0 : -2; }
    int generateStationEvent(int code, int data) override { return code * 100 + data; }
    int SetBetCreditStatus(bool betPlaced, bool creditOnTable) override {
        Flags = static_cast<int16_t>((betPlaced ? 1 : 0) + (creditOnTable ? 2 : 0));
        return 0;
    }
    int ClientBettingFinished() override { return IsRepetitor ? -2 : 0; }
    bool IsBallDeciding() override { return BallDecides; }

    std::atomic<int16_t> Flags{-1};
    std::atomic<bool> BallDecides{false}, NeedsAttendant{false}, IsRepetitor{false};
};

class TTrialJackpot : public TJackpotServer {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    int16_t getLuckyNumber() override { return -3; }
    int16_t getIsJackpotGame() override { return 2; }
    int32_t getIsBonusSpinGame() override { return 1; }
    int32_t getBonusSpinSuggestedMultiplierPercent() override { return 150; }
    int32_t getIsFreeSpinInNextGame() override { return 0; }
    int64_t getValueCents(int level) override { return level == 0 ? 0x1FFFFFFFFll : 700; }
    int64_t getReloadValueCents(int level) override { return level == 0 ? 500 : -1; }
    std::string getJackpotStatus(int level) override { return level == 0 ? "GOLD <&> \"1\"" : "SILVER"; }
};

struct TTrialModules {
    TTrialModules() {
        Board->Init(&Application, "CBDriver_trial", brix2::LOAD_NOW);
        Game->Init(&Application, "GameMan1", brix2::LOAD_NOW);
        Jackpot->Init(&Application, "JackpotServer1", brix2::LOAD_NOW);
    }
    ~TTrialModules() {
        Jackpot->Destroy();
        Game->Destroy();
        Board->Destroy();
    }

    TTrialApplication Application;
    TTrialBoard* Board = new TTrialBoard;
    TTrialGame* Game = new TTrialGame;
    TTrialJackpot* Jackpot = new TTrialJackpot;
};
