#include "artwork/materials.h"
#include "artwork/numbers.h"
#include "artwork/picture.h"
#include "artwork/player_screen.h"

namespace {

void PaintJackpotPanel(Canvas& canvas, bool takingPart) {
    const TScreenArea& area = PictureArea("jackpotPanel");
    const Canvas::Moved toScreen(canvas, -area.x, -area.y);
    PaintWalnut(canvas, area);
    PaintJackpotFrame(canvas);
    canvas.Text("JACKPOT", Face::Engraved, 36, takingPart ? BRASS_LETTERS : BRASS_QUIET, 790, 284,
                Align::Left, 3);
    const Box window{1003, 269, 255, 39};
    PaintWindow(canvas, window);
    if (!takingPart) canvas.Rounded(window, 5).Fill(Color{0x748CA4, 0.85});
}

void PaintBall(Canvas& canvas, TNumberColor color) {
    const NumberPaint& paint = PaintOf(color);
    canvas.Rounded({0, 0, 31, 31}, 6).FillDown(0, 31, {{0, paint.top}, {1, paint.bottom}});
    canvas.Hairline({0, 0, 31, 31}, 6, OUTLINE.At(0.5));
}

void PaintBanner(Canvas& canvas) {
    PaintCloth(canvas, {0, 0, 1280, 1024});
    canvas.Rectangle({0, 0, 1280, 1024})
        .FillAround({640, 400}, 260, 800, {{0, BLACK.At(0)}, {1, BLACK.At(0.55)}});
    canvas.Hairline({24, 24, 1232, 976}, 14, BRASS, 2);
    canvas.Hairline({32, 32, 1216, 960}, 8, BRASS_QUIET);
    for (int i = 24; i > 0; i -= 3) canvas.Circle(640, 356, 288 + i).Fill(BLACK.At(0.05));
    PaintWheel(canvas, {640, 350}, 288);
    canvas.Text("JACKPOT", Face::Engraved, 124, BRASS_LETTERS, 640, 744, Align::Centre, 22);
    const TScreenArea& amount = LabelPlace("lblJackpotAmount").area;
    PaintWell(canvas, Box(amount).Inside(-10), 12);
    canvas.Hairline(Box(amount).Inside(-10), 12, BRASS, 2);
}

}  // namespace

Pictures JackpotPictures() {
    const auto ball = [](TNumberColor color) {
        return [color](Canvas& canvas) { PaintBall(canvas, color); };
    };
    return {
        {"JackpotWin.png", 1280, 1024, Cut::None, PaintBanner},
        {"JackpotBack.png", 497, 75, Cut::None, [](Canvas& canvas) { PaintJackpotPanel(canvas, true); }},
        {"JackpotBackDisabled.png", 497, 75, Cut::None,
         [](Canvas& canvas) { PaintJackpotPanel(canvas, false); }},
        {"LuckyNumberBlk.png", 31, 31, Cut::Soft, ball(TNumberColor::Black)},
        {"LuckyNumberRed.png", 31, 31, Cut::Soft, ball(TNumberColor::Red)},
        {"LuckyNumberGrn.png", 31, 31, Cut::Soft, ball(TNumberColor::Green)},
    };
}
