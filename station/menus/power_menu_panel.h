#pragma once

#include <vector>

#include "station/gui/panels/menu_panel_base.h"

// Restarts this station at once; everything else the master does when the running game is over.
class TPowerMenuPanel : public TMenuPanelBase {
public:
    TPowerMenuPanel(gcn::Container* parent, int x, int y, int width, int height);

    void action(const std::string& eventId, gcn::Widget* widget) override;

private:
    enum class TMoneyCollect { Off, Requested, Running };

    void Begin();
    void FollowTimeAndMaster();  // also while the panel is closed
    void UpdateButtons() override;

    bool Send(int command, unsigned logType, const std::string& name);
    bool Withdraw();
    bool IsMeant(const std::string& eventId);
    void OrderPower(int command, const std::string& name);
    void RestartThisStation();
    void ToggleMoneyCollect();

    std::vector<TStyleButton2*> powerButtons;
    TStyleButton2* btnRestart;
    TStyleButton2* btnOff;
    TStyleLabel* lblUptime;
    TStyleLabel* lblMoneyCollect;
    TStyleButton2* btnMoneyCollect;
    const bool MoneyCollectAvailable;
    TMoneyCollect moneyCollect = TMoneyCollect::Off;
    uint64_t uptimeMs = 0;  // the ticks start again after 49 days
    uint32_t countedUntil;
};
