#include "artwork/chips.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr Chip CHIPS[CHIP_LEVELS] = {
    {{0x8A93A0}, {0xDCDFE2}, 0}, {{0x2474B8}, {0x80AED6}, 4},  {{0x23895C}, {0x7FBBA0}, 6},
    {{0x7F48A8}, {0xB799CE}, 8}, {{0xCC5E22}, {0xDE9872}, 10}, {{0x1A1C21}, {0xE8E8E9}, 12},
};

void PaintSpots(Canvas& canvas, Point centre, double innerRadius, double outerRadius, int spots,
                Color color) {
    for (int i = 0; i < spots; ++i) {
        const double middle = 2 * M_PI * i / spots - M_PI / 2;
        const double half = M_PI / spots * 0.4;
        canvas.RingSector(centre.x, centre.y, innerRadius, outerRadius, middle - half, middle + half)
            .Fill(color);
    }
}

void PaintCellCursor(Canvas& canvas, int frame, int frames, double chipRadius) {
    const double breath = 0.5 - 0.5 * std::cos(2 * M_PI * frame / frames);
    const double inner = chipRadius + 0.2 + 0.9 * breath;  // just outside the chip
    const double half = 0.5 + 0.1 * breath;
    for (int i = 0; i < 4; ++i) {
        const double middle = M_PI / 4 + i * M_PI / 2;
        canvas.RingSector(25, 25, inner, inner + 2.8, middle - half, middle + half).KeepPath();
        canvas.Stroke(OUTLINE, 1.6);
        canvas.Fill(ACCENT);
    }
}

}  // namespace

const Chip& ChipOfLevel(int level) {
    return CHIPS[level];
}

void PaintChip(Canvas& canvas, Point centre, double radius, double rimWidth, const Chip& chip) {
    canvas.Circle(centre.x, centre.y, radius).Fill(OUTLINE);
    canvas.Circle(centre.x, centre.y, radius - 1).Fill(chip.rim);
    PaintSpots(canvas, centre, radius - rimWidth, radius - 1, chip.spots, NUMERAL);
    canvas.Circle(centre.x, centre.y, radius - rimWidth + 0.7).Fill(chip.rim.Towards(BLACK, 0.55));
    canvas.Circle(centre.x, centre.y, radius - rimWidth - 0.2).Fill(chip.face);
}

void PaintPlacedChip(Canvas& canvas, double x, double y, int level, bool won) {
    const Point centre{x + 21, y + 21};
    if (!won) return PaintChip(canvas, centre, 21, 4.4, CHIPS[level]);
    canvas.Circle(centre.x, centre.y, 21).Fill(OUTLINE);
    canvas.Circle(centre.x, centre.y, 20).Fill(ACCENT);
    PaintSpots(canvas, centre, 16.6, 20, CHIPS[level].spots, OUTLINE);
    canvas.Circle(centre.x, centre.y, 17).Fill(OUTLINE);
    canvas.Circle(centre.x, centre.y, 16.2).Fill(WON_FIELD);
}

void PaintChipButton(Canvas& canvas, int level, bool chosen) {
    const Point centre{48, 49};
    if (chosen) {
        canvas.Circle(centre.x, centre.y, 33).Fill(ACCENT);
        PaintChip(canvas, centre, 30, 3.4, CHIPS[level]);
        canvas.Rounded({centre.x - 24, 89, 48, 4}, 2).Fill(ACCENT);
        return;
    }
    for (int i = 4; i > 0; --i) canvas.Circle(centre.x, centre.y + 1.5, 29.5 + i * 0.7).Fill(BLACK.At(0.12));
    PaintChip(canvas, centre, 30, 4, CHIPS[level]);
}

Picture CellCursor(double chipRadius) {
    constexpr int FRAMES = 10;
    return {"CurrentChips.bmp", 50 * FRAMES, 50, Cut::White, [chipRadius](Canvas& canvas) {
                for (int frame = 0; frame < FRAMES; ++frame) {
                    const Canvas::Moved moved(canvas, 50 * frame, 0);
                    PaintCellCursor(canvas, frame, FRAMES, chipRadius);
                }
            }};
}
