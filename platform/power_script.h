#pragma once

#include <cstdint>
#include <string>

namespace platform {

// The installation's "restart.sh" or "shutdown.sh", which ends the machine in its own order. The kernel is
// asked only where there is none, or where it doesn't do it.
class PowerScript {
public:
    explicit PowerScript(std::string name) : name(std::move(name)) {}

    // Starts it at the first call. True when the machine has to be ended without it.
    bool HasFailed();

private:
    const std::string name;
    bool hasBegun = false;
    bool runs = false;
    uint32_t begun = 0;
};

}  // namespace platform
