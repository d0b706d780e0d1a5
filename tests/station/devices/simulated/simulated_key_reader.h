#pragma once

#include <optional>

#include "tests/station/devices/simulated/simulated_device.h"

// A reader of the attendants' keys. Orders: "in" with up to eight bytes of the key as it sends them, and
// "out".
class TSimulatedKeyReader : public TSimulatedDevice {
protected:
    bool OnOrder(const std::string& verb, const std::vector<long long>& numbers) override;

    std::optional<TFrame> key;  // eight bytes
};

// Each byte of the key is sent as two digits, the low one first. More orders: "miss N" and "misread N", the
// key in the next answers.
class TSimulatedAcorn : public TSimulatedKeyReader {
    bool OnOrder(const std::string& verb, const std::vector<long long>& numbers) override;
    void OnReceived(TInput& input) override;

    int misses = 0, misreads = 0;
};

// The key is the ROM, with or without its CRC.
class TSimulatedOneWire : public TSimulatedKeyReader {
    void OnReceived(TInput& input) override;
    uint8_t Slot(uint8_t sent);

    int slots = 0;  // since the reset pulse
    uint8_t command = 0;
};

class TSimulatedJorvRFID : public TSimulatedKeyReader {
    void OnReceived(TInput& input) override { input.clear(); }
    void OnTick() override;

    TStopwatch sinceFrame;
};

// 0xFC, length, command, data and CRC: also the frame of the keyboards.
TSimulatedDevice::TFrame SyncFrame(uint8_t command, const TSimulatedDevice::TFrame& data);
