#pragma once

#include "station/gui/menu_panel_base.h"

// Where an attendant confirms a pay-out with his key, or drops it.
class TPayoutEnd : public TMenuPanelBase {
public:
    TPayoutEnd(gcn::Container* parent, int x, int y, int width, int height);

    void action(const std::string& eventId, gcn::Widget* widget) override;
    void logic() override;
    int OnShow() override;

private:
    struct TAmount {
        TStyleLabel* creditCaption;
        TStyleLabel* credit;
        TStyleLabel* moneyCaption;
        TStyleLabel* money;
        void Show(int credits) const;
    };
    TAmount AddAmount(int y);
    void Caption();

    TStyleLabel* lblTitle;
    TAmount cashable;
    TAmount playable;
    TStyleButton2* btnOk;
    TStyleButton2* btnCancel;  // a hand pay can't be dropped
};
