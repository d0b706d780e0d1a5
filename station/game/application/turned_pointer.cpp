#include "station/game/application/turned_pointer.h"

#include <SDL.h>

namespace {

const bool* isTurned = nullptr;

template <class Place>
void Turn(Place& place, const SDL_Surface& screen) {
    place.x = static_cast<Uint16>(screen.w - 1 - place.x);
    place.y = static_cast<Uint16>(screen.h - 1 - place.y);
}

// Sees what the display reports before it is queued, and nothing that the program queues itself.
int TurnEvent(const SDL_Event* reported) {
    const SDL_Surface* screen = SDL_GetVideoSurface();
    auto& event = const_cast<SDL_Event&>(*reported);
    const bool isPress = event.type == SDL_MOUSEBUTTONDOWN || event.type == SDL_MOUSEBUTTONUP;
    // A mouse does what a finger can. Its wheel would bet at each notch.
    if (isPress && event.button.button != SDL_BUTTON_LEFT) return 0;
    if (!*isTurned || !screen) return 1;
    if (event.type == SDL_MOUSEMOTION) Turn(event.motion, *screen);
    if (isPress) Turn(event.button, *screen);
    return 1;
}

}  // namespace

void TurnPointerWith(const bool& isPictureTurned) {
    isTurned = &isPictureTurned;
    SDL_SetEventFilter(TurnEvent);
}
