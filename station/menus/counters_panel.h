#pragma once

#include <array>

#include "station/gui/drawing/screen_area.h"
#include "station/gui/panels/menu_panel_base.h"

// The money meters of this station and of the whole wheel: since ever, or those that belong to the key.
class TCountersPanel : public TMenuPanelBase {
public:
    static constexpr int COUNTERS_VIEW = 1;
    static constexpr int TOTALS_VIEW = 2;

    // The details of the totals open in the parent, at `detailsPlace`.
    TCountersPanel(gcn::Container* parent, int x, int y, int width, int height,
                   const TScreenArea& detailsPlace);

    void ShowData();

    void action(const std::string& eventId, gcn::Widget* widget) override;
    int OnShow() override;
    int OnHide() override;

    // Set before each Show()
    int View = 0;
    int CounterID = 0;  // the key's

private:
    using TBlock = std::array<TStyleLabel*, 5>;  // pay-in, pay-out, bets, wins, profit

    TBlock AddBlock(int y, const char* profitCaption);
    void UpdateButtons() override;
    void ShowDetails();
    void Reset();

    const TScreenArea detailsPlace;
    TPanelBase* pTotalsLog = nullptr;  // made when it is first asked for
    bool isOpen = false;               // also while its parent is hidden
    TStyleLabel* lblTitle;
    TBlock stationBlock;
    TBlock wheelBlock;
    TStyleLabel* lblLastReset;
    TStyleLabel* lblCurrentTime;
    TStyleButton2* btnReset;
    TStyleButton2* btnDetails;
};
