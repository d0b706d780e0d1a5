#pragma once

#include <memory>
#include <string>

#include "station/devices/printers/ticket_texts.h"

// A ticket printer as the money module sees it. No call waits for the printer; its news come as the printer
// events of device_codes.h.
class TTicketPrinter {
public:
    virtual ~TTicketPrinter() = default;

    // 0 taken; -1 the bar code hasn't 18 characters; -2 not ready, or busy.
    virtual int PrintTicket(const TTicketTexts& texts) = 0;
    virtual int PrintLastTicket() = 0;  // the same, and -3 when there is none
    virtual std::string GetLastSuccessfulyPrintedTicketCode() = 0;
    virtual void SetLastSuccessfulyPrintedTicketCode(const std::string& code) = 0;

    virtual bool IsPrinterReady() = 0;
    virtual bool IsHeadUp() = 0;
    virtual bool IsTicketPaperLoaded() = 0;
    virtual bool IsTicketLow() = 0;
    virtual bool IsChasisOpen() = 0;
    virtual bool IsPaperJam() = 0;
    virtual bool IsTicketReadyToBeTaken() = 0;
    // Each is true once.
    virtual bool IsTicketPrintingCompleted() = 0;
    virtual bool IsBarcodePrintingCompleted() = 0;
};

struct TPrinterSetup {
    std::string Port;
    int Baud = 0;  // one that the printers don't know means 9600
    bool UpdateTemplates = false;
};

// On the main thread. Null for a type that is no printer's, and when "AUTO" finds none.
std::unique_ptr<TTicketPrinter> StartTicketPrinter(int type, const TPrinterSetup& setup);
