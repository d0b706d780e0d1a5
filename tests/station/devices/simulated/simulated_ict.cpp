#include "tests/station/devices/simulated/simulated_ict.h"

namespace {

// Nothing acknowledges a bill, and the first polls may have crossed its news on the line.
constexpr int POLLS_UNTIL_HEARD = 4;

}  // namespace

void TSimulatedIct::OnReceived(TInput& input) {
    while (!input.empty()) {
        const uint8_t command = input.front();
        input.pop_front();
        received.push_back(command);
        Obey(command);
    }
}

void TSimulatedIct::Obey(uint8_t command) {
    switch (command) {
        case 0x02:
            awake = true;
            Stack();
            break;
        case 0x0F:
            Return();
            break;
        case 0x30:
            OnPowerOn();
            break;
        case 0x3E:
        case 0x5E:
            enabled = command == 0x3E;
            break;
        case 0x0C:
            if (Step() != EBillStep::Stacking && ++pollsSinceStacking == POLLS_UNTIL_HEARD) NoteBillHeard();
            Send({static_cast<uint8_t>(!awake       ? 0x26
                                       : stackerOut ? 0x24
                                       : jammed     ? 0x22
                                       : enabled    ? 0x3E
                                                    : 0x5E)});
            break;
        default:
            Send({0x2A});
    }
}

void TSimulatedIct::OnTick() {
    TSimulatedBillAcceptor::OnTick();
    if (!HasLine()) CutOffOpenBills();
}

void TSimulatedIct::OnPowerOn() {
    TSimulatedBillAcceptor::OnPowerOn();
    awake = false;
    enabled = true;
    SendRaw({0x80, 0x8F});
}

void TSimulatedIct::OnStep() {
    if (Step() == EBillStep::Escrow) {
        SendRaw({0x81, static_cast<uint8_t>(0x3F + item.Type)});
    } else if (Step() == EBillStep::Returning) {
        SendRaw({0x11});
    } else if (Step() == EBillStep::Stacked) {
        SendRaw({0x10});
        pollsSinceStacking = 0;
        Enter(EBillStep::Idle);
    }
}
