#include "station/menus/reports/this_station.h"

#include "framework/application.h"
#include "station/devices/human_input_devices.h"
#include "station/gui/panels/panel_base.h"

namespace this_station {

std::string Number() {
    return brix2::pApp->GetParam("PLAYSTATION_NUMBER")->AsString();
}

std::string FilterCaption() {
    return "Only PB " + Number();
}

bool HasKeyboard() {
    return TPanelBase::pHID != nullptr && TPanelBase::pHID->GetKeyboardType() != 0;
}

}  // namespace this_station
