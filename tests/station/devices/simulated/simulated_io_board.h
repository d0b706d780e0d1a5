#pragma once

#include <array>
#include <optional>

#include "tests/station/devices/simulated/simulated_device.h"

// The cabinet's I/O board. Orders: "open N" and "close N" (doors 0 to 3), "press N" and "release N" (keys 4
// to 7), "wires 1" or "wires 0", "refuse N" (that many increments), "drift SECONDS". Increments are taken
// without an answer after "mute 1", and not even heard after "deaf 1".
class TSimulatedIOBoard : public TSimulatedDevice {
public:
    // What the meters on the board's outputs 0 to 7 show.
    std::array<int64_t, 8> Meters() const { return Lock(), meters; }
    // Counted just before a loss of power: the board would take their repetition for new ones.
    std::array<int64_t, 8> ForgottenSteps() const { return Lock(), forgotten; }
    int Duplicates() const { return Lock(), duplicates; }
    TFrame Configuration() const { return Lock(), configuration; }
    size_t WaitingEvents() const { return Lock(), events.size(); }
    // The cable is cut between the board's counting of the next increment and its answer.
    void CutAfterNextIncrement() { Lock(), cutAfterIncrement = true; }

private:
    void OnReceived(TInput& input) override;
    void OnPowerOff() override;
    bool OnOrder(const std::string& verb, const std::vector<long long>& numbers) override;

    void Obey(const TFrame& request);
    std::optional<TFrame> Act(uint8_t command, const TFrame& data);
    void Answer(uint8_t command, const TFrame& data);
    TFrame Clock() const;

    std::array<int64_t, 8> meters{}, forgotten{};
    std::array<int64_t, 8> lastSteps{};  // by the last request
    uint8_t levels = 0xF0;
    std::deque<TFrame> events;
    TFrame configuration;
    std::optional<uint8_t> lastSequence;
    bool enabled = false;
    bool wired = true;
    bool cutAfterIncrement = false;
    bool mute = false, deaf = false;
    long long refusals = 0;
    long long driftSeconds = 0;
    int duplicates = 0;
};
