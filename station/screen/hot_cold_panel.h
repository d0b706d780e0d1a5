#pragma once

#include <string>

#include "station/gui/numbers/style_number_bar.h"
#include "station/gui/panels/panel_base.h"

// The four numbers that come most often, and the four that come least. The newest added number stands first.
class THotColdPanel : public TPanelBase {
public:
    static constexpr int HOT_OR_COLD = 4;

    // SHOW_HOT_COLD_PANEL_ON_PLAYER_SCREEN switches it off; it then stays empty and hidden.
    THotColdPanel(gcn::Container* parent, const std::string& backgroundDir, int x, int y, int width,
                  int height);

    void addHotNumber(int number);
    void addColdNumber(int number);

    TStyleNumberBar* pHotBar = nullptr;
    TStyleNumberBar* pColdBar = nullptr;

private:
    TStyleNumberBar* AddBar(int parentX);
};
