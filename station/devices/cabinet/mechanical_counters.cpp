#include "station/devices/cabinet/mechanical_counters.h"

#include <cstdlib>

#include "framework/application.h"

using brix2::pApp;
using cntswbatdrv::COUNTERS;

namespace {

std::string ParameterOf(int counter) {
    return "MCNT_" + std::to_string(counter) + "_CTG";
}

}  // namespace

void TMechanicalCounters::SetDivisor(int64_t pulses, int64_t mask) {
    divisor = std::max<int64_t>(pulses, 1);
    divisorMask = mask;
}

void TMechanicalCounters::AddStored() {
    for (int counter = 0; counter < COUNTERS; ++counter) {
        stored[counter] = std::max(std::atoll(pApp->GetParam(ParameterOf(counter))->AsString().c_str()), 0LL);
        toGo[counter] += stored[counter];
        Store(counter);
    }
}

void TMechanicalCounters::Forget() {
    toGo = stored = {};
    for (int counter = 0; counter < COUNTERS; ++counter) pApp->SetParam(ParameterOf(counter), 0, true);
}

int TMechanicalCounters::Send(int counter, cntswbatdrv::TDriver* board) {
    int result = -1;
    while (board) {
        const int64_t steps =
            std::min<int64_t>(toGo[counter] / PulsesPerStep(counter), cntswbatdrv::MAX_PULSES);
        result = board->CounterIncrement(counter, static_cast<int>(steps));
        if (result != 0) break;
        toGo[counter] -= steps * PulsesPerStep(counter);
        if (toGo[counter] == 0) break;
    }
    Store(counter);
    return result;
}

void TMechanicalCounters::TakeBack(cntswbatdrv::TDriver& board) {
    const auto steps = board.TakeBackPulses();
    for (int counter = 0; counter < COUNTERS; ++counter) {
        toGo[counter] += steps[counter] * PulsesPerStep(counter);
        Store(counter);
    }
}

void TMechanicalCounters::Store(int counter) {
    if (std::exchange(stored[counter], toGo[counter]) == toGo[counter]) return;
    pApp->SetParam(ParameterOf(counter), toGo[counter], true, "", "", true);
}
