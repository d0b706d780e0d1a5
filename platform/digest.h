#pragma once

#include <cstddef>
#include <cstdint>

// Checksums of the serial links. Each goes on from `initial`, so a frame may be summed in pieces.
namespace digest {

uint16_t Crc_16(uint16_t initial, const uint8_t* data, size_t length);  // CRC-16/ARC when started from 0
uint16_t Crc_CCITT(uint16_t initial, const uint8_t* data,
                   size_t length);  // polynomial 0x1021, high bit first
uint16_t Crc_CCITT_jcm(uint16_t initial, const uint8_t* data, size_t length);  // the same reflected (Kermit)
uint16_t Crc_16_MY(uint16_t initial, const uint8_t* data, size_t length);  // signature of the board's link
uint32_t Crc_32(uint32_t initial, const uint8_t* data, size_t length);     // `initial` has no effect

}  // namespace digest
