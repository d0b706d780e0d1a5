#include "station/devices/bills/ict_validator.h"

#include <cstdio>

#include "station/data/device_codes.h"
#include "station/data/money_channels.h"

namespace ictdrv {

namespace {

constexpr uint8_t ACCEPT = 0x02;  // wakes the validator, and stacks whatever bill it holds
constexpr uint8_t POLL = 0x0C;
constexpr uint8_t REJECT = 0x0F;
constexpr uint8_t RESET = 0x30;
constexpr uint8_t ENABLE = 0x3E;  // these two are also the answers to a poll
constexpr uint8_t DISABLE = 0x5E;

constexpr uint8_t STACKED = 0x10;
constexpr uint8_t RETURNED = 0x11;
constexpr uint8_t LINE_ERROR = 0x26;
constexpr uint8_t FIRST_BILL_TYPE = 0x40;
constexpr uint8_t LAST_BILL_TYPE = 0x47;
constexpr uint8_t POWER_UP = 0x80;
constexpr uint8_t GOT_BILL = 0x81;
constexpr uint8_t INITIALIZE = 0x8F;

constexpr int POLL_TRIES = 3;
constexpr int ANSWER_MS = 50;
constexpr int STEP_MS = 100;
constexpr int WAKING_MS = 500;
constexpr int GIVE_UP_MS = 10000;
constexpr int STACKING_MS = 5000;  // from the order until a bill is in, or back after all
constexpr int BYTES_IN_A_PASS = 256;

struct TReport {
    uint8_t Code;
    bool EndsEscrow;
    const char* Text = nullptr;
    int Event = 0;  // when the text changes
};

constexpr TReport REPORTS[] = {
    {STACKED, true},
    {RETURNED, true},
    {0x20, false, "Device motor failure.", EVENT_VALIDATOR_BROKEN},
    {0x21, false, "Device crc error."},
    {0x22, true, "Device jam in acceptor.", EVENT_ACCEPTOR_JAM},
    {0x23, true, "Device bill remove."},
    {0x24, true, "Device stacker open.", EVENT_STACKER_OPEN},
    {0x25, true, "Device sensor failure.", EVENT_VALIDATOR_BROKEN},
    {LINE_ERROR, true, "Device reported Communication error, enabling device"},
    {0x27, true, "Device cheated."},
    {0x28, true, "Device stacker failure.", EVENT_VALIDATOR_BROKEN},
    {0x29, true},
    {0x2A, false, "Device invalid command."},
    {0x2F, false},
    {ENABLE, false, "Device ready."},
    {DISABLE, false, "Device disabled."},
    {POWER_UP, true, "Device power up."},
    {GOT_BILL, true},
    {INITIALIZE, true, "Device initialize."},
};

const TReport* FindReport(uint8_t code) {
    for (const TReport& report : REPORTS) {
        if (report.Code == code) return &report;
    }
    return nullptr;
}

}  // namespace

TIctValidator::TIctValidator(TUnbookedMoneyFile* unbooked)
    : TBillValidator({"ebadrv", {9600, 8, platform::Parity::Even}, 100, 0, {}}, unbooked) {}

void TIctValidator::Pass() {
    KeepOpen();
    switch (state.Current()) {
        case EState::Initializing:
            return stateInitializing();
        case EState::StatusRequest:
            return stateStatusRequest();
        case EState::CommunicationError:
            return stateCommunicationError();
    }
}

// --- The line

// A bill whose announcement or return got lost on the line would be stacked without a credit. One that has
// just started holds none, and expects nothing else.
void TIctValidator::Wake(bool mayHoldBill) {
    Send(mayHoldBill ? TBytes{REJECT, ACCEPT} : TBytes{ACCEPT});
}

void TIctValidator::SendWish() {
    WishIsNew = false;
    Send(TBytes{Accepting ? ENABLE : DISABLE});
}

void TIctValidator::Order(uint8_t command) {
    Send(TBytes(3, command));
    if (command == ACCEPT) sinceStackOrder.emplace();
    EndEscrow();
}

std::optional<uint8_t> TIctValidator::Read(int waitMs) {
    const auto byte = Receive(TakeByte, waitMs);
    if (!byte || *byte == POLL) return std::nullopt;  // an echo is no validator
    silence.Restart();
    return byte;
}

// Drops nothing that has come: the validator tells of a bill only once.
std::optional<uint8_t> TIctValidator::Poll() {
    for (int attempt = 0; attempt < POLL_TRIES; ++attempt) {
        Send(TBytes{POLL});
        if (const auto answer = Read(ANSWER_MS)) return answer;
    }
    return std::nullopt;
}

bool TIctValidator::ActOnWaitingBytes() {
    int count = 0;
    for (std::optional<uint8_t> byte; count < BYTES_IN_A_PASS && (byte = Read(0)); ++count) Act(*byte);
    return count > 0;
}

// --- States

void TIctValidator::stateInitializing() {
    state.Entering();
    for (int count = 0; count < BYTES_IN_A_PASS; ++count) {
        const auto byte = Read(0);
        if (!byte) break;
        ReportBillsEnd(*byte);
    }
    Send(TBytes{RESET});
    Wait(STEP_MS);
    if (const auto byte = Read(0)) {
        ReportBillsEnd(*byte);
        if (*byte == POWER_UP || *byte == INITIALIZE || *byte == LINE_ERROR)
            std::puts("debuginfo: ICT_DRV ST_POWER_UP or ST_INITIALIZE");
    }
    Wake(false);
    SendWish();
    Wait(STEP_MS);

    const auto answer = Poll();
    if (!answer) {
        if (state.AgeMs() > GIVE_UP_MS) state.Go(EState::CommunicationError);
        return;
    }
    if (*answer == DISABLE && Accepting) {
        Wake(false);
        Wait(WAKING_MS);
    }
    Post(DEVICE_ICT | EVENT_VALIDATOR_BACK);
    Act(*answer);
    state.Go(EState::StatusRequest);
}

void TIctValidator::stateStatusRequest() {
    const bool heard = ActOnWaitingBytes();
    if (silence.Ms() > GIVE_UP_MS) {
        if (bill != EBill::None) Order(REJECT);
        return state.Go(EState::CommunicationError);
    }
    if (bill != EBill::None) {  // any byte may disturb a validator that waits for the decision
        const auto decision = Escrow.Decision();
        if (decision != TEscrow::EDecision::None)
            Order(decision == TEscrow::EDecision::Return ? REJECT : ACCEPT);
        return;
    }
    if (WishIsNew) SendWish();
    if (const auto answer = heard ? std::nullopt : Poll()) Act(*answer);
}

void TIctValidator::stateCommunicationError() {
    if (state.Entering()) {
        Post(DEVICE_ICT | EVENT_VALIDATOR_LOST);
        std::puts("Communication ERROR");
        statusText.clear();  // a trouble is told anew, should it last
    }
    Wait(STEP_MS);
    Wake(true);
    SendWish();
    Wait(STEP_MS);
    const auto answer = Poll();
    if (!answer) return;
    Post(DEVICE_ICT | EVENT_VALIDATOR_BACK);
    Act(*answer);
    state.Go(EState::StatusRequest);
}

// --- What the validator says

void TIctValidator::Act(uint8_t code) {
    if (bill == EBill::AwaitingType && code >= FIRST_BILL_TYPE && code <= LAST_BILL_TYPE) {
        bill = EBill::Undecided;
        billType = code - FIRST_BILL_TYPE + 1;
        Escrow.HoldBill();
        return Post(DEVICE_ICT | EVENT_BILL_IN_ESCROW, BillMCID(billType));
    }
    const TReport* report = FindReport(code);
    Idle = code == ENABLE || code == DISABLE;
    if (Idle && std::exchange(isStackerOut, false)) Post(DEVICE_ICT | EVENT_STACKER_CLOSED);
    if (!report) {
        if (bill == EBill::None) std::printf("Unknown response :%d\n", code);
        return;
    }
    if (report->Text && statusText != report->Text) {
        statusText = report->Text;
        std::printf("ICTProtocol: %s\n", report->Text);
        if (report->Event != 0) Post(DEVICE_ICT | report->Event);
    }
    isStackerOut |= report->Event == EVENT_STACKER_OPEN;
    const bool heldBill = bill != EBill::None;
    if (report->EndsEscrow) EndEscrow();
    ReportBillsEnd(code);

    if (code == GOT_BILL) {
        std::puts("ict_drv debuginfo: GOT BILL");
        bill = EBill::AwaitingType;
        billType = 0;
        sinceStackOrder.reset();
    } else if (code == LINE_ERROR || code == INITIALIZE) {
        Wake(heldBill || code == LINE_ERROR);
        SendWish();
    } else if (code == (Accepting ? DISABLE : ENABLE)) {
        WishIsNew = true;
    }
}

void TIctValidator::ReportBillsEnd(uint8_t code) {
    if (code != STACKED && code != RETURNED) return;
    if (code == STACKED) NoteStacked(BillMCID(billType));
    // A cut cable may have swallowed both the end of our bill and the coming of the next one.
    const bool mayBeAnother = code == RETURNED && sinceStackOrder && sinceStackOrder->Ms() > STACKING_MS;
    sinceStackOrder.reset();
    const int event = code == STACKED ? EVENT_BILL_STACKED : EVENT_BILL_RETURNED;
    Post(DEVICE_ICT | event, BillMCID(std::exchange(billType, 0)), mayBeAnother);
}

void TIctValidator::EndEscrow() {
    bill = EBill::None;
    Escrow.Release();
}

}  // namespace ictdrv
