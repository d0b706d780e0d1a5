#include "artwork/chips.h"
#include "artwork/picture.h"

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
    pictures.push_back(CellCursor(21));
    return pictures;
}
