#include "artwork/common_pictures.h"
#include "artwork/materials.h"
#include "artwork/menu_pictures.h"
#include "artwork/picture.h"
#include "artwork/player_screen.h"

namespace {

// The attendant's menu covers the screen, but only its panel shows. The keypads open on the same place.
void PaintAttendantPanel(Canvas& canvas) {
    const Box panel{490, 265, 300, 500};
    PaintPanel(canvas, panel, 12);
    canvas.Rectangle({panel.x + 25, panel.y + 354, 255, 1}).Fill(BRASS.At(0.5));
}

// Nothing else can be done until a value is chosen, so the whole screen makes room for it.
void PaintSelector(Canvas& canvas) {
    PaintCloth(canvas, {0, 0, 1280, 1024});
    canvas.Rectangle({0, 0, 1280, 1024})
        .FillAround({640, 540}, 300, 900, {{0, BLACK.At(0)}, {1, BLACK.At(0.5)}});
    canvas.Text("ROULETTE", Face::Engraved, 64, BRASS_LETTERS, 640, 250, Align::Centre, 14);
    canvas.Rectangle({440, 306, 400, 1}).Fill(BRASS.At(0.7));
    canvas.Polygon({{634, 306.5}, {640, 302.5}, {646, 306.5}, {640, 310.5}}).Fill(BRASS_LETTERS);
    PaintPanel(canvas, {120, 430, 1040, 232}, 12);
}

}  // namespace

Pictures PanelPictures() {
    Pictures pictures{
        {"ClientLock.png", 400, 300, Cut::Magenta,
         [](Canvas& canvas) {
             PaintLockPicture(canvas, {0, 0, 400, 300});
         }},
        {"PlayerSelectPanel.png", 1280, 1024, Cut::None, PaintSelector},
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
