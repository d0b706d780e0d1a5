#include "station/gui/board/board_chip_resource.h"

#include <algorithm>
#include <cctype>
#include <guichan/sdl.hpp>

#include "framework/app_gui_module.h"
#include "station/gui/board/board_chip.h"
#include "station/gui/drawing/fonts.h"
#include "station/gui/drawing/style_graphics.h"

namespace {

constexpr int TEXT_MARGIN = 7;  // the rim, and the corners of the text
constexpr int RIM = 5;          // no digit can be read on it
constexpr size_t FACES_KEPT = 256;

std::string WithoutEmptyDecimals(const std::string& amount) {
    const size_t point = amount.size() - std::min<size_t>(3, amount.size());
    const bool hasThem = point > 0 && !std::isdigit(static_cast<unsigned char>(amount[point])) &&
                         amount.substr(point + 1) == "00";
    return hasThem ? amount.substr(0, point) : amount;
}

// By runs, which blends several times faster than testing each pixel for the key colour.
void ApplyAlpha(SDL_Surface* surface, int alpha) {
    SDL_SetAlpha(surface, alpha == SDL_ALPHA_OPAQUE ? 0 : SDL_SRCALPHA | SDL_RLEACCEL,
                 static_cast<Uint8>(alpha));
}

}  // namespace

void TBoardChipResource::SetImages(int level, TPicture normal, TPicture won) {
    normalImages[level] = std::move(normal);
    wonImages[level] = std::move(won);
}

void TBoardChipResource::SetFont(const std::string& file, int size, int color) {
    fontFile = file;
    fontSize = size;
    fontColor = color;
}

void TBoardChipResource::SetThresholds(const int (&values)[LEVELS]) {
    std::copy(std::begin(values), std::end(values), thresholds);
}

int TBoardChipResource::Level(int value) const {
    for (int level = 0; level < LEVELS; ++level) {
        const int next = level + 1 < LEVELS ? thresholds[level + 1] : 0;
        if (value >= thresholds[level] && (next == 0 || value < next)) return level;
    }
    return -1;
}

TPicture TBoardChipResource::Face(TChipLook look, int value, const std::string& text) {
    const int level = Level(value);
    const auto known = faces.find({look, level, text});
    if (known != faces.end()) return known->second;
    if (faces.size() >= FACES_KEPT) ForgetUnused();
    SDL_Surface* surface = DrawFace(look, level, text);
    if (surface) ApplyAlpha(surface, alphas[static_cast<int>(look)]);
    const TPicture face = MakePicture(surface);
    EncodeByRuns(SurfaceOf(face.get()));
    return faces[{look, level, text}] = face;
}

void TBoardChipResource::ForgetUnused() {
    for (auto face = faces.begin(); face != faces.end();)
        face = face->second.use_count() <= 1 ? faces.erase(face) : std::next(face);
}

SDL_Surface* TBoardChipResource::PictureOf(TChipLook look, int level) const {
    if (level < 0) return nullptr;
    const TPicture* images = look == TChipLook::Won ? wonImages : normalImages;
    return SurfaceOf((images[level] ? images[level] : images[0]).get());
}

SDL_Surface* TBoardChipResource::DrawFace(TChipLook look, int level, const std::string& text) const {
    const int width = TBoardChip::chipW;
    const int height = TBoardChip::chipH;
    SDL_Surface* picture = PictureOf(look, level);
    SDL_Surface* face = SDL_CreateRGBSurface(SDL_SWSURFACE, width, height, 16, 0xF800, 0x07E0, 0x001F, 0);
    if (!face) return nullptr;
    const Uint32 transparent = SDL_MapRGB(face->format, 255, 0, 255);
    SDL_FillRect(face, nullptr, transparent);
    SDL_SetColorKey(face, SDL_SRCCOLORKEY, transparent);
    if (picture) SDL_BlitSurface(picture, nullptr, face, nullptr);

    // An amount of money is longer than a number of credits: it is written smaller rather than over the rim.
    const auto fontFor = [&](const std::string& amount) {
        return FittingFont(LoadFont(fontFile, fontSize), amount, width - 2 * TEXT_MARGIN);
    };
    const bool isTooLong = fontFor(text)->getWidth(text) > width - 2 * RIM;
    const std::string shown = isTooLong ? WithoutEmptyDecimals(text) : text;
    gcn::SDLTrueTypeFont* font = fontFor(shown);
    gcn::SDLGraphics graphics;
    graphics.setTarget(face);
    graphics._beginDraw();
    graphics.setColor(fontColor);
    // Soft edges need something below them to blend with.
    font->setAntiAlias(picture != nullptr);
    font->drawString(&graphics, shown, (width - font->getWidth(shown)) / 2,
                     (height - font->getHeight()) / 2 - 1);
    font->setAntiAlias(true);
    graphics._endDraw();
    return face;
}

void TBoardChipResource::SetAlpha(TChipLook look, int alpha, TStyleGraphics& graphics) {
    int& current = alphas[static_cast<int>(look)];
    if (current == alpha) return;
    current = alpha;
    for (const auto& [key, face] : faces) {
        SDL_Surface* surface = SurfaceOf(face.get());
        if (std::get<0>(key) != look || !surface) continue;
        ApplyAlpha(surface, alpha);
        if (face.use_count() > 1)
            graphics.SurfaceChanged(surface,
                                    {0, 0, static_cast<Uint16>(surface->w), static_cast<Uint16>(surface->h)});
    }
}
