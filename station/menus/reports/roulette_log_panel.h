#pragma once

#include "station/gui/panels/log_base.h"

// The credits bet and won on the whole wheel, by day.
class TRouletteLogPanel : public TLogBase {
public:
    TRouletteLogPanel(gcn::Container* parent, int x, int y, int width, int height);
};
