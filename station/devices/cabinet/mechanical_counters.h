#pragma once

#include <array>

#include "station/devices/cabinet/io_board_driver.h"

// What the eight meters still have to count. It outlasts the station in the parameters MCNT_n_CTG. Counters
// are 0 to 7 here.
class TMechanicalCounters {
public:
    // A counter whose bit is set in the mask makes one step for `divisor` pulses.
    void SetDivisor(int64_t divisor, int64_t mask);
    void AddStored();
    void Forget();

    void Add(int counter, uint32_t pulses) { toGo[counter] += pulses; }
    // Hands the board what it takes, and answers what it said last. Null: there is no driver.
    int Send(int counter, cntswbatdrv::TDriver* board);
    void TakeBack(cntswbatdrv::TDriver& board);

private:
    int64_t PulsesPerStep(int counter) const { return divisorMask >> counter & 1 ? divisor : 1; }
    void Store(int counter);

    std::array<int64_t, cntswbatdrv::COUNTERS> toGo{};
    std::array<int64_t, cntswbatdrv::COUNTERS> stored{};
    int64_t divisor = 1;
    int64_t divisorMask = 0;
};
