#pragma once

#include "station/gui/panels/panel_base.h"
#include "station/screen/jackpot_source.h"

// The pot, the lucky number and the bet that takes part, on the 1024 x 768 screen.
class TJackpotInfo {
public:
    TJackpotInfo(gcn::Container* parent, bool doubleZero);

    void Refresh(bool inCredits);  // every frame

private:
    struct TSide {
        TPanelBase* panel;
        TStyleLabel* pot;
        TStyleLabel* minBet;
    };
    static TSide AddSide(gcn::Container* parent, const char* picture, bool doubleZero);
    std::string MinBetText(bool inCredits) const;

    const TJackpotSource source;
    const TSide on;   // this game plays for the jackpot
    const TSide off;  // it doesn't
    TStyleLabel* const luckyNumber;
};
