#pragma once

#include <cstdint>
#include <string>

#include "framework/app_module.h"

class TGameDBSrv;

// The station's side of the wheel's shared jackpot, module "JackpotClient1".
class TJackpotClient : public brix2::TAppModule {
public:
    virtual std::string getStatus() = 0;  // "WIN" while a won jackpot isn't reset, "ERROR" when unknown
    bool IsWon() { return getStatus() == "WIN"; }  // and nobody can win it again
    virtual bool isJackpotEnabled() = 0;
    virtual int JackpotReset() = 0;  // 0; TGameDBSrv::JACKPOT_RUNS when it wasn't won; below 0 not done
    virtual int jSetToValue(int64_t cents) = 0;  // 0, or Message tells why not
    virtual int jOnOff(bool enabled) = 0;
    // Cut down to whole credits.
    virtual int64_t getPotValueCents() = 0;
    virtual int64_t getReloadPotValueCents() = 0;

    // They join the transaction that stores the station's bets, or gives them back, which fails when they do.
    virtual void EnterBet(int /*gameId*/, int /*credits*/) {}
    virtual void TakeBetBack(int /*gameId*/) {}

    std::string Message;  // of the last procedure
    TGameDBSrv* GameDBSrv = nullptr;
    TGameDBSrv* JackpotDBSrv = nullptr;  // GameDBSrv when this wheel keeps the jackpot

    int Available = 0;           // JACKPOT_AVAILABLE
    int Mode = 0;                // JACKPOT_MODE: 0 at random, else on the lucky number
    int MinBetCents = 0;         // JACKPOT_MIN_BET_CENTS
    bool IsJackpotGame = false;  // the running game plays for the jackpot, and this station may win it
    int LuckyNumber = -1;        // 37 for "00"
};
