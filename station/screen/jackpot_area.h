#pragma once

#include <string>

#include "station/gui/panels/panel_base.h"
#include "station/screen/jackpot_source.h"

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
