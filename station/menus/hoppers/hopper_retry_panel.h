#pragma once

#include <vector>

#include "station/gui/panels/menu_panel_base.h"

// A pay-out has stopped halfway: the attendant refills the hoppers and lets them try again, or pays the rest
// by hand.
class THopperRetryPanel : public TMenuPanelBase {
public:
    THopperRetryPanel(gcn::Container* parent, int x, int y, int width, int height, TMenuPanelBase& hoppers);

    static bool IsPayoutStuck();

    void action(const std::string& eventId, gcn::Widget* widget) override;
    void logic() override;

private:
    void UpdateButtons() override;
    void Retry();
    void PayByHand();

    TMenuPanelBase& hoppers;
    std::vector<TStyleLabel*> owedLines;  // one for each device
    TStyleButton2* btnRetry;
    TStyleButton2* btnHoppers;
    TStyleButton2* btnHandpay;
};
