#pragma once

#include <algorithm>
#include <string>

#include "station/devices/printers/ticket_texts.h"

// A receipt has another layout than a ticket, so that nobody takes it for money.
inline bool IsReceipt(const TTicketTexts& texts) {
    return texts.Kind.find("HANDPAY") != std::string::npos || texts.Kind.find("VOID") != std::string::npos;
}

// Some texts come from the accounting host. None may speak the printer's own language.
inline std::string Printable(std::string text, const std::string& reserved = "") {
    const auto isCommand = [&](unsigned char letter) {
        return letter < 0x20 || letter == 0x7F ||
               reserved.find(static_cast<char>(letter)) != std::string::npos;
    };
    std::replace_if(text.begin(), text.end(), isCommand, ' ');
    return text;
}
