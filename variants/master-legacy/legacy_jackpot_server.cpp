#include "variants/master-legacy/legacy_jackpot_server.h"

#include <algorithm>

#include "master/random_draw.h"

bool IsJackpotGame(int& drawn, uint32_t gameId, const TJackpotLevelRules& rules,
                   const std::function<int(int)>& drawBelow) {
    if (rules.Mode == 0) return false;
    const int length = std::max(rules.EveryMax, 1);
    const int first = std::clamp(rules.EveryMin, 0, length - 1);
    const int place = static_cast<int>(gameId % static_cast<uint32_t>(length));
    if (place == 0) drawn = -1;
    if (place >= first && drawn < 0) drawn = drawBelow(length - first);
    return drawn >= 0 && first + drawn == place;
}

int TLegacyJackpotServer::DecideGame(uint32_t gameId, const TJackpotLevelRules* rules, int) {
    return IsJackpotGame(drawn, gameId, rules[0], DrawBelow) ? 1 : 0;
}
