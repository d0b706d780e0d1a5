#pragma once

#include <SDL.h>

// Does a user event of a cabinet's device carry all these bits?
inline bool HasBits(const SDL_Event& event, int bits) {
    return event.type == SDL_USEREVENT && (event.user.code & bits) == bits;
}

inline bool IsKeyPress(const SDL_Event& event) {
    return HasBits(event, 0x20001);
}

// Touches, and the keys of the cabinet: what a window above the game keeps away from it.
inline bool IsPlayersInput(const SDL_Event& event) {
    constexpr int keyRelease = 0x20002;
    constexpr int touchDevice = 0x10000;
    return event.type == SDL_MOUSEMOTION || event.type == SDL_MOUSEBUTTONDOWN ||
           event.type == SDL_MOUSEBUTTONUP || IsKeyPress(event) || HasBits(event, keyRelease) ||
           HasBits(event, touchDevice);
}
