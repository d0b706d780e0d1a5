#include "platform/digest.h"

#include <array>

namespace digest {

namespace {

template <class Word>
using Table = std::array<Word, 256>;

template <class Word>
constexpr Table<Word> Reflected(Word polynomial) {
    Table<Word> table{};
    for (unsigned byte = 0; byte < 256; ++byte) {
        Word value = static_cast<Word>(byte);
        for (int bit = 0; bit < 8; ++bit) value = (value & 1) ? (value >> 1) ^ polynomial : value >> 1;
        table[byte] = value;
    }
    return table;
}

constexpr Table<uint16_t> HighBitFirst(uint16_t polynomial) {
    Table<uint16_t> table{};
    for (unsigned byte = 0; byte < 256; ++byte) {
        unsigned value = byte << 8;
        for (int bit = 0; bit < 8; ++bit) value = (value & 0x8000) ? (value << 1) ^ polynomial : value << 1;
        table[byte] = static_cast<uint16_t>(value);
    }
    return table;
}

constexpr auto CRC_16_TAB = Reflected<uint16_t>(0xA001);
constexpr auto CRC_KERMIT_TAB = Reflected<uint16_t>(0x8408);
constexpr auto CRC_32_TAB = Reflected<uint32_t>(0xEDB88320);
constexpr auto CRC_CCITT_TAB = HighBitFirst(0x1021);
constexpr auto CRC_16_MY_TAB = HighBitFirst(0x8BB7);

template <class Word>
Word SumReflected(const Table<Word>& table, Word value, const uint8_t* data, size_t length) {
    for (size_t i = 0; i < length; ++i) value = table[(value ^ data[i]) & 0xFF] ^ (value >> 8);
    return value;
}

uint16_t SumHighBitFirst(const Table<uint16_t>& table, uint16_t value, const uint8_t* data, size_t length) {
    for (size_t i = 0; i < length; ++i)
        value = table[(value >> 8) ^ data[i]] ^ static_cast<uint16_t>(value << 8);
    return value;
}

}  // namespace

uint16_t Crc_16(uint16_t initial, const uint8_t* data, size_t length) {
    return SumReflected(CRC_16_TAB, initial, data, length);
}

uint16_t Crc_CCITT(uint16_t initial, const uint8_t* data, size_t length) {
    return SumHighBitFirst(CRC_CCITT_TAB, initial, data, length);
}

uint16_t Crc_CCITT_jcm(uint16_t initial, const uint8_t* data, size_t length) {
    return length == 0 ? 0 : SumReflected(CRC_KERMIT_TAB, initial, data, length);
}

uint16_t Crc_16_MY(uint16_t initial, const uint8_t* data, size_t length) {
    return SumHighBitFirst(CRC_16_MY_TAB, initial, data, length);
}

uint32_t Crc_32(uint32_t, const uint8_t* data, size_t length) {
    return ~SumReflected(CRC_32_TAB, 0xFFFFFFFFu, data, length);
}

}  // namespace digest
