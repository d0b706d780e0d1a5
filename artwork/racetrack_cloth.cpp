#include "artwork/racetrack_cloth.h"

#include <algorithm>
#include <cmath>

#include "artwork/numbers.h"
#include "station/screen/player_screen_places.h"

namespace {

constexpr double NUMERAL_SIZE = 25;
constexpr double FRAME = 5;
constexpr double LINE = 2;

double Distance(Point a, Point b) {
    return std::hypot(a.x - b.x, a.y - b.y);
}
Point Middle(Point a, Point b) {
    return {(a.x + b.x) / 2, (a.y + b.y) / 2};
}
Point At(const TScreenPoint& point) {
    return {double(point.x), double(point.y)};
}

// Beyond the end of a line from a to b.
Point Beyond(Point a, Point b, double distance) {
    const double length = Distance(a, b);
    return {b.x + (b.x - a.x) * distance / length, b.y + (b.y - a.y) * distance / length};
}

// A corner of a segment lies on the inner or on the outer edge of the track.
bool OnInnerEdge(Point point) {
    const double axisX = std::clamp(point.x, 377.0, 893.0);
    return std::hypot(point.x - axisX, point.y - 673) < 180;
}

// The line between a segment and the next one.
struct Joint {
    Point outer;
    Point inner;
};

// The nearest pair of corners that two segments have on that edge.
Point SharedCorner(const TScreenPolygon& a, const TScreenPolygon& b, bool inner) {
    double nearest = 1e9;
    Point corner;
    for (const TScreenPoint& p : a)
        for (const TScreenPoint& q : b) {
            if (OnInnerEdge(At(p)) != inner || OnInnerEdge(At(q)) != inner) continue;
            if (const double distance = Distance(At(p), At(q)); distance < nearest) {
                nearest = distance;
                corner = Middle(At(p), At(q));
            }
        }
    return corner;
}

// One even curve through corners that wander by a pixel or two.
std::vector<Point> Smoothed(const std::vector<Point>& corners) {
    constexpr double STEP = 4, WIDTH = 17;
    std::vector<Point> dense;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Point a = corners[i], b = corners[(i + 1) % corners.size()];
        const int parts = std::max(1, static_cast<int>(std::lround(Distance(a, b) / STEP)));
        for (int part = 0; part < parts; ++part)
            dense.push_back({a.x + (b.x - a.x) * part / parts, a.y + (b.y - a.y) * part / parts});
    }
    const int reach = static_cast<int>(3 * WIDTH / STEP);
    const int count = static_cast<int>(dense.size());
    std::vector<Point> curve(dense.size());
    for (int i = 0; i < count; ++i) {
        double sum = 0;
        for (int j = -reach; j <= reach; ++j) {
            const double weight = std::exp(-0.5 * (j * STEP / WIDTH) * (j * STEP / WIDTH));
            const Point& point = dense[(i + j + count) % count];
            curve[i].x += weight * point.x;
            curve[i].y += weight * point.y;
            sum += weight;
        }
        curve[i].x /= sum;
        curve[i].y /= sum;
    }
    return curve;
}

struct Track {
    std::vector<Joint> joints;  // the one after each segment
    std::vector<Point> outerEdge;
    std::vector<Point> innerEdge;

    Track() {
        const size_t count = TRACK_SEGMENT_PLACES.size();
        for (size_t i = 0; i < count; ++i) {
            const TScreenPolygon& shape = TRACK_SEGMENT_PLACES[i].shape;
            const TScreenPolygon& next = TRACK_SEGMENT_PLACES[(i + 1) % count].shape;
            joints.push_back({SharedCorner(shape, next, false), SharedCorner(shape, next, true)});
        }
        std::vector<Point> outer, inner;
        for (size_t i = 0; i < count; ++i) {
            const Joint& before = joints[(i + count - 1) % count];
            outer.push_back(before.outer);
            inner.push_back(before.inner);
            for (const TScreenPoint& place : TRACK_SEGMENT_PLACES[i].shape) {
                const Point corner = At(place);
                const bool isInner = OnInnerEdge(corner);
                const Point a = isInner ? before.inner : before.outer;
                const Point b = isInner ? joints[i].inner : joints[i].outer;
                if (std::min(Distance(corner, a), Distance(corner, b)) > 9)
                    (isInner ? inner : outer).push_back(corner);
            }
        }
        outerEdge = Smoothed(outer);
        innerEdge = Smoothed(inner);
    }
};

void PaintSegment(Canvas& canvas, const Track& track, size_t segment, SkinLook look) {
    const size_t count = track.joints.size();
    const Joint& before = track.joints[(segment + count - 1) % count];
    const Joint& after = track.joints[segment];
    const NumberPaint& paint = PaintOf(TRACK_SEGMENT_PLACES[segment].button);
    canvas.Polygon({Beyond(before.inner, before.outer, 12), Beyond(after.inner, after.outer, 12),
                    Beyond(after.outer, after.inner, 12), Beyond(before.outer, before.inner, 12)});
    const Canvas::Clip clip(canvas);
    const bool won = look == SkinLook::DisableWin;
    canvas.Rectangle({0, 0, 1280, 1024}).Fill(won ? WON_FIELD : paint.bottom);
    if (look == SkinLook::Normal) return;

    const Color frame = won ? paint.bottom : ACCENT;
    if (!won) canvas.Rectangle({0, 0, 1280, 1024}).Fill(WHITE.At(0.12));
    for (const Joint& joint : {before, after})
        canvas.Line({Beyond(joint.inner, joint.outer, 12), Beyond(joint.outer, joint.inner, 12)})
            .Stroke(frame, 2 * FRAME + LINE);
    canvas.Polygon(track.outerEdge).Polygon(track.innerEdge).Stroke(frame, 2 * FRAME + LINE);
}

// Upright, just inside the place of the chip.
void PaintNumeral(Canvas& canvas, const Track& track, size_t segment, SkinLook look) {
    const TTrackSegmentPlace& place = TRACK_SEGMENT_PLACES[segment];
    const size_t count = track.joints.size();
    const Point chip{place.chip.x + BOARD_CHIP_SIZE / 2.0, place.chip.y + BOARD_CHIP_SIZE / 2.0};
    const Point inside =
        Middle(track.joints[(segment + count - 1) % count].inner, track.joints[segment].inner);
    const double length = Distance(chip, inside);
    const double x = (inside.x - chip.x) / length;
    const double y = (inside.y - chip.y) / length;
    const double distance = 21 + 17 * std::abs(x) + 3 * std::abs(y);
    const NumberPaint& paint = PaintOf(place.button);
    canvas.Text(NumberCaption(place.button), paint.numeral, NUMERAL_SIZE,
                look == SkinLook::DisableWin ? paint.bottom : NUMERAL, chip.x + x * distance,
                chip.y + y * distance);
}

}  // namespace

void PaintRacetrack(Canvas& canvas, SkinLook look) {
    static const Track track;
    canvas.Polygon(track.innerEdge).Fill(CLOTH_RIM.At(0.55));
    {
        cairo_set_fill_rule(canvas.Context(), CAIRO_FILL_RULE_EVEN_ODD);
        canvas.Polygon(track.outerEdge).Polygon(track.innerEdge);
        const Canvas::Clip ring(canvas);
        cairo_set_fill_rule(canvas.Context(), CAIRO_FILL_RULE_WINDING);
        for (size_t i = 0; i < track.joints.size(); ++i) PaintSegment(canvas, track, i, look);
        for (const Joint& joint : track.joints)
            canvas.Line({Beyond(joint.inner, joint.outer, 9), Beyond(joint.outer, joint.inner, 9)})
                .Stroke(CLOTH_LINE, LINE);
    }
    cairo_set_fill_rule(canvas.Context(), CAIRO_FILL_RULE_WINDING);
    for (const auto* edge : {&track.outerEdge, &track.innerEdge})
        canvas.Polygon(*edge).Stroke(CLOTH_LINE, 2.4);
    for (size_t i = 0; i < track.joints.size(); ++i) PaintNumeral(canvas, track, i, look);
}
