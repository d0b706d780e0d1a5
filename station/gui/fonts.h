#pragma once

#include <string>

#include "station/gui/sdl_true_type_font.h"

// A font of the image directory (or of a full path) at that size, opened once and kept for the program's
// life.
gcn::SDLTrueTypeFont* LoadFont(const std::string& file, int size);

// After the last widget and before SDL_ttf ends: every font that LoadFont gave is gone.
void FreeFonts();
