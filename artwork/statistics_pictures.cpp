#include "artwork/statistics_pictures.h"

#include <cmath>

#include "artwork/common_pictures.h"
#include "artwork/icons.h"
#include "artwork/materials.h"
#include "artwork/numbers.h"
#include "station/game/bets/bet_cells.h"

namespace {

constexpr Color HOT{0x98231F};
constexpr Color COLD{0x2F4967};

void PaintRim(Canvas& canvas, Point centre, double inner, double outer) {
    for (int i = 6; i > 0; --i) canvas.Circle(centre.x, centre.y + 2, outer + i).Fill(BLACK.At(0.07));
    canvas.Circle(centre.x, centre.y, outer).Stroke(BRASS, 2.4);  // half of it stays
    canvas.Circle(centre.x, centre.y, outer);
    canvas.FillAround(centre, inner, outer,
                      {{0, WALNUT_BOTTOM}, {0.25, {0x5A3A24}}, {0.6, {0x7A5234}}, {1, {0x4A2E1C}}});
}

// The numbers around the spikes that the program draws, in the order of the wheel from the top.
void PaintNumberRing(Canvas& canvas, const TStatisticsPlaces& places, bool doubleZero) {
    const TBetCells& wheel = BetCells(doubleZero);
    const int pockets = doubleZero ? NUMBERS : NUMBERS - 1;
    const Box circle = places.circle;
    const double x = circle.CentreX(), y = circle.CentreY();
    const double inner = circle.width / 2 - 1;  // the longest spike just fits in
    const double outer = inner + places.numberRing;
    const double pocket = 2 * M_PI / pockets;
    if (places.rim) PaintRim(canvas, {x, y}, outer, outer + places.rim);
    canvas.Circle(x, y, outer).Fill(LACQUER);
    for (int i = 0; i < pockets; ++i) {
        const int number = wheel.NumberAtWheelIndex(wheel.WheelIndex(0) + i);
        const double from = -M_PI / 2 + (i - 0.5) * pocket;
        canvas.RingSector(x, y, inner, outer, from, from + pocket).Fill(PaintOf(number).small);
        const Canvas::Moved toPocket(canvas, x, y);
        cairo_rotate(canvas.Context(), i * pocket);
        canvas.Text(NumberCaption(number), Face::Condensed, 16, NUMERAL, 0, -(inner + outer) / 2);
    }
    canvas.Circle(x, y, inner).Stroke(BRASS, 1);
    canvas.Circle(x, y, outer).Stroke(BRASS, places.rim ? 1 : 2);
}

// More often, or less often.
void PaintTrend(Canvas& canvas, const TNumbersPlace& numbers, bool up) {
    const Box row = numbers.area;
    const double y = row.CentreY() + 3, tip = up ? -11 : 11;
    for (const double x : {row.x - 34, row.Right() + 34}) {
        if (x > Box(numbers.frame).Right()) continue;
        canvas.Polygon({{x, y + tip}, {x + 12, y - tip}, {x - 12, y - tip}})
            .Fill(up ? HOT.Towards(WHITE, 0.25) : COLD.Towards(WHITE, 0.35));
    }
}

void PaintWindowOfNumbers(Canvas& canvas, const TStatisticsPlaces& places, bool doubleZero) {
    for (const TNumbersPlace* numbers : {&places.history, &places.hot, &places.cold})
        PaintWell(canvas, numbers->frame, 10);
    PaintNumberRing(canvas, places, doubleZero);
    PaintTrend(canvas, places.hot, true);
    PaintTrend(canvas, places.cold, false);
    PaintWell(canvas, places.closeKeyFrame, 12);
    const Box close = Box(places.closeKeyFrame).Inside(STATISTICS_KEY_INSIDE_FRAME);
    PaintKey(canvas, close, {}, KeyLook::Normal);
    PaintIcon(canvas, Icon::Close, close.CentreX(), close.CentreY(), LIGHT_CAPTION);
}

// The lines stand closer than the tiles are wide, so these have empty edges.
void PaintSmallTile(Canvas& canvas, TNumberColor color) {
    const Box tile{3, 6, 30, 24};
    canvas.Rounded(tile, 4).Fill(PaintOf(color).tile);
    canvas.Hairline(tile, 4, WHITE.At(color == TNumberColor::Black ? 0.22 : 0.14));
}

void PaintNewestTile(Canvas& canvas, TNumberColor color) {
    const Box tile{1, 1, double(canvas.Width()) - 2, double(canvas.Height()) - 2};
    canvas.Rounded(tile, 5).Fill(PaintOf(color).tile);
    canvas.Hairline(tile, 5, DISPLAY, 2);
}

}  // namespace

Picture StatisticsWindow(const TScreenArea& window, const TStatisticsPlaces& places, bool doubleZero,
                         bool isOnCloth) {
    return {doubleZero ? "00_StatisticsWindow.png" : "StatisticsWindow.png", window.width, window.height,
            Cut::Magenta, [=](Canvas& canvas) {
                if (isOnCloth) {
                    const Canvas::Moved toScreen(canvas, -window.x, -window.y);
                    PaintCloth(canvas, window);
                    PaintName(canvas, {1030, window.y + 445.0}, 44);
                } else {
                    PaintWholePanel(canvas);
                }
                PaintWindowOfNumbers(canvas, places, doubleZero);
            }};
}

Pictures StatisticsTiles() {
    Pictures pictures;
    constexpr struct {
        const char* name;
        TNumberColor color;
    } colors[] = {{"Blk", TNumberColor::Black}, {"Red", TNumberColor::Red}, {"Grn", TNumberColor::Green}};
    for (const auto& [name, color] : colors) {
        pictures.push_back({std::string(name) + "Num.png", 36, 36, Cut::Soft,
                            [color = color](Canvas& canvas) { PaintSmallTile(canvas, color); }});
        pictures.push_back({std::string(name) + "NumL.png", 60, 36, Cut::Soft,
                            [color = color](Canvas& canvas) { PaintNewestTile(canvas, color); }});
    }
    return pictures;
}

Pictures StatisticsPictures() {
    Pictures pictures = StatisticsTiles();
    pictures.push_back(StatisticsWindow(PictureArea("statisticsWindow"), LARGE_STATISTICS, true, true));
    return pictures;
}
