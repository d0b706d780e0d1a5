#pragma once

#include "master/jackpot/jackpot_server_object.h"

// One level, "GOLD".
class TLegacyJackpotServer : public TJackpotServerObject {
protected:
    int Levels() const override { return 1; }
    std::string ModeKey(const std::string&) const override { return "JACKPOT_MODE"; }
    const char* EnableDescription() const override { return "Jackpot enabled or disabled"; }
    int DecideGame(uint32_t gameId, const TJackpotLevelRules* rules, int levelsOn) override;

private:
    int drawn = -1;
};

// Game ids run in cycles of `EveryMax`; one game of each cycle, from `EveryMin` on, is a jackpot game.
// `drawn` is its place from there on, -1 while it isn't drawn.
bool IsJackpotGame(int& drawn, uint32_t gameId, const TJackpotLevelRules& rules,
                   const std::function<int(int)>& drawBelow);
