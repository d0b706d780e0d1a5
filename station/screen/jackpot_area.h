#pragma once

#include <string>

#include "station/gui/panels/panel_base.h"

// What the jackpot's place on the screen shows.
struct TJackpotFacts {
    bool isJackpotGame = false;
    bool isEnabled = false;  // for this station
    bool hasLuckyNumber = false;
    int luckyNumber = -1;
    bool showsQuestionMark = false;  // while the lucky number isn't known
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
    int MinBetCredits() const;  // virtual ones; 0 when no number of them is enough

private:
    const int potDecimals;
    const bool showsQuestionMark;
};

// The pot, the lucky number and the bet that takes part. It exists on stations with a jackpot only.
class TJackpotArea {
public:
    explicit TJackpotArea(gcn::Container* parent);

    void Refresh(bool inCredits);  // every frame
    void OnLanguageChange();

private:
    struct TSide {
        TPanelBase* panel;
        TStyleLabel* pot;
        TStyleLabel* minBet;
    };
    static TSide AddSide(gcn::Container* parent, const char* place);

    std::string PotText(bool inCredits) const;
    std::string MinBetText(bool inCredits) const;
    void ShowBall(const std::string& caption, int number);

    TSide on;   // the station plays for the jackpot
    TSide off;  // it doesn't now
    TStyleButton2* ball;
    TPicture redBall, blackBall, greenBall;
    const TJackpotSource source;
    std::string wordPotUnit;
    std::string wordCredit;
    std::string wordMinBet;
};
