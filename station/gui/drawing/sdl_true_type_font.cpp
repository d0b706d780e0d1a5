#include "station/gui/drawing/sdl_true_type_font.h"

#include <SDL_gfxPrimitives.h>
#include <SDL_rotozoom.h>

#include <algorithm>
#include <fstream>
#include <guichan/sdl.hpp>
#include <map>
#include <sstream>
#include <stdexcept>
#include <unordered_map>

#include "framework/surface.h"
#include "station/gui/drawing/gui_files.h"
#include "station/gui/drawing/pictures.h"

namespace {

constexpr int PLAIN_GLYPH = 8;  // SDL_gfx's own letters are squares

struct TFontFile {
    std::string asItIs;
    std::string tall;  // the same font with room for its highest letter
};

// SDL_ttf cuts off what stands above the height that a font gives itself, and there capital letters have
// their accents.
std::string WithRoomForAccents(std::string font) {
    const auto number = [&font](size_t at, int bytes) {
        size_t value = 0;
        for (int i = 0; i < bytes; ++i) value = value << 8 | static_cast<unsigned char>(font.at(at++));
        return value;
    };
    const auto table = [&](const char* name) {
        constexpr size_t FIRST_ENTRY = 12, ENTRY = 16, OFFSET_IN_ENTRY = 8;
        for (size_t i = 0; i < number(4, 2); ++i)
            if (font.compare(FIRST_ENTRY + i * ENTRY, 4, name) == 0)
                return number(FIRST_ENTRY + i * ENTRY + OFFSET_IN_ENTRY, 4);
        throw std::out_of_range(name);
    };
    constexpr size_t UNITS_PER_SIZE = 18, HIGHEST_POINT = 42;
    try {
        // In small sizes a letter is rounded up by as much as a pixel.
        const size_t head = table("head");
        const size_t height = number(head + HIGHEST_POINT, 2) + number(head + UNITS_PER_SIZE, 2) / 8;
        const std::string highest{static_cast<char>(height >> 8), static_cast<char>(height)};
        // A flag in the font says which of its two heights counts.
        for (const size_t ascender : {table("hhea") + 4, table("OS/2") + 68})
            font.replace(ascender, 2, highest);
    } catch (const std::out_of_range&) {
        // Of another format, or cut short: whether it can be used is for SDL_ttf to say.
    }
    return font;
}

// All sizes of a font share its bytes. Opened by name, each would hold a file of its own, and texts that
// have to fit ask for more sizes the longer a station runs.
const TFontFile& FontFile(const std::string& filename) {
    static auto& files = *new std::map<std::string, TFontFile>;  // outlives every font
    TFontFile& file = files[filename];
    if (file.asItIs.empty()) {
        std::ostringstream content;
        content << std::ifstream(filename, std::ios::binary).rdbuf();
        file = {content.str(), WithRoomForAccents(content.str())};
    }
    return file;
}

TTF_Font* OpenFont(const std::string& bytes, int size) {
    if (bytes.empty()) {
        SDL_SetError("it can't be read");
        return nullptr;
    }
    return TTF_OpenFontRW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1, size);
}

// Keeps at least the last `limit` values that were used, and at most twice as many.
template <class Value>
class TRecent {
public:
    explicit TRecent(size_t limit) : limit(limit) {}

    Value* Find(const std::string& key) {
        const auto found = recent.find(key);
        if (found != recent.end()) return &found->second;
        const auto older = old.find(key);
        if (older == old.end()) return nullptr;
        Value value = std::move(older->second);
        old.erase(older);
        return &Add(key, std::move(value));
    }

    Value& Add(const std::string& key, Value value) {
        if (recent.size() >= limit) {
            old = std::move(recent);
            recent.clear();
        }
        return recent[key] = std::move(value);
    }

private:
    const size_t limit;
    std::unordered_map<std::string, Value> recent;
    std::unordered_map<std::string, Value> old;
};

std::string PlainLetters(const std::string& text) {
    std::string letters;
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        if ((byte & 0xC0) != 0x80) letters += byte < 0x80 ? c : '?';
    }
    return letters;
}

// The text in letters that need no font file: drawn white on black, stretched, and its brightness made the
// alpha of the wanted colour.
SDL_Surface* RenderPlain(const std::string& text, int size, SDL_Color color) {
    const std::string letters = PlainLetters(text);
    const int width = PLAIN_GLYPH * static_cast<int>(letters.size());
    TSurface small(SDL_CreateRGBSurface(SDL_SWSURFACE, std::max(1, width), PLAIN_GLYPH, 32, 0xFF0000,
                                        0x00FF00, 0x0000FF, 0));
    if (!small) return nullptr;
    stringRGBA(small.get(), 0, 0, letters.c_str(), 255, 255, 255, 255);
    TSurface large(zoomSurface(small.get(), size / 10.0, size / 8.0, SMOOTHING_ON));
    if (!large) return nullptr;
    SDL_Surface* result = SDL_CreateRGBSurface(SDL_SWSURFACE | SDL_SRCALPHA, large->w, large->h, 32, 0xFF0000,
                                               0x00FF00, 0x0000FF, 0xFF000000);
    if (!result) return nullptr;
    for (int y = 0; y < large->h; ++y) {
        const auto* from =
            reinterpret_cast<const Uint32*>(static_cast<const Uint8*>(large->pixels) + y * large->pitch);
        auto* to = reinterpret_cast<Uint32*>(static_cast<Uint8*>(result->pixels) + y * result->pitch);
        for (int x = 0; x < large->w; ++x) {
            Uint8 brightness = 0, unused = 0;
            SDL_GetRGB(from[x], large->format, &unused, &brightness, &unused);
            to[x] = SDL_MapRGBA(result->format, color.r, color.g, color.b, brightness);
        }
    }
    return result;
}

}  // namespace

namespace gcn {

struct SDLTrueTypeFont::Texts {
    TRecent<int> widths{512};
    TRecent<TSurface> surfaces{128};
};

SDLTrueTypeFont::SDLTrueTypeFont(const std::string& filename, int size)
    : font(TTF_WasInit() ? OpenFont(FontFile(filename).tall, size) : nullptr),
      size(std::max(1, size)),
      texts(std::make_unique<Texts>()) {
    if (!font) {
        ReportMissing(filename, TTF_WasInit() ? SDL_GetError() : "SDL_ttf isn't started");
    } else if (TTF_Font* asItIs = OpenFont(FontFile(filename).asItIs, size)) {
        roomAbove = TTF_FontAscent(font) - TTF_FontAscent(asItIs);
        TTF_CloseFont(asItIs);
    }
}

SDLTrueTypeFont::~SDLTrueTypeFont() {
    if (font && TTF_WasInit()) TTF_CloseFont(font);
}

int SDLTrueTypeFont::getWidth(const std::string& text) const {
    if (text.empty()) return 0;
    if (const int* known = texts->widths.Find(text)) return *known;
    int width = 0;
    if (font) {
        TTF_SizeUTF8(font, text.c_str(), &width, nullptr);
    } else {
        width = static_cast<int>(PlainLetters(text).size()) * PLAIN_GLYPH * size / 10;
    }
    return texts->widths.Add(text, width);
}

int SDLTrueTypeFont::getHeight() const {
    return (font ? TTF_FontHeight(font) - roomAbove : size) + rowSpacing;
}

SDL_Surface* SDLTrueTypeFont::Render(const std::string& text, SDL_Color color) const {
    TSurface surface(!font       ? RenderPlain(text, size, color)
                     : antiAlias ? TTF_RenderUTF8_Blended(font, text.c_str(), color)
                                 : TTF_RenderUTF8_Solid(font, text.c_str(), color));
    if (surface && rotation > 0)
        surface.reset(rotozoomSurfaceXY(surface.get(), rotation, 1, 1, SMOOTHING_OFF));
    EncodeByRuns(surface.get());
    return surface.release();
}

void SDLTrueTypeFont::drawString(Graphics* graphics, const std::string& text, int x, int y) {
    if (text.empty()) return;
    auto* target = dynamic_cast<SDLGraphics*>(graphics);
    if (!target)
        throw GCN_EXCEPTION("SDLTrueTypeFont::drawString. Graphics object not an SDL graphics object!");

    const Color& wanted = target->getColor();
    const SDL_Color color{static_cast<Uint8>(wanted.r), static_cast<Uint8>(wanted.g),
                          static_cast<Uint8>(wanted.b), 0};
    std::string key = text;
    key += {'\0', static_cast<char>(color.r), static_cast<char>(color.g), static_cast<char>(color.b),
            static_cast<char>(antiAlias)};
    if (rotation > 0) key += std::to_string(rotation);

    const TSurface* known = texts->surfaces.Find(key);
    const TSurface& surface = known ? *known : texts->surfaces.Add(key, TSurface(Render(text, color)));
    if (!surface) return;
    const SDL_Rect whole{0, 0, static_cast<Uint16>(surface->w), static_cast<Uint16>(surface->h)};
    const int top = y - (rotation > 0 ? 0 : roomAbove) + (getRowSpacing() >> 1);
    const SDL_Rect place{static_cast<Sint16>(x), static_cast<Sint16>(top), 0, 0};
    target->drawSDLSurface(surface.get(), whole, place);
}

}  // namespace gcn
