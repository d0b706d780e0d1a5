#pragma once

#include "artwork/materials.h"

// The table and the racetrack are drawn three times over the whole screen; the program cuts every button out
// of the skin that shows its state.
enum class SkinLook {
    Normal,
    Hover,       // keys pressed, cells touched, the time bar empty
    DisableWin,  // keys disabled, cells won
};

constexpr KeyLook KeyLookOf(SkinLook look) {
    return look == SkinLook::Normal  ? KeyLook::Normal
           : look == SkinLook::Hover ? KeyLook::Pressed
                                     : KeyLook::Disabled;
}
