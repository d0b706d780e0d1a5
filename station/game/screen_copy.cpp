#include "station/game/screen_copy.h"

#include <SDL.h>

#include <algorithm>
#include <cstdint>
#include <memory>

namespace {

// Both surfaces are locked. The layer's upper left corner comes to the screen's lower right one.
template <class Pixel>
void CopyReversed(const SDL_Surface& layer, const SDL_Surface& screen) {
    const int width = std::min(layer.w, screen.w);
    const int height = std::min(layer.h, screen.h);
    for (int y = 0; y < height; ++y) {
        const auto* from =
            reinterpret_cast<const Pixel*>(static_cast<uint8_t*>(layer.pixels) + y * layer.pitch);
        auto* to = reinterpret_cast<Pixel*>(static_cast<uint8_t*>(screen.pixels) +
                                            (screen.h - 1 - y) * screen.pitch);
        std::reverse_copy(from, from + width, to + screen.w - width);
    }
}

}  // namespace

void PutOnScreen(SDL_Surface* layer, SDL_Surface* screen, bool rotated) {
    if (!rotated) {
        SDL_BlitSurface(layer, nullptr, screen, nullptr);
        return;
    }
    std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> converted(nullptr, SDL_FreeSurface);
    if (layer->format->BytesPerPixel != screen->format->BytesPerPixel) {
        converted.reset(SDL_ConvertSurface(layer, screen->format, SDL_SWSURFACE));
        layer = converted.get();
    }
    if (!layer || SDL_LockSurface(screen) != 0) return;
    if (SDL_LockSurface(layer) == 0) {
        if (screen->format->BytesPerPixel == 2) {
            CopyReversed<uint16_t>(*layer, *screen);
        } else if (screen->format->BytesPerPixel == 4) {
            CopyReversed<uint32_t>(*layer, *screen);
        }
        SDL_UnlockSurface(layer);
    }
    SDL_UnlockSurface(screen);
}
