#include "platform/power_script.h"

#include <utility>

#include "platform/clock.h"
#include "platform/machine.h"

namespace platform {

namespace {

constexpr uint32_t ENDS_MACHINE_MS = 90000;

}  // namespace

bool PowerScript::HasFailed() {
    if (!std::exchange(hasBegun, true)) {
        begun = Ticks();
        runs = StartPowerScript(name);
        if (!runs && IsCabinet()) MachineNotice(name + " can not be run.");
    }
    if (!runs) return true;
    if (Ticks() - begun < ENDS_MACHINE_MS) return false;
    MachineNotice(name + " has not ended the machine.");
    return true;
}

}  // namespace platform
