#include "station/gui/widgets/style_button_base.h"

#include "framework/action_names.h"
#include "framework/application.h"

namespace {
constexpr uint32_t LIGHT_OFF = 1;
constexpr uint32_t LIGHT_ON = 2;
}  // namespace

void SendKeyLight(uint16_t keyLight, bool on, uint8_t blinkDelay) {
    const uint32_t code = keyLight | (on ? LIGHT_ON : LIGHT_OFF) | static_cast<uint32_t>(blinkDelay) << 16;
    if (brix2::pApp) brix2::pApp->GenerateAction(Action::KeyLightSet, static_cast<intptr_t>(code));
}
