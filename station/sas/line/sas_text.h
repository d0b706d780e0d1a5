#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "framework/formatted.h"

// Numbers and bytes as the texts in which they are stored and logged.

// Every field, the empty ones too.
std::vector<std::string> Split(const std::string& text, char separator);

// Nothing unless the text is 1 to 19 digits and nothing else.
std::optional<uint64_t> ToNumber(const std::string& digits);
// The last `count` characters, with zeros in front of a shorter text.
std::string LastDigits(const std::string& digits, size_t count);

// Two characters to a byte, each "0" plus a half-byte: BCD reads as its digits, 10 to 15 as ":" to "?".
std::string BCDToStr(const std::vector<uint8_t>& bytes);
std::vector<uint8_t> StrToBCD(const std::string& digits, size_t size);

std::string ToHex(const std::vector<uint8_t>& bytes);  // lower case
std::optional<std::vector<uint8_t>> FromHex(const std::string& text);

// A row of a table of texts for codes.
struct Ips {
    int Number;
    const char* Text;
};

template <size_t Size>
std::string FindMsg(const Ips (&table)[Size], int number) {
    for (const Ips& row : table) {
        if (row.Number == number) return row.Text;
    }
    return Formatted("INVALID TEXT NUM %d", number);
}
