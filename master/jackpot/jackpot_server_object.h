#pragma once

#include <mutex>
#include <optional>
#include <string>

#include "master/game/rgsa.h"
#include "master/jackpot/bonus_spin.h"
#include "master/jackpot/jackpot_database.h"
#include "master/jackpot/jackpot_draw.h"
#include "master/jackpot/jackpot_server.h"
#include "platform/worker_thread.h"

// Decides which games are jackpot games and bonus spins, and keeps the pots as the jackpot database has them.
class TJackpotServerObject : public TJackpotServer {
public:
    int Load(void* data) override;  // -1 without the game module
    int Unload() override;

    int16_t getLuckyNumber() override;
    int16_t getIsJackpotGame() override;
    int32_t getIsBonusSpinGame() override;
    int32_t getBonusSpinSuggestedMultiplierPercent() override;
    int32_t getIsFreeSpinInNextGame() override;
    int64_t getValueCents(int level) override;
    int64_t getReloadValueCents(int level) override;
    std::string getJackpotStatus(int level) override;

    // One pass of the module's thread.
    void UpdateJackpotStatus();

protected:
    // What another build of the program does differently.
    virtual int Levels() const { return JACKPOT_LEVELS; }
    virtual std::string ModeKey(const std::string& level) const { return "JACKPOT_" + level + "_MODE"; }
    virtual const char* EnableDescription() const {
        return "Jackpot disabled=0, first level enabled=1, both levels enabled=2";
    }
    // 0 no jackpot game, else the level played for, from 1.
    virtual int DecideGame(uint32_t gameId, const TJackpotLevelRules* rules, int levelsOn);

private:
    struct TLevel {
        const char* Name;
        bool ShowLuckyWhileBetsOpen = false;
        int64_t ValueCents = 0;
        int64_t ReloadPotValueCents = 0;
        std::string Status = "RESET";
        std::optional<uint32_t> WonSince = {};  // the module's thread only
    };

    void OnNewGame();
    void OnBetsOpen();
    void ReadBonusSpin();
    void DecideNewGame();
    bool ConnectDatabase();
    void AskDatabase();
    bool IsOfAnotherWheel();
    void TellOutcomes();
    void ResetWhenSeen(TLevel& level);
    void ShowFailure(const std::string& status);
    void MainInThreadJackpot();

    TRGSA* pRG = nullptr;

    // Held for copies only: stations wait for it.
    std::mutex mutex;
    TLevel levels[JACKPOT_LEVELS] = {{"GOLD"}, {"SILVER"}};
    int16_t isJackpotGame = 0;
    int16_t luckyNumber = -1;
    int32_t lIsBonusSpinGame = 0;
    int32_t lBonusSpinSuggestedMultiplierPercent = 0;
    int32_t lFreeSpinInNextGame = 0;
    bool isUndecided = true;  // what the game plays for, and its lucky number

    TBonusSpinRules bonusSpin;  // main thread

    // The module's thread only.
    int jEnabled = 0;
    bool AutoReset = false;
    TJackpotDraw draw;
    std::optional<uint32_t> drawnGame;
    int playedLevel = 0;  // in that game
    TJackpotDatabase database;
    std::string databaseServer;
    bool hasOtherServer = false;  // by its name
    std::string wheel;            // this one among all that play for the jackpot

    platform::WorkerThread thread;
};
