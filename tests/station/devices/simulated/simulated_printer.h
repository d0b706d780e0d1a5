#pragma once

#include "tests/station/devices/simulated/simulated_device.h"

// The paper path of a ticket printer. Orders: "take" the ticket; "chassis", "head", "jam", "low", "empty",
// "hold" (a begun ticket doesn't come out) and "eager" (it takes the next ticket while it prints), each with
// 1 or 0; "taker 0": nobody takes tickets unasked.
class TSimulatedPrinter : public TSimulatedDevice {
public:
    // The bytes of each ticket that really came out.
    std::vector<std::string> Tickets() const { return Lock(), tickets; }
    std::vector<std::string> Commands() const { return Lock(), commands; }  // but for status and clearing
    bool IsPrinting() const { return Lock(), !jobs.empty(); }

protected:
    void BeginTicket(const std::string& bytes);
    bool IsReady() const { return !chassisOpen && !headUp && !empty; }  // a jam has a bit of its own
    bool CanPrint() const { return IsReady() && !jammed; }
    void OnTick() override;
    void OnPowerOff() override;
    bool OnOrder(const std::string& verb, const std::vector<long long>& numbers) override;

    bool chassisOpen = false, headUp = false, jammed = false, low = false, empty = false, eager = false;
    bool ticketInMouth = false;
    bool printedFlag = false, jamFlag = false;  // stand until they are cleared
    TStopwatch sinceForgotten;
    bool resetFlag = true;
    std::vector<std::string> commands;

private:
    bool held = false;
    bool taker = true;
    std::deque<std::string> jobs;
    TStopwatch sinceChange;
    std::vector<std::string> tickets;
};

class TSimulatedGen2 : public TSimulatedPrinter {
    void OnReceived(TInput& input) override;
    void Obey(const std::string& command);
};

class TSimulatedIthaca : public TSimulatedPrinter {
    void OnReceived(TInput& input) override;
    size_t Obey(const std::string& input);
};
