#pragma once

#include <string>
#include <vector>

#include "station/gui/drawing/sdl_true_type_font.h"

// A font of the image directory (or of a full path) at that size, opened once and kept for the program's
// life.
gcn::SDLTrueTypeFont* LoadFont(const std::string& file, int size);

// That font, or as much smaller a one as the text needs. Languages differ in the length of their words, and
// the places on the screen don't.
gcn::SDLTrueTypeFont* FittingFont(gcn::SDLTrueTypeFont* font, const std::string& text, int width,
                                  int smallest = 8);
gcn::Font* FittingFont(gcn::Font* font, const std::string& text, int width, int smallest = 8);

// That font, or as much smaller a one as its lines need to be no higher.
gcn::Font* LowerFont(gcn::Font* font, int height, int smallest = 8);

// The text, or as much of its beginning as there is room for.
std::string FittingText(const gcn::Font& font, const std::string& text, int width);

// The whole text in lines of that width, which end at blanks where they can.
std::vector<std::string> TextLines(const gcn::Font& font, const std::string& text, int width);

// After the last widget and before SDL_ttf ends: every font that LoadFont gave is gone.
void FreeFonts();
