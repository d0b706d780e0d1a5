#include "station/devices/bills/id003_validator.h"

#include <cstdio>

#include "station/data/device_codes.h"
#include "station/data/money_channels.h"
#include "station/devices/serial/firmware_version.h"

namespace ebadrv {

namespace {

constexpr int TRIES = 5;
constexpr int ANSWER_MS = 150;
constexpr int VERSION_MS = 400;  // its text may fill a frame, which is on the line for 300
constexpr int GIVE_UP_MS = 10000;
constexpr int INITIALIZING_MS = 30000;
constexpr int POLL_PAUSE_MS = 150;
constexpr int IDLE_PAUSE_MS = 100;
constexpr int BUSY_PAUSE_MS = 45;  // with the exchange and the period, a question every 70
constexpr int REJECT_PAUSE_MS = 5000;
constexpr int ACK_PAUSE_MS = 500;
constexpr int REOPEN_PAUSE_MS = 1000;
constexpr size_t SHORTEST_VERSION = 30;

constexpr struct {
    uint8_t Status;
    int Event;
    const char* Text;
} ERRORS[] = {
    {ST_STACKER_FULL, EVENT_STACKER_FULL, "------ Device Error: Stacker full! -------"},
    {ST_STACKER_OPEN, EVENT_STACKER_OPEN, "------ Device Error: Stacker open! -------"},
    {ST_JAM_IN_ACCEPTOR, EVENT_ACCEPTOR_JAM, "------ Device Error: Jam in acceptor! -------"},
    {ST_JAM_IN_STACKER, EVENT_STACKER_JAM, "------ Device Error: Jam in stacker! -------"},
    {ST_FAILURE, EVENT_VALIDATOR_BROKEN, "------ Device Error: Failure! -------"},
};

std::string Text(const std::vector<uint8_t>& data, size_t from) {
    return std::string(data.begin() + from, data.end()).c_str();
}

bool IsWaiting(uint8_t status) {
    return status == ST_ESCROW || status == ST_HOLDING;
}

bool IsPowerUp(uint8_t status) {
    return status >= ST_POWER_UP && status <= ST_POWER_UP_BILL_IN_STACKER;
}

bool IsOnItsWayIn(uint8_t status) {
    return status == ST_STACKING || status == ST_VEND_VALID || status == ST_JAM_IN_ACCEPTOR ||
           status == ST_JAM_IN_STACKER;
}

}  // namespace

TId003Validator::TId003Validator(TInitData settings, TUnbookedMoneyFile* unbooked)
    : TBillValidator({"ebadrv", {9600, 8, platform::Parity::Even}, 10}, unbooked),
      settings(std::move(settings)) {
    if (this->settings.TypeOnTheWay == 0) return;
    escrowType = this->settings.TypeOnTheWay;
    item.emplace().Code = {EscrowCode(escrowType)};
    item->StackSent = true;
    Escrow.TimeOut();    // should it still wait, it goes back
    resetWanted = true;  // once the bill has arrived
}

void TId003Validator::Pass() {
    switch (state.Current()) {
        case EState::Reset:
            stateResetDevice();
            break;
        case EState::StatusRequest:
            stateStatusRequest();
            break;
        case EState::Initializing:
            stateInitializing();
            break;
        case EState::VendValid:
            stateAckVendValid();
            break;
        case EState::DeviceError:
            stateDeviceError();
            break;
        case EState::CommunicationError:
            stateCommunicationError();
            break;
    }
    if (statusText != printedText) std::printf("EBA serial: %s\n", (printedText = statusText).c_str());
}

// --- Exchanges

std::optional<TMessage> TId003Validator::SendReceive(const TMessage& request) {
    const auto decode = [&](TReceived& received) { return DecodeAnswer(received, request.Command); };
    const int waitMs = request.Command == CMD_VERSION ? VERSION_MS : ANSWER_MS;
    auto answer = Exchange(EncodeRequest(request), decode, TRIES, waitMs);
    if (answer) silence.Restart();
    return answer;
}

std::optional<TMessage> TId003Validator::AskStatus() {
    auto status = SendReceive({CMD_STATUS, {}});
    if (status) FollowItem(*status);
    return status;
}

bool TId003Validator::Command(uint8_t command) {
    const auto answer = SendReceive({command, {}});
    return answer && answer->Command == ACK;
}

bool TId003Validator::Set(const TMessage& setting) {
    const auto answer = SendReceive(setting);
    return answer && answer->Command == setting.Command && !answer->Data.empty();
}

bool TId003Validator::SendWish() {
    WishIsNew = false;
    const bool accepting = Accepting;
    if (!Set({SET_INHIBIT, {!accepting}})) {
        WishIsNew = true;
        return false;
    }
    statusText = accepting ? "Device enabled!" : "Device disabled!";
    return true;
}

bool TId003Validator::CheckDevicePresent() {
    const auto answer = SendReceive({CMD_VERSION, {}});
    return answer && answer->Data.size() >= SHORTEST_VERSION;
}

void TId003Validator::ReadVersion() {
    const auto answer = SendReceive({CMD_VERSION, {}});
    if (answer && answer->Command == CMD_VERSION && !answer->Data.empty()) {
        const std::string text = Text(answer->Data, 0);
        const bool isNew =
            firmwareVersion.With([&](std::string& known) { return std::exchange(known, text) != text; });
        if (isNew) {
            WriteFirmwareVersion(settings.OldGamesDir, BILL_FIRMWARE_FILE, text);
            Post(DEVICE_ID003 | EVENT_VALIDATOR_VERSION);
        }
    }
    SendReceive({CMD_BOOT_VERSION, {}});
}

// --- States

void TId003Validator::stateResetDevice() {
    if (state.Entering()) statusText = "Reseting device...";
    // A reset would wipe out the news of where the bill is.
    if (item && item->StackSent) {
        const auto status = AskStatus();
        if (!status || IsOnItsWayIn(status->Command) || IsPowerUp(status->Command))
            return state.Go(EState::StatusRequest);
    }
    resetWanted = false;
    if (Command(CMD_RESET))
        ReadVersion();
    else if (state.AgeMs() <= GIVE_UP_MS)
        return RestLonger(BUSY_PAUSE_MS);
    state.Go(EState::StatusRequest);
}

void TId003Validator::stateStatusRequest() {
    const auto answer = AskStatus();
    if (!answer && silence.Ms() > GIVE_UP_MS) {
        statusText = "No response from device on " + PortName();
        return state.Go(EState::CommunicationError);
    }
    if (!answer) {
        Wait(POLL_PAUSE_MS);
        return;
    }

    const uint8_t status = answer->Command;
    if (IsWaiting(status)) return ServeEscrow();
    if (status == ST_VEND_VALID) return state.Go(EState::VendValid);
    if (status == ST_INITIALIZE) return state.Go(EState::Initializing);
    if (IsPowerUp(status)) {
        statusText = "Device powerup...";
        if (status == ST_POWER_UP_BILL_IN_ACCEPTOR) PostBill(EVENT_POWER_UP_BILL_IN_ACCEPTOR);
        if (status == ST_POWER_UP_BILL_IN_STACKER) PostBill(EVENT_POWER_UP_BILL_IN_STACKER);
        return state.Go(EState::Reset);
    }
    if (!item && resetWanted) return state.Go(EState::Reset);
    if (WishIsNew && !item) SendWish();
    if (IsDeviceError(status)) return state.Go(EState::DeviceError);
    if (status == ST_REJECTING && !answer->Data.empty()) {
        if (const char* reason = RejectReason(answer->Data[0])) std::puts(reason);
        Wait(REJECT_PAUSE_MS);
    }
    RestLonger(IDLE_PAUSE_MS + POLL_PAUSE_MS);
}

// Goes on with the setting that failed in the last pass.
bool TId003Validator::Initialize() {
    const TMessage all[] = {
        {SET_DENOMINATIONS, {0x01, 0x01}},
        {SET_DENOMINATIONS, {static_cast<uint8_t>(~settings.BillMask), 0x00}},
        {SET_SECURITY, {0x00, 0x00}},
        {SET_SECURITY, {settings.SecurityMask, 0x01}},
        {SET_INHIBIT, {}},
        {SET_BAR_CODE, {settings.BarcodeType, settings.BarcodeLength}},
        {SET_BAR_INHIBIT, {static_cast<uint8_t>(!settings.AcceptBanknotes + 2 * !settings.AcceptTickets)}},
    };
    for (; settingsSent < std::size(all); ++settingsSent) {
        const TMessage& setting = all[settingsSent];
        const bool taken = settingsSent == 0                ? SendReceive(setting).has_value()
                           : setting.Command == SET_INHIBIT ? SendWish()
                                                            : Set(setting);
        if (!taken) return false;
    }
    return true;
}

void TId003Validator::stateInitializing() {
    if (state.Entering()) {
        statusText = "Device init... ";
        settingsSent = 0;
    }
    const auto status = Initialize() ? AskStatus() : std::nullopt;
    if (status && status->Command != ST_INITIALIZE) {
        statusText = "Device initialized!";
        state.Go(EState::StatusRequest);
    } else if (state.AgeMs() > INITIALIZING_MS) {
        state.Go(EState::DeviceError);
    } else {
        RestLonger(BUSY_PAUSE_MS);
    }
}

void TId003Validator::stateAckVendValid() {
    if (state.Entering()) statusText = "VendValid acknowledge!";
    const auto status = AskStatus();
    if (status && status->Command == ST_VEND_VALID) {
        Send(EncodeRequest({ACK, {}}));
        Wait(ACK_PAUSE_MS);
        std::puts("id003:stateAckVendValid:SentACK to BILL");
    } else if (status) {
        std::puts("id003:stateAckVendValid:BILL accepted ACK(changed status from VEND_VALID)");
        state.Go(EState::StatusRequest);
    } else if (silence.Ms() > GIVE_UP_MS) {
        statusText = "No response in vendvalid from device on " + PortName();
        state.Go(EState::CommunicationError);
    }
}

void TId003Validator::ReportError(uint8_t status) {
    if (status == lastError) return;
    if (std::exchange(isStackerOut, status == ST_STACKER_OPEN) && !isStackerOut) {
        Post(DEVICE_ID003 | EVENT_STACKER_CLOSED);
        statusText = "------ Device Error: Stacker closed! -------";
    }
    for (const auto& error : ERRORS) {
        if (error.Status != status) continue;
        Post(DEVICE_ID003 | error.Event);
        statusText = error.Text;
    }
    lastError = status;
}

void TId003Validator::stateDeviceError() {
    if (state.Entering()) statusText = "------ Device Error Waiting for device to become ready... -------";
    const auto answer = AskStatus();
    // Silence says nothing about the stacker: its counters would be cleared.
    if (!answer) return state.Go(EState::Reset);

    const uint8_t status = answer->Command;
    ReportError(status);
    if (status == ST_FAILURE || status == ST_COMMUNICATION_ERROR) return state.Go(EState::Reset);
    if (IsDeviceError(status)) {
        Wait(IDLE_PAUSE_MS);
        return;
    }
    std::printf("device ok, returning to statusrequest code = %d\n", status);
    statusText = "------ Device OK! -------";
    state.Go(EState::StatusRequest);
}

void TId003Validator::stateCommunicationError() {
    if (state.Entering()) {
        Post(DEVICE_ID003 | EVENT_VALIDATOR_LOST);
        lastError = 0;  // it is told anew, should it last
    }
    statusText = "------ Communication Error. Check device connection and parameters. -------";
    if (!Reopen(REOPEN_PAUSE_MS) || !CheckDevicePresent()) return;
    Post(DEVICE_ID003 | EVENT_VALIDATOR_BACK);
    state.Go(EState::Reset);
}

// --- The item. Every status passes here, in whatever state it was asked for.

void TId003Validator::FollowItem(const TMessage& status) {
    const bool isBillOnItsWay = item && item->StackSent && escrowType != ESCROW_TICKET;
    Idle = status.Command == ST_IDLING || status.Command == ST_INHIBITED;
    switch (status.Command) {
        case ST_ESCROW:
            if (item && item->Code != status.Data) EndItem(false);
            if (!item) BeginItem(status.Data);
            break;
        case ST_VEND_VALID:
            EndItem(true);
            break;
        case ST_STACKED:
        case ST_POWER_UP_BILL_IN_STACKER:
            if (item) EndItem(item->StackSent);
            break;
        case ST_POWER_UP:
        case ST_INITIALIZE:  // it had failed
            if (isBillOnItsWay)
                LoseItem();
            else if (item)
                EndItem(false);
            break;
        case ST_IDLING:
        case ST_ACCEPTING:
        case ST_INHIBITED:
            // Whoever has cleared a jam may have pushed the bill in, or hold it in his hand.
            if (isBillOnItsWay && item->HadTrouble) LoseItem();
            [[fallthrough]];
        case ST_REJECTING:
        case ST_RETURNING:
        case ST_POWER_UP_BILL_IN_ACCEPTOR:
            if (item) EndItem(false);
            // A stacker that was closed while the cable was out.
            if (status.Command == ST_IDLING || status.Command == ST_INHIBITED) ReportError(status.Command);
            break;
        default:  // a jammed bill may still arrive
            if (item) item->HadTrouble |= IsDeviceError(status.Command);
            break;
    }
}

void TId003Validator::BeginItem(const std::vector<uint8_t>& code) {
    item.emplace().Code = code;
    escrowType = EscrowType(code);
    stackedReported = false;
    statusText = "Waiting application to ack ESCROW... ";
    if (escrowType == ESCROW_TICKET) {
        Escrow.HoldTicket(Text(code, 1));
        Post(DEVICE_ID003 | EVENT_TICKET_IN_ESCROW);
    } else {
        Escrow.HoldBill();
        PostBill(EVENT_BILL_IN_ESCROW);
    }
}

// One order for each status that shows the item waiting, so that no order meets the next item.
void TId003Validator::ServeEscrow() {
    using EDecision = TEscrow::EDecision;
    if (!item) {  // held for a station that has started anew
        Command(CMD_RETURN);
        return;
    }
    if (item->Age.Ms() > settings.EscrowTimeout && Escrow.TimeOut()) {
        statusText = "EBA_DRIVER: Application wait timeout, returning money...";
        return ReportReturn();
    }
    const EDecision decision = Escrow.Decision();
    if (decision == EDecision::None) {
        Command(CMD_HOLD);
        Wait(IDLE_PAUSE_MS);
        return;
    }

    if (!item->SinceOrder) item->SinceOrder.emplace();
    const bool overdue = item->SinceOrder->Ms() > GIVE_UP_MS;
    if (decision != EDecision::Return && !overdue) {
        const bool first = decision == EDecision::Stack1;
        item->StackSent = true;
        if (Command(first ? CMD_STACK_1 : CMD_STACK_2))
            statusText = std::string("EscrowResponseAction: Accepting bill in stack") + (first ? "1!" : "2!");
        return;
    }
    const bool returned = Command(CMD_RETURN);
    if (!returned && !overdue) return;
    statusText = decision != EDecision::Return ? "EscrowResponseAction: Can not STACK - T_I_M_E_O_U_T..."
                 : returned                    ? "EscrowResponseAction: Bill returned!"
                                               : "EscrowResponseAction: REJECT - T_I_M_E_O_U_T...";
    // After a stack command only the next status tells where the bill went.
    if (!item->StackSent && !std::exchange(item->ReturnReported, true)) ReportReturn();
}

void TId003Validator::EndItem(bool stacked) {
    Escrow.Release();
    if (!stacked) {
        if (!item->ReturnReported) ReportReturn();
    } else if (!std::exchange(stackedReported, true)) {
        std::puts("id003:stateAckVendValid:confirming ITEM to aplication..");
        NoteStacked(BillMCID(escrowType));
        PostBill(escrowType == ESCROW_TICKET ? EVENT_TICKET_STACKED : EVENT_BILL_STACKED);
    }
    item.reset();
}

// It tells of a bill after one loss of power only: this one may have gone either way before.
void TId003Validator::LoseItem() {
    constexpr intptr_t NOT_SURE = 1;
    Escrow.Release();
    Post(DEVICE_ID003 | EVENT_BILL_RETURNED, BillMCID(escrowType), NOT_SURE);
    item.reset();
}

void TId003Validator::ReportReturn() {
    if (item && item->StackSent) NoteReturned();
    PostBill(escrowType == ESCROW_TICKET ? EVENT_TICKET_RETURNED : EVENT_BILL_RETURNED);
}

void TId003Validator::PostBill(int event) {
    Post(DEVICE_ID003 | event, BillMCID(escrowType));
}

}  // namespace ebadrv
