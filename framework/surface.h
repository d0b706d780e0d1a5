#pragma once

#include <SDL.h>

#include <memory>

struct FreeSurface {
    void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using TSurface = std::unique_ptr<SDL_Surface, FreeSurface>;
