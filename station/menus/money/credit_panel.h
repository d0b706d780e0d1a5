#pragma once

#include <vector>

#include "station/gui/panels/menu_panel_base.h"

// The keypad on which an attendant pays money in. The key system keeps the amount until it is booked.
class TCreditPanel : public TMenuPanelBase {
public:
    TCreditPanel(gcn::Container* parent, int x, int y, int width, int height);

    void action(const std::string& eventId, gcn::Widget* widget) override;

private:
    void UpdateButtons() override;
    void Commit();

    std::vector<TStyleButton2*> btnPreset;
    TStyleButton2* btnOk;
    TStyleLabel* lblMoneyValue;
    TStyleLabel* lblCreditValue;
    TStyleLabel* lblRest;
};
