#include "tests/station/devices/simulated/simulated_bill_acceptor.h"

#include <cstdio>

namespace {

constexpr int MOVING_MS = 300;
constexpr int PATIENCE_MS = 15000;  // with a host that says nothing about the item; its own is longer

uint16_t Crc(const std::vector<uint8_t>& bytes, uint16_t polynomial) {
    uint16_t crc = 0;
    for (const uint8_t byte : bytes) {
        crc ^= byte;
        for (int bit = 0; bit < 8; ++bit) crc = crc & 1 ? crc >> 1 ^ polynomial : crc >> 1;
    }
    return crc;
}

}  // namespace

bool TSimulatedBillAcceptor::IsTakingBills() const {
    const auto lock = Lock();
    return HasPower() && step == EBillStep::Idle && !jammed && !stackerOut && Accepts();
}

bool TSimulatedBillAcceptor::Insert(const TItem& inserted) {
    const auto lock = Lock();
    if (!IsTakingBills()) return false;
    item = inserted;
    Enter(EBillStep::Reading);
    return true;
}

void TSimulatedBillAcceptor::At(EBillStep when, std::function<void()> mishap) {
    const auto lock = Lock();
    mishaps[when] = std::move(mishap);
}

void TSimulatedBillAcceptor::SetJam(bool on) {
    const auto lock = Lock();
    jammed = on;
    OnTrouble();
}

void TSimulatedBillAcceptor::SetStackerOut(bool out) {
    const auto lock = Lock();
    stackerOut = out;
    OnTrouble();
}

void TSimulatedBillAcceptor::TakeOutJammedBill() {
    const auto lock = Lock();
    CutOffOpenBills();
    step = EBillStep::Idle;
    SetJam(false);
}

void TSimulatedBillAcceptor::Enter(EBillStep next) {
    step = next;
    inStep.Restart();
    if (auto mishap = mishaps.extract(next)) mishap.mapped()();
    if (HasPower()) OnStep();
}

void TSimulatedBillAcceptor::Keep() {
    sinceKept.Restart();
    item.Type == 0 ? tickets.push_back(item.Number) : bills.push_back(item.Type);
}

void TSimulatedBillAcceptor::NoteBillHeard() {
    if (!openBills.empty()) openBills.erase(openBills.begin());
}

void TSimulatedBillAcceptor::CutOffOpenBills() {
    const auto lock = Lock();
    openBills.clear();
}

bool TSimulatedBillAcceptor::Stack() {
    if (step != EBillStep::Escrow) return false;
    openBills.push_back(item.Type);
    Enter(EBillStep::Stacking);
    return true;
}

bool TSimulatedBillAcceptor::Return() {
    if (step != EBillStep::Escrow) return false;
    ++returned;
    Enter(EBillStep::Returning);
    return true;
}

bool TSimulatedBillAcceptor::Hold() {
    if (step == EBillStep::Escrow) inStep.Restart();
    return step == EBillStep::Escrow;
}

void TSimulatedBillAcceptor::OnTick() {
    if (jammed || inStep.Ms() < MOVING_MS) return;
    if (step == EBillStep::Reading) {
        Enter(EBillStep::Escrow);
    } else if (step == EBillStep::Escrow && inStep.Ms() > PATIENCE_MS) {
        Return();
    } else if (step == EBillStep::Stacking) {
        Keep();
        Enter(EBillStep::Stacked);
    } else if (step == EBillStep::Returning) {
        Enter(EBillStep::Idle);
    }
}

void TSimulatedBillAcceptor::OnPowerOn() {
    if (step == EBillStep::Stacking) Keep();
    if (step == EBillStep::Reading || step == EBillStep::Escrow) ++returned;
    step = EBillStep::Idle;
}

bool TSimulatedBillAcceptor::Offered(bool taken) {
    if (!taken) std::puts("not taken");
    return true;
}

bool TSimulatedBillAcceptor::OnOrder(const std::string& verb, const std::vector<long long>& numbers) {
    if (verb == "jam" || verb == "clear") return SetJam(verb == "jam"), true;
    if (numbers.size() != 1) return false;
    if (verb == "stacker") return SetStackerOut(numbers[0] == 0), true;
    if (verb == "bill") return numbers[0] > 0 && Offered(InsertBill(static_cast<int>(numbers[0])));
    const std::string digits = std::string(18, '0') + std::to_string(numbers[0]);
    return verb == "ticket" && Offered(InsertTicket(digits.substr(digits.size() - 18)));
}

TSimulatedDevice::TFrame TSimulatedBillAcceptor::Framed(const TFrame& body, uint16_t polynomial) {
    TFrame frame = {0xFC, static_cast<uint8_t>(body.size() + 4)};
    for (const uint8_t byte : body) frame.push_back(byte);
    const uint16_t crc = Crc(frame, polynomial);
    frame.push_back(crc & 0xFF);
    frame.push_back(crc >> 8);
    return frame;
}

std::optional<TSimulatedDevice::TFrame> TSimulatedBillAcceptor::TakeBody(TInput& input, uint16_t polynomial) {
    for (; input.size() >= 2; input.pop_front()) {
        if (input[0] != 0xFC || input[1] < 5) continue;
        if (input.size() < input[1]) break;
        const TFrame frame(input.begin(), input.begin() + input[1]);
        if (Crc(frame, polynomial) != 0) continue;
        input.erase(input.begin(), input.begin() + frame[1]);
        return TFrame(frame.begin() + 2, frame.end() - 2);
    }
    return std::nullopt;
}
