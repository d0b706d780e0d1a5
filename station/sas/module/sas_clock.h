#pragma once

#include <ctime>
#include <optional>
#include <string>

// Local time in the digits of the line.
struct TSASTime {
    std::string Date;  // MMDDYYYY
    std::string Time;  // HHMMSS

    static TSASTime Now();
    // Nothing for a moment that no calendar has.
    std::optional<time_t> ToMoment() const;
};
