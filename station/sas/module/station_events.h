#pragma once

#include <cstdint>

#include "framework/action_names.h"

// The station's actions that are only reported to the host.
constexpr struct {
    const char* Action;
    uint8_t Exception;
} STATION_EVENTS[] = {
    {Action::BillStackerFull, 0x27},                    // cash box full
    {Action::BillStackerOpen, 0x1B},                    // cash box removed
    {Action::BillStackerClosed, 0x1C},                  // cash box installed
    {Action::BillStackerJam, 0x28},                     // bill jam
    {Action::BillAcceptorJam, 0x28},                    // bill jam
    {Action::BillReturned, 0x2B},                       // bill rejected
    {Action::TicketCommunicationError, 0x60},           // printer communication error
    {Action::TicketPrinterError_PaperNotLoaded, 0x61},  // printer paper out
    {Action::TicketTicketIsLow, 0x74},                  // printer paper low
    {Action::DigitalCountersShow, 0x82},                // meters or attendant display entered
    {Action::DigitalCountersHide, 0x83},                // meters or attendant display left
    {Action::GameHistoryShow, 0x8A},                    // game recall entry displayed
    {Action::CountersSoftReset, 0x7A},                  // soft meters reset
    {Action::AttendantMenuOnOpen, 0x84},                // operator menu entered
    {Action::AttendantMenuOnClose, 0x85},               // operator menu left
    {Action::SAEnterGamePaused, 0x86},                  // out of service by attendant
    {Action::SAEnterErrorGameError, 0x20},              // general tilt
    {Action::SAEnterErrorRPCError, 0x20},               // general tilt
    {Action::SAEnterErrorClientRegistration, 0x20},     // general tilt
    {Action::SAEnterErrorClientUnregister, 0x20},       // general tilt
    {Action::OnClientOutOfOrderLock, 0x86},             // out of service by attendant
    {Action::SAPowerPowerSave2Enter, 0x18},             // power lost
    {Action::SAPowerPowerSave2Exit, 0x17},              // power applied
    {Action::PowerFailureImproperShutdown, 0x18},       // power lost
    {Action::PowerUP, 0x17},                            // power applied
    {Action::doorOpenCoupola, 0x1D},                    // belly door opened
    {Action::doorCloseCoupola, 0x1E},                   // belly door closed
    {Action::doorOpenBig, 0x11},                        // slot door opened
    {Action::doorCloseBig, 0x12},                       // slot door closed
    {Action::doorOpenSmall, 0x13},                      // drop door opened
    {Action::doorCloseSmall, 0x14},                     // drop door closed
    {Action::doorOpenLogic, 0x15},                      // card cage opened
    {Action::doorCloseLogic, 0x16},                     // card cage closed
    {Action::doorOpenDepositBox, 0x19},                 // cash box door opened
    {Action::doorCloseDepositBox, 0x1A},                // cash box door closed
    {Action::DBParameterChanged, 0x3C},                 // operator changed options
    {Action::RAM_CLEAR_DETECTED, 0x7A},                 // soft meters reset
};

constexpr struct {
    uint32_t Value;
    uint8_t Exception;
} BILL_EVENTS[] = {{1, 0x47},  {2, 0x4D},   {5, 0x48},   {10, 0x49}, {20, 0x4A},
                   {50, 0x4B}, {100, 0x4C}, {200, 0x50}, {500, 0x4E}};
constexpr uint8_t OTHER_BILL_EVENT = 0x4F;
