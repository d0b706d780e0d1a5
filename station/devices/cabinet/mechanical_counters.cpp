#include "station/devices/cabinet/mechanical_counters.h"

#include <cstdlib>

#include "framework/application.h"

using brix2::pApp;
using cntswbatdrv::COUNTERS;

namespace {

constexpr int STORE_AGAIN_AFTER_MS = 5000;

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
    }
}

void TMechanicalCounters::Forget() {
    toGo = {};
    stored.fill(-1);  // whatever stands there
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
    Store(board);
    return result;
}

void TMechanicalCounters::Store(const cntswbatdrv::TDriver* board) {
    if (sinceFailure && sinceFailure->Ms() < STORE_AGAIN_AFTER_MS) return;
    for (int counter = 0; counter < COUNTERS; ++counter) {
        const int64_t owed =
            toGo[counter] + (board ? board->WaitingPulses(counter) : 0) * PulsesPerStep(counter);
        if (owed == stored[counter]) continue;
        if (!store(ParameterOf(counter), owed)) {
            sinceFailure.emplace();
            return;
        }
        stored[counter] = owed;
    }
}
