#include <algorithm>
#include <cmath>

#include "artwork/materials.h"
#include "artwork/numbers.h"
#include "artwork/picture.h"
#include "artwork/player_screen.h"
#include "station/screen/player_screen_places.h"

// Small pictures of the racetrack and of the table on which the covered numbers light up.

namespace {

constexpr Box WELL{15, 18, 415, 225};  // in the miniature
constexpr Color LIT{0xFFF3D0};
constexpr Color GAP{0x0A121C};

using PaintMiniatureNumber = void (*)(Canvas&, int number, bool lit);

// An oval of 38 tiles, the zero at the top.
class Oval {
public:
    static constexpr double THICKNESS = 23;

    Point At(double length, double outwards = 0) const {
        length = std::fmod(length + Around(), Around());
        const double half = STRAIGHT / 2, bend = M_PI * RADIUS;
        if (length < half) return {CENTRE_X + length, TOP - outwards};
        if (length -= half; length < bend) return OnBend(1, length / RADIUS - M_PI / 2, outwards);
        if (length -= bend; length < STRAIGHT) return {CENTRE_X + half - length, TOP + 2 * RADIUS + outwards};
        if (length -= STRAIGHT; length < bend) return OnBend(-1, length / RADIUS + M_PI / 2, outwards);
        return {CENTRE_X - half + length - bend, TOP - outwards};
    }

    std::vector<Point> Tile(size_t place) const {
        constexpr int PARTS = 6;
        const double step = Around() / TRACK_SEGMENT_PLACES.size();
        std::vector<Point> corners;
        for (int i = 0; i <= PARTS; ++i)
            corners.push_back(At(step * (place - 0.5 + double(i) / PARTS), THICKNESS / 2));
        for (int i = PARTS; i >= 0; --i)
            corners.push_back(At(step * (place - 0.5 + double(i) / PARTS), -THICKNESS / 2));
        return corners;
    }
    Point Middle(size_t place) const { return At(Around() / TRACK_SEGMENT_PLACES.size() * place); }

private:
    static constexpr double CENTRE_X = 222.5;
    static constexpr double TOP = 57;
    static constexpr double RADIUS = 74;
    static constexpr double STRAIGHT = 192;

    static double Around() { return 2 * STRAIGHT + 2 * M_PI * RADIUS; }
    static Point OnBend(int side, double angle, double outwards) {
        return {CENTRE_X + side * STRAIGHT / 2 + (RADIUS + outwards) * std::cos(angle),
                TOP + RADIUS + (RADIUS + outwards) * std::sin(angle)};
    }
};

void PaintTrackNumber(Canvas& canvas, int number, bool lit) {
    const Oval oval;
    const auto segment =
        std::find_if(TRACK_SEGMENT_PLACES.begin(), TRACK_SEGMENT_PLACES.end(),
                     [&](const TTrackSegmentPlace& place) { return place.button == number; });
    const size_t place = segment - TRACK_SEGMENT_PLACES.begin();
    canvas.Polygon(oval.Tile(place)).KeepPath();
    canvas.Fill(lit ? LIT : PaintOf(number).small);
    canvas.Stroke(GAP, 1.6);
    const Point middle = oval.Middle(place);
    canvas.Text(NumberCaption(number), Face::Condensed, 13.5, lit ? INK : Color{0xE9E0CC}, middle.x,
                middle.y);
}

constexpr double CELL_WIDTH = 28.8;
constexpr double CELL_HEIGHT = 42;
constexpr double TABLE_LEFT = 222.5 - 7 * CELL_WIDTH;
constexpr double TABLE_TOP = 58;

void PaintCell(Canvas& canvas, const Box& cell, Color color) {
    const double left = std::round(cell.x), right = std::round(cell.Right());
    canvas.Rounded(Box{left, cell.y, right - left, cell.height}.Inside(1), 2).Fill(color);
}

void PaintTableNumber(Canvas& canvas, int number, bool lit) {
    Box cell{TABLE_LEFT, TABLE_TOP, CELL_WIDTH, CELL_HEIGHT * 1.5};
    if (number == 0) cell.y += CELL_HEIGHT * 1.5;
    if (number > 0 && number < NUMBER_DOUBLE_ZERO)
        cell = {TABLE_LEFT + CELL_WIDTH * (1 + (number - 1) / 3),
                TABLE_TOP + CELL_HEIGHT * (2 - (number - 1) % 3), CELL_WIDTH, CELL_HEIGHT};
    PaintCell(canvas, cell, lit ? LIT : PaintOf(number).small);
    canvas.Text(NumberCaption(number), Face::Condensed, 17, lit ? INK : Color{0xE9E0CC}, cell.CentreX(),
                cell.CentreY());
}

// Columns and dozens are only hinted at: they have no lights.
void PaintOutsideBets(Canvas& canvas) {
    const Color faint = WHITE.At(0.07);
    for (int row = 0; row < 3; ++row)
        PaintCell(canvas,
                  {TABLE_LEFT + CELL_WIDTH * 13, TABLE_TOP + CELL_HEIGHT * row, CELL_WIDTH, CELL_HEIGHT},
                  faint);
    for (int dozen = 0; dozen < 3; ++dozen)
        PaintCell(
            canvas,
            {TABLE_LEFT + CELL_WIDTH * (1 + 4 * dozen), TABLE_TOP + 3 * CELL_HEIGHT, 4 * CELL_WIDTH, 20},
            faint);
}

void PaintBackground(Canvas& canvas, PaintMiniatureNumber paintNumber) {
    const TScreenArea& area = PictureArea("miniTrack");
    {
        const Canvas::Moved toScreen(canvas, -area.x, -area.y);
        PaintWalnut(canvas, area);
        PaintJackpotFrame(canvas);  // its corner lies below the miniature
    }
    PaintWell(canvas, WELL, 10);
    for (int number = 0; number <= NUMBER_DOUBLE_ZERO; ++number) paintNumber(canvas, number, false);
}

// A light is as large as needed to reach its number from the corner where the program puts all of them.
void AddMiniature(Pictures& pictures, const std::string& folder, PaintMiniatureNumber paintNumber,
                  Point corner, std::function<Point(int number)> farCorner) {
    for (int number = 0; number <= NUMBER_DOUBLE_ZERO; ++number) {
        const Point far = farCorner(number);
        pictures.push_back({folder + "/MiniLight_" + std::to_string(number) + ".png",
                            static_cast<int>(std::ceil(far.x - corner.x)),
                            static_cast<int>(std::ceil(far.y - corner.y)), Cut::Magenta, [=](Canvas& canvas) {
                                const Canvas::Moved moved(canvas, -corner.x, -corner.y);
                                paintNumber(canvas, number, true);
                            }});
    }
}

Point FarCornerOnTrack(int number) {
    Point far;
    for (size_t place = 0; place < TRACK_SEGMENT_PLACES.size(); ++place)
        if (TRACK_SEGMENT_PLACES[place].button == number)
            for (const Point& corner : Oval().Tile(place))
                far = {std::max(far.x, corner.x + 1), std::max(far.y, corner.y + 1)};
    return far;
}

Point FarCornerOnTable(int number) {
    if (number == NUMBER_DOUBLE_ZERO) return {TABLE_LEFT + CELL_WIDTH, TABLE_TOP + CELL_HEIGHT * 1.5};
    if (number == 0) return {TABLE_LEFT + CELL_WIDTH, TABLE_TOP + CELL_HEIGHT * 3};
    return {TABLE_LEFT + CELL_WIDTH * (2 + (number - 1) / 3),
            TABLE_TOP + CELL_HEIGHT * (3 - (number - 1) % 3)};
}

}  // namespace

Pictures Miniatures() {
    const TScreenArea& area = PictureArea("miniTrack");
    Pictures pictures;
    pictures.push_back({"00MiniTrack/Background.png", area.width, area.height, Cut::None,
                        [](Canvas& canvas) { PaintBackground(canvas, PaintTrackNumber); }});
    pictures.push_back({"00MiniTable/Background.png", area.width, area.height, Cut::None, [](Canvas& canvas) {
                            PaintBackground(canvas, PaintTableNumber);
                            PaintOutsideBets(canvas);
                        }});
    AddMiniature(pictures, "00MiniTrack", PaintTrackNumber, {41, 45}, FarCornerOnTrack);
    AddMiniature(pictures, "00MiniTable", PaintTableNumber, {4, 36}, FarCornerOnTable);
    return pictures;
}
