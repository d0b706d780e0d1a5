#include "station/data/memory_pack.h"

#include "platform/digest.h"

TMemoryPackId NewMemoryPackId() {
    constexpr int state = 0;  // 16 bits; 1: new
    constexpr int recordFormat = 27;
    constexpr int check = 29;
    TMemoryPackId id{};
    id[state] = 1;
    id[recordFormat] = 1;
    const uint16_t crc = digest::Crc_CCITT(0, id.data(), id.size());
    id[check] = static_cast<uint8_t>(crc);
    id[check + 1] = static_cast<uint8_t>(crc >> 8);
    return id;
}
