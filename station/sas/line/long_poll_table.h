#pragma once

#include <cstdint>

// The third byte tells how many follow it before the CRC.
constexpr int VARIABLE_LENGTH = -1;

struct TLongPollForm {
    uint8_t Command;
    char Type;   // 'R' asks and has no CRC, 'M' asks about one game, 'S' brings something; ' ' unknown
    int Length;  // of the whole frame
};

TLongPollForm LongPollForm(uint8_t command);
