#pragma once

#include <cstdint>
#include <string>

#include "framework/app_module.h"

// What "SAS1" is loaded with.
struct TSASInitData {
    std::string portName;
    int portSpeed = 19200;
    int address = 1;  // its low byte counts: 1 to 127
    int linkTimeoutMs = 5000;
    int responseTimeoutMs = 50;
};

constexpr int SAS_COMMUNICATION_OK = 5;

// "SAS1": the station's end of the casino's accounting system.
class TSASModuleIF : public brix2::TAppModule {
public:
    virtual void setRXTXLog(bool on) = 0;
    virtual void ShowMessage(std::string text, int showMs) = 0;
    virtual void HideMessage() = 0;
    // 2 not loaded, 3 port error, 4 communication lost, 5 communication ok
    virtual int ChannelStateGet(const char** text) = 0;
    // Taken from the player's credits for a ticket that doesn't come out. 0: none
    virtual int64_t OwedTicketCents() = 0;
    virtual bool IsTicketToCome() = 0;   // also in the seconds in which it may be printed as usual
    virtual bool IsHandpayToCome() = 0;  // for tickets that no printer got, unless one gets them first
    virtual bool HasResetHandpay() = 0;  // the last one: the host may have paid it
};
