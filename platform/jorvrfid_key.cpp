#include "platform/jorvrfid_key.h"

#include <algorithm>

namespace jorvrfid_drv {
namespace {

enum Command : uint8_t { UNKNOWN_KEY_RESPONSE = 0x00, KNOWN_KEY_RESPONSE = 0x01 };
constexpr size_t CARD_BYTES = 8;
constexpr uint8_t NO_CARD = 0xFF;

TKeyCode CodeOf(const std::vector<uint8_t>& card) {
    return {card[7], card[6], card[5], static_cast<uint8_t>(card[3] ^ card[4]), card[2], card[1], card[0]};
}

}  // namespace

std::optional<TKey::News> TKey::Take(const easyserial::TMessage& message) {
    const auto& card = message.Data;
    if (message.Command > KNOWN_KEY_RESPONSE || card.size() != CARD_BYTES) return std::nullopt;

    const auto blanks = std::count(card.begin(), card.end(), NO_CARD);
    if (blanks == 0) {
        misses = 0;
        const TKeyCode code = CodeOf(card);
        const bool isNew = Index == KEY_ABSENT || SerialNumber != code;
        SerialNumber = code;
        Index = KEY_PRESENT;
        return isNew ? News::KeyIn : News::None;
    }
    if (blanks < static_cast<long>(CARD_BYTES) || Index == KEY_ABSENT) return News::None;
    if (++misses < MissesUntilOut) return News::None;
    SerialNumber = CodeOf(card);
    Index = KEY_ABSENT;
    return News::KeyOut;
}

void TKey::Forget() {
    Index = KEY_ABSENT;
    SerialNumber.fill(NO_CARD);
}

}  // namespace jorvrfid_drv
