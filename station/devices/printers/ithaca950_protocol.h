#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <string>

#include "station/devices/printers/printer_status.h"
#include "station/devices/printers/ticket_texts.h"

// The language of the Ithaca 950 printer.
namespace ithacha950drv {

constexpr char CLEAR_ERRORS[] = "\x1B*";

// A whole ticket: each text behind the commands that choose its place on the paper.
std::string TicketStream(const TTicketTexts& texts);

std::optional<TPrinterStatus> DecodeStatus(std::deque<uint8_t>& received);

}  // namespace ithacha950drv
