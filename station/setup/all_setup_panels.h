#pragma once

#include "station/menus/setup_panels.h"

// For the setup menu, in every build of the station.
TSetupPanels AllSetupPanels();
