#pragma once

#include "station/devices/printers/printer_driver.h"

namespace ithacha950drv {

// The Ithaca 950 printer. Each ticket brings its layout along.
class TDriver : public TPrinterDriver {
public:
    explicit TDriver(int baud);

private:
    void StateOperationMode() override;
    void StatePrintTicket() override;
    void StateResetDevice() override;

    std::optional<TPrinterStatus> RequestStatus();
    bool Confirm(const char* before, const char* after);
    bool WasOlderTicket();

    bool awaitsConfirmation = false;
    int ticketsInside = 0;  // as far as is known, and those that were given up among them
    TStopwatch sinceSent;
};

}  // namespace ithacha950drv
