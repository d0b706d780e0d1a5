#pragma once

#include <string>

// A number that all stations of the wheel share; stored with its usual value when it isn't there yet.
int WheelSetting(const std::string& name, const std::string& usual, const std::string& caption,
                 const std::string& description);
