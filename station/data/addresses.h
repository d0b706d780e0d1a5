#pragma once

#include <string>

#include "framework/application.h"

// What the database knows this station, its wheel and its master by: the owners of parameters and of credit.
// None of them is an address to call.
inline std::string StationAddress(brix2::TApplication* application = brix2::pApp) {
    return application->GetParam("ClientIP")->AsString();
}

inline std::string WheelAddress(brix2::TApplication* application = brix2::pApp) {
    return application->GetParam("RouletteIP")->AsString();
}

inline std::string MasterAddress(brix2::TApplication* application = brix2::pApp) {
    return application->GetParam("MasterIP")->AsString();
}
