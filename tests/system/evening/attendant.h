#pragma once

#include "tests/system/evening/player.h"

namespace evening {

// Goes from station to station with his key. He pays by hand, frees what asks for it and continues the wheel
// after an error; a station that is stuck in any other way stays so. On a lively evening he also pays in and
// out unasked, opens doors, fills hoppers and pauses the game.
class Attendant {
public:
    Attendant(Hall& hall, const std::atomic<Mood>& mood, unsigned seed)
        : hall(hall), mood(mood), dice(seed, 100) {}

private:
    void MakeRound();
    void LookAfter(Cabinet& cabinet);
    void AnswerForBill(Cabinet& cabinet, int record);
    void AnswerForPayer(Cabinet& cabinet, int payer);
    void LookAfterWheel();
    void Meddle(Cabinet& cabinet);
    void UseMenu(Cabinet& cabinet, const std::vector<Point>& keys, Moment reading = 0);

    Hall& hall;
    const std::atomic<Mood>& mood;
    Dice dice;
    Moment nextMeddling = 0;
    Routine routine{500, [this] { MakeRound(); }};
};

}  // namespace evening
