#include "artwork/player_screen.h"

#include <cmath>

#include "artwork/numbers.h"
#include "artwork/racetrack_cloth.h"
#include "artwork/screen_keys.h"
#include "artwork/table_cloth.h"

namespace {

constexpr Box HEADER{0, 0, 1280, 324};
constexpr Box WHEEL_WELL{16, 62, 400, 120};
constexpr Box MINIATURE_WELL{432, 18, 415, 225};
constexpr Box AMOUNTS_WELL{862, 62, 405, 180};
constexpr Box NOTICE_PLATE{16, 186, 400, 37};
constexpr Box STATUS_PLATE{0, 324, 1280, 31};
constexpr Box HISTORY_STRIP{0, 355, 1280, 80};
constexpr Box ERASER_WELL{833, 920, 76, 90};
constexpr Box CHIPS_WELL{928, 920, 344, 90};
constexpr Color CHIP_TRAY{0x0B1724};

// The ivory window that an amount stands in.
Box WindowOf(const char* label) {
    const Box text = LabelPlace(label).area;
    return {text.x - 50, text.y - 1, text.width + 58, text.height + 1};
}

void PaintWheelWindow(Canvas& canvas) {
    PaintWell(canvas, WHEEL_WELL, 8);
    {
        canvas.Rounded(WHEEL_WELL.Inside(1), 7);
        const Canvas::Clip clip(canvas);
        PaintWheel(canvas, {WHEEL_WELL.CentreX(), 316}, 240);
        canvas.Rectangle(WHEEL_WELL)
            .FillDown(WHEEL_WELL.y, WHEEL_WELL.height,
                      {{0, BLACK.At(0.1)}, {0.5, BLACK.At(0)}, {1, BLACK.At(0.45)}});
    }
    canvas.Hairline(WHEEL_WELL, 8, BRASS_QUIET);
}

void PaintHeader(Canvas& canvas) {
    PaintWalnut(canvas, HEADER);
    canvas.Rectangle({0, 320, 1280, 4}).Fill(BLACK.At(0.45));
    canvas.Text("ROULETTE", Face::Engraved, 36, BRASS_LETTERS, 100, 33, Align::Left, 7);
    PaintWheelWindow(canvas);
    PaintWell(canvas, MINIATURE_WELL, 10);
    PaintWell(canvas, AMOUNTS_WELL, 10);
    for (const char* label : {"lblCredit", "lblBet", "lblWin"}) PaintWindow(canvas, WindowOf(label));
    PaintPlate(canvas, NOTICE_PLATE, 6);
    PaintJackpotFrame(canvas);
    // Its caption reaches further than those above.
    const Box caption = LabelPlace("lblMaxWinCaption").area;
    const Box window = WindowOf("lblMaxWin");
    const double left = caption.x + caption.width + 8;
    PaintWindow(canvas, {left, window.y, window.x + window.width - left, window.height});
}

void PaintStatusPlate(Canvas& canvas) {
    canvas.Rectangle(STATUS_PLATE)
        .FillDown(STATUS_PLATE.y, STATUS_PLATE.height,
                  {{0, BRASS_PLATE.Towards(WHITE, 0.25)},
                   {0.12, BRASS_PLATE},
                   {1, BRASS_PLATE.Towards(BLACK, 0.10)}});
    const double y = STATUS_PLATE.CentreY();
    for (const auto& [from, to] : {std::pair<double, double>{24, 240}, {1256, 1040}}) {
        canvas.Rectangle({std::min(from, to), y - 0.5, std::abs(to - from), 1});
        canvas.FillAcross(from, to, {{0, BRASS_ENGRAVING.At(0)}, {1, BRASS_ENGRAVING.At(0.75)}});
        canvas.Polygon({{to - 6, y}, {to, y - 4}, {to + 6, y}, {to, y + 4}}).Fill(BRASS_ENGRAVING.At(0.75));
    }
}

}  // namespace

void PaintTimeBar(Canvas& canvas, bool full, const Box& bar) {
    constexpr Color GROOVE{0x04070B};
    const double tenth = bar.width / 10;
    canvas.Rectangle(bar).Fill(GROOVE);
    for (int i = 0; i < 10; ++i) {
        if (!full) {
            canvas.Rectangle({bar.x + tenth * i + 1, bar.y + 2, tenth - 2, bar.height - 4})
                .Fill(WHITE.At(0.10));
            continue;
        }
        canvas.Rectangle({bar.x + tenth * i + (i ? 1 : 0), bar.y, tenth - (i && i < 9 ? 2 : 1), bar.height});
        canvas.FillDown(bar.y, bar.height, {{0, {0xFFD07A}}, {0.35, ACCENT}, {1, {0xE8961B}}});
    }
}

void PaintWheel(Canvas& canvas, Point centre, double radius) {
    const double scale = radius / 240;
    const auto ring = [&](double r, Color color, double line) {
        canvas.Circle(centre.x, centre.y, r * scale).Stroke(color, line * scale);
    };
    canvas.Circle(centre.x, centre.y, radius);
    canvas.FillAround(
        centre, 204 * scale, radius,
        {{0, WALNUT_BOTTOM}, {0.15, {0x5A3A24}}, {0.5, {0x7A5234}}, {0.8, {0x4A2E1C}}, {1, WALNUT_BOTTOM}});
    ring(240, BRASS.At(0.9), 1.2);

    const size_t pockets = TRACK_SEGMENT_PLACES.size();
    const double pocket = 2 * M_PI / pockets;
    for (size_t i = 0; i < pockets; ++i) {
        const double from = -M_PI / 2 + (i - 0.5) * pocket;
        const Color color = PaintOf(TRACK_SEGMENT_PLACES[i].button).small.Towards(BLACK, 0.08);
        canvas.RingSector(centre.x, centre.y, 175.5 * scale, 203.5 * scale, from, from + pocket).Fill(color);
        canvas.RingSector(centre.x, centre.y, 145 * scale, 176 * scale, from, from + pocket);
        canvas.Fill(color.Towards(BLACK, 0.45));
    }
    for (size_t i = 0; i < pockets; ++i) {
        const double angle = -M_PI / 2 + (i - 0.5) * pocket;
        const Point along{std::cos(angle) * scale, std::sin(angle) * scale};
        canvas.Line({{centre.x + 146 * along.x, centre.y + 146 * along.y},
                     {centre.x + 203 * along.x, centre.y + 203 * along.y}});
        canvas.Stroke(BRASS.At(0.8), 1.4 * scale);
    }
    ring(204, BRASS_LETTERS.At(0.9), 2);
    for (int i = 0; i < 16; ++i) {
        const Canvas::Moved moved(canvas, centre.x, centre.y);
        cairo_rotate(canvas.Context(), i * M_PI / 8);
        cairo_scale(canvas.Context(), scale, scale);
        canvas.Polygon({{0, -230}, {3.2, -222}, {0, -214}, {-3.2, -222}}).Fill(BRASS_LETTERS.At(0.85));
    }
    ring(175.5, BRASS.At(0.8), 1);

    canvas.Circle(centre.x, centre.y, 145 * scale);
    canvas.FillAround({centre.x, centre.y - 30 * scale}, 20 * scale, 150 * scale,
                      {{0, {0x6B4830}}, {1, {0x2E1C12}}});
    ring(146, BRASS.At(0.9), 2);
    // The turret in the middle.
    ring(96, BRASS.At(0.5), 1.2);
    for (int i = 0; i < 4; ++i) {
        const Canvas::Moved moved(canvas, centre.x, centre.y);
        cairo_rotate(canvas.Context(), M_PI / 4 + i * M_PI / 2);
        cairo_scale(canvas.Context(), scale, scale);
        canvas.Polygon({{-4, 0}, {-2.5, -62}, {2.5, -62}, {4, 0}}).Fill(BRASS);
        canvas.Circle(0, -64, 7).Fill(BRASS_LETTERS);
    }
    canvas.Circle(centre.x, centre.y, 24 * scale);
    canvas.FillAround({centre.x, centre.y - 8 * scale}, 2 * scale, 26 * scale,
                      {{0, {0xF3E2B8}}, {1, {0x8C6F40}}});
    ring(24, BRASS_ENGRAVING.At(0.7), 1);
}

void PaintJackpotFrame(Canvas& canvas) {
    PaintWell(canvas, PictureArea("jackpotPanel"), 10);
}

void PaintPlayerScreen(Canvas& canvas, TScreenView view, SkinLook look) {
    PaintCloth(canvas, {0, 434, 1280, 590});
    PaintHeader(canvas);
    PaintStatusPlate(canvas);
    canvas.Rectangle(HISTORY_STRIP).Fill(LACQUER);
    PaintTimeBar(canvas, look == SkinLook::Normal);
    if (view == TScreenView::Table)
        PaintTable(canvas, look);
    else
        PaintRacetrack(canvas, look);
    PaintWell(canvas, ERASER_WELL, 12, CHIP_TRAY);
    PaintWell(canvas, CHIPS_WELL, 12, CHIP_TRAY);
    PaintScreenKeys(canvas, look, view);
}
