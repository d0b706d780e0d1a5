#pragma once

#include "tests/station/devices/simulated/simulated_bill_acceptor.h"

// A validator that speaks in single bytes. It tells of a bill by itself and only once, so the line's faults
// hit just its answers to polls; a cut cable loses the rest too.
class TSimulatedIct : public TSimulatedBillAcceptor {
public:
    TFrame Received() const { return Lock(), received; }

protected:
    void OnReceived(TInput& input) override;
    void OnTick() override;
    void OnPowerOff() override { CutOffOpenBills(); }
    void OnPowerOn() override;
    void OnStep() override;
    bool Accepts() const override { return awake && enabled; }

private:
    void Obey(uint8_t command);

    TFrame received;
    bool awake = false;
    bool enabled = true;
    int pollsSinceStacking = 0;
};
