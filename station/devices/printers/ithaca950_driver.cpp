#include "station/devices/printers/ithaca950_driver.h"

#include "framework/log_manager.h"
#include "station/data/device_codes.h"
#include "station/devices/printers/ithaca950_protocol.h"

using namespace brix2;

namespace ithacha950drv {
namespace {

constexpr int ANSWER_WITHIN_MS = 1000;
constexpr int STATUS_EVERY_MS = 250;
constexpr int SILENT_AFTER_MS = 5000;
constexpr int RESET_WITHIN_MS = 5000;
constexpr int PRINT_WITHIN_MS = 25000;
const TBytes CLEAR_AND_TELL_VERSION = {0x1B, '*', 0x1B, 'V'};

}  // namespace

TDriver::TDriver(int baud)
    : TPrinterDriver("ithacadrv", "ITHACA", baud, platform::FlowControl::None, State::Reset) {}

std::optional<TPrinterStatus> TDriver::RequestStatus() {
    const auto status = Exchange({ENQ}, DecodeStatus, 1, ANSWER_WITHIN_MS);
    if (!status) {
        SetNotReady();
        return status;
    }
    // When it is ready again, nothing is left in it.
    if (!status->Ready && !status->TicketPrinted) ticketsInside = 0;
    // The flag doesn't tell which ticket was printed, so the next one waits until it has been read.
    const bool isPrinting = awaitsConfirmation && (status->TicketPrinted || sinceSent.Ms() < PRINT_WITHIN_MS);
    TPrinterStatus shown = *status;
    shown.Ready = shown.Ready && state.Current() == State::Operation && !isPrinting;
    TakeStatus(shown);
    return status;
}

bool TDriver::Confirm(const char* before, const char* after) {
    if (!NoteDone(before, after)) return false;
    if (std::exchange(awaitsConfirmation, false)) SetCompleted();
    ticketsInside = 0;
    return true;
}

// One that was given up comes out before the one that is awaited.
bool TDriver::WasOlderTicket() {
    if (ticketsInside <= 1) return false;
    --ticketsInside;
    return true;
}

void TDriver::StateResetDevice() {
    if (state.Entering()) Post(EVENT_PRINTER_RESET);
    const auto status = RequestStatus();
    if (!status) return state.Go(State::CommunicationError);
    // A ticket is money as soon as its bar code is on it.
    if ((status->BarcodePrinted || status->TicketPrinted) && !TriedCode().empty() && !WasOlderTicket()) {
        if (!Confirm("Seems that ticket ", " was printed OK.")) return;
        Send(CLEAR_ERRORS);
    } else {
        Log(LT_INFO, "No uncomfirmed tickets pending...");
    }
    if (Exchange(CLEAR_AND_TELL_VERSION, TakeByte, 1, ANSWER_WITHIN_MS)) {
        Wait(100);  // for the rest of the version, which would pass for a status
        return state.Go(State::Operation);
    }
    if (state.AgeMs() >= RESET_WITHIN_MS) return state.Go(State::PrinterError);
    Wait(1000);
}

void TDriver::StateOperationMode() {
    if (HasJob()) return state.Go(State::Print);
    if (state.Entering()) EnterOperation(true);

    const auto status = RequestStatus();
    if (status && status->TicketPrinted) {
        if (!WasOlderTicket() && awaitsConfirmation && !Confirm("Ticket ", " successfully printed.")) return;
        Send(CLEAR_ERRORS);
    } else if (status && status->PaperJam && !(awaitsConfirmation && sinceSent.Ms() < PRINT_WITHIN_MS)) {
        Send(CLEAR_ERRORS);  // or it might be told long after somebody has cleared it
        Wait(1000);          // a lasting one is told again by then
    }
    if (sinceAnswer.Ms() >= SILENT_AFTER_MS) return state.Go(State::CommunicationError);
    WatchHealth(status && (status->Ready || status->CanTicketBeTaken()));
    Wait(STATUS_EVERY_MS);
}

void TDriver::StatePrintTicket() {
    if (state.Entering()) Post(EVENT_PRINT_STARTED);
    const TTicketTexts job = Job();
    const std::string shown = MaskedTicketNumber(job.ValidationNumber);
    // What is left of a jammed ticket must not confirm this one.
    if (Status().BarcodePrinted) Send(CLEAR_ERRORS);
    const bool isAgain = ticketsInside > 0 && TriedCode() == job.ValidationNumber;
    if (NoteTried(job) && Send(TicketStream(job))) {
        if (!isAgain) ++ticketsInside;
        awaitsConfirmation = true;
        sinceSent.Restart();
        Log(LT_INFO, "Ticket " + shown + " sent to printer.");
    } else {
        Log(LT_ERROR, "Can not write to printer(" + shown + ").");
    }
    EndJob();
    state.Go(State::Operation);
}

}  // namespace ithacha950drv
