#include "station/devices/touch/galax_touch_driver.h"

#include "station/data/device_codes.h"

namespace galaxtouchdrv {
namespace {

constexpr char CHECK_ACTIVE = 'A';
constexpr char FIRMWARE_VERSION = 'D';
constexpr int REPLY_WITHIN_MS = 200;
constexpr int RESET_WITHIN_MS = 15000;

}  // namespace

TDriver::TDriver(const TTouchSetup& setup)
    : TTouchDriver({"gtdrv",
                    platform::FlowControl::None,
                    DEFAULT_CALIBRATION,
                    Decode,
                    ToScreen,
                    Encode(CHECK_ACTIVE),
                    6000,
                    false,
                    {"", "gtdrv: Device file closed.", true}},
                   setup) {}

// Without a version it is the echo of a 1-Wire adapter.
bool TDriver::CheckDevicePresent() {
    const auto reply = Ask(Encode(FIRMWARE_VERSION), 2, REPLY_WITHIN_MS);
    return reply && reply->size() > 1 && reply->front() == FIRMWARE_VERSION;
}

void TDriver::StateReset() {
    if (state.Entering()) Post(EVENT_TOUCH_INITIALIZING);
    if (const auto reply = Ask(Encode(FIRMWARE_VERSION), 1, REPLY_WITHIN_MS)) {
        Print("Touchscreen firmware version %s", reply->c_str() + 1);
        state.Go(State::Operation);
        Wait(1000);
    } else if (state.AgeMs() > RESET_WITHIN_MS) {
        state.Go(State::CommunicationError);
    }
}

}  // namespace galaxtouchdrv
