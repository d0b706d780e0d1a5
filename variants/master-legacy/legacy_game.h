#pragma once

#include "master/game/rgsa_object.h"

class TLegacyGame : public TRGSAObject {
public:
    TSAStateMyBase* NewState(TGamePhase state) override;
    const std::vector<TGameParam>& ConfigParams() const override;
    const TGameTexts& Texts() const override;

protected:
    bool IsMainPowerWatched() const override { return true; }
};
