#pragma once

#include <cstdint>
#include <string>

#include "framework/app_module.h"

// Module "JackpotServer1": the jackpot levels (0 "GOLD", 1 "SILVER") and the bonus spin. Any thread may ask.
class TJackpotServer : public brix2::TAppModule {
public:
    virtual int16_t getLuckyNumber() = 0;    // -3 when this is no jackpot game or the number is still hidden
    virtual int16_t getIsJackpotGame() = 0;  // 0, else the number of the level played for, from 1
    virtual int32_t getIsBonusSpinGame() = 0;
    virtual int32_t getBonusSpinSuggestedMultiplierPercent() = 0;
    virtual int32_t getIsFreeSpinInNextGame() = 0;
    virtual int64_t getValueCents(int level) = 0;
    virtual int64_t getReloadValueCents(int level) = 0;
    virtual std::string getJackpotStatus(int level) = 0;
};
