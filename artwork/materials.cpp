#include "artwork/materials.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <random>

namespace {

constexpr int GRAIN_SIZE = 128;

// Evenly spread from 0 to below 1, the same on every machine.
class Dice {
public:
    explicit Dice(unsigned seed) : generator(seed) {}
    double Roll() { return generator() / 4294967296.0; }
    double Roll(double from, double to) { return from + (to - from) * Roll(); }

private:
    std::mt19937 generator;
};

// Tiny light and dark specks: the weave of the cloth, which also hides the steps of 16 bit colours.
class Grain {
public:
    Grain(double strength, unsigned seed)
        : surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, GRAIN_SIZE, GRAIN_SIZE)) {
        Dice dice(seed);
        cairo_surface_flush(surface);
        const int stride = cairo_image_surface_get_stride(surface);
        for (int y = 0; y < GRAIN_SIZE; ++y) {
            auto* row = reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(surface) + y * stride);
            for (int x = 0; x < GRAIN_SIZE; ++x) {
                double speck = 0;  // near to a bell curve
                for (int i = 0; i < 4; ++i) speck += dice.Roll(-1, 1);
                const auto opacity = static_cast<uint32_t>(std::min(std::abs(speck * strength), 50.0));
                row[x] = opacity << 24 | (speck > 0 ? opacity * 0x010101u : 0);
            }
        }
        cairo_surface_mark_dirty(surface);
        pattern = cairo_pattern_create_for_surface(surface);
        cairo_pattern_set_extend(pattern, CAIRO_EXTEND_REPEAT);
        cairo_pattern_set_filter(pattern, CAIRO_FILTER_NEAREST);
    }
    ~Grain() {
        cairo_pattern_destroy(pattern);
        cairo_surface_destroy(surface);
    }
    Grain(const Grain&) = delete;
    Grain& operator=(const Grain&) = delete;

    void Paint(Canvas& canvas) const {
        cairo_set_source(canvas.Context(), pattern);
        cairo_paint(canvas.Context());
    }

private:
    cairo_surface_t* surface;
    cairo_pattern_t* pattern = nullptr;
};

void PaintShadow(Canvas& canvas, const Box& box, double radius, int size, double opacity) {
    for (int i = size; i > 0; --i) {
        const Box around = box.Inside(-i);
        canvas.Rounded({around.x, around.y + 1, around.width, around.height}, radius + i);
        canvas.Fill(BLACK.At(opacity * 2 * (size + 1 - i) / (size * (size + 1.0))));
    }
}

struct KeyColors {
    Color top, bottom, upperEdge, pressedTop, pressedBottom, disabled;
};

KeyColors ColorsOf(KeyKind kind) {
    constexpr Color WARM_TOP{0x4F310A}, WARM_BOTTOM{0x6E450F}, OFF{0x617B95};
    switch (kind) {
        case KeyKind::Light:
            return {{0xF7EEDB}, {0xDCCDAA}, WHITE, {0xFFC257}, {0xFFD78F}, {0x748CA4}};
        case KeyKind::Switch:
            return {{0x2F4967}, {0x223750}, {0x55728F}, WARM_TOP, WARM_BOTTOM, {0x0D1722}};
        case KeyKind::Red:
            return {{0x93281F}, {0x741C17}, {0xB9574C}, WARM_TOP, WARM_BOTTOM, OFF};
        case KeyKind::Black:
            return {{0x24282F}, {0x101216}, {0x5A626D}, WARM_TOP, WARM_BOTTOM, OFF};
        case KeyKind::Dark:
            break;
    }
    return {{0x2F4967}, {0x223750}, {0x55728F}, WARM_TOP, WARM_BOTTOM, OFF};
}

}  // namespace

void PaintCloth(Canvas& canvas, const Box& box, Point light) {
    canvas.Rectangle(box);
    const Canvas::Clip clip(canvas);
    canvas.Rectangle(box).FillAround(light, 110, 860, {{0, CLOTH_CENTRE}, {0.55, CLOTH}, {1, CLOTH_RIM}});
    thread_local const Grain grain(5.2, 3);
    grain.Paint(canvas);
}

void PaintWalnut(Canvas& canvas, const Box& box) {
    canvas.Rectangle(box);
    const Canvas::Clip clip(canvas);
    constexpr double TOP = 0, HEIGHT = 324, WIDTH = 1280;
    canvas.Rectangle(box).FillDown(TOP, HEIGHT, {{0, WALNUT_TOP}, {0.5, WALNUT}, {1, WALNUT_BOTTOM}});
    Dice dice(1);
    for (int fibre = 0; fibre < 420; ++fibre) {
        const double y = dice.Roll(TOP - 6, TOP + HEIGHT + 6);
        const Color color = dice.Roll() < 0.45 ? Color{0x6B4A30} : Color{0x0A0503};
        const double opacity = dice.Roll(0.05, 0.20);
        const double thickness = dice.Roll(0.5, 1.6);
        cairo_move_to(canvas.Context(), -5, y);
        const double step = WIDTH / 4;
        for (int i = 0; i < 4; ++i) {
            const double bend = dice.Roll(-3, 3);
            cairo_curve_to(canvas.Context(), step * i + step / 3, y + bend, step * i + 2 * step / 3, y - bend,
                           step * (i + 1) + 5, y + dice.Roll(-2, 2));
        }
        canvas.Stroke(color.At(opacity), thickness);
    }
    thread_local const Grain grain(4.2, 9);
    grain.Paint(canvas);
}

void PaintWell(Canvas& canvas, const Box& box, double radius, Color color) {
    canvas.Rounded(box, radius)
        .FillDown(box.y, box.height,
                  {{0, color.Towards(BLACK, 0.35)}, {0.12, color}, {1, color.Towards(WHITE, 0.03)}});
    canvas.Hairline(box, radius, BRASS_QUIET.At(0.9));
}

void PaintWindow(Canvas& canvas, const Box& box) {
    constexpr double HIGHEST_SHADED = 60;  // the edge above throws no longer shadow into a large window
    canvas.Rounded(box.Inside(-1.5), 6.5).Fill(LACQUER_EDGE.At(0.9));
    canvas.Rounded(box, 5).FillDown(
        box.y, std::min(box.height, HIGHEST_SHADED),
        {{0, DISPLAY_SHADE.Towards({0x8A7A58}, 0.35)}, {0.10, DISPLAY_SHADE}, {0.35, DISPLAY}, {1, DISPLAY}});
}

void PaintPlate(Canvas& canvas, const Box& box, double radius) {
    canvas.Rounded(box, radius)
        .FillDown(box.y, box.height, {{0, BRASS_PLATE.Towards(WHITE, 0.12)}, {1, BRASS_PLATE}});
    canvas.Hairline(box, radius, BRASS_QUIET);
}

void PaintPanel(Canvas& canvas, const Box& box, double radius) {
    canvas.Rounded(box, radius).Fill({0x04070B});
    const Box face = box.Inside(1.5);
    canvas.Rounded(face, radius - 1.5).FillDown(box.y, box.height, {{0, {0x1A2A3D}}, {1, {0x101C2A}}});
    {
        canvas.Rounded(face, radius - 1.5);
        const Canvas::Clip clip(canvas);
        thread_local const Grain grain(6, 5);
        grain.Paint(canvas);
    }
    canvas.Hairline(box.Inside(2.5), radius - 2.5, BRASS.At(0.9), 1.5);
}

void PaintWholePanel(Canvas& canvas) {
    PaintPanel(canvas, {0, 0, double(canvas.Width()), double(canvas.Height())}, 12);
}

void PaintKey(Canvas& canvas, const Box& box, const KeyShape& shape, KeyLook look) {
    const Box key = box.Inside(shape.margin);
    const KeyColors colors = ColorsOf(shape.kind);
    const double radius = shape.radius;

    if (look == KeyLook::Disabled) {  // flat: no light, no shadow
        canvas.Rounded(key, radius).Fill(colors.disabled);
        const bool recess = shape.kind == KeyKind::Switch;
        canvas.Hairline(key, radius,
                        recess ? Color{0x2A3B4E, 0.8} : colors.disabled.Towards(BLACK, 0.3).At(0.8));
        return;
    }
    PaintShadow(canvas, key, radius, static_cast<int>(shape.margin) + 1, 0.55);
    canvas.Rounded(key, radius).Fill(ACCENT);
    if (look == KeyLook::Pressed) {  // lit all round, the face warm and sunk
        constexpr double RIM = 2.5;
        canvas.Rounded(key.Inside(RIM), radius - RIM + 0.5);
        canvas.FillDown(key.y, key.height,
                        {{0, colors.pressedTop.Towards(BLACK, 0.18)},
                         {0.12, colors.pressedTop},
                         {1, colors.pressedBottom}});
        return;
    }
    canvas.Rounded(key, radius);
    const Canvas::Clip clip(canvas);
    const Box face{key.x, key.y - 8, key.width, key.height + 8 - shape.litEdge};
    canvas.Rounded(face, radius);
    const Canvas::Clip faceOnly(canvas);
    canvas.Rounded(face, radius).FillDown(key.y, key.height, {{0, colors.top}, {1, colors.bottom}});
    canvas.Hairline({key.x, key.y, key.width, key.height + 10}, radius, colors.upperEdge.At(0.8));
    if (shape.kind == KeyKind::Light && key.height > 54)
        canvas.Hairline({key.x + 2, key.y + 2, key.width - 4, key.height - 4 - shape.litEdge}, radius - 2,
                        BRASS.At(0.55));
    if (look == KeyLook::Focus) canvas.Hairline(key, radius - 0.5, ACCENT, 2);
}

Color CaptionColor(Color normal, KeyLook look) {
    if (look != KeyLook::Disabled) return normal;
    unsigned rgb = 0;
    for (int shift = 16; shift >= 0; shift -= 8)
        rgb |= static_cast<unsigned>(std::max(0, int(normal.rgb >> shift & 255) - 0x97)) << shift;
    return {rgb};
}
