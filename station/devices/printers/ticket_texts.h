#pragma once

#include <string>

// What stands on a printed ticket.
struct TTicketTexts {
    std::string ValidationNumber;  // as printed
    std::string Title;             // the location
    std::string Address1;
    std::string Address2;
    std::string Kind;
    std::string Amount;
    std::string AmountInWords;
    std::string Date;
    std::string Time;
    std::string TicketNumber;
    std::string Expiration;
    std::string Machine;
    std::string BarCode;
    std::string ExpirationLabel;
    std::string ValidationLabel;
    bool IsTest = false;  // then nobody has to know later what became of it
};

// A ticket's number is as good as its money: this is all of it that a log may show.
inline std::string MaskedTicketNumber(const std::string& number) {
    constexpr size_t SHOWN = 4;
    return std::string(12, '*') + number.substr(number.size() > SHOWN ? number.size() - SHOWN : 0);
}
