#pragma once

#include <SDL.h>

#include "station/data/device_codes.h"

// Some touch screens lose the release. A resting finger repeats its press more often than that.
constexpr uint32_t PRESS_IS_OVER_MS = 300;

// Does a user event of a cabinet's device carry all these bits?
inline bool HasBits(const SDL_Event& event, int bits) {
    return event.type == SDL_USEREVENT && (event.user.code & bits) == bits;
}

inline bool IsKeyPress(const SDL_Event& event) {
    return HasBits(event, EVENT_KEY_PRESSED);
}

// Touches, and the keys of the cabinet: what a window above the game keeps away from it.
inline bool IsPlayersInput(const SDL_Event& event) {
    return event.type == SDL_MOUSEMOTION || event.type == SDL_MOUSEBUTTONDOWN ||
           event.type == SDL_MOUSEBUTTONUP || IsKeyPress(event) || HasBits(event, EVENT_KEY_RELEASED) ||
           HasBits(event, DEVCLASS_TOUCH);
}
