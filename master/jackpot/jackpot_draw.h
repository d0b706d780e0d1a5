#pragma once

#include <functional>

constexpr int JACKPOT_LEVELS = 2;

// One level: a jackpot game comes at random, `EveryMin` to `EveryMax` games after the last one.
struct TJackpotLevelRules {
    int Mode = 1;  // 0 at random in the stations, else by the lucky number
    int EveryMin = 10;
    int EveryMax = 30;
};

struct TJackpotDraw {
    int GameNumber = 0;              // counts the games
    int Drawn[JACKPOT_LEVELS] = {};  // the number of the next jackpot game of each level; 0 none
};

// Decides a new game: 0 no jackpot game, else the level played for, from 1. `levels` of them are on.
int DecideJackpotGame(TJackpotDraw& draw, const TJackpotLevelRules* rules, int levels,
                      const std::function<int(int)>& drawBelow);
