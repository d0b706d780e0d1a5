#pragma once

#include "tests/station/devices/simulated/simulated_bill_acceptor.h"

// A validator that speaks ID-003. It says "vend valid" until that is acknowledged. More orders: "break",
// "repair".
class TSimulatedId003 : public TSimulatedBillAcceptor {
public:
    static constexpr char VERSION[] = "T(EUR5)100-SS ID003-05V100 $(id) `id`";

    std::vector<TFrame> Settings() const { return Lock(), settings; }  // since the last reset: command, data
    void StayInitializing() { Lock(), isSlow = true; }
    int StatusRequests() const { return Lock(), statusRequests; }

protected:
    void OnReceived(TInput& input) override;
    void OnPowerOn() override;
    void OnStep() override { holding = false; }
    bool Accepts() const override { return startStatus == 0 && !inhibited; }
    bool OnOrder(const std::string& verb, const std::vector<long long>& numbers) override {
        if (verb == "break" || verb == "repair") return isBroken = jammed = verb == "break", true;
        return TSimulatedBillAcceptor::OnOrder(verb, numbers);
    }

private:
    TFrame Answer(const TFrame& request);
    TFrame Status() const;

    uint8_t startStatus = 0x40;  // until it has its settings
    bool isSlow = false;
    bool isBroken = false;
    int statusRequests = 0;
    bool inhibited = true;
    bool holding = false;
    std::vector<TFrame> settings;
};
