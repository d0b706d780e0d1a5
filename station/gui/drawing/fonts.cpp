#include "station/gui/drawing/fonts.h"

#include <algorithm>
#include <map>
#include <memory>
#include <utility>

#include "station/gui/drawing/gui_files.h"
#include "station/gui/drawing/utf8_text.h"

namespace {

std::map<std::pair<std::string, int>, std::unique_ptr<gcn::SDLTrueTypeFont>> fonts;

gcn::SDLTrueTypeFont* Open(const std::string& path, int size) {
    auto& font = fonts[{path, size}];
    if (!font) font = std::make_unique<gcn::SDLTrueTypeFont>(path, size);
    return font.get();
}

}  // namespace

gcn::SDLTrueTypeFont* LoadFont(const std::string& file, int size) {
    return Open(ImagePath(file), size);
}

gcn::SDLTrueTypeFont* FittingFont(gcn::SDLTrueTypeFont* font, const std::string& text, int width,
                                  int smallest) {
    if (font->getWidth(text) <= width) return font;
    const auto known = std::find_if(fonts.begin(), fonts.end(),
                                    [font](const auto& entry) { return entry.second.get() == font; });
    if (known == fonts.end()) return font;
    auto [path, size] = known->first;
    while (size > smallest && font->getWidth(text) > width) font = Open(path, --size);
    return font;
}

gcn::Font* FittingFont(gcn::Font* font, const std::string& text, int width, int smallest) {
    auto* const own = dynamic_cast<gcn::SDLTrueTypeFont*>(font);
    return own ? FittingFont(own, text, width, smallest) : font;
}

std::string FittingText(const gcn::Font& font, const std::string& text, int width) {
    if (font.getWidth(text) <= width) return text;
    std::string start = text.substr(0, static_cast<size_t>(std::max(0, width)));  // a letter has some pixels
    while (!start.empty() && font.getWidth(start + "..") > width)
        start = WholeCharacters(start.substr(0, start.size() - 1));
    return start + "..";
}

void FreeFonts() {
    fonts.clear();
}
