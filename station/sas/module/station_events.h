#pragma once

#include <cstdint>

// The station's actions that are only reported to the host.
constexpr struct {
    const char* Action;
    uint8_t Exception;
} STATION_EVENTS[] = {
    {"BillStackerFull", 0x27},                    // cash box full
    {"BillStackerOpen", 0x1B},                    // cash box removed
    {"BillStackerClosed", 0x1C},                  // cash box installed
    {"BillStackerJam", 0x28},                     // bill jam
    {"BillAcceptorJam", 0x28},                    // bill jam
    {"BillReturned", 0x2B},                       // bill rejected
    {"TicketCommunicationError", 0x60},           // printer communication error
    {"TicketPrinterError_PaperNotLoaded", 0x61},  // printer paper out
    {"TicketTicketIsLow", 0x74},                  // printer paper low
    {"OnAttendantHandpayDone", 0x52},             // hand pay reset
    {"OnAttendantHandpayCanceled", 0x55},         // hand pay request cancelled
    {"DigitalCountersShow", 0x82},                // meters or attendant display entered
    {"DigitalCountersHide", 0x83},                // meters or attendant display left
    {"GameHistoryShow", 0x8A},                    // game recall entry displayed
    {"CountersSoftReset", 0x7A},                  // soft meters reset
    {"AttendantMenuOnOpen", 0x84},                // operator menu entered
    {"AttendantMenuOnClose", 0x85},               // operator menu left
    {"SAEnterGamePaused", 0x86},                  // out of service by attendant
    {"SAEnterErrorGameError", 0x20},              // general tilt
    {"SAEnterErrorRPCError", 0x20},               // general tilt
    {"SAEnterErrorClientRegistration", 0x20},     // general tilt
    {"SAEnterErrorClientUnregister", 0x20},       // general tilt
    {"OnClientOutOfOrderLock", 0x86},             // out of service by attendant
    {"SAPowerPowerSave2Enter", 0x18},             // power lost
    {"SAPowerPowerSave2Exit", 0x17},              // power applied
    {"PowerFailureImproperShutdown", 0x18},       // power lost
    {"PowerUP", 0x17},                            // power applied
    {"doorOpenCoupola", 0x1D},                    // belly door opened
    {"doorCloseCoupola", 0x1E},                   // belly door closed
    {"doorOpenBig", 0x11},                        // slot door opened
    {"doorCloseBig", 0x12},                       // slot door closed
    {"doorOpenSmall", 0x13},                      // drop door opened
    {"doorCloseSmall", 0x14},                     // drop door closed
    {"doorOpenLogic", 0x15},                      // card cage opened
    {"doorCloseLogic", 0x16},                     // card cage closed
    {"doorOpenDepositBox", 0x19},                 // cash box door opened
    {"doorCloseDepositBox", 0x1A},                // cash box door closed
    {"DBParameterChanged", 0x3C},                 // operator changed options
    {"RAM_CLEAR_DETECTED", 0x7A},                 // soft meters reset
};

constexpr struct {
    uint32_t Value;
    uint8_t Exception;
} BILL_EVENTS[] = {{1, 0x47},  {2, 0x4D},   {5, 0x48},   {10, 0x49}, {20, 0x4A},
                   {50, 0x4B}, {100, 0x4C}, {200, 0x50}, {500, 0x4E}};
constexpr uint8_t OTHER_BILL_EVENT = 0x4F;
