#include "variants/station-1024/artwork/chips.h"

#include "artwork/chips.h"
#include "variants/station-1024/artwork/subjects.h"
#include "variants/station-1024/board_places.h"

namespace screen1024 {
namespace {

constexpr double RADIUS = CHIP_SIZE / 2.0;

// As it lies, and when it has won.
Picture BothLooks(const std::string& file, int level) {
    return {file, 2 * CHIP_SIZE, CHIP_SIZE, Cut::Magenta, [level](Canvas& canvas) {
                PaintPlacedChip(canvas, {RADIUS, RADIUS}, level, false);
                PaintPlacedChip(canvas, {CHIP_SIZE + RADIUS, RADIUS}, level, true);
            }};
}

}  // namespace

void PaintPlacedChip(Canvas& canvas, Point centre, int level, bool won) {
    const Chip& chip = ChipOfLevel(level);
    if (won) return PaintChip(canvas, centre, RADIUS, 4.6, {ACCENT, INK, chip.spots});
    PaintChip(canvas, centre, RADIUS, 4.2,
              {chip.face.Towards(chip.rim, 0.45), chip.rim.Towards(BLACK, 0.28), chip.spots});
}

Pictures ChipPictures() {
    Pictures pictures{BothLooks("chips.png", 0), CellCursor(RADIUS)};
    for (int level = 0; level < CHIP_LEVELS; ++level)
        pictures.push_back(BothLooks("chips" + std::to_string(level) + ".png", level));
    return pictures;
}

}  // namespace screen1024
