#pragma once

#include "station/devices/readers/key_reader.h"
#include "station/devices/serial/serial_driver.h"

namespace RFID_drv {

struct TAnswer {
    uint8_t Status;  // '1' a card is in the field, '0' none is, anything else no news
    TBytes Code;
};

// There is no checksum, so only what begins with STX is an answer.
std::optional<TAnswer> DecodeAnswer(TReceived& received);

// The ACORN card reader, which is asked five times a second.
class TDriver : public TSerialDriver, public TKeySlot {
public:
    // A card's index is its place among `knownCards`, from 1, or 0.
    explicit TDriver(std::vector<TBytes> knownCards = {});

private:
    void Pass() override;

    const std::vector<TBytes> knownCards;
    TStopwatch sinceAnswer;
    int misses = 0;  // of a card that may lie there still, in a row
};

}  // namespace RFID_drv
