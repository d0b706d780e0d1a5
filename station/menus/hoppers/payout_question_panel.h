#pragma once

#include "station/gui/panels/menu_panel_base.h"

// Nothing tells any more whether the player has the coins that he cashed out: the attendant does, and is
// believed.
class TPayoutQuestionPanel : public TMenuPanelBase {
public:
    TPayoutQuestionPanel(gcn::Container* parent, int x, int y, int width, int height);

    void action(const std::string& eventId, gcn::Widget* widget) override;

private:
    void UpdateButtons() override;

    TStyleLabel* lblPayout;
    TStyleButton2* btnYes;
    TStyleButton2* btnNo;
};
