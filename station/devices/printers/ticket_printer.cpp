#include "station/devices/printers/ticket_printer.h"

#include "station/data/device_codes.h"
#include "station/devices/printers/gen2_driver.h"
#include "station/devices/printers/ithaca950_driver.h"

std::unique_ptr<TTicketPrinter> StartTicketPrinter(int type, const TPrinterSetup& setup) {
    if (HasAllBits(type, DEVICE_ITHACA950))
        return StartDriver<ithacha950drv::TDriver>(setup.Port, setup.Baud);
    if (HasAllBits(type, DEVICE_GEN2))
        return StartDriver<gen2drv::TDriver>(setup.Port, setup.Baud, setup.UpdateTemplates);
    return nullptr;
}
