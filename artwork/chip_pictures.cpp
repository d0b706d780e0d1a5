#include "artwork/chips.h"
#include "artwork/picture.h"

namespace {

constexpr int CURSOR_FRAMES = 10;

// A possible win in brass letters on ink, a total win the other way round.
void PaintCaptionPlates(Canvas& canvas) {
    const Box possible{0, 0, 66, 17}, total{66, 0, 66, 17};
    canvas.Rectangle(possible).Fill(OUTLINE);
    canvas.Hairline(possible, 0, BRASS.At(0.9));
    canvas.Rectangle(total).Fill(BRASS_LETTERS);
    canvas.Hairline(total, 0, OUTLINE.At(0.9));
}

}  // namespace

Pictures ChipPictures() {
    Pictures pictures;
    const auto placed = [](int level) {
        return [level](Canvas& canvas) {
            PaintPlacedChip(canvas, 0, 0, level, false);
            PaintPlacedChip(canvas, 42, 0, level, true);
        };
    };
    for (int level = 0; level < CHIP_LEVELS; ++level) {
        const std::string number = std::to_string(level);
        pictures.push_back({"chips" + number + ".png", 84, 42, Cut::Magenta, placed(level)});
        for (const bool chosen : {false, true})
            pictures.push_back({"chip" + number + (chosen ? "_N.png" : "_D.png"), 96, 99, Cut::Soft,
                                [=](Canvas& canvas) { PaintChipButton(canvas, level, chosen); }});
    }
    pictures.push_back({"chips.png", 84, 42, Cut::Magenta, placed(0)});
    pictures.push_back({"CurrentChips.bmp", 50 * CURSOR_FRAMES, 50, Cut::White, [](Canvas& canvas) {
                            for (int frame = 0; frame < CURSOR_FRAMES; ++frame) {
                                const Canvas::Moved moved(canvas, 50 * frame, 0);
                                PaintCellCursor(canvas, frame, CURSOR_FRAMES);
                            }
                        }});
    pictures.push_back({"IndicoPremioPanel.png", 132, 17, Cut::None, PaintCaptionPlates});
    return pictures;
}
