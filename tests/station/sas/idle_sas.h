#pragma once

#include "station/sas/sas_module.h"

// "SAS1" with a host on its line, and as much owed as the test says.
class IdleSAS : public TSASModuleIF {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    void setRXTXLog(bool on) override { IsLogged = on; }
    void ShowMessage(std::string, int) override {}
    void HideMessage() override {}
    int ChannelStateGet(const char**) override { return SAS_COMMUNICATION_OK; }
    int64_t OwedTicketCents() override { return OwedCents; }
    bool IsTicketToCome() override { return OwedCents != 0; }
    bool IsHandpayToCome() override { return OwedCents != 0 && !HasBegun; }
    bool HasResetHandpay() override { return IsReset; }

    int64_t OwedCents = 0;
    bool HasBegun = false;  // the printer has got it
    bool IsLogged = false;
    bool IsReset = false;
};
