#pragma once

#include "station/gui/panels/menu_panel_base.h"

// A pay-out has stopped halfway: the attendant lets the hoppers try again, or pays the rest by hand.
class THopperRetryPanel : public TMenuPanelBase {
public:
    THopperRetryPanel(gcn::Container* parent, int x, int y, int width, int height);

    static bool IsPayoutStuck();

    void action(const std::string& eventId, gcn::Widget* widget) override;
    void logic() override;

private:
    void UpdateButtons() override;
    void Retry();
    void PayByHand();

    TStyleButton2* btnRetry;
    TStyleButton2* btnHandpay;
};
