#pragma once

#include <bitset>

#include "platform/easyserial.h"
#include "station/devices/keyboards/key_maps.h"
#include "station/devices/readers/key_reader.h"
#include "station/devices/serial/command_queue.h"
#include "station/devices/serial/driver_state.h"
#include "station/devices/serial/serial_driver.h"

namespace keyboard_drv {

// In units of 10 ms.
struct TTiming {
    uint8_t RepeatDelay = 80;
    uint8_t RepeatInterval = 5;
    uint8_t PollInterval = 0;
};

// The button keyboards TKP1, AGT, AIK and AIK V2, and the key reader that some of them have.
class TDriver : public TSerialDriver, public TKeySlot {
public:
    TDriver(int type, const TKeyMap& keyMap, TTiming timing = {});

    void Beep(int type);
    void SetAutoBeep(bool on);  // at every key

private:
    enum class State { CommunicationError, Reset, Idle };

    void Pass() override;
    void StateCommunicationError();
    void StateResetKeyboard();
    void StateStatusRequest();

    void Queue(easyserial::TMessage command);
    std::optional<uint8_t> Ask(const easyserial::TMessage& request, int tries = 1);  // the reply's code
    std::optional<uint8_t> TakeReply(int waitMs);
    void TakeStatus(const TBytes& status);
    void GiveUp(const char* stateName);

    const int type;
    const TKeyMap keyMap;
    const TTiming timing;
    TCommandQueue<easyserial::TMessage> commands;
    TDriverState<State> state{State::CommunicationError};
    TStopwatch sinceAnswer;
    std::bitset<256> heldKeys;
    TStopwatch sincePress;  // of any key
    bool statusIsAsked = false;
    bool errorLogged = false;
};

}  // namespace keyboard_drv
