#include "station/game/wheel_setting.h"

#include "framework/application.h"

int WheelSetting(const std::string& name, const std::string& usual, const std::string& caption,
                 const std::string& description) {
    const std::string wheel = brix2::pApp->GetParam("RouletteIP")->AsString();
    return static_cast<int>(
        brix2::pApp->GetOrSetParam(wheel, name, usual, true, caption, description, false)->AsInteger());
}
