#include "station/gui/fonts.h"

#include <map>
#include <memory>
#include <utility>

#include "station/gui/gui_files.h"

namespace {
std::map<std::pair<std::string, int>, std::unique_ptr<gcn::SDLTrueTypeFont>> fonts;
}

gcn::SDLTrueTypeFont* LoadFont(const std::string& file, int size) {
    const std::string path = ImagePath(file);
    auto& font = fonts[{path, size}];
    if (!font) font = std::make_unique<gcn::SDLTrueTypeFont>(path, size);
    return font.get();
}

void FreeFonts() {
    fonts.clear();
}
