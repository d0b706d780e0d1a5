#pragma once

#include <string>
#include <vector>

#include "framework/surface.h"

// The screen-sized pictures that lie below or beside each other in one file; nothing when there are none.
std::vector<TSurface> LoadSlides(const std::string& file, int width, int height);

// A layer for them in the format of the screen.
SDL_Surface* CreateSlideLayer(int width, int height);
void ShowSlide(const TSurface& slide, SDL_Surface* layer);
