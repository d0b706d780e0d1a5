#pragma once

#include <array>

#include "station/gui/drawing/pictures.h"

class TBets;

// Bets that cover a number and don't light it: it is only one of many there.
constexpr int OUTSIDE_BET_KINDS = 0xF80;

// The light of one number: on while a bet covers it.
class TLight2 {
public:
    enum TLightState { Off = 0, On = 1, State2 = 2, State3 = 3 };
    using TImages = std::array<TPicture, 4>;  // one to a state; null: nothing is drawn

    // `mask`: the kinds of bets (as TBets::IsNumberCovered has them) that don't switch it on.
    TLight2(int x, int y, TBets* bets, int mask, unsigned number, TImages images);

    const gcn::Image* getImage() const;
    bool setState(TLightState newState);  // true when it changed
    void setLastState() { state = lastState; }
    bool refresh();  // from the bets; true when it changed

    const int x;
    const int y;

private:
    TImages images;
    TLightState state = Off;
    TLightState lastState = Off;
    const unsigned number;
    TBets* const bets;
    const int mask;
};
