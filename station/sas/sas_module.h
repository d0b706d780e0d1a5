#pragma once

#include <string>

#include "framework/app_module.h"

// "SAS1": the station's end of the casino's accounting system.
class TSASModuleIF : public brix2::TAppModule {
public:
    virtual void setRXTXLog(bool on) = 0;
    virtual void ShowMessage(std::string text, int showMs) = 0;
    virtual void HideMessage() = 0;
    // 2 not loaded, 3 port error, 4 communication lost, 5 communication ok
    virtual int ChannelStateGet(const char** text) = 0;
};
