#include <algorithm>
#include <cmath>

#include "artwork/track_ring.h"
#include "variants/station-1024/artwork/board_cloth.h"
#include "variants/station-1024/artwork/wheel_parts.h"
#include "variants/station-1024/board_places.h"

namespace screen1024 {
namespace {

constexpr double NUMERAL_SIZE = 24;
constexpr double NUMERAL_WIDTH = 26, NUMERAL_HEIGHT = 17;  // of two digits
constexpr double NAME_SIZE = 22;
constexpr double LINE = 2;
constexpr double FRAME = 4;
constexpr double STRAY = 4;  // two outlines this close mean one line

TrackRing MakeRing(bool doubleZero) {
    std::vector<TrackRing::Segment> segments;
    for (const TPocketPlace& pocket : Racetrack(doubleZero).pockets)
        segments.push_back({pocket.number, pocket.shape});
    return {std::move(segments), {250, 440, 520, 90}, 118};
}

std::vector<Point> Corners(const TScreenPolygon& shape) {
    std::vector<Point> corners;
    for (const TScreenPoint& corner : shape) corners.push_back(At(corner));
    return corners;
}

Point Between(Point a, Point b, double part) {
    return {a.x + (b.x - a.x) * part, a.y + (b.y - a.y) * part};
}

bool IsOnOutline(Point point, const TScreenPolygon& shape) {
    for (size_t i = 0; i < shape.size(); ++i) {
        const Point a = At(shape[i]), b = At(shape[(i + 1) % shape.size()]);
        const double along =
            ((point.x - a.x) * (b.x - a.x) + (point.y - a.y) * (b.y - a.y)) / std::pow(Distance(a, b), 2);
        if (Distance(point, Between(a, b, std::clamp(along, 0.0, 1.0))) < STRAY) return true;
    }
    return false;
}

// The line between two sectors. Their other edges lie under the ring's.
void PaintBorder(Canvas& canvas, const TScreenPolygon& shape, const TScreenPolygon& other) {
    cairo_save(canvas.Context());
    cairo_set_line_cap(canvas.Context(), CAIRO_LINE_CAP_ROUND);
    for (size_t i = 0; i < shape.size(); ++i) {
        Point a = At(shape[i]), b = At(shape[(i + 1) % shape.size()]);
        if (!IsOnOutline(Between(a, b, 0.5), other)) continue;
        if (std::abs(a.y - b.y) == 1) a.y = b.y = std::min(a.y, b.y);
        if (std::abs(a.x - b.x) == 1) a.x = b.x = std::max(a.x, b.x);
        canvas.Line({a, b});
    }
    canvas.Stroke(CLOTH_LINE, LINE);
    cairo_restore(canvas.Context());
}

// Half way down the sector, on a line that crosses it only once.
Point NamePlace(const TSectorPlace& sector, bool doubleZero) {
    const double x = doubleZero ? 512
                     : sector.button == BUTTON_TRACK_ZERO_GAME || sector.button == BUTTON_TRACK_BIG_SERIES
                         ? 457
                         : 540;
    double top = 1e9, bottom = 0;
    for (size_t i = 0; i < sector.shape.size(); ++i) {
        const Point a = At(sector.shape[i]), b = At(sector.shape[(i + 1) % sector.shape.size()]);
        if ((a.x < x) == (b.x < x)) continue;
        top = std::min(top, a.y);
        bottom = std::max(bottom, a.y);
    }
    return {x, (top + bottom) / 2};
}

void PaintSector(Canvas& canvas, const TSectorPlace& sector, bool doubleZero, SkinLook look) {
    const std::vector<Point> outline = Corners(sector.shape);
    const bool isRaised = sector.button == BUTTON_TRACK_BIG_SERIES || sector.button == BUTTON_TRACK_SERIE_58;
    canvas.Polygon(outline).Fill(isRaised ? WHITE.At(0.06) : BLACK.At(0.16));
    if (look == SkinLook::Hover) {
        canvas.Polygon(outline);
        const Canvas::Clip clip(canvas);
        canvas.Polygon(outline).KeepPath();
        canvas.Fill(WHITE.At(0.12));
        canvas.Stroke(ACCENT, 2 * FRAME + LINE);
    }
    const Point place = NamePlace(sector, doubleZero);
    for (const WheelPart& part : WheelParts(doubleZero))
        if (part.sector == sector.button)
            canvas.Text(
                part.name + std::string(doubleZero && sector.button != BUTTON_TRACK_ORPHANS ? " GAME" : ""),
                Face::Heavy, NAME_SIZE, NUMERAL, place.x, place.y, Align::Centre, 2);
}

void PaintSectors(Canvas& canvas, bool doubleZero, SkinLook look) {
    const TPlaces<TSectorPlace>& sectors = Racetrack(doubleZero).sectors;
    for (const TSectorPlace& sector : sectors) PaintSector(canvas, sector, doubleZero, look);
    for (size_t i = 0; i < sectors.size(); ++i)
        for (size_t before = 0; before < i; ++before)
            PaintBorder(canvas, sectors[i].shape, sectors[before].shape);
}

// Just inside the chip at the outer edge.
Point NumeralPlace(const TPocketPlace& pocket, const TrackRing::Joint& axis) {
    const double length = Distance(axis.outer, axis.inner);
    const Point inwards{(axis.inner.x - axis.outer.x) / length, (axis.inner.y - axis.outer.y) / length};
    const Point corner = At(pocket.plain.touch[0]);
    const double chip = (corner.x + pocket.plain.chip.x - axis.outer.x) * inwards.x +
                        (corner.y + pocket.plain.chip.y - axis.outer.y) * inwards.y;
    const double half = (NUMERAL_WIDTH * std::abs(inwards.x) + NUMERAL_HEIGHT * std::abs(inwards.y)) / 2;
    const double place = std::min(chip + CHIP_SIZE / 2.0 + half, length - half - LINE);
    return Between(axis.outer, axis.inner, place / length);
}

}  // namespace

void PaintRacetrack(Canvas& canvas, bool doubleZero, SkinLook look) {
    static const TrackRing rings[] = {MakeRing(false), MakeRing(true)};
    const TrackRing& ring = rings[doubleZero];
    PaintSectors(canvas, doubleZero, look);
    ring.Paint(canvas, look);
    for (size_t i = 0; i < ring.Count(); ++i) {
        const TPocketPlace& pocket = Racetrack(doubleZero).pockets[i];
        ring.PaintNumeral(canvas, i, NUMERAL_SIZE, NumeralPlace(pocket, ring.Axis(i)), look);
    }
}

}  // namespace screen1024
