#pragma once

#include <string>

// What the jackpot's place on the screen shows.
struct TJackpotFacts {
    bool isJackpotGame = false;
    bool isEnabled = false;  // for this station
    bool hasLuckyNumber = false;
    int luckyNumber = -1;
    bool showsQuestionMark = false;  // while the lucky number isn't known
    bool isActive = true;            // its server answers, and nobody has won it
};
struct TJackpotLook {
    bool takesPart;
    bool showsPot;     // with the bet that it takes
    std::string ball;  // empty: there is none
};
TJackpotLook JackpotLook(const TJackpotFacts& facts);

// What any layout shows of the jackpot client, with the wheel's settings for it.
class TJackpotSource {
public:
    TJackpotSource();

    TJackpotFacts Facts() const;
    std::string PotInMoney() const;
    int MinBetCredits() const;  // virtual ones; 0: there is no such bet

private:
    const int potDecimals;
    const bool showsQuestionMark;
};
