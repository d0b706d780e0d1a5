#pragma once

#include "station/gui/attendant_windows.h"
#include "station/menus/money/preset_keys.h"

class TPayoutEnd;

// The keypad for a pay-out. The player gets everything at once; an attendant chooses an amount and confirms
// it with his key.
class TPayoutPanel : public TPayoutPanelBase {
public:
    TPayoutPanel(gcn::Container* parent, int x, int y, int width, int height);

    virtual void incPayoutCre(int money);  // adds to the amount; 0: everything

    void action(const std::string& eventId, gcn::Widget* widget) override;
    void logic() override;
    int OnShow() override;
    int AfterShow() override;
    int OnHide() override;
    int Ioctl(unsigned code, intptr_t data) override;  // a touch beside the panel closes it

private:
    void AddPresets();
    void Caption();
    bool ChoosesAmount() const { return AttendantMode != 0 && AllowPartialPayout; }
    int ClearTable();  // the credits that can be paid then
    void TakeAll();
    void FollowBalance();
    void StartPayout();
    void MakeWayForAttendant();
    void UpdateButtons() override;

    bool AllowPartialPayout = false;
    TStyleButton2* btnPreset[PRESETS] = {};
    TStyleButton2* btnExit;
    TStyleButton2* btnOk;
    TStyleButton2* btnClear;
    TStyleLabel* lblTitle;
    TStyleLabel* lblCredit;
    TStyleLabel* lblMoney;
    TStyleLabel* lblCreditValue;
    TStyleLabel* lblMoneyValue;
    TPayoutEnd* pPayoutEnd;
};
