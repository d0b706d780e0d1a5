#include "artwork/chips.h"
#include "artwork/common_pictures.h"
#include "artwork/materials.h"
#include "artwork/menu_pictures.h"
#include "artwork/picture.h"
#include "artwork/player_screen.h"
#include "station/screen/denominations.h"

namespace {

// The attendant's menu covers the screen, but only its panel shows. The keypads open on the same place.
void PaintAttendantPanel(Canvas& canvas) {
    const Box panel{490, 265, 300, 500};
    PaintPanel(canvas, panel, 12);
    canvas.Rectangle({panel.x + 25, panel.y + 354, 255, 1}).Fill(BRASS.At(0.5));
}

// Nothing else can be done until a value is chosen, so the whole screen makes room for it.
void PaintSelector(Canvas& canvas) {
    const Box screen{0, 0, 1280, 1024};
    PaintCloth(canvas, screen);
    PaintName(canvas, {640, 110}, 64);
    PaintWheel(canvas, {640, 1260}, 520);
    canvas.Rectangle(screen).FillDown(700, 324, {{0, BLACK.At(0)}, {1, BLACK.At(0.5)}});
}

void PaintBlankChip(Canvas& canvas, Point centre, double radius) {
    for (int i = 4; i > 0; --i) canvas.Circle(centre.x, centre.y + 2, radius + i * 0.8).Fill(BLACK.At(0.12));
    PaintChip(canvas, centre, radius, radius * 0.17, ChipOfLevel(1));
}

// One chip equals what the key below says.
void PaintValueOfAChip(Canvas& canvas) {
    const Box panel{0, 0, double(canvas.Width()), double(canvas.Height())};
    PaintPanel(canvas, panel, 12);
    const double x = panel.CentreX();
    PaintBlankChip(canvas, {x, 110}, 76);
    canvas.Text("1", Face::Condensed, 96, INK, x, 110);
    for (const double y : {216.0, 232.0}) canvas.Rounded({x - 24, y, 48, 7}, 3.5).Fill(DISPLAY);
    const TScreenArea& frame = SELECTOR_1280.denominationFrame.area;
    const TSelectKeyKind& key = SELECTOR_1280.key;
    PaintWell(canvas,
              Box{-double(frame.x), -double(frame.y), double(key.width), double(key.height)}.Inside(-10), 12);
}

// From a single chip up to a pile.
void PaintLimits(Canvas& canvas) {
    PaintPanel(canvas, {0, 0, double(canvas.Width()), double(canvas.Height())}, 12);
    const double x = canvas.Width() / 2.0, y = 92;
    PaintBlankChip(canvas, {x - 130, y}, 30);
    for (int chip = 0; chip < 6; ++chip) PaintBlankChip(canvas, {x + 130, y - 6.0 * chip}, 30);
    canvas.Line({{x - 70, y}, {x + 70, y}}).Stroke(DISPLAY, 3);
    canvas.Line({{x + 58, y - 11}, {x + 70, y}, {x + 58, y + 11}}).Stroke(DISPLAY, 3);
}

Picture PictureOf(const TSelectFrame& frame, void (*paint)(Canvas&)) {
    return {frame.picture, frame.area.width, frame.area.height, Cut::Magenta, paint};
}

}  // namespace

Pictures PanelPictures() {
    Pictures pictures{
        {"ClientLock.png", 400, 300, Cut::Magenta,
         [](Canvas& canvas) {
             PaintLockPicture(canvas, {0, 0, 400, 300});
         }},
        {SELECTOR_1280.background, 1280, 1024, Cut::None, PaintSelector},
        PictureOf(SELECTOR_1280.denominationFrame, PaintValueOfAChip),
        PictureOf(SELECTOR_1280.stakesFrame, PaintLimits),
        {"AdminPanel.png", 1280, 1024, Cut::Magenta, PaintAttendantPanel},
        {"MsgPanel.png", 724, 98, Cut::Magenta, PaintWholePanel},
        {"HopperPanel.png", 430, 185, Cut::Magenta, PaintWholePanel},
        {"CountersPanel.png", 306, 504, Cut::Magenta, PaintCountersPanel},
        {"NoLastGame.png", 1280, 1024, Cut::None, PaintNoLastGame},
        {"PowerPanel.png", 306, 504, Cut::Magenta, PaintWholePanel},
    };
    AddKeyPictures(pictures, "PlayerSelectButton", 148, 80);
    return pictures;
}
