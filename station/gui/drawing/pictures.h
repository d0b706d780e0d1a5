#pragma once

#include <SDL.h>

#include <guichan.hpp>
#include <memory>
#include <string>

// Widgets share their pictures; the last one frees it.
using TPicture = std::shared_ptr<gcn::Image>;

// A picture of the image directory (or of a full path), loaded once for all who hold it. A missing one is
// replaced by a plain panel of the given size and named in the log once.
TPicture LoadPicture(const std::string& file, int width = 32, int height = 32);

// Takes the surface over and may replace it; null for null.
TPicture MakePicture(SDL_Surface* surface);

SDL_Surface* SurfaceOf(const gcn::Image* image);  // null when it has none

// For a surface that stays as it is: what is opaque is then copied, what is transparent skipped, and only the
// soft edges are blended.
void EncodeByRuns(SDL_Surface* surface);
