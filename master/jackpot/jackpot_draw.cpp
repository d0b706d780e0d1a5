#include "master/jackpot/jackpot_draw.h"

#include <algorithm>

namespace {

struct TWindow {
    int First, Length;
};

TWindow WindowOf(const TJackpotLevelRules& rules, int levels) {
    const int last = std::max(rules.EveryMax, 1);
    int first = std::max(rules.EveryMin, 0);
    if (first == 1 && last == 1) first = 0;  // every game
    if (first >= last) first = last - 1;
    // Two levels never play in the same game, so each needs room to step aside.
    const int shortest = levels > 1 ? 2 : 1;
    return {first, std::max(last - first, shortest)};
}

}  // namespace

int DecideJackpotGame(TJackpotDraw& draw, const TJackpotLevelRules* rules, int levels,
                      const std::function<int(int)>& drawBelow) {
    ++draw.GameNumber;
    levels = std::min(levels, JACKPOT_LEVELS);
    for (int level = 0; level < levels; ++level) {
        int& drawn = draw.Drawn[level];
        if (rules[level].Mode == 0) drawn = 0;
        if (rules[level].Mode == 0 || drawn >= draw.GameNumber) continue;
        const TWindow window = WindowOf(rules[level], levels);
        drawn = draw.GameNumber + window.First + drawBelow(window.Length);
        if (levels > 1 && drawn == draw.Drawn[1 - level]) ++drawn;
    }
    for (int level = 0; level < levels; ++level) {
        if (draw.Drawn[level] != draw.GameNumber) continue;
        draw.Drawn[level] = 0;
        return level + 1;
    }
    return 0;
}
