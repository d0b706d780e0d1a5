#include "station/devices/coins/cctalk_events.h"

#include <iterator>

#include "station/data/device_codes.h"

namespace coinsdrv {

namespace {

// Both by their code, from 0.
constexpr const char* COIN_ERRORS[] = {
    "Empty event",
    "Coin rejected (Sensor module not correctly programmed...)",
    "Coin Inhibited",
    "Multiple window",
    "Wake-up timeout",
    "Timeout error on validation of coin",
    "Timeout in exit detection",
    "Sorter opto timeout",
    "Error of two passing coins too closely together",
    "Acceptor gate not ready",
    "Credit sensor not ready",
    "Sorter not ready",
    "Reject coin not cleared",
    "Sensor module does not work correctly",
    "Coin jam in exit sensor",
    "Sorter opto blocked",
    "Credit sequence error",
    "Coin going backwards",
    "Coin too fast over credit sensor",
    "Coin too slow over credit sensor",
    "The String detector has been activated(C.O.S coin on string)",
    "DCE opto timeout",
    "DCE opto not seen",
    "Coin too fast through the exit detector/Credit sensor reached too early",
    "Reject coin(repeated sequential trip)",
    "Reject string",
    "Reject sensor blocked",
    "Games overload",
    "Max. coin meter pulses exceeded",
    "Accepot gate open not closed",
    "Accept gate closed not oped",
    "Manifold opto timeout",
    "Manifold opto blocked",
    "Manifold not ready",
    "Security status changed",
    "Motor exception",
};

constexpr TBillStatus BILL_STATUSES[] = {
    {"Master inhibit active", false, 0},
    {"Bill returned from escrow", false, 0},
    {"Invalid bill(due to validation fail)", false, 0},
    {"Invalid bill(due to transport problem)", false, 0},
    {"Inhibited bill(on serial)", false, 0},
    {"Inhibited bill(on DIP switches)", false, 0},
    {"Bill jammed in transport(unsafe mode)", false, EVENT_ACCEPTOR_JAM},
    {"Bill jammed in stacker", false, EVENT_STACKER_JAM},
    {"Bill pulled backwards", true, 0},
    {"Bill tamper", true, 0},
    {"Stacker OK", false, EVENT_STACKER_CLOSED},
    {"Stacker Removed", false, EVENT_STACKER_OPEN},
    {"Stacker inserted", false, EVENT_STACKER_CLOSED},
    {"Stacker faulty", false, EVENT_STACKER_JAM},
    {"Stacker full", false, EVENT_STACKER_FULL},
    {"Stacker jammed", false, EVENT_STACKER_JAM},
    {"Bill jammed in transport(safe mode)", false, EVENT_ACCEPTOR_JAM},
    {"Opto fraud detected", true, 0},
    {"String fraud detected", true, 0},
    {"Anti-string mechanism faulty", true, 0},
    {"Barcode detected", false, 0},
    {"Unknown bill type stacked", true, 0},
};

}  // namespace

std::string CoinErrorText(uint8_t code) {
    if (code < std::size(COIN_ERRORS)) return COIN_ERRORS[code];
    if (code >= 128 && code <= 143)
        return "Coin (" + std::to_string(code - 127) + ") inhibited by the inhibitions register";
    if (code == 254) return "Refund mechanism activated";
    return code == 255 ? "Error code not specified" : "";
}

const TBillStatus* BillStatus(uint8_t code) {
    return code < std::size(BILL_STATUSES) ? &BILL_STATUSES[code] : nullptr;
}

}  // namespace coinsdrv
