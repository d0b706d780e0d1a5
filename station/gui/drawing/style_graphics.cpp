#include "station/gui/drawing/style_graphics.h"

#include <SDL_gfxPrimitives.h>

#include <cstring>
#include <unordered_map>
#include <utility>

#include "station/gui/drawing/pictures.h"
#include "station/gui/drawing/screen_area.h"

namespace {

// A share in an SDL surface: while a pass holds it, no other surface can get its address.
class TSurfaceShare {
public:
    explicit TSurfaceShare(SDL_Surface* surface = nullptr) : surface(surface) {
        if (surface) ++surface->refcount;
    }
    TSurfaceShare(const TSurfaceShare& other) : TSurfaceShare(other.surface) {}
    TSurfaceShare(TSurfaceShare&& other) noexcept : surface(std::exchange(other.surface, nullptr)) {}
    TSurfaceShare& operator=(TSurfaceShare other) noexcept {
        std::swap(surface, other.surface);
        return *this;
    }
    ~TSurfaceShare() { SDL_FreeSurface(surface); }

    SDL_Surface* Get() const { return surface; }

private:
    SDL_Surface* surface;
};

bool IsPlainCopy(const SDL_Surface& picture, const SDL_Surface& target) {
    const SDL_PixelFormat &from = *picture.format, &to = *target.format;
    return (picture.flags & (SDL_SRCALPHA | SDL_SRCCOLORKEY)) == 0 && !SDL_MUSTLOCK((&picture)) &&
           !SDL_MUSTLOCK((&target)) && &picture != &target && !from.palette &&
           from.BytesPerPixel == to.BytesPerPixel && from.Rmask == to.Rmask && from.Gmask == to.Gmask &&
           from.Bmask == to.Bmask && from.Amask == to.Amask;
}

// SDL's own copy writes past the processor's cache, so all that is blended on top of it waits for the memory.
void CopyRows(const SDL_Surface& picture, const SDL_Rect& source, SDL_Surface& target,
              const SDL_Rect& place) {
    const auto pixel = [](const SDL_Surface& surface, int x, int y) {
        return static_cast<Uint8*>(surface.pixels) + y * surface.pitch + x * surface.format->BytesPerPixel;
    };
    for (int row = 0; row < place.h; ++row)
        std::memcpy(pixel(target, place.x, place.y + row), pixel(picture, source.x, source.y + row),
                    size_t{place.w} * target.format->BytesPerPixel);
}

struct TMark {
    enum TKind { Copy, Fill, Line };

    TKind kind;
    TScreenArea area;  // of the target, as far as it is to be seen
    Uint32 color = 0;  // red, green, blue, alpha
    int x1 = 0;        // Copy: where the area begins in the surface; Line: its ends on the target
    int y1 = 0;
    int x2 = 0;
    int y2 = 0;
    TSurfaceShare surface;

    bool operator==(const TMark& other) const {
        return kind == other.kind && area == other.area && color == other.color && x1 == other.x1 &&
               y1 == other.y1 && x2 == other.x2 && y2 == other.y2 && surface.Get() == other.surface.Get();
    }

    size_t Hash() const {
        size_t hash = reinterpret_cast<size_t>(surface.Get());
        for (const int part : {static_cast<int>(kind), area.x, area.y, area.width, area.height,
                               static_cast<int>(color), x1, y1, x2, y2})
            hash = hash * 1000003u + static_cast<size_t>(part);
        return hash;
    }

    bool Hides(const TScreenArea& below) const {
        if (kind == Line || !area.Contains(below)) return false;
        if (kind == Fill) return (color & 0xFF) == 0xFF;
        const SDL_Surface* picture = surface.Get();
        const bool seeThrough = (picture->flags & SDL_SRCALPHA) != 0 &&
                                (picture->format->Amask != 0 || picture->format->alpha != SDL_ALPHA_OPAQUE);
        return !seeThrough && (picture->flags & SDL_SRCCOLORKEY) == 0;
    }

    void Paint(SDL_Surface* target, const TScreenArea& within) const {
        const TScreenArea part = area.Common(within);
        if (part.IsEmpty()) return;
        SDL_Rect place = part.Rect();
        const auto red = static_cast<Uint8>(color >> 24);
        const auto green = static_cast<Uint8>(color >> 16);
        const auto blue = static_cast<Uint8>(color >> 8);
        const auto alpha = static_cast<Uint8>(color);
        switch (kind) {
            case Copy: {
                SDL_Rect source{static_cast<Sint16>(x1 + part.x - area.x),
                                static_cast<Sint16>(y1 + part.y - area.y), place.w, place.h};
                if (IsPlainCopy(*surface.Get(), *target)) {
                    CopyRows(*surface.Get(), source, *target, place);
                } else {
                    SDL_BlitSurface(surface.Get(), &source, target, &place);
                }
                break;
            }
            case Fill:
                if (alpha == 0xFF) {
                    SDL_FillRect(target, &place, SDL_MapRGB(target->format, red, green, blue));
                } else {
                    boxRGBA(target, place.x, place.y, static_cast<Sint16>(place.x + place.w - 1),
                            static_cast<Sint16>(place.y + place.h - 1), red, green, blue, alpha);
                }
                break;
            case Line:
                SDL_SetClipRect(target, &place);
                lineRGBA(target, static_cast<Sint16>(x1), static_cast<Sint16>(y1), static_cast<Sint16>(x2),
                         static_cast<Sint16>(y2), red, green, blue, alpha);
                place = within.Rect();
                SDL_SetClipRect(target, &place);
                break;
        }
    }
};

using TMarks = std::vector<TMark>;

// Where the two passes differ. A mark that changed its order with another one counts as different: they may
// overlap.
void Compare(const TMarks& before, const TMarks& after, std::vector<TScreenArea>& changed) {
    size_t first = 0;
    while (first < before.size() && first < after.size() && before[first] == after[first]) ++first;
    size_t beforeEnd = before.size();
    size_t afterEnd = after.size();
    while (beforeEnd > first && afterEnd > first && before[beforeEnd - 1] == after[afterEnd - 1]) {
        --beforeEnd;
        --afterEnd;
    }

    std::unordered_multimap<size_t, size_t> places;
    for (size_t i = first; i < beforeEnd; ++i) places.emplace(before[i].Hash(), i);
    size_t next = first;  // behind the last mark of `before` that was found in its order
    for (size_t i = first; i < afterEnd; ++i) {
        const auto [begin, end] = places.equal_range(after[i].Hash());
        auto found = end;
        for (auto place = begin; place != end; ++place) {
            if (!(before[place->second] == after[i])) continue;
            const bool better = found == end || (found->second < next && place->second >= next) ||
                                (place->second >= next && place->second < found->second);
            if (better) found = place;
        }
        if (found == end) {
            AddArea(changed, after[i].area);
            continue;
        }
        if (found->second < next) {
            AddArea(changed, after[i].area);
        } else {
            next = found->second + 1;
        }
        places.erase(found);
    }
    for (const auto& [hash, place] : places) AddArea(changed, before[place].area);
}

// What a large picture covers needs nothing of what lies below it.
const TMark* LargePictureIn(const TMarks& marks, const TScreenArea& area) {
    constexpr long LARGE = 10000;  // pixels; below that a part of its own costs more than it saves
    const TMark* largest = nullptr;
    long size = LARGE;
    for (const TMark& mark : marks) {
        const TScreenArea common = mark.area.Common(area);
        if (common.Size() <= size || common == area || !mark.Hides(common)) continue;
        largest = &mark;
        size = common.Size();
    }
    return largest;
}

void PaintArea(SDL_Surface* target, const TMarks& marks, const TScreenArea& area) {
    if (const TMark* picture = LargePictureIn(marks, area)) {
        const TScreenArea covered = picture->area.Common(area);
        PaintArea(target, marks, covered);
        for (const TScreenArea& rest : area.Without(covered))
            if (!rest.IsEmpty()) PaintArea(target, marks, rest);
        return;
    }
    SDL_Rect clip = area.Rect();
    SDL_SetClipRect(target, &clip);
    size_t first = marks.size();
    while (first > 0 && !marks[first - 1].Hides(area)) --first;
    if (first == 0) {
        SDL_FillRect(target, &clip, SDL_MapRGB(target->format, 0, 0, 0));
    } else {
        --first;
    }
    for (size_t i = first; i < marks.size(); ++i) marks[i].Paint(target, area);
}

}  // namespace

struct TStyleGraphics::Pass {
    struct TPainted {
        TSurfaceShare surface;
        TScreenArea part;
    };

    TMarks shown;
    TMarks next;
    std::vector<TPainted> painted;
    bool everything = true;
    std::vector<TScreenArea> changed;
};

TStyleGraphics::TStyleGraphics() : pass(std::make_unique<Pass>()) {}

TStyleGraphics::~TStyleGraphics() = default;

void TStyleGraphics::SurfaceChanged(SDL_Surface* surface, const SDL_Rect& part) {
    pass->painted.push_back({TSurfaceShare(surface), {part.x, part.y, part.w, part.h}});
}

void TStyleGraphics::RedrawAll() {
    pass->everything = true;
}

std::vector<SDL_Rect> TStyleGraphics::TakeChanged() {
    std::vector<SDL_Rect> changed;
    for (const TScreenArea& area : pass->changed) changed.push_back(area.Rect());
    pass->changed.clear();
    return changed;
}

void TStyleGraphics::setTarget(SDL_Surface* target) {
    mTarget = target;
    RedrawAll();
}

// A pass that ended with an exception leaves its clip areas behind.
void TStyleGraphics::_beginDraw() {
    pass->next.clear();
    mClipStack = {};
    if (mTarget) Graphics::pushClipArea(gcn::Rectangle(0, 0, mTarget->w, mTarget->h));
}

void TStyleGraphics::_endDraw() {
    mClipStack = {};
    if (!mTarget) return;
    std::vector<TScreenArea> changed;
    if (pass->everything) {
        changed.push_back({0, 0, mTarget->w, mTarget->h});
    } else {
        Compare(pass->shown, pass->next, changed);
        for (const auto& [surface, part] : pass->painted) {
            for (const TMark& mark : pass->next) {
                if (mark.kind != TMark::Copy || mark.surface.Get() != surface.Get()) continue;
                const TScreenArea place{part.x + mark.area.x - mark.x1, part.y + mark.area.y - mark.y1,
                                        part.width, part.height};
                AddArea(changed, mark.area.Common(place));
            }
        }
    }
    const TScreenArea whole{0, 0, mTarget->w, mTarget->h};
    for (const TScreenArea& area : changed) PaintArea(mTarget, pass->next, area.Common(whole));
    SDL_SetClipRect(mTarget, nullptr);

    pass->everything = false;
    pass->painted.clear();
    pass->shown = std::move(pass->next);
    pass->next.clear();
    for (const TScreenArea& area : changed) AddArea(pass->changed, area);
}

bool TStyleGraphics::pushClipArea(gcn::Rectangle area) {
    return Graphics::pushClipArea(area);
}

void TStyleGraphics::popClipArea() {
    Graphics::popClipArea();
}

void TStyleGraphics::drawSDLSurface(SDL_Surface* surface, SDL_Rect source, SDL_Rect destination) {
    if (!surface || mClipStack.empty()) return;
    const gcn::ClipRectangle& clip = mClipStack.top();
    const TScreenArea picture =
        TScreenArea{0, 0, surface->w, surface->h}.Common({source.x, source.y, source.w, source.h});
    const int x = destination.x + clip.xOffset + picture.x - source.x;
    const int y = destination.y + clip.yOffset + picture.y - source.y;
    const TScreenArea area =
        TScreenArea{x, y, picture.width, picture.height}.Common({clip.x, clip.y, clip.width, clip.height});
    if (picture.IsEmpty() || area.IsEmpty()) return;
    pass->next.push_back(
        {TMark::Copy, area, 0, picture.x + area.x - x, picture.y + area.y - y, 0, 0, TSurfaceShare(surface)});
}

void TStyleGraphics::drawImage(const gcn::Image* image, int sourceX, int sourceY, int x, int y, int width,
                               int height) {
    if (width <= 0 || height <= 0) return;
    const SDL_Rect source = TScreenArea{sourceX, sourceY, width, height}.Rect();
    drawSDLSurface(SurfaceOf(image), source, TScreenArea{x, y, width, height}.Rect());
}

void TStyleGraphics::drawPoint(int x, int y) {
    fillRectangle(gcn::Rectangle(x, y, 1, 1));
}

void TStyleGraphics::drawLine(int x1, int y1, int x2, int y2) {
    const TScreenArea box{std::min(x1, x2), std::min(y1, y2), std::abs(x2 - x1) + 1, std::abs(y2 - y1) + 1};
    if (box.width == 1 || box.height == 1) {
        fillRectangle(gcn::Rectangle(box.x, box.y, box.width, box.height));
        return;
    }
    const size_t marks = pass->next.size();
    fillRectangle(gcn::Rectangle(box.x, box.y, box.width, box.height));
    if (pass->next.size() == marks) return;
    const gcn::ClipRectangle& clip = mClipStack.top();
    TMark& line = pass->next.back();
    line.kind = TMark::Line;
    line.x1 = x1 + clip.xOffset;
    line.y1 = y1 + clip.yOffset;
    line.x2 = x2 + clip.xOffset;
    line.y2 = y2 + clip.yOffset;
}

void TStyleGraphics::drawRectangle(const gcn::Rectangle& rectangle) {
    const int right = rectangle.x + rectangle.width - 1;
    const int bottom = rectangle.y + rectangle.height - 1;
    drawLine(rectangle.x, rectangle.y, right, rectangle.y);
    drawLine(rectangle.x, bottom, right, bottom);
    drawLine(rectangle.x, rectangle.y, rectangle.x, bottom);
    drawLine(right, rectangle.y, right, bottom);
}

void TStyleGraphics::fillRectangle(const gcn::Rectangle& rectangle) {
    if (mClipStack.empty()) return;
    const gcn::ClipRectangle& clip = mClipStack.top();
    const TScreenArea area =
        TScreenArea{rectangle.x + clip.xOffset, rectangle.y + clip.yOffset, rectangle.width, rectangle.height}
            .Common({clip.x, clip.y, clip.width, clip.height});
    if (area.IsEmpty() || mColor.a == 0) return;
    const auto part = [](int value) { return static_cast<Uint32>(value & 0xFF); };
    const Uint32 color = part(mColor.r) << 24 | part(mColor.g) << 16 | part(mColor.b) << 8 | part(mColor.a);
    pass->next.push_back({TMark::Fill, area, color, 0, 0, 0, 0, TSurfaceShare()});
}
