#pragma once

#include <vector>

#include "station/game/keys/attendant_key.h"
#include "station/menus/menu_parts.h"

// A button of the setup menu and the panel that it opens. A row may lack either, but not an event id of its
// own.
struct TSetupRow {
    EKeyRight Right;
    TStyleButton2* (*AddButton)(TMenuPanelBase& menu, const TMenuButton& button);
    TMenuButton Button;
    TMenuPanelBase* (*MakePanel)(gcn::Container* parent, int x, int y, int width, int height) = nullptr;
    const char* TaskName = nullptr;  // of a panel that takes its time to open
};

template <class Panel>
TMenuPanelBase* Make(gcn::Container* parent, int x, int y, int width, int height) {
    return new Panel(parent, x, y, width, height);
}

using TSetupPanels = std::vector<TSetupRow>;
