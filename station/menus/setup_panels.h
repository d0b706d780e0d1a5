#pragma once

#include <functional>

#include "station/gui/panels/setup_base.h"

// The panels of parameters that the setup menu builds and opens. Each is given its parent and its place.
struct TSetupPanels {
    using TMaker = std::function<TSetupBase*(gcn::Container* parent, int x, int y, int width, int height)>;

    TMaker PlayBoardConfig;
    TMaker GameConfig;
    TMaker MachineConfig;
    TMaker CylinderControl;
    TMaker SASConfig;
    TMaker JackpotConfig;
    TMaker BonusSpinConfig;
    TMaker MiniGameConfig;
    TMaker GPRSConfig;
};
