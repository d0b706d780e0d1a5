#include "station/gui/input/my_sdl_input.h"

#include "station/data/device_codes.h"

int TMYSDLInput::MYpushInput(SDL_Event event) {
    if (event.type != SDL_USEREVENT || (event.user.code & EVENT_KEY_PRESSED) != EVENT_KEY_PRESSED) {
        pushInput(event);
        return 0;
    }
    const auto column = static_cast<uint32_t>(reinterpret_cast<uintptr_t>(event.user.data1));
    const auto row = static_cast<int16_t>(reinterpret_cast<uintptr_t>(event.user.data2));
    const uint32_t value = column << 16 | static_cast<uint32_t>(static_cast<int32_t>(row));

    gcn::KeyInput input(gcn::Key(static_cast<int>(value)), gcn::KeyInput::PRESSED);
    input.setShiftPressed(false);
    input.setControlPressed(false);
    input.setAltPressed(false);
    input.setMetaPressed(false);
    input.setNumericPad(false);
    mKeyInputQueue.push(input);
    return 1;
}
