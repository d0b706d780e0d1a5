#pragma once

#include "tests/station/devices/simulated/simulated_key_reader.h"

// A TKP1, AGT or AIK keyboard with a key reader. Orders: "press NUMBER", and those of a reader.
class TSimulatedKeyboard : public TSimulatedKeyReader {
public:
    std::vector<TFrame> Commands() const {
        return Lock(), commands;
    }  // whole frames, without status requests

private:
    void OnReceived(TInput& input) override;
    bool OnOrder(const std::string& verb, const std::vector<long long>& numbers) override;
    TFrame Status();

    std::deque<std::pair<uint8_t, uint8_t>> news;  // flag and key
    std::vector<TFrame> commands;
};

// Order: "press NUMBER".
class TSimulatedElbet : public TSimulatedDevice {
public:
    TFrame Heard() const {
        return Lock(), TFrame(heard.begin(), heard.end());
    }  // the last few thousand bytes

private:
    void OnReceived(TInput& input) override;
    bool OnOrder(const std::string& verb, const std::vector<long long>& numbers) override;

    TInput heard;
};
