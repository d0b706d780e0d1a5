#include "station/devices/touch/micro_touch_driver.h"

#include <cstdio>

#include "station/data/device_codes.h"

namespace mtdrv {
namespace {

constexpr unsigned REPORT_DIVISOR = 3;
constexpr int TRIES = 3;
constexpr int REPLY_WITHIN_MS = 1000;
constexpr int RESET_WITHIN_MS = 10000;
constexpr char DONE[] = "0";
constexpr char REFUSED[] = "1";

}  // namespace

TDriver::TDriver(const TTouchSetup& setup)
    : TTouchDriver({"microtouchdrv",
                    platform::FlowControl::None,
                    DEFAULT_CALIBRATION,
                    Decode,
                    ToScreen,
                    Encode("Z"),
                    10000,
                    true,
                    {"", "msdrvserial: Device file closed.", true}},
                   setup) {}

bool TDriver::CheckDevicePresent() {
    const auto ask = [this] { return Ask(Encode("Z"), TRIES, REPLY_WITHIN_MS / TRIES); };
    const auto reply = ask();
    // What the search for another device has left on the line spoils the first command.
    return reply == DONE || (reply == REFUSED && ask() == DONE);
}

void TDriver::StateReset() {
    if (state.Entering()) Post(EVENT_TOUCH_INITIALIZING);
    const auto reply = Ask(Encode("R"), 1, REPLY_WITHIN_MS);
    if (reply != DONE && reply != REFUSED && state.AgeMs() < RESET_WITHIN_MS) {
        Wait(1000);
        return;
    }
    if (const auto identity = reply == DONE ? Ask(Encode("OI"), TRIES, REPLY_WITHIN_MS) : std::nullopt)
        Print("Controller %s", identity->c_str());
    Post(reply == DONE ? EVENT_TOUCH_COMMAND_DONE : EVENT_TOUCH_COMMAND_FAILED);
    state.Go(State::Operation);
}

void TDriver::EnterOperation() {
    Ask(Encode("FT"), TRIES, REPLY_WITHIN_MS);
    reports = 0;
}

void TDriver::OnNoSignOfLife() {
    std::puts("MicroTouch Device Presence Test Failure");
}

void TDriver::TakeReport(const TTouchMessage& report) {
    const bool touching = report.Kind == TTouchMessage::TOUCH;
    if (++reports % REPORT_DIVISOR != 0 && touching) return;
    // A tap so short that all its reports were skipped is a press all the same.
    if (!touching && !IsPressed()) PostButton(true, report.Raw);
    if (!PostButton(touching, report.Raw)) std::puts("OffScreen  ");
}

}  // namespace mtdrv
