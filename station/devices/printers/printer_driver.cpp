#include "station/devices/printers/printer_driver.h"

#include "framework/application.h"
#include "station/data/device_codes.h"
#include "station/data/game_db_srv.h"
#include "station/data/lang_messages.h"

using namespace brix2;

namespace {

constexpr char TRY_PARAMETER[] = "TICKET_PRINT_TRY";
constexpr char DONE_PARAMETER[] = "TICKET_PRINT_DONE";
constexpr size_t BARCODE_LENGTH = 18;
constexpr int ERROR_AFTER_MS = 5000;
constexpr int STORE_AGAIN_MS = 1000;
constexpr uint8_t ESC = 0x1B;

TDeviceLine PrinterLine(const std::string& prefix, int baud, platform::FlowControl flow) {
    TDeviceLine line{prefix, {}, 2};
    if (baud == 19200 || baud == 38400 || baud == 57600 || baud == 115200) line.Settings.Baud = baud;
    line.Settings.TheFlowControl = flow;
    line.Texts.Closed = (prefix == "gen2drv" ? "gen2serial" : prefix) + ": Device file closed.";
    line.SearchOrder = {"/dev/ttyUSB0", "/dev/ttyUSB1", "/dev/ttyUSB2", "/dev/ttyS0",   "/dev/ttyS1",
                        "/dev/ttyS2",   "/dev/ttyS3",   "/dev/ttyUSB3", "/dev/ttyUSB4", "/dev/ttyS4"};
    return line;
}

// A persistent parameter doesn't tell when it is stored, or whether. This does.
class TStoreTask : public TTimedTaskHandler {
public:
    TStoreTask(std::string parameter, std::string code)
        : TTimedTaskHandler(0, EXECUTE_ONCE, 0, std::move(parameter)), code(std::move(code)) {}

    // Quietly: the change log must not show a ticket's number.
    void execute(intptr_t) override {
        pApp->SetParam(Name, code);
        auto* database = pApp->FindModule<TGameDBSrv>("GameDBSrv1");
        *IsStored =
            !database || database->_SetParam(pApp->GetParam("ClientIP")->AsString(), "", Name, std::nullopt,
                                             code.c_str(), "", "", DEFAULT_LANGUAGE, false) >= 0
                ? YES
                : NO;
    }

    enum EStored { NOT_YET, YES, NO };
    const std::shared_ptr<std::atomic<EStored>> IsStored = std::make_shared<std::atomic<EStored>>(NOT_YET);

private:
    const std::string code;
};

}  // namespace

TPrinterDriver::TPrinterDriver(const std::string& prefix, const std::string& logName, int baud,
                               platform::FlowControl flow, State first)
    : TSerialDriver(PrinterLine(prefix, baud, flow)),
      state(first),
      logName(logName),
      tried(pApp->GetParam(TRY_PARAMETER)->AsString()) {
    const std::string done = pApp->GetParam(DONE_PARAMETER)->AsString();
    shared.With([&](TShared& now) { now.LastPrinted = done.empty() ? "NO_LAST_TICKET" : done; });
}

int TPrinterDriver::PrintTicket(const TTicketTexts& texts) {
    if (texts.BarCode.size() != BARCODE_LENGTH) return -1;
    return shared.With([&](TShared& now) {
        if (!now.Status.Ready || now.JobWaits) return -2;
        now.Job = texts;
        now.JobWaits = true;
        now.Completed = false;
        return 0;
    });
}

int TPrinterDriver::PrintLastTicket() {
    return shared.With([](TShared& now) {
        if (!now.Status.Ready || now.JobWaits) return -2;
        // One that never came out may have been paid by hand.
        if (!now.Job || !(now.Job->IsTest || now.Job->ValidationNumber == now.LastPrinted)) return -3;
        now.JobWaits = true;
        return 0;
    });
}

void TPrinterDriver::SetLastSuccessfulyPrintedTicketCode(const std::string& code) {
    shared.With([&](TShared& now) { now.LastPrinted = code; });
}

bool TPrinterDriver::IsPrinterReady() {
    return shared.With([](TShared& now) { return now.Status.Ready && !now.JobWaits; });
}

bool TPrinterDriver::IsTicketPrintingCompleted() {
    return shared.With([](TShared& now) { return std::exchange(now.Completed, false); });
}

bool TPrinterDriver::IsBarcodePrintingCompleted() {
    return shared.With([](TShared& now) { return std::exchange(now.BarcodeCompleted, false); });
}

TPrinterStatus TPrinterDriver::Status() {
    return shared.With([](TShared& now) { return now.Status; });
}

void TPrinterDriver::TakeStatus(const TPrinterStatus& status) {
    sinceAnswer.Restart();
    const bool wasLow = Status().PaperLow;
    shared.With([&](TShared& now) {
        now.Status = status;
        now.BarcodeCompleted |= status.BarcodePrinted;
    });
    if (status.PaperLow && !wasLow) Post(EVENT_PAPER_LOW);
}

void TPrinterDriver::SetNotReady() {
    shared.With([](TShared& now) { now.Status.Ready = false; });
}

void TPrinterDriver::SetCompleted() {
    shared.With([](TShared& now) { now.Completed = true; });
}

void TPrinterDriver::EnterOperation(bool announce) {
    sinceAnswer.Restart();
    sinceHealthy.Restart();
    errorReported = false;
    if (announce) Post(EVENT_PRINTER_READY);
}

void TPrinterDriver::WatchHealth(bool healthy) {
    if (healthy) {
        if (std::exchange(errorReported, false)) Post(EVENT_PRINTER_READY);
        sinceHealthy.Restart();
    } else if (sinceHealthy.Ms() >= ERROR_AFTER_MS && !std::exchange(errorReported, true)) {
        Post(EVENT_PRINTER_ERROR);
    }
}

bool TPrinterDriver::HasJob() {
    return shared.With([](TShared& now) { return now.JobWaits; });
}

void TPrinterDriver::EndJob() {
    shared.With([](TShared& now) { now.JobWaits = now.Status.Ready = false; });
}

bool TPrinterDriver::Store(const char* parameter, const std::string& code) {
    auto* task = new TStoreTask(parameter, code);
    const auto isStored = task->IsStored;
    pApp->AddTimedTask(task);
    while (*isStored == TStoreTask::NOT_YET && Wait(10)) {
    }
    sinceAnswer.Restart();  // it was not the printer that kept us waiting
    return *isStored == TStoreTask::YES;
}

bool TPrinterDriver::NoteTried(const TTicketTexts& job) {
    tried = job.ValidationNumber;
    wasTest = job.IsTest;
    return (wasTest || Store(TRY_PARAMETER, tried)) && state.AgeMs() < SEND_WITHIN_MS;
}

bool TPrinterDriver::NoteDone(const char* before, const char* after) {
    SetNotReady();
    while (!wasTest && !Store(DONE_PARAMETER, tried)) {
        if (!Wait(STORE_AGAIN_MS)) return false;
    }
    if (!wasTest) SetLastSuccessfulyPrintedTicketCode(tried);
    Log(LT_CRITICAL_INFO, before + MaskedTicketNumber(tried) + after);
    return true;
}

void TPrinterDriver::Log(unsigned level, const std::string& text) {
    logman::WriteLog(LS_TICKET | level, logName + ":" + text);
}

bool TPrinterDriver::Probe() {
    const auto moreThanThreeBytes = [](TReceived& received) {
        return received.size() > 3 ? std::optional(true) : std::nullopt;
    };
    return Exchange({ENQ}, moreThanThreeBytes, 1, 200).has_value();
}

// Any bytes pass for an answer, so a card reader, which never stops talking, has to be told apart.
bool TPrinterDriver::CheckDevicePresent() {
    if (!Probe()) return false;
    Wait(100);
    DropInput();
    return !Receive(TakeByte, 300);
}

void TPrinterDriver::Pass() {
    KeepOpen();
    switch (state.Current()) {
        case State::Operation:
            return StateOperationMode();
        case State::Print:
            return StatePrintTicket();
        case State::Reset:
            return StateResetDevice();
        case State::PrinterError:
            return StatePrinterError();
        case State::CommunicationError:
            return StateCommunicationError();
    }
}

void TPrinterDriver::StatePrinterError() {
    if (state.Entering()) {
        SetNotReady();
        Post(EVENT_PRINTER_ERROR);
    }
    const auto echoed = [](TReceived& received) {
        return received.size() < 2 ? std::nullopt : std::optional(received[0] == ESC && received[1] == '3');
    };
    if (Exchange({ESC, 'W', ESC, '3'}, echoed, 1, 150).value_or(false)) return state.Go(State::Reset);
    Wait(100);
}

void TPrinterDriver::StateCommunicationError() {
    if (state.Entering()) {
        shared.With([](TShared& now) { now.Status.Ready = now.Status.TicketWaiting = false; });
        Post(EVENT_PRINTER_LOST);
    }
    if (Reopen(500) && AnswersAgain()) state.Go(State::Reset);
    Wait(100);
}
