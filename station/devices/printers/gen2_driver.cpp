#include "station/devices/printers/gen2_driver.h"

#include "framework/log_manager.h"
#include "station/data/device_codes.h"

using namespace brix2;

namespace gen2drv {
namespace {

constexpr int STATUS_EVERY_MS = 250;
constexpr int SILENT_AFTER_MS = 10000;
constexpr int PRINT_WITHIN_MS = 25000;
constexpr int RESET_WITHIN_MS = 5000;
constexpr int BOOT_MS = 2500;

}  // namespace

TDriver::TDriver(int baud, bool updateTemplates)
    : TPrinterDriver("gen2drv", "GEN2", baud, platform::FlowControl::Software, State::Operation),
      baud(baud),
      updateTemplates(updateTemplates) {}

std::optional<TStatus> TDriver::RequestStatus() {
    const auto status = Exchange({ENQ}, DecodeStatus, 1, 160);
    if (!status) {
        SetNotReady();
        return status;
    }
    TPrinterStatus shown = *status;
    const bool isConfirmation = status->TicketPrinted && awaitsConfirmation;
    shown.Ready = shown.Ready && heardOnce && state.Current() == State::Operation && !isConfirmation;
    TakeStatus(shown);
    return ConfirmWhatCameOut(*status) ? status : std::nullopt;
}

// In whatever state the news comes: the next clearing or reset wipes it.
bool TDriver::ConfirmWhatCameOut(const TStatus& status) {
    // After a loss of power it may be another printer, with another station's ticket behind it.
    if (status.WasReset && !wasReset) awaitsConfirmation = false;
    wasReset = status.WasReset;
    if (!std::exchange(heardOnce, true)) {
        if (status.TicketPrinted && !TriedCode().empty())
            return NoteDone("Seems that ticket ", " was printed OK.");
        Log(LT_INFO, " No uncomfirmed tickets pending...");
    } else if (status.TicketPrinted && std::exchange(awaitsConfirmation, false)) {
        if (!NoteDone("Ticket ", " successfully printed.")) return false;
        if (IsForJob()) SetCompleted();
        Send(CLEAR_ERRORS);
    }
    return true;
}

void TDriver::StateOperationMode() {
    const bool isFirstState = !state.Previous();
    if (state.Entering()) EnterOperation(!isFirstState);
    if (HasJob()) return state.Go(State::Print);

    const auto status = RequestStatus();
    if (status && isFirstState) return state.Go(State::Reset);
    if (status) {
        // A ticket that comes out between the answer and the clearing would never be heard of.
        if (!awaitsConfirmation || status->Error || status->WasReset || !status->Complaints.empty())
            Send(CLEAR_ERRORS);
        if (status->WasReset) Log(LT_MESSAGE, " Printer was reset or power supply reset...");
        for (const char* complaint : status->Complaints) Log(LT_WARNING, std::string(" ") + complaint);
    }
    if (sinceAnswer.Ms() >= SILENT_AFTER_MS) return state.Go(State::CommunicationError);
    WatchHealth(status && !status->Error);
    RestLonger(STATUS_EVERY_MS);
}

// A ticket that was given up may come out while the next one waits. That isn't the next one's, unless it is
// the same ticket again.
bool TDriver::IsForJob() {
    return !HasJob() || Job().ValidationNumber == TriedCode();
}

void TDriver::StatePrintTicket() {
    if (state.Entering()) jobSent = false;
    const bool wasAwaited = awaitsConfirmation;
    const auto status = RequestStatus();
    const bool isOver = wasAwaited && !awaitsConfirmation && IsForJob();
    if (isOver || state.AgeMs() >= PRINT_WITHIN_MS) {
        if (!isOver)
            Log(LT_CRITICAL_INFO, "Ticket " + MaskedTicketNumber(Job().ValidationNumber) + " print ERROR.");
        EndJob();
        state.Go(State::Operation);
    } else if (status && !jobSent && state.AgeMs() < SEND_WITHIN_MS) {
        SendJob(*status);
    }
    Wait(150);
}

void TDriver::SendJob(const TStatus& status) {
    if (!status.Ready || status.TicketWaiting) {
        Wait(1000);
        return;
    }
    if (awaitsConfirmation) {  // what was given up could still come out, and would pass for this one
        Reset();
        return;
    }
    const TTicketTexts job = Job();
    Send(CLEAR_ERRORS);
    if (!NoteTried(job)) {
        Wait(1000);
        return;
    }
    awaitsConfirmation = jobSent = Send(PrintCommand(job));
    if (jobSent) Post(EVENT_PRINT_STARTED);
}

void TDriver::StateResetDevice() {
    if (state.Entering()) Post(EVENT_PRINTER_RESET);
    if (Reset()) return state.Go(State::Operation);
    if (state.AgeMs() >= RESET_WITHIN_MS) state.Go(State::PrinterError);
    Wait(100);
}

bool TDriver::Reset() {
    if (!Send(RESET)) return false;
    awaitsConfirmation = false;
    if (!Wait(BOOT_MS)) return false;
    if (updateTemplates) {
        for (const std::string& line : Template) {
            if (!Send(line) || !Wait(100)) return false;
        }
    }
    Send(SpeedCommand(baud));
    return Wait(100);
}

bool TDriver::AnswersAgain() {
    return RequestStatus().has_value();
}

}  // namespace gen2drv
