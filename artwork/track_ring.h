#pragma once

#include <vector>

#include "artwork/skin_look.h"
#include "station/screen/player_screen_places.h"

// The coloured ring of a racetrack, as even curves through the outlines of its buttons.
class TrackRing {
public:
    struct Segment {
        int number;
        TScreenPolygon shape;
    };
    // The line between a segment and the next one.
    struct Joint {
        Point outer;
        Point inner;
    };

    // Corners that are nearer to `core` than `reach` lie on the inner edge, all others on the outer one.
    TrackRing(std::vector<Segment> clockwise, const Box& core, double reach);

    void Paint(Canvas& canvas, SkinLook look) const;  // without numerals
    void PaintNumeral(Canvas& canvas, size_t segment, double size, Point place, SkinLook look) const;

    size_t Count() const { return segments.size(); }
    Joint Axis(size_t segment) const;  // through the middle of it
    const std::vector<Point>& InnerEdge() const { return innerEdge; }

private:
    bool OnInnerEdge(Point point) const;
    Point SharedCorner(const TScreenPolygon& a, const TScreenPolygon& b, bool inner) const;
    const Joint& JointBefore(size_t segment) const { return joints[(segment + Count() - 1) % Count()]; }
    void PaintSegment(Canvas& canvas, size_t segment, SkinLook look) const;

    std::vector<Segment> segments;
    Box core;
    double reach;
    std::vector<Joint> joints;  // the one after each segment
    std::vector<Point> outerEdge;
    std::vector<Point> innerEdge;
};

inline Point At(const TScreenPoint& point) {
    return {double(point.x), double(point.y)};
}
double Distance(Point a, Point b);
