// simulated-cabinet KIND=PORT...: the cabinet's devices at the end of their cables, for a station that runs
// on its own. It takes orders from standard input, one a line: the kind, then what the device is to do ("gen2
// unplug"). Without that input, as in the background, it stays until it is ended.

#include <unistd.h>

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

struct TKind {
    TMaker Make;
    std::string Orders;
};

const std::string BILL_ORDERS = "bill TYPE, ticket NUMBER, jam, clear, stacker 1|0";
const std::string PRINTER_ORDERS = "take, taker 1|0, chassis|head|jam|low|empty|hold|eager 1|0";
const std::string TOUCH_ORDERS = "touch X Y, hold X Y, lift, askew, turned, crossed, screen WIDTH HEIGHT";
const std::string READER_ORDERS = "in BYTE..., out";
const std::string COMMON_ORDERS = "silent, talk, unplug, plug, off, on, faults ONE_IN, late MS, lose ANSWERS";

const std::map<std::string, TKind> KINDS = {
    // Money
    {"coins",
     {Maker<TSimulatedCoinBoard>(), "coin CHANNEL, stock PAYER COUNT, key NUMBER 1|0, " + BILL_ORDERS}},
    {"id003", {Maker<TSimulatedId003>(), BILL_ORDERS}},
    {"ict", {Maker<TSimulatedIct>(), BILL_ORDERS}},

    // Printers
    {"gen2", {Maker<TSimulatedGen2>(), PRINTER_ORDERS}},
    {"ithaca", {Maker<TSimulatedIthaca>(), PRINTER_ORDERS}},

    // Cabinet and input
    {"io",
     {Maker<TSimulatedIOBoard>(), "open|close 0..3, press|release 4..7, wires 1|0, refuse N, drift SECONDS"}},
    {"microtouch", {Maker<TSimulatedMicroTouch>(), TOUCH_ORDERS}},
    {"elo", {Maker<TSimulatedElo>(), TOUCH_ORDERS}},
    {"egalax", {Maker<TSimulatedGalax>(), TOUCH_ORDERS}},
    {"keyboard", {Maker<TSimulatedKeyboard>(), "press NUMBER, " + READER_ORDERS}},
    {"elbet", {Maker<TSimulatedElbet>(), "press NUMBER"}},
    {"acorn", {Maker<TSimulatedAcorn>(), READER_ORDERS}},
    {"ds2401", {Maker<TSimulatedOneWire>(), READER_ORDERS}},
    {"jorvrfid", {Maker<TSimulatedJorvRFID>(), READER_ORDERS}},
};

int Usage() {
    std::cerr << "usage: simulated-cabinet KIND=PORT...\nThe kinds, and their orders (\"io open 0\"):\n";
    for (const auto& [name, kind] : KINDS) std::cerr << "  " << name << ": " << kind.Orders << '\n';
    std::cerr << "  each of them: " << COMMON_ORDERS << '\n';
    return 2;
}

}  // namespace

int main(int count, char** arguments) try {
    if (count < 2) return Usage();
    std::map<std::string, std::unique_ptr<TSimulatedDevice>> devices;
    for (const std::string& argument : std::vector<std::string>(arguments + 1, arguments + count)) {
        const size_t sign = argument.find('=');
        const auto kind = KINDS.find(argument.substr(0, sign));
        if (sign == std::string::npos || kind == KINDS.end() || devices.count(kind->first) != 0)
            return Usage();
        const auto& device = devices[kind->first] = kind->second.Make(argument.substr(sign + 1));
        std::cout << "ready " << kind->first << ' ' << device->Port() << std::endl;
    }
    for (std::string kind, order; std::cin >> kind && std::getline(std::cin, order);) {
        const auto device = devices.find(kind);
        const bool done = device != devices.end() && device->second->Order(order);
        std::cout << kind << order << (done ? ": done" : ": unknown") << std::endl;
    }
    std::cout << "no more orders; the devices stay" << std::endl;
    while (true) pause();
} catch (const std::exception& error) {
    std::cerr << "simulated-cabinet: " << error.what() << '\n';
    return 1;
}
