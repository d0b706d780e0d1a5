#include "station/devices/keyboards/keyboard_driver.h"

#include <algorithm>

#include "framework/log_manager.h"
#include "station/data/device_codes.h"
#include "station/game/bets/bet_stake.h"

using namespace brix2;

namespace keyboard_drv {
namespace {

enum : uint8_t {
    STATUS_REQUEST = 0x11,
    STATUS = 0x12,
    PARAMETERS = 0xA0,
    BEEP = 0xB0,
    RESET = 0xC0,
    AUTO_BEEP_OFF = 0xD0,
    AUTO_BEEP_ON = 0xE0,
    RESET_DONE = 'P',
};

constexpr size_t STATUS_LENGTH = 9;  // flags, key, seven bytes of the attendant's key
constexpr uint8_t PRESSED = 0x01, RELEASED = 0x02, USER_KEY_IN = 0x04;
constexpr int PERIOD_MS = 15;
constexpr int REPLY_WITHIN_MS = 50;
constexpr int SILENT_AFTER_MS = 500;
constexpr size_t MAX_WAITING = 50;

void Log(unsigned level, const std::string& text) {
    logman::WriteLog(LS_DRIVER | level, "keyboard1: " + text);
}

}  // namespace

TDriver::TDriver(int type, const TKeyMap& keyMap, TTiming timing)
    : TSerialDriver({"keyboard1", {115200}, PERIOD_MS, 0, {}}),
      TKeySlot(DEVICE_KEYBOARD_READER),
      type(type),
      keyMap(keyMap),
      timing(timing) {}

void TDriver::Beep(int beep) {
    Queue({BEEP, {static_cast<uint8_t>(beep)}});
}

void TDriver::SetAutoBeep(bool on) {
    Queue({on ? AUTO_BEEP_ON : AUTO_BEEP_OFF, {}});
}

void TDriver::Queue(easyserial::TMessage command) {
    if (commands.Size() >= MAX_WAITING) commands.Pop();  // a keyboard may stay away for months
    commands.Push(std::move(command));
}

// The keyboard tells each press once, so a status that comes late is taken too, whatever was asked meanwhile.
std::optional<uint8_t> TDriver::TakeReply(int waitMs) {
    const auto takeAll = [this](TReceived& received) {
        std::optional<uint8_t> last;
        while (const auto reply = easyserial::Decode(received)) {
            if (reply->Command == STATUS && reply->Data.size() < STATUS_LENGTH) continue;
            if (reply->Command == STATUS && state.Current() == State::Idle) TakeStatus(reply->Data);
            last = reply->Command;
        }
        return last;
    };
    return Receive(takeAll, waitMs);
}

std::optional<uint8_t> TDriver::Ask(const easyserial::TMessage& request, int tries) {
    std::optional<uint8_t> reply;
    for (; tries > 0 && !reply; --tries) {
        Send(easyserial::Encode(request));
        reply = TakeReply(REPLY_WITHIN_MS);
    }
    return reply;
}

void TDriver::TakeStatus(const TBytes& status) {
    const TKeyMeaning key = keyMap[status[1]];
    if (status[0] & PRESSED) {
        // A held key repeats its press. After a pause it is a new one, and the release was lost.
        const int longestPause = 10 * std::max(timing.RepeatDelay, timing.RepeatInterval);
        const bool isHeld = heldKeys[status[1]] && sincePress.Ms() < longestPause + SILENT_AFTER_MS;
        const bool isFunction = key.Column >= BET_COLUMNS;  // which acts once
        if (!isHeld || !isFunction)
            Post(type | (isHeld ? EVENT_KEY_HELD : EVENT_KEY_PRESSED), key.Column, key.Row);
        heldKeys.set(status[1]);
        sincePress.Restart();
    }
    if (status[0] & RELEASED) {
        Post(type | EVENT_KEY_RELEASED, key.Column, key.Row);
        heldKeys.reset(status[1]);
    }
    const bool isKeyIn = status[0] & USER_KEY_IN;
    if (!isKeyIn || !InsertKey({status.rend() - STATUS_LENGTH, status.rend() - 2})) RemoveKey();
    sinceAnswer.Restart();
}

void TDriver::Pass() {
    switch (state.Current()) {
        case State::CommunicationError:
            return StateCommunicationError();
        case State::Reset:
            return StateResetKeyboard();
        case State::Idle:
            return StateStatusRequest();
    }
}

void TDriver::StateCommunicationError() {
    if (state.Entering()) {
        RemoveKey();
        Post(type | EVENT_KEY_PRESSED);  // of no key: that is how the listeners hear of it
        errorLogged = false;
    }
    // At the start it has a moment to answer first.
    if ((state.Previous() || state.AgeMs() > SILENT_AFTER_MS) && !std::exchange(errorLogged, true))
        Log(LT_ERROR, "Communication error!");
    if (!Reopen(50) || !Ask({STATUS_REQUEST, {}})) return;
    Log(errorLogged ? LT_CRITICAL_INFO : LT_MESSAGE, "Communication OK!");
    state.Go(State::Reset);
}

void TDriver::StateResetKeyboard() {
    if (Ask({RESET, {}}) == RESET_DONE) {
        Ask({PARAMETERS, {timing.RepeatDelay, timing.RepeatInterval, timing.PollInterval}});
        sinceAnswer.Restart();
        state.Go(State::Idle);
    } else if (state.AgeMs() > SILENT_AFTER_MS) {
        GiveUp("stateResetKeyboard");
    }
}

// The status comes in during the rest between two passes: waiting for it would wake the thread twice as
// often.
void TDriver::StateStatusRequest() {
    if (std::exchange(statusIsAsked, false)) TakeReply(REPLY_WITHIN_MS - PERIOD_MS);
    if (const auto command = commands.Pop()) {
        Ask(*command, 3);
        sinceAnswer.Restart();
    } else if (sinceAnswer.Ms() > SILENT_AFTER_MS && Ask({STATUS_REQUEST, {}}) != STATUS) {
        GiveUp("stateStatusRequest");
    } else {
        Send(easyserial::Encode({STATUS_REQUEST, {}}));
        statusIsAsked = true;
    }
}

void TDriver::GiveUp(const char* stateName) {
    Log(LT_CRITICAL_INFO, std::string(stateName) + ", timeout.");
    state.Go(State::CommunicationError);
}

}  // namespace keyboard_drv
