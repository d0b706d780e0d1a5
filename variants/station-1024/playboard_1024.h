#pragma once

#include "station/game/bets/playboard.h"

// This screen has no key for the way in which a touch bets: a parameter of the station settles it.
class TPlayboard1024 : public TPlayboard {
public:
    int Load(void* data) override;
};
