#include "station/screen/trimmed_picture.h"

#include <algorithm>

namespace {

bool IsTransparent(const SDL_Surface& surface, int x, int y) {
    const SDL_PixelFormat& format = *surface.format;
    const auto* byte =
        static_cast<const Uint8*>(surface.pixels) + y * surface.pitch + x * format.BytesPerPixel;
    Uint32 pixel = 0;
    for (int i = 0; i < format.BytesPerPixel; ++i) pixel |= static_cast<Uint32>(byte[i]) << 8 * i;
    if (format.Amask != 0 && (pixel & format.Amask) == 0) return true;
    return (surface.flags & SDL_SRCCOLORKEY) && pixel == format.colorkey;
}

}  // namespace

TTrimmedPicture Trimmed(const TPicture& picture) {
    SDL_Surface* whole = SurfaceOf(picture.get());
    if (!whole) return {picture};
    int left = whole->w, top = whole->h, right = 0, bottom = 0;
    for (int y = 0; y < whole->h; ++y) {
        for (int x = 0; x < whole->w; ++x) {
            if (IsTransparent(*whole, x, y)) continue;
            left = std::min(left, x);
            right = std::max(right, x + 1);
            top = std::min(top, y);
            bottom = y + 1;
        }
    }
    if (left >= right) return {picture};

    const SDL_PixelFormat& format = *whole->format;
    SDL_Surface* part = SDL_CreateRGBSurface(SDL_SWSURFACE, right - left, bottom - top, format.BitsPerPixel,
                                             format.Rmask, format.Gmask, format.Bmask, format.Amask);
    if (!part) return {picture};
    const int lineBytes = part->w * format.BytesPerPixel;
    for (int y = 0; y < part->h; ++y) {
        const auto* from =
            static_cast<const Uint8*>(whole->pixels) + (top + y) * whole->pitch + left * format.BytesPerPixel;
        std::copy_n(from, lineBytes, static_cast<Uint8*>(part->pixels) + y * part->pitch);
    }
    SDL_SetColorKey(part, whole->flags & SDL_SRCCOLORKEY, format.colorkey);
    SDL_SetAlpha(part, whole->flags & SDL_SRCALPHA, format.alpha);
    return {MakePicture(part), left, top};
}
