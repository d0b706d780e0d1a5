#pragma once

#include "link/guarded.h"
#include "station/devices/printers/printer_status.h"
#include "station/devices/printers/ticket_printer.h"
#include "station/devices/serial/driver_state.h"
#include "station/devices/serial/serial_driver.h"

// What both printers share: the job, the status, the record of what was tried and done, and the error states.
class TPrinterDriver : public TSerialDriver, public TTicketPrinter {
public:
    int PrintTicket(const TTicketTexts& texts) override;
    int PrintLastTicket() override;
    std::string GetLastSuccessfulyPrintedTicketCode() override { return shared.Get().LastPrinted; }
    void SetLastSuccessfulyPrintedTicketCode(const std::string& code) override;

    bool IsPrinterReady() override;
    bool IsHeadUp() override { return Status().HeadUp; }
    bool IsTicketPaperLoaded() override { return Status().PaperLoaded; }
    bool IsTicketLow() override { return Status().PaperLow; }
    bool IsChasisOpen() override { return Status().ChassisOpen; }
    bool IsPaperJam() override { return Status().PaperJam; }
    bool IsTicketReadyToBeTaken() override { return Status().CanTicketBeTaken(); }
    bool IsTicketPrintingCompleted() override;
    bool IsBarcodePrintingCompleted() override;

protected:
    enum class State { Operation, Print, Reset, PrinterError, CommunicationError };
    static constexpr uint8_t ENQ = 0x05;
    static constexpr int SEND_WITHIN_MS = 11000;  // later its owner may have given the job up

    // `logName` begins the lines of the log.
    TPrinterDriver(const std::string& prefix, const std::string& logName, int baud,
                   platform::FlowControl flow, State first);

    virtual void StateOperationMode() = 0;
    virtual void StatePrintTicket() = 0;
    virtual void StateResetDevice() = 0;
    virtual bool AnswersAgain() { return Probe(); }

    TPrinterStatus Status();
    void TakeStatus(const TPrinterStatus& status);
    void SetNotReady();
    void SetCompleted();
    // Reports an error that has lasted 5 s, once, and its end.
    void WatchHealth(bool healthy);
    void EnterOperation(bool announce);

    bool HasJob();
    TTicketTexts Job() { return *shared.Get().Job; }
    void EndJob();

    const std::string& TriedCode() const { return tried; }  // also that of the last run
    // After a power cut the printer's flag speaks of the ticket that is stored as tried, and once the flag is
    // cleared only the one that is stored as done is known to be out. So both wait for the database.
    // False: the ticket must not be sent now.
    [[nodiscard]] bool NoteTried(const TTicketTexts& job);
    // The log's words around the ticket. False: the driver stops, and the flag has to stay.
    [[nodiscard]] bool NoteDone(const char* before, const char* after);
    void Log(unsigned level, const std::string& text);

    bool Probe();

    TDriverState<State> state;
    TStopwatch sinceAnswer;

private:
    struct TShared {
        TPrinterStatus Status;
        std::optional<TTicketTexts> Job;
        bool JobWaits = false;
        bool Completed = false;
        bool BarcodeCompleted = false;
        std::string LastPrinted;
    };

    bool Store(const char* parameter, const std::string& code);
    bool CheckDevicePresent() override;
    void Pass() override;
    void StatePrinterError();
    void StateCommunicationError();

    const std::string logName;
    TGuarded<TShared> shared;
    std::string tried;
    bool wasTest = false;
    TStopwatch sinceHealthy;
    bool errorReported = false;
};
