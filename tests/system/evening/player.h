#pragma once

#include "tests/system/evening/hall.h"

namespace evening {

// What the people in the hall are up to.
enum class Mood {
    Lively,  // everything, at any moment
    Steady,  // money in and bets, until each has played again
    Resting,
};

// Feeds his station whatever it takes, bets, cashes out, and tries to bet on every ball that has fallen.
class Player {
public:
    Player(Hall& hall, Cabinet& cabinet, const std::atomic<Mood>& mood, unsigned seed)
        : hall(hall), cabinet(cabinet), mood(mood), dice(seed, cabinet.Index) {}

private:
    void Act();
    void Feed();
    void Bet();
    void Cheat();
    void Press(Point place, bool placesManyChips = false);

    Hall& hall;
    Cabinet& cabinet;
    const std::atomic<Mood>& mood;
    Dice dice;
    Moment lastOpening = 0, nextFeed = 0;
    bool isLeaving = false;
    Routine routine{150, [this] { Act(); }};
};

}  // namespace evening
