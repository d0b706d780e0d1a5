#include "tests/station/devices/simulated/simulated_id003.h"

namespace {

constexpr uint16_t KERMIT = 0x8408;
const std::vector<uint8_t> ACKNOWLEDGE = {0x50};
const std::vector<uint8_t> INVALID_COMMAND = {0x4B};

std::vector<uint8_t> WithText(std::vector<uint8_t> head, const std::string& text) {
    for (const char letter : text) head.push_back(static_cast<uint8_t>(letter));
    return head;
}

}  // namespace

void TSimulatedId003::OnReceived(TInput& input) {
    while (const auto request = TakeBody(input, KERMIT)) {
        const TFrame answer = Answer(*request);
        if (!answer.empty()) Send(Framed(answer, KERMIT));
    }
}

void TSimulatedId003::OnPowerOn() {
    if (startStatus == 0x42) CutOffOpenBills();  // it remembers through one loss of power only
    const bool inStacker = Step() == EBillStep::Stacking || Step() == EBillStep::Stacked;
    startStatus = inStacker ? 0x42 : Step() == EBillStep::Idle ? 0x40 : 0x41;
    TSimulatedBillAcceptor::OnPowerOn();
}

TSimulatedDevice::TFrame TSimulatedId003::Answer(const TFrame& request) {
    switch (request[0]) {
        case 0x11:
            ++statusRequests;
            return Status();
        case 0x40:
            TSimulatedBillAcceptor::OnPowerOn();
            NoteBillHeard();
            startStatus = 0x1B;
            settings.clear();
            return ACKNOWLEDGE;
        case 0x41:
        case 0x42:
            return Stack() ? ACKNOWLEDGE : INVALID_COMMAND;
        case 0x43:
            return Return() ? ACKNOWLEDGE : INVALID_COMMAND;
        case 0x44:
            return (holding = Hold()) ? ACKNOWLEDGE : INVALID_COMMAND;
        case 0x50:
            if (Step() != EBillStep::Stacked) return {};
            NoteBillHeard();
            Enter(EBillStep::Idle);
            return {};
        case 0x88:
            return WithText({0x88}, VERSION);
        case 0x89:
            return WithText({0x89}, "B01");
        case 0xC3:
            inhibited = request.size() < 2 || request[1] != 0;
            [[fallthrough]];
        case 0xC0:
        case 0xC1:
        case 0xC6:
        case 0xC7:
            if (startStatus != 0x1B) return request;
            if (settings.empty() || settings.back() != request) settings.push_back(request);
            if (request[0] == 0xC7 && !isSlow) startStatus = 0;
            return request;
        default:
            return INVALID_COMMAND;
    }
}

TSimulatedDevice::TFrame TSimulatedId003::Status() const {
    if (startStatus != 0) return {startStatus};
    if (isBroken) return {0x49};
    if (stackerOut) return {0x44};
    if (jammed) return {static_cast<uint8_t>(Step() == EBillStep::Stacking ? 0x46 : 0x45)};
    switch (Step()) {
        case EBillStep::Reading:
            return {0x12};
        case EBillStep::Escrow:
            if (holding) return {0x19};
            return WithText({0x13, static_cast<uint8_t>(item.Type == 0 ? 0x6F : 0x60 + item.Type)},
                            item.Number);
        case EBillStep::Stacking:
            return {0x14};
        case EBillStep::Stacked:
            return {0x15};
        case EBillStep::Returning:
            return {0x18};
        default:
            return {static_cast<uint8_t>(inhibited ? 0x1A : 0x11)};
    }
}
