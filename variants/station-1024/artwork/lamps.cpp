#include "variants/station-1024/artwork/lamps.h"

#include <cmath>

#include "artwork/numbers.h"
#include "station/game/bets/bet_cells.h"
#include "variants/station-1024/artwork/subjects.h"
#include "variants/station-1024/panel_places.h"

namespace screen1024 {
namespace {

constexpr double RIM = 137, POCKETS_OUTSIDE = 129, POCKETS_INSIDE = 101, CONE = 86;
constexpr Color COVERED{0xFFF3D0};

struct Pocket {
    int number;
    double from, to;
};

Pocket PocketAt(int index, bool doubleZero) {
    const double step = 2 * M_PI / Racetrack(doubleZero).pockets.size();
    const double from = -M_PI / 2 + (index - 0.5) * step;
    return {BetCells(doubleZero).NumberAtWheelIndex(index), from, from + step};
}

Canvas& Sector(Canvas& canvas, const Pocket& pocket, double inner, double outer) {
    return canvas.RingSector(WHEEL_CENTRE.x, WHEEL_CENTRE.y, inner, outer, pocket.from, pocket.to);
}

}  // namespace

void PaintStartWheel(Canvas& canvas, bool doubleZero) {
    const auto circle = [&](double radius) -> Canvas& {
        return canvas.Circle(WHEEL_CENTRE.x, WHEEL_CENTRE.y, radius);
    };
    circle(RIM).FillAround(WHEEL_CENTRE, POCKETS_OUTSIDE, RIM,
                           {{0, {0x4A2E1C}}, {0.5, {0x7A5234}}, {1, {0x2E1C12}}});
    for (size_t i = 0; i < Racetrack(doubleZero).pockets.size(); ++i) {
        const Pocket pocket = PocketAt(static_cast<int>(i), doubleZero);
        const Color color = PaintOf(pocket.number).small;
        Sector(canvas, pocket, POCKETS_INSIDE, POCKETS_OUTSIDE).Fill(color);
        Sector(canvas, pocket, CONE, POCKETS_INSIDE).Fill(color.Towards(BLACK, 0.5));
        Sector(canvas, pocket, CONE, POCKETS_OUTSIDE).Stroke(BRASS.At(0.55), 0.9);
    }
    circle(CONE).FillAround({WHEEL_CENTRE.x, WHEEL_CENTRE.y - 16}, 50, 100,
                            {{0, {0x6B4830}}, {1, {0x2E1C12}}});
    circle(START_KEY_RADIUS + 1).Fill(LACQUER_EDGE);
    for (const double radius : {RIM, POCKETS_INSIDE - 0.5, CONE}) circle(radius).Stroke(BRASS.At(0.9), 1.2);
    circle(POCKETS_OUTSIDE + 0.5).Stroke(BRASS_LETTERS.At(0.9), 1.4);
}

// The running light is a ball in the pocket below its number.
void PaintLamp(Canvas& canvas, int lamp, int look) {
    const Pocket pocket = PocketAt(lamp, true);
    const NumberPaint& paint = PaintOf(pocket.number);
    const auto at = [&](double radius) {
        const double angle = (pocket.from + pocket.to) / 2;
        return Point{WHEEL_CENTRE.x + radius * std::cos(angle), WHEEL_CENTRE.y + radius * std::sin(angle)};
    };
    const Point numeral = at((POCKETS_INSIDE + POCKETS_OUTSIDE) / 2 + 1);
    if (look != LAMP_IDLE) {
        Sector(canvas, pocket, POCKETS_INSIDE, POCKETS_OUTSIDE).KeepPath();
        canvas.Fill(look == LAMP_COVERED ? COVERED : WON_FIELD);
        canvas.Stroke(BRASS_QUIET, 0.9);
    }
    if (look == LAMP_RUNNING) {
        const Point ball = at((CONE + POCKETS_INSIDE) / 2 - 0.5);
        canvas.Circle(ball.x, ball.y, 7.5).Fill(OUTLINE);
        canvas.Circle(ball.x, ball.y, 6.5)
            .FillAround({ball.x - 1, ball.y - 2}, 1, 8, {{0, WON_FIELD}, {1, DISPLAY_SHADE}});
    }
    const Color ink = look == LAMP_IDLE ? NUMERAL : look == LAMP_COVERED ? INK : paint.bottom;
    canvas.Text(NumberCaption(pocket.number), Face::Condensed, 15, ink, numeral.x, numeral.y);
}

Pictures LampPictures() {
    Pictures pictures;
    for (int lamp = 0; lamp < NUMBERS; ++lamp)
        for (int look = 0; look < LAMP_LOOKS; ++look)
            pictures.push_back(
                {LampFile(lamp, look), LIGHTS.width, LIGHTS.height, Cut::Soft, [=](Canvas& canvas) {
                     const Canvas::Moved toScreen(canvas, -LIGHTS.x, -LIGHTS.y);
                     PaintLamp(canvas, lamp, look);
                 }});
    return pictures;
}

}  // namespace screen1024
