#include "station/devices/readers/key_reader.h"

#include <algorithm>
#include <utility>

#include "platform/driver_report.h"
#include "station/data/device_codes.h"

int TKeySlot::GetKeyCode(int* index, unsigned char* code) {
    if (!index && !code) return -1;
    const auto present = key.Get();
    if (!present) return 1;
    if (index) *index = present->Index;
    if (code) std::copy(present->Code.begin(), present->Code.end(), code);
    return 0;
}

bool TKeySlot::InsertKey(std::vector<uint8_t> code, int index) {
    if (const auto present = key.Get()) return present->Code == code;
    key.With([&](auto& slot) { slot = TKey{index, std::move(code)}; });
    platform::PostDriverEvent(readerType | EVENT_USER_KEY_IN, index, 0);
    return true;
}

void TKeySlot::RemoveKey() {
    const auto removed = key.With([](auto& slot) { return std::exchange(slot, std::nullopt); });
    if (removed) platform::PostDriverEvent(readerType | EVENT_USER_KEY_OUT, removed->Index, 0);
}
