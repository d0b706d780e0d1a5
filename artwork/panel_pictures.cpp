#include "artwork/chips.h"
#include "artwork/common_pictures.h"
#include "artwork/materials.h"
#include "artwork/menu_pictures.h"
#include "artwork/picture.h"
#include "artwork/player_screen.h"
#include "station/screen/denominations.h"

namespace {

// Its place isn't the middle of the screen, where the message below it stands: the rest stays clear.
constexpr Box LOCK_FACE{42, 0, 358, 300};
// Two messages may stand one above the other, and their places overlap.
constexpr Box MESSAGE_FACE{0, 2, 724, 94};

// The attendant's menu covers the screen, but only its panel shows. The keypads open on the same place.
void PaintAttendantPanel(Canvas& canvas) {
    const Box panel{490, 265, 300, 500};
    PaintPanel(canvas, panel, 12);
    canvas.Rectangle({panel.x + 25, panel.y + 354, 255, 1}).Fill(BRASS.At(0.5));
}

// Nothing else can be done until a value is chosen, so the whole screen makes room for it. Games go on
// meanwhile, which is left in view.
void PaintSelector(Canvas& canvas) {
    const Box screen{0, 0, 1280, 1024}, inView = SELECTOR_1280.inView;
    canvas.Rectangle({0, 0, screen.width, inView.y});
    canvas.Rectangle({0, inView.Bottom(), screen.width, screen.height - inView.Bottom()});
    const Canvas::Clip aroundIt(canvas);
    PaintCloth(canvas, screen);
    PaintName(canvas, {640, 140}, 64);
    PaintWheel(canvas, {640, 1260}, 520);
    canvas.Rectangle(screen).FillDown(700, 324, {{0, BLACK.At(0)}, {1, BLACK.At(0.5)}});
}

void PaintBlankChip(Canvas& canvas, Point centre, double radius) {
    for (int i = 4; i > 0; --i) canvas.Circle(centre.x, centre.y + 2, radius + i * 0.8).Fill(BLACK.At(0.12));
    PaintChip(canvas, centre, radius, radius * 0.17, ChipOfLevel(1));
}

// A single chip over the program's words, which tell what it is worth. All of it is one key.
void PaintValueOfAChip(Canvas& canvas, KeyLook look) {
    const Box card{0, 0, double(canvas.Width()), double(canvas.Height())};
    PaintKey(canvas, card, {KeyKind::Switch, 3, 12, 4}, look);
    const Point chip{card.CentreX(), 33};
    constexpr double RADIUS = 22;
    PaintBlankChip(canvas, chip, RADIUS);
    canvas.Text("1", Face::Condensed, 29, INK, chip.x, chip.y);
    if (look == KeyLook::Disabled) canvas.Circle(chip.x, chip.y, RADIUS + 6).Fill(Color{0x0D1722}.At(0.7));
}

// From a single chip up to a pile.
void PaintLimits(Canvas& canvas) {
    PaintPanel(canvas, {0, 0, double(canvas.Width()), double(canvas.Height())}, 12);
    constexpr double RADIUS = 22;
    const double x = canvas.Width() / 2.0, y = canvas.Height() - 40;  // below two lines of keys
    PaintBlankChip(canvas, {x - 110, y}, RADIUS);
    for (int chip = 0; chip < 5; ++chip) PaintBlankChip(canvas, {x + 110, y - 5.0 * chip}, RADIUS);
    canvas.Line({{x - 60, y}, {x + 60, y}}).Stroke(DISPLAY, 3);
    canvas.Line({{x + 49, y - 10}, {x + 60, y}, {x + 49, y + 10}}).Stroke(DISPLAY, 3);
}

}  // namespace

Pictures PanelPictures() {
    const TSelectFrame& value = SELECTOR_1280.denominationFrame;
    const TSelectFrame& limits = SELECTOR_1280.stakesFrame;
    Pictures pictures{
        {"ClientLock.png", 400, 300, Cut::Magenta,
         [](Canvas& canvas) { PaintLockPicture(canvas, LOCK_FACE); }},
        {SELECTOR_1280.background, 1280, 1024, Cut::Magenta, PaintSelector},
        {limits.picture, limits.area.width, limits.area.height, Cut::Magenta, PaintLimits},
        {"AdminPanel.png", 1280, 1024, Cut::Magenta, PaintAttendantPanel},
        {"MsgPanel.png", 724, 98, Cut::Magenta, [](Canvas& canvas) { PaintPanel(canvas, MESSAGE_FACE, 12); }},
        {"HopperPanel.png", 430, 185, Cut::Magenta, PaintWholePanel},
        {"CountersPanel.png", 306, 504, Cut::Magenta, PaintCountersPanel},
        {"NoLastGame.png", 1280, 1024, Cut::None, PaintNoLastGame},
        {"PowerPanel.png", 306, 504, Cut::Magenta, PaintWholePanel},
    };
    AddKeyPictures(pictures, "PlayerSelectButton", 148, 80);
    AddKeyPictures(pictures, value.picture, value.area.width, value.area.height, PaintValueOfAChip);
    return pictures;
}
