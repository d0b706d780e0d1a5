#include "artwork/picture.h"
#include "artwork/screen_keys.h"

namespace {

constexpr Box PANEL{468, 698, 424, 213};

// The program draws the picture from its top at the pop-up, but cuts the keys out of it at their places on
// the screen.
void PaintPopUp(Canvas& canvas) {
    const TScreenArea& popUp = PictureArea("presetsPopUp");
    canvas.Rectangle({0, 0, double(popUp.width), double(popUp.height)});
    const Canvas::Clip clip(canvas);
    const Canvas::Moved toPopUp(canvas, -popUp.x, -popUp.y);
    PaintPanel(canvas, PANEL, 12);
}

void PaintKeys(Canvas& canvas, KeyLook look) {
    for (const TButtonPlace& place : PRESET_PLACES) {
        canvas.Rectangle(place.area);
        const Canvas::Clip clip(canvas);
        if (place.area.y < PANEL.Bottom())
            PaintPanel(canvas, PANEL, 12);
        else
            PaintCloth(canvas, place.area);
        PaintScreenKey(canvas, place, look);
    }
}

}  // namespace

Pictures PresetPictures() {
    return {
        {"PresetsPanelN.png", 1280, 1024, Cut::Magenta,
         [](Canvas& canvas) {
             PaintPopUp(canvas);
             PaintKeys(canvas, KeyLook::Normal);
         }},
        {"PresetsPanelH.png", 1280, 1024, Cut::Magenta,
         [](Canvas& canvas) { PaintKeys(canvas, KeyLook::Pressed); }},
        {"PresetsPanelD.png", 1280, 1024, Cut::Magenta,
         [](Canvas& canvas) { PaintKeys(canvas, KeyLook::Disabled); }},
    };
}
