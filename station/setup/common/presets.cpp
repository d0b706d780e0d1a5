#include "station/setup/common/presets.h"

#include "framework/application.h"
#include "station/data/addresses.h"
#include "station/gui/widgets/style_comfirm_button2.h"

long ReadPresetMarker(const std::string& name, const std::string& usual) {
    const brix2::TAppParam* marker = brix2::pApp->GetOrSetParam(
        WheelAddress(), name, usual, true, "Last Loaded Game Preset",
        "Which game preset was last loaded. It it not possible to be sure if this preset is still active, "
        "maybe some parameter was changed outside of this application.",
        false);
    return marker->IsAnswered() ? marker->AsInteger() : 0;
}

void StorePresetMarker(const std::string& name, long preset) {
    brix2::pApp->SetParam(WheelAddress(), name, std::to_string(preset), true, "", "", false);
}

bool HighlightPreset(const std::vector<TStyleComfirmButton2*>& buttons, long preset) {
    long number = 0;
    for (TStyleComfirmButton2* button : buttons) button->longPressLocked = ++number == preset;
    return preset >= 1 && preset <= number;
}
