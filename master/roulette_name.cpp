#include "master/roulette_name.h"

#include <fstream>

#include "platform/machine.h"

void StoreRouletteName(const std::string& name) {
    std::ofstream(platform::InstalledPath("/Wheelhost/ROULETTE_NAME")) << name << '\n';
}
