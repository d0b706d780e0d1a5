#pragma once

#include "station/gui/panels/menu_panel_base.h"

// Where an attendant confirms a pay-out with his key, or drops it.
class TPayoutEnd : public TMenuPanelBase {
public:
    TPayoutEnd(gcn::Container* parent, int x, int y, int width, int height);

    void action(const std::string& eventId, gcn::Widget* widget) override;
    int OnShow() override;

    bool AwaitsHandpayMode = false;  // it begins a pass after it was asked for, and a double press is faster

private:
    struct TAmount {
        TStyleLabel* credit;
        TStyleLabel* money;
        void Show(int credits) const;
    };
    TAmount AddAmount(int y, const std::string& creditCaption, const std::string& moneyCaption);
    void UpdateButtons() override;
    void Commit();
    void Leave();
    void TellWhetherItIsOver();

    TAmount cashable;
    TAmount playable;
    TStyleButton2* btnOk;
    TStyleButton2* btnCancel;  // a hand pay can't be dropped
    bool IsOver = false;       // nothing is left to be paid
};
