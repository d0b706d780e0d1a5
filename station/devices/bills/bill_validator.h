#pragma once

#include <atomic>

#include "link/guarded.h"
#include "station/devices/bills/escrow.h"
#include "station/devices/serial/serial_driver.h"

class TUnbookedMoneyFile;

// A bill validator on a port of its own, as the money module sees it. Its news come as the bill events of
// device_codes.h: one escrow event for an item, and at most one stacked event.
class TBillValidator : public TSerialDriver {
public:
    // The wish also holds for a validator that is away or starts anew.
    void EnableDevice() { Wish(true); }
    void DisableDevice() { Wish(false); }
    bool IsIdle() const { return Idle; }  // waits for a bill, or for leave to take one: it has no trouble
    std::string FirmwareVersion() const { return firmwareVersion.Get(); }

    TEscrow Escrow;

protected:
    TBillValidator(TDeviceLine line, TUnbookedMoneyFile* unbooked)
        : TSerialDriver(std::move(line)), unbooked(unbooked) {}

    // Before it is posted, and before the validator may forget it.
    void NoteStacked(int mcid);
    void NoteReturned();

    std::atomic<bool> Accepting{true};
    std::atomic<bool> WishIsNew{false};
    std::atomic<bool> Idle{false};
    TGuarded<std::string> firmwareVersion;

private:
    void Wish(bool accepting) {
        Accepting = accepting;
        WishIsNew = true;
    }

    TUnbookedMoneyFile* const unbooked;
};
