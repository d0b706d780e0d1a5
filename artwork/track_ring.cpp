#include "artwork/track_ring.h"

#include <algorithm>
#include <cmath>

#include "artwork/numbers.h"

double Distance(Point a, Point b) {
    return std::hypot(a.x - b.x, a.y - b.y);
}

namespace {

constexpr double FRAME = 5;
constexpr double LINE = 2;

Point Middle(Point a, Point b) {
    return {(a.x + b.x) / 2, (a.y + b.y) / 2};
}

// Beyond the end of a line from a to b.
Point Beyond(Point a, Point b, double distance) {
    const double length = Distance(a, b);
    return {b.x + (b.x - a.x) * distance / length, b.y + (b.y - a.y) * distance / length};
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

}  // namespace

TrackRing::TrackRing(std::vector<Segment> clockwise, const Box& core, double reach)
    : segments(std::move(clockwise)), core(core), reach(reach) {
    const size_t count = segments.size();
    for (size_t i = 0; i < count; ++i) {
        const TScreenPolygon& shape = segments[i].shape;
        const TScreenPolygon& next = segments[(i + 1) % count].shape;
        joints.push_back({SharedCorner(shape, next, false), SharedCorner(shape, next, true)});
    }
    std::vector<Point> outer, inner;
    for (size_t i = 0; i < count; ++i) {
        const Joint& before = JointBefore(i);
        outer.push_back(before.outer);
        inner.push_back(before.inner);
        for (const TScreenPoint& place : segments[i].shape) {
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

bool TrackRing::OnInnerEdge(Point point) const {
    return Distance(point, {std::clamp(point.x, core.x, core.Right()),
                            std::clamp(point.y, core.y, core.Bottom())}) < reach;
}

// The nearest pair of corners that two segments have on that edge.
Point TrackRing::SharedCorner(const TScreenPolygon& a, const TScreenPolygon& b, bool inner) const {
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

TrackRing::Joint TrackRing::Axis(size_t segment) const {
    const Joint& before = JointBefore(segment);
    return {Middle(before.outer, joints[segment].outer), Middle(before.inner, joints[segment].inner)};
}

void TrackRing::PaintSegment(Canvas& canvas, size_t segment, SkinLook look) const {
    const Joint& before = JointBefore(segment);
    const Joint& after = joints[segment];
    const NumberPaint& paint = PaintOf(segments[segment].number);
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
    canvas.Polygon(outerEdge).Polygon(innerEdge).Stroke(frame, 2 * FRAME + LINE);
}

void TrackRing::Paint(Canvas& canvas, SkinLook look) const {
    {
        cairo_set_fill_rule(canvas.Context(), CAIRO_FILL_RULE_EVEN_ODD);
        canvas.Polygon(outerEdge).Polygon(innerEdge);
        const Canvas::Clip ring(canvas);
        cairo_set_fill_rule(canvas.Context(), CAIRO_FILL_RULE_WINDING);
        for (size_t i = 0; i < joints.size(); ++i) PaintSegment(canvas, i, look);
        for (const Joint& joint : joints)
            canvas.Line({Beyond(joint.inner, joint.outer, 9), Beyond(joint.outer, joint.inner, 9)})
                .Stroke(CLOTH_LINE, LINE);
    }
    cairo_set_fill_rule(canvas.Context(), CAIRO_FILL_RULE_WINDING);
    for (const auto* edge : {&outerEdge, &innerEdge}) canvas.Polygon(*edge).Stroke(CLOTH_LINE, 2.4);
}

void TrackRing::PaintNumeral(Canvas& canvas, size_t segment, double size, Point place, SkinLook look) const {
    const int number = segments[segment].number;
    const NumberPaint& paint = PaintOf(number);
    canvas.Text(NumberCaption(number), paint.numeral, size,
                look == SkinLook::DisableWin ? paint.bottom : NUMERAL, place.x, place.y);
}
