#pragma once

#include <array>
#include <functional>

#include "station/devices/cabinet/io_board_driver.h"

// What the eight meters still have to count. It outlasts the station in the parameters MCNT_n_CTG, where a
// pulse stands until it has been on the line. Counters are 0 to 7 here, and a null board is a missing driver.
class TMechanicalCounters {
public:
    // Writes a parameter at once. False when it wasn't stored.
    using TStore = std::function<bool(const std::string& parameter, int64_t pulses)>;
    explicit TMechanicalCounters(TStore store) : store(std::move(store)) {}

    // A counter whose bit is set in the mask makes one step for `divisor` pulses.
    void SetDivisor(int64_t divisor, int64_t mask);
    void AddStored();
    void Forget();

    void Add(int counter, uint32_t pulses) { toGo[counter] += pulses; }
    // Hands the board what it takes, and answers what it said last.
    int Send(int counter, cntswbatdrv::TDriver* board);
    // Brings the parameters up to date. What can't be stored is tried again by a later call.
    void Store(const cntswbatdrv::TDriver* board);

private:
    int64_t PulsesPerStep(int counter) const { return divisorMask >> counter & 1 ? divisor : 1; }

    const TStore store;
    std::array<int64_t, cntswbatdrv::COUNTERS> toGo{};  // not yet with the driver
    std::array<int64_t, cntswbatdrv::COUNTERS> stored{};
    std::optional<TStopwatch> sinceFailure;
    int64_t divisor = 1;
    int64_t divisorMask = 0;
};
