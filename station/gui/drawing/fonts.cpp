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

template <class TooLarge>
gcn::SDLTrueTypeFont* Smaller(gcn::SDLTrueTypeFont* font, int smallest, TooLarge isTooLarge) {
    if (!isTooLarge(*font)) return font;
    const auto known = std::find_if(fonts.begin(), fonts.end(),
                                    [font](const auto& entry) { return entry.second.get() == font; });
    if (known == fonts.end()) return font;
    auto [path, size] = known->first;
    while (size > smallest && isTooLarge(*font)) font = Open(path, --size);
    return font;
}

}  // namespace

gcn::SDLTrueTypeFont* LoadFont(const std::string& file, int size) {
    return Open(ImagePath(file), size);
}

gcn::SDLTrueTypeFont* FittingFont(gcn::SDLTrueTypeFont* font, const std::string& text, int width,
                                  int smallest) {
    return Smaller(font, smallest, [&](const gcn::Font& one) { return one.getWidth(text) > width; });
}

gcn::Font* LowerFont(gcn::Font* font, int height, int smallest) {
    auto* const own = dynamic_cast<gcn::SDLTrueTypeFont*>(font);
    const auto isTooHigh = [height](const gcn::Font& one) { return one.getHeight() > height; };
    return own ? Smaller(own, smallest, isTooHigh) : font;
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

std::vector<std::string> TextLines(const gcn::Font& font, const std::string& text, int width) {
    std::vector<std::string> lines;
    for (std::string rest = text; !rest.empty();) {
        std::string line = rest;
        while (font.getWidth(line) > width) {
            const size_t blank = line.find_last_of(' ', line.size() - 2);
            std::string shorter = blank != std::string::npos && blank > 0
                                      ? line.substr(0, blank)
                                      : WholeCharacters(line.substr(0, line.size() - 1));
            if (shorter.empty()) break;
            line = std::move(shorter);
        }
        lines.push_back(line);
        rest.erase(0, line.size());
        rest.erase(0, rest.find_first_not_of(' '));
    }
    return lines;
}

void FreeFonts() {
    fonts.clear();
}
