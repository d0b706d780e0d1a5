#pragma once

#include "station/gui/panels/setup_base.h"

class TStyleCircleBar;

// How often each number has won, drawn into a picture of the wheel. Made for 820 x 710.
class TStatisticsPanel : public TSetupBase {
public:
    TStatisticsPanel(gcn::Container* parent, int x, int y, int width, int height);

    void action(const std::string& eventId, gcn::Widget* widget) override;
    void logic() override;

private:
    void Reload();
    void ReloadAfter(uint32_t milliseconds);

    TStyleCircleBar* pCircle;
    uint32_t waitingSince = 0;
    uint32_t waitingFor = 0;
};
