#pragma once

#include <mutex>

#include "tests/station/sas/trial_host.h"
#include "tests/system/evening/evidence.h"

namespace evening {

// The casino's system on one station's line. It polls by itself, and is down or deaf when it is told to be.
class AccountingHost {
public:
    const std::string& Port() const { return host.Port(); }

    void Transfer(int cashable, int restricted);  // not while the last one is open
    std::string TicketToRedeem(int cents);        // one of this station's, else a new one of that amount

    void SetDown(bool down) { isDown = down; }
    void LoseAnswer(int index);

    // Its books against the tickets that really came out and went in.
    void Testify(CabinetFacts& facts, const std::vector<std::string>& printed,
                 const std::vector<std::string>& stacked, bool withMeters);

private:
    void Talk(const std::function<void()>& talk);
    void Poll();

    std::mutex mutex;
    host::TrialHost host;
    std::atomic<bool> isDown{false};
    Moment caughtUp = 0;
    size_t ticketsHandedBack = 0;
    Routine poller{10, [this] { Poll(); }};
};

}  // namespace evening
