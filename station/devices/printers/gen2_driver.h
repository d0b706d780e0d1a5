#pragma once

#include "station/devices/printers/gen2_protocol.h"
#include "station/devices/printers/printer_driver.h"

namespace gen2drv {

// The FutureLogic GEN2 printer. It keeps the ticket's layout itself and gets only the texts.
class TDriver : public TPrinterDriver {
public:
    TDriver(int baud, bool updateTemplates);

private:
    void StateOperationMode() override;
    void StatePrintTicket() override;
    void StateResetDevice() override;
    bool AnswersAgain() override;

    std::optional<TStatus> RequestStatus();
    bool ConfirmWhatCameOut(const TStatus& status);
    bool IsForJob();
    void SendJob(const TStatus& status);
    bool Reset();

    const int baud;
    const bool updateTemplates;
    bool heardOnce = false;
    bool wasReset = false;
    bool jobSent = false;
    bool awaitsConfirmation = false;
};

}  // namespace gen2drv
