#include "artwork/common_pictures.h"

#include <cmath>

#include "artwork/materials.h"
#include "artwork/menu_pictures.h"

namespace {

// A possible win in brass letters on ink, a total win the other way round.
void PaintCaptionPlates(Canvas& canvas) {
    const Box possible{0, 0, 66, 17}, total{66, 0, 66, 17};
    canvas.Rectangle(possible).Fill(OUTLINE);
    canvas.Hairline(possible, 0, BRASS.At(0.9));
    canvas.Rectangle(total).Fill(BRASS_LETTERS);
    canvas.Hairline(total, 0, OUTLINE.At(0.9));
}

}  // namespace

void PaintName(Canvas& canvas, Point centre, double size) {
    canvas.Text("ROULETTE", Face::Engraved, size, BRASS_LETTERS, centre.x, centre.y, Align::Centre,
                size * 0.22);
    const double y = centre.y + size * 0.88, half = size * 3.3;
    canvas.Rectangle({centre.x - half, y - 0.5, 2 * half, 1}).Fill(BRASS.At(0.7));
    canvas.Polygon({{centre.x - 6, y}, {centre.x, y - 4}, {centre.x + 6, y}, {centre.x, y + 4}});
    canvas.Fill(BRASS_LETTERS);
}

void PaintLockPicture(Canvas& canvas, const Box& panel) {
    PaintPanel(canvas, panel, 12);
    const double x = panel.CentreX(), y = panel.CentreY() - 38;
    canvas.Line({{x - 27, y + 4}, {x - 27, y - 22}});
    cairo_arc(canvas.Context(), x, y - 22, 27, M_PI, 0);
    cairo_line_to(canvas.Context(), x + 27, y + 4);
    canvas.Stroke(BRASS_LETTERS, 10);
    canvas.Rounded({x - 46, y, 92, 70}, 9).FillDown(y, 70, {{0, {0xF7EEDB}}, {1, {0xDCCDAA}}});
    canvas.Hairline({x - 41, y + 5, 82, 60}, 5, BRASS.At(0.7));
    canvas.Circle(x, y + 29, 8).Fill(INK);
    canvas.Polygon({{x - 3.5, y + 32}, {x + 3.5, y + 32}, {x + 6, y + 50}, {x - 6, y + 50}}).Fill(INK);
    canvas.Text("LOCKED", Face::Engraved, 36, BRASS_LETTERS, x, y + 124, Align::Centre, 7);
}

void PaintBareKey(Canvas& canvas, KeyLook look) {
    PaintKey(canvas, {0, 0, double(canvas.Width()), double(canvas.Height())}, {KeyKind::Switch, 2, 6, 2.5},
             look);
}

void AddKeyPictures(Pictures& pictures, const std::string& name, int width, int height,
                    void (*paint)(Canvas&, KeyLook)) {
    constexpr struct {
        const char* suffix;
        KeyLook look;
    } looks[] = {
        {"N", KeyLook::Normal}, {"H", KeyLook::Focus}, {"P", KeyLook::Pressed}, {"D", KeyLook::Disabled}};
    for (const auto& look : looks)
        pictures.push_back({name + look.suffix + ".png", width, height, Cut::Soft,
                            [paint, look](Canvas& canvas) { paint(canvas, look.look); }});
}

Pictures CommonPictures() {
    Pictures pictures{
        {"SetupPanel.png", 820, 710, Cut::Magenta, PaintWholePanel},
        {"PayPanel.png", 300, 500, Cut::Magenta, PaintWholePanel},
        {"StatisticsWheel.png", 557, 557, Cut::Soft,
         [](Canvas& canvas) { PaintStatisticsWheel(canvas, false); }},
        {"00_StatisticsWheel.png", 557, 557, Cut::Soft,
         [](Canvas& canvas) { PaintStatisticsWheel(canvas, true); }},
        {"IndicoPremioPanel.png", 132, 17, Cut::None, PaintCaptionPlates},
    };
    AddKeyPictures(pictures, "smallButton", 80, 54);
    AddKeyPictures(pictures, "bigButton", 140, 54);
    return pictures;
}
