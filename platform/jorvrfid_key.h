#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "platform/easyserial.h"

namespace jorvrfid_drv {

constexpr size_t E_KEY_DATA_LENGTH = 7;
constexpr int KEY_PRESENT = 0;
constexpr int KEY_ABSENT = -1;

using TKeyCode = std::array<uint8_t, E_KEY_DATA_LENGTH>;

// The card in the reader, as its frames tell. The reader repeats its frame all the time.
struct TKey {
    enum class News { None, KeyIn, KeyOut };

    int MissesUntilOut = 1;  // in a row: a card that lies still is missed now and then

    int Index = KEY_ABSENT;
    TKeyCode SerialNumber{};

    // Nothing when the frame is none of this reader's.
    std::optional<News> Take(const easyserial::TMessage& message);
    void Forget();

private:
    int misses = 0;
};

}  // namespace jorvrfid_drv
