#include <cmath>

#include "artwork/materials.h"
#include "artwork/picture.h"
#include "artwork/player_screen.h"

namespace {

void PaintWholePanel(Canvas& canvas) {
    PaintPanel(canvas, {0, 0, double(canvas.Width()), double(canvas.Height())}, 12);
}

// The attendant's menu covers the screen, but only its panel shows. The keypads open on the same place.
void PaintAttendantPanel(Canvas& canvas) {
    const Box panel{490, 265, 300, 500};
    PaintPanel(canvas, panel, 12);
    canvas.Rectangle({panel.x + 25, panel.y + 354, 255, 1}).Fill(BRASS.At(0.5));
}

void PaintLockPicture(Canvas& canvas) {
    PaintWholePanel(canvas);
    const double x = 200, y = 112;
    canvas.Line({{x - 27, y + 4}, {x - 27, y - 22}});
    cairo_arc(canvas.Context(), x, y - 22, 27, M_PI, 0);
    cairo_line_to(canvas.Context(), x + 27, y + 4);
    canvas.Stroke(BRASS_LETTERS, 10);
    canvas.Rounded({x - 46, y, 92, 70}, 9).FillDown(y, 70, {{0, {0xF7EEDB}}, {1, {0xDCCDAA}}});
    canvas.Hairline({x - 41, y + 5, 82, 60}, 5, BRASS.At(0.7));
    canvas.Circle(x, y + 29, 8).Fill(INK);
    canvas.Polygon({{x - 3.5, y + 32}, {x + 3.5, y + 32}, {x + 6, y + 50}, {x - 6, y + 50}}).Fill(INK);
    canvas.Text("LOCKED", Face::Engraved, 36, BRASS_LETTERS, x, 236, Align::Centre, 7);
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
        {"PlayerSelectPanel.png", 1280, 1024, Cut::None, PaintSelector},
        {"AdminPanel.png", 1280, 1024, Cut::Magenta, PaintAttendantPanel},
        {"SetupPanel.png", 820, 710, Cut::Magenta, PaintWholePanel},
        {"MsgPanel.png", 724, 98, Cut::Magenta, PaintWholePanel},
        {"HopperPanel.png", 430, 185, Cut::Magenta, PaintWholePanel},
        {"PowerPanel.png", 306, 504, Cut::Magenta, PaintWholePanel},
        {"PayPanel.png", 300, 500, Cut::Magenta, PaintWholePanel},
        {"ClientLock.png", 400, 300, Cut::Magenta, PaintLockPicture},
    };
    constexpr struct {
        const char* name;
        int width, height;
    } buttons[] = {{"smallButton", 80, 54}, {"bigButton", 140, 54}, {"PlayerSelectButton", 148, 80}};
    constexpr struct {
        const char* suffix;
        KeyLook look;
    } looks[] = {
        {"N", KeyLook::Normal}, {"H", KeyLook::Focus}, {"P", KeyLook::Pressed}, {"D", KeyLook::Disabled}};
    for (const auto& button : buttons)
        for (const auto& look : looks)
            pictures.push_back({std::string(button.name) + look.suffix + ".png", button.width, button.height,
                                Cut::Soft, [look](Canvas& canvas) {
                                    PaintKey(canvas, {0, 0, double(canvas.Width()), double(canvas.Height())},
                                             {KeyKind::Switch, 2, 6, 2.5}, look.look);
                                }});
    return pictures;
}
