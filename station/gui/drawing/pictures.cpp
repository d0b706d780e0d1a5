#include "station/gui/drawing/pictures.h"

#include <algorithm>
#include <guichan/sdl.hpp>
#include <map>

#include "station/gui/drawing/gui_files.h"

namespace {

SDL_Surface* PlainPanel(int width, int height) {
    SDL_Surface* panel = SDL_CreateRGBSurface(SDL_SWSURFACE, std::max(1, width), std::max(1, height), 32,
                                              0xFF0000, 0x00FF00, 0x0000FF, 0);
    if (!panel) return nullptr;
    SDL_FillRect(panel, nullptr, 0x6A5230);
    if (width > 2 && height > 2) {
        SDL_Rect inside{1, 1, static_cast<Uint16>(width - 2), static_cast<Uint16>(height - 2)};
        SDL_FillRect(panel, &inside, 0x223750);
    }
    return panel;
}

// It is then copied there without being converted each time.
SDL_Surface* InScreenFormat(SDL_Surface* surface) {
    const SDL_Surface* screen = SDL_GetVideoSurface();
    if (!screen || surface->format->Amask != 0 ||
        surface->format->BitsPerPixel == screen->format->BitsPerPixel)
        return surface;
    const SDL_PixelFormat& format = *screen->format;
    SDL_Surface* converted = SDL_CreateRGBSurface(SDL_SWSURFACE, surface->w, surface->h, format.BitsPerPixel,
                                                  format.Rmask, format.Gmask, format.Bmask, 0);
    if (!converted) return surface;
    // Fewer bits are no exact magenta any more: it is drawn anew around what is to be seen.
    if (surface->flags & SDL_SRCCOLORKEY) {
        const Uint32 transparent = SDL_MapRGB(converted->format, 255, 0, 255);
        SDL_FillRect(converted, nullptr, transparent);
        SDL_SetColorKey(converted, SDL_SRCCOLORKEY, transparent);
    }
    SDL_SetAlpha(converted, surface->flags & SDL_SRCALPHA, surface->format->alpha);
    SDL_SetAlpha(surface, 0, SDL_ALPHA_OPAQUE);
    SDL_BlitSurface(surface, nullptr, converted, nullptr);
    SDL_FreeSurface(surface);
    return converted;
}

}  // namespace

TPicture LoadPicture(const std::string& file, int width, int height) {
    static std::map<std::string, std::weak_ptr<gcn::Image>> loaded;
    const std::string path = ImagePath(file);
    if (TPicture picture = loaded[path].lock()) return picture;

    TPicture picture;
    try {
        // Without a screen there is no display format, and the picture stays as it is.
        picture.reset(gcn::SDLImageLoader().load(path, SDL_GetVideoSurface() != nullptr));
        EncodeByRuns(SurfaceOf(picture.get()));
        loaded[path] = picture;
    } catch (const gcn::Exception& error) {
        ReportMissing(path, error.getMessage());
        picture = MakePicture(PlainPanel(width, height));
    }
    return picture;
}

TPicture MakePicture(SDL_Surface* surface) {
    if (!surface) return nullptr;
    return std::make_shared<gcn::SDLImage>(InScreenFormat(surface), true);
}

SDL_Surface* SurfaceOf(const gcn::Image* image) {
    const auto* picture = dynamic_cast<const gcn::SDLImage*>(image);
    return picture ? picture->getSurface() : nullptr;
}

void EncodeByRuns(SDL_Surface* surface) {
    if (!surface) return;
    if (surface->format->Amask != 0) {
        SDL_SetAlpha(surface, SDL_SRCALPHA | SDL_RLEACCEL, SDL_ALPHA_OPAQUE);
    } else if (surface->flags & SDL_SRCCOLORKEY) {
        SDL_SetColorKey(surface, SDL_SRCCOLORKEY | SDL_RLEACCEL, surface->format->colorkey);
    }
}
