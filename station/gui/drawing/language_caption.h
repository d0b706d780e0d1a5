#pragma once

#include <guichan.hpp>
#include <string>

// What a caption shows: a picture of the language tables, or a text.
struct TLanguageCaption {
    gcn::Image* image = nullptr;  // stays the language tables'
    std::string text;
};

// Id above 0: the language's picture or text, the given text being its default; 0: the given text as it is;
// below 0: nothing.
TLanguageCaption LanguageCaption(const std::string& text, int id, int language);

// The text alone, in the current language; the given one is its default.
std::string LanguageText(int id, const std::string& defaultText);
