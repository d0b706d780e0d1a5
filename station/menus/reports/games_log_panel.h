#pragma once

#include "station/gui/panels/log_base.h"

// The wheel's last games with their times and numbers.
class TGamesLogPanel : public TLogBase {
public:
    TGamesLogPanel(gcn::Container* parent, int x, int y, int width, int height);
};
