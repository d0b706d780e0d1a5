#include "station/devices/readers/acorn_reader.h"

#include <algorithm>

#include "station/data/device_codes.h"

namespace RFID_drv {
namespace {

const TBytes POLL = {0x80, 0x02, 0x2C, 0x52, 0x03, 0x7D};
constexpr uint8_t STX = 0x02;
constexpr size_t ANSWER_LENGTH = 18;
constexpr int SILENT_AFTER_MS = 15000;
constexpr int MISSES_UNTIL_OUT = 3;

// "A" to "F" count as 1 to 6. The cards that are programmed in the field rely on it.
uint8_t AsciiToHex(uint8_t low, uint8_t high) {
    return low < '0' || high < '0' ? 0 : static_cast<uint8_t>(high << 4 | (low & 0x0F));
}

}  // namespace

std::optional<TAnswer> DecodeAnswer(TReceived& received) {
    if (received.size() < ANSWER_LENGTH || received[0] != STX) return std::nullopt;
    TAnswer answer{received[1], {}};
    for (size_t at = 2; at < ANSWER_LENGTH; at += 2)
        answer.Code.push_back(AsciiToHex(received[at], received[at + 1]));
    received.clear();
    return answer;
}

TDriver::TDriver(std::vector<TBytes> knownCards)
    : TSerialDriver({"rfid_drv", {9600}, 200, 0, {}, true, {"", "", true}}),
      TKeySlot(DEVICE_ACORN),
      knownCards(std::move(knownCards)) {}

void TDriver::Pass() {
    const bool wasOpen = KeepOpen();
    if (const auto answer = Exchange(POLL, DecodeAnswer, 1, 1000)) {
        sinceAnswer.Restart();
        const auto known = std::find(knownCards.begin(), knownCards.end(), answer->Code);
        const int index = known == knownCards.end() ? 0 : 1 + static_cast<int>(known - knownCards.begin());
        // Another code is a misread one, or another card's, which must not have the last one's rights.
        if (answer->Status == '1' && InsertKey(answer->Code, index))
            misses = 0;
        else if ((answer->Status == '0' || answer->Status == '1') && ++misses == MISSES_UNTIL_OUT)
            RemoveKey();
    } else if (sinceAnswer.Ms() > SILENT_AFTER_MS || (wasOpen && !Port.IsOpen())) {
        sinceAnswer.Restart();
        RemoveKey();
        Post(DEVICE_ACORN | EVENT_READER_LOST);
    }
}

}  // namespace RFID_drv
