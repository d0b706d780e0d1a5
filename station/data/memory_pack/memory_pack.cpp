#include "station/data/memory_pack/memory_pack.h"

#include "platform/digest.h"

TMemoryPackId NewMemoryPackId() {
    constexpr int STATE = 0;  // 16 bits; 1: new
    constexpr int RECORD_FORMAT = 27;
    constexpr int CHECK = 29;
    TMemoryPackId id{};
    id[STATE] = 1;
    id[RECORD_FORMAT] = 1;
    const uint16_t crc = digest::Crc_CCITT(0, id.data(), id.size());
    id[CHECK] = static_cast<uint8_t>(crc);
    id[CHECK + 1] = static_cast<uint8_t>(crc >> 8);
    return id;
}
