#include "artwork/racetrack_cloth.h"

#include <cmath>

#include "artwork/track_ring.h"

namespace {

constexpr double NUMERAL_SIZE = 25;

TrackRing MakeRing() {
    std::vector<TrackRing::Segment> segments;
    for (const TTrackSegmentPlace& place : TRACK_SEGMENT_PLACES)
        segments.push_back({place.button, place.shape});
    return {std::move(segments), {377, 673, 516, 0}, 180};
}

// Just inside the place of the chip.
Point NumeralPlace(const TrackRing& ring, size_t segment) {
    const TTrackSegmentPlace& place = TRACK_SEGMENT_PLACES[segment];
    const Point chip{place.chip.x + BOARD_CHIP_SIZE / 2.0, place.chip.y + BOARD_CHIP_SIZE / 2.0};
    const Point inside = ring.Axis(segment).inner;
    const double length = Distance(chip, inside);
    const double x = (inside.x - chip.x) / length;
    const double y = (inside.y - chip.y) / length;
    const double distance = 21 + 17 * std::abs(x) + 3 * std::abs(y);
    const Point usual{chip.x + x * distance, chip.y + y * distance};
    return place.button == 30 ? Point{usual.x - 5, usual.y - 6} : usual;  // it is touched further out
}

}  // namespace

void PaintRacetrack(Canvas& canvas, SkinLook look) {
    static const TrackRing ring = MakeRing();
    canvas.Polygon(ring.InnerEdge()).Fill(CLOTH_RIM.At(0.55));
    ring.Paint(canvas, look);
    for (size_t i = 0; i < ring.Count(); ++i)
        ring.PaintNumeral(canvas, i, NUMERAL_SIZE, NumeralPlace(ring, i), look);
}
