#include "station/game/application/screen_copy.h"

#include "framework/surface.h"

#include <algorithm>
#include <cstdint>

namespace {

// The pixels stay the layer's.
TSurface PartOf(const SDL_Surface& layer, const SDL_Rect& part) {
    const SDL_PixelFormat& format = *layer.format;
    uint8_t* pixels =
        static_cast<uint8_t*>(layer.pixels) + part.y * layer.pitch + part.x * format.BytesPerPixel;
    return TSurface(SDL_CreateRGBSurfaceFrom(pixels, part.w, part.h, format.BitsPerPixel, layer.pitch,
                                             format.Rmask, format.Gmask, format.Bmask, 0));
}

template <class Pixel>
void CopyReversed(const SDL_Surface& picture, const SDL_Surface& screen, const SDL_Rect& place) {
    for (int y = 0; y < place.h; ++y) {
        const auto* from =
            reinterpret_cast<const Pixel*>(static_cast<uint8_t*>(picture.pixels) + y * picture.pitch);
        auto* to = reinterpret_cast<Pixel*>(static_cast<uint8_t*>(screen.pixels) +
                                            (place.y + place.h - 1 - y) * screen.pitch);
        std::reverse_copy(from, from + place.w, to + place.x);
    }
}

}  // namespace

SDL_Rect PutOnScreen(SDL_Surface* layer, SDL_Surface* screen, bool rotated, const SDL_Rect& wanted) {
    SDL_Rect part = wanted;
    part.w = static_cast<Uint16>(std::clamp(std::min(layer->w, screen->w) - part.x, 0, int{part.w}));
    part.h = static_cast<Uint16>(std::clamp(std::min(layer->h, screen->h) - part.y, 0, int{part.h}));
    if (!rotated) {
        SDL_Rect place = part;
        SDL_BlitSurface(layer, &part, screen, &place);
        return part;
    }
    const SDL_Rect place{static_cast<Sint16>(screen->w - part.x - part.w),
                         static_cast<Sint16>(screen->h - part.y - part.h), part.w, part.h};
    if (SDL_LockSurface(layer) != 0) return place;
    TSurface picture = PartOf(*layer, part);
    if (picture && layer->format->BytesPerPixel != screen->format->BytesPerPixel)
        picture.reset(SDL_ConvertSurface(picture.get(), screen->format, SDL_SWSURFACE));
    if (picture && SDL_LockSurface(screen) == 0) {
        if (screen->format->BytesPerPixel == 2) {
            CopyReversed<uint16_t>(*picture, *screen, place);
        } else if (screen->format->BytesPerPixel == 4) {
            CopyReversed<uint32_t>(*picture, *screen, place);
        }
        SDL_UnlockSurface(screen);
    }
    SDL_UnlockSurface(layer);
    return place;
}
