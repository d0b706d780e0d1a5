#include "station/devices/touch/elo_touch_driver.h"

#include <algorithm>

#include "station/data/device_codes.h"

namespace etdrv {
namespace {

constexpr char RESET = 'R';
constexpr int BOOT_MS = 2000;
constexpr int RESET_WITHIN_MS = 5000;

}  // namespace

TDriver::TDriver(const TTouchSetup& setup)
    : TTouchDriver({"elotouchdrv",
                    platform::FlowControl::Hardware,
                    DEFAULT_CALIBRATION,
                    Decode,
                    ToScreen,
                    {},
                    0,
                    true,
                    {"", "etdrvserial: Device file closed.", true, "etdrv"}},
                   setup) {}

bool TDriver::CheckDevicePresent() {
    const TBytes request = Encode(RESET);
    // A 1-Wire adapter gives back what it was sent.
    const auto answer = [&](TReceived& received) {
        const bool isEcho =
            received.size() >= request.size() && std::equal(request.begin(), request.end(), received.begin());
        return isEcho ? std::nullopt : Decode(received);
    };
    return Exchange(request, answer, 1, 1000).has_value();
}

bool TDriver::AnswersAgain() {
    return Port.IsOpen();
}

void TDriver::StateReset() {
    if (state.Entering()) Post(EVENT_TOUCH_INITIALIZING);
    if (Send(Encode(RESET))) {
        Wait(BOOT_MS);
        Post(EVENT_TOUCH_COMMAND_DONE);
        state.Go(State::Operation);
    } else if (state.AgeMs() > RESET_WITHIN_MS) {
        Post(EVENT_TOUCH_COMMAND_FAILED);
        state.Go(State::CommunicationError);
    } else {
        Reopen(1000);
    }
}

}  // namespace etdrv
