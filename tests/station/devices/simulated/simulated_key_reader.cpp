#include "tests/station/devices/simulated/simulated_key_reader.h"

#include <algorithm>

#include "platform/digest.h"

TSimulatedDevice::TFrame SyncFrame(uint8_t command, const TSimulatedDevice::TFrame& data) {
    TSimulatedDevice::TFrame frame = {0xFC, static_cast<uint8_t>(data.size() + 5), command};
    for (const uint8_t byte : data) frame.push_back(byte);
    const uint16_t sum = digest::Crc_16(0, frame.data(), frame.size());
    frame.push_back(sum % 256);
    frame.push_back(sum / 256);
    return frame;
}

bool TSimulatedKeyReader::OnOrder(const std::string& verb, const std::vector<long long>& numbers) {
    if (verb != "in" && verb != "out") return false;
    key = TFrame(numbers.begin(), numbers.end());
    key->resize(8);
    if (verb == "out") key.reset();
    return true;
}

bool TSimulatedAcorn::OnOrder(const std::string& verb, const std::vector<long long>& numbers) {
    if (numbers.size() != 1 || (verb != "miss" && verb != "misread"))
        return TSimulatedKeyReader::OnOrder(verb, numbers);
    (verb == "miss" ? misses : misreads) = static_cast<int>(numbers[0]);
    return true;
}

void TSimulatedAcorn::OnReceived(TInput& input) {
    const TFrame poll = {0x80, 0x02, 0x2C, 0x52, 0x03, 0x7D};
    const bool asked = std::search(input.begin(), input.end(), poll.begin(), poll.end()) != input.end();
    if (!asked) return;
    input.clear();
    const bool isSeen = key && misses == 0;
    TFrame code = isSeen ? *key : TFrame(8);
    if (isSeen && misreads > 0) code.back() ^= 1;
    misses = std::max(0, misses - 1);
    misreads = std::max(0, misreads - 1);
    TFrame answer = {0x02, static_cast<uint8_t>(isSeen ? '1' : '0')};
    for (const uint8_t byte : code) {
        for (const int digit : {byte % 16, byte / 16}) answer.push_back("0123456789ABCDEF"[digit]);
    }
    Send(answer);
}

void TSimulatedOneWire::OnReceived(TInput& input) {
    for (const uint8_t sent : std::exchange(input, {})) {
        const bool isReset = sent == 0xF0 && Baud() == 9600;
        if (isReset) slots = command = 0;
        Send({!key ? sent : isReset ? uint8_t{0xE0} : Baud() == 115200 ? Slot(sent) : sent});
    }
}

// The key answers a zero by holding the bus low a little longer.
uint8_t TSimulatedOneWire::Slot(uint8_t sent) {
    const int slot = slots++;
    if (slot < 8) command |= (sent == 0xFF) << slot;
    if (slot < 8 || slot >= 72 || command != 0x0F) return sent;

    TFrame rom = *key;
    uint8_t crc = 0;
    for (int bit = 0; bit < 56; ++bit) crc = crc >> 1 ^ ((crc ^ rom[bit / 8] >> bit % 8) & 1 ? 0x8C : 0);
    if (rom[7] == 0) rom[7] = crc;
    return rom[slot / 8 - 1] >> slot % 8 & 1 ? sent : sent & 0xF8;
}

void TSimulatedJorvRFID::OnTick() {
    if (sinceFrame.Ms() < 100) return;
    sinceFrame.Restart();
    Send(SyncFrame(0x00, key.value_or(TFrame(8, 0xFF))));
}
