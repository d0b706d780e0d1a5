#pragma once

#include <array>
#include <cstdint>

// Layout of the external accounting memory. Every record ends in its CRC-16, low byte first, taken over the
// record with the CRC's own two bytes at 0.
//
//      0 cycles          5 years of 40 records of 38 bytes
//   7680 years           5 records of 21 bytes
//   7785 profit centres 10 records of 17 bytes
//   7969 identification  31 bytes

constexpr int MEMORY_PACK_SIZE = 8000;
constexpr int YEAR_RECORD_SIZE = 21;
constexpr int PACK_ID_ADDRESS = 7969;
constexpr int PACK_ID_SIZE = 31;

using TMemoryPackId = std::array<uint8_t, PACK_ID_SIZE>;

constexpr int YearRecordAddress(int year) {
    return 7680 + year % 5 * YEAR_RECORD_SIZE;
}

// Of an empty pack that waits for its activation.
TMemoryPackId NewMemoryPackId();
