// simulated-cabinet KIND=PORT...: the cabinet's devices at the end of their cables, for a station that runs
// on its own. It takes orders from standard input, one a line: the kind, then what the device is to do ("gen2
// unplug").

#include <functional>
#include <iostream>
#include <map>
#include <memory>

#include "tests/station/devices/simulated/simulated_coin_board.h"
#include "tests/station/devices/simulated/simulated_device.h"
#include "tests/station/devices/simulated/simulated_ict.h"
#include "tests/station/devices/simulated/simulated_id003.h"
#include "tests/station/devices/simulated/simulated_io_board.h"
#include "tests/station/devices/simulated/simulated_keyboard.h"
#include "tests/station/devices/simulated/simulated_printer.h"
#include "tests/station/devices/simulated/simulated_touch_screen.h"

namespace {

using TMaker = std::function<std::unique_ptr<TSimulatedDevice>(const std::string& port)>;

template <class Device, class... Arguments>
TMaker Maker(Arguments... arguments) {
    return [=](const std::string& port) { return std::make_unique<TPlugged<Device>>(port, arguments...); };
}

const std::map<std::string, TMaker> KINDS = {
    // Money
    {"coins", Maker<TSimulatedCoinBoard>()},
    {"id003", Maker<TSimulatedId003>()},
    {"ict", Maker<TSimulatedIct>()},

    // Printers
    {"gen2", Maker<TSimulatedGen2>()},
    {"ithaca", Maker<TSimulatedIthaca>()},

    // Cabinet and input
    {"io", Maker<TSimulatedIOBoard>()},
    {"microtouch", Maker<TSimulatedMicroTouch>()},
    {"elo", Maker<TSimulatedElo>()},
    {"egalax", Maker<TSimulatedGalax>()},
    {"keyboard", Maker<TSimulatedKeyboard>()},
    {"elbet", Maker<TSimulatedElbet>()},
    {"acorn", Maker<TSimulatedAcorn>()},
    {"ds2401", Maker<TSimulatedOneWire>()},
    {"jorvrfid", Maker<TSimulatedJorvRFID>()},
};

int Usage() {
    std::cerr << "usage: simulated-cabinet KIND=PORT...\nkinds:";
    for (const auto& kind : KINDS) std::cerr << ' ' << kind.first;
    std::cerr << '\n';
    return 2;
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 2) return Usage();
    std::map<std::string, std::unique_ptr<TSimulatedDevice>> devices;
    for (const std::string& argument : std::vector<std::string>(arguments + 1, arguments + count)) {
        const size_t sign = argument.find('=');
        const auto kind = KINDS.find(argument.substr(0, sign));
        if (sign == std::string::npos || kind == KINDS.end()) return Usage();
        const auto& device = devices[kind->first] = kind->second(argument.substr(sign + 1));
        std::cout << "ready " << kind->first << ' ' << device->Port() << std::endl;
    }
    for (std::string kind, order; std::cin >> kind && std::getline(std::cin, order);) {
        const auto device = devices.find(kind);
        const bool done = device != devices.end() && device->second->Order(order);
        std::cout << kind << order << (done ? ": done" : ": unknown") << std::endl;
    }
}
