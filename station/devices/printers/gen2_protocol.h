#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "station/devices/printers/printer_status.h"
#include "station/devices/printers/ticket_texts.h"

// The language of the FutureLogic GEN2 printer: "^", fields that each end with "|", "^".
namespace gen2drv {

constexpr char CLEAR_ERRORS[] = "^C|^";
constexpr char RESET[] = "^r|^";

// The regions of the paper and the templates made of them, as the printer keeps them.
extern const std::vector<std::string> Template;

std::string PrintCommand(const TTicketTexts& texts);
std::string SpeedCommand(int baud);  // empty: the printer has none for that speed

struct TStatus : TPrinterStatus {
    bool Error = false;
    bool WasReset = false;
    std::vector<const char*> Complaints;
};

// The status, once its five flags are in.
std::optional<TStatus> DecodeStatus(std::deque<uint8_t>& received);

}  // namespace gen2drv
