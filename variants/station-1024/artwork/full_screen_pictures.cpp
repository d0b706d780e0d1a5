#include "artwork/player_screen.h"
#include "variants/station-1024/artwork/board_cloth.h"
#include "variants/station-1024/artwork/player_screen.h"
#include "variants/station-1024/artwork/subjects.h"

// These serve both wheels, so none of them shows how many zeros there are.
namespace screen1024 {
namespace {

constexpr double MIDDLE = SCREEN.width / 2.0;

void PaintDusk(Canvas& canvas, double opacity) {
    canvas.Rectangle(SCREEN).FillAround({MIDDLE, 360}, 220, 700, {{0, BLACK.At(0)}, {1, BLACK.At(opacity)}});
}

// A word over the upper part of the wheel, which rises from a brass line.
void PaintRisingWheel(Canvas& canvas, const char* word, double horizon) {
    PaintCloth(canvas, SCREEN, LIGHT);
    PaintDusk(canvas, 0.6);
    canvas.Text(word, Face::Engraved, 96, BRASS_LETTERS, MIDDLE, horizon - 480, Align::Centre, 20);
    {
        canvas.Rectangle({0, 0, SCREEN.width, horizon});
        const Canvas::Clip clip(canvas);
        for (int i = 24; i > 0; i -= 3) canvas.Circle(MIDDLE, horizon + 26, 400 + i).Fill(BLACK.At(0.05));
        PaintWheel(canvas, {MIDDLE, horizon + 26}, 400);
        canvas.Circle(MIDDLE, horizon + 26, 400)
            .FillDown(horizon - 200, 200, {{0, BLACK.At(0)}, {1, BLACK.At(0.55)}});
    }
    canvas.Rectangle({40, horizon, SCREEN.width - 80, 2})
        .FillAcross(40, SCREEN.width - 40, {{0, BRASS.At(0)}, {0.1, BRASS}, {0.9, BRASS}, {1, BRASS.At(0)}});
}

void PaintClothSlide(Canvas& canvas, double turn, Point middle) {
    PaintCloth(canvas, SCREEN, LIGHT);
    {
        const Canvas::Moved toMiddle(canvas, MIDDLE, 340);
        cairo_rotate(canvas.Context(), turn);
        cairo_scale(canvas.Context(), 1.8, 1.8);
        cairo_translate(canvas.Context(), -middle.x, -middle.y);
        PaintTable(canvas, false, SkinLook::Normal);
    }
    PaintDusk(canvas, 0.7);
    canvas.Rectangle({0, 620, SCREEN.width, 148})
        .FillDown(620, 148, {{0, BLACK.At(0)}, {0.35, BLACK.At(0.96)}, {1, BLACK.At(0.96)}});
}

constexpr int SLIDES = 3;

void PaintSlides(Canvas& canvas) {
    for (int slide = 0; slide < SLIDES; ++slide) {
        const Canvas::Moved down(canvas, 0, slide * SCREEN.height);
        canvas.Rectangle(SCREEN);
        const Canvas::Clip clip(canvas);
        if (slide == 0) PaintRisingWheel(canvas, "ROULETTE", 630);
        if (slide == 1) PaintClothSlide(canvas, -0.10, {420, 470});
        if (slide == 2) PaintClothSlide(canvas, 0.08, {760, 450});
        canvas.Text("Touch the screen to play", Face::App, 30, DISPLAY, MIDDLE, 706);
    }
}

void PaintStartUp(Canvas& canvas) {
    PaintRisingWheel(canvas, "ROULETTE", 630);
    canvas.Text("Starting …", Face::App, 24, DISPLAY.At(0.85), MIDDLE, 700);
}

void PaintBanner(Canvas& canvas) {
    PaintRisingWheel(canvas, "JACKPOT", 600);
    const Box amount{JACKPOT_WIN_LINE.x - 4.0, JACKPOT_WIN_LINE.y - 19.0, JACKPOT_WIN_LINE.width + 8.0,
                     JACKPOT_WIN_LINE.height + 28.0};
    PaintWell(canvas, amount, 12);
    canvas.Hairline(amount, 12, BRASS, 2);
}

void PaintJackpotPanel(Canvas& canvas, bool takingPart) {
    const Canvas::Moved toScreen(canvas, -JACKPOT.x, -JACKPOT.y);
    PaintWalnut(canvas, JACKPOT);
    PaintJackpotWell(canvas);
    canvas.Text("JACKPOT", Face::Engraved, 15.5, takingPart ? BRASS_LETTERS : BRASS_QUIET.Towards(BRASS, 0.4),
                JACKPOT.x + 1, JACKPOT.y + POT.y + POT.height / 2.0, Align::Left, 0.3);
}

}  // namespace

Pictures JackpotPictures() {
    const auto panel = [](const char* file, bool takingPart) {
        return Picture{file, JACKPOT.width, JACKPOT.height, Cut::None,
                       [=](Canvas& canvas) { PaintJackpotPanel(canvas, takingPart); }};
    };
    return {{"JackpotWin.png", SCREEN.width, SCREEN.height, Cut::None, PaintBanner},
            panel("JackpotBack.png", true),
            panel("JackpotBackDisabled.png", false)};
}

Pictures FullScreenPictures() {
    return {
        {"ScreenSaver.bmp", SCREEN.width, SLIDES * SCREEN.height, Cut::None, PaintSlides},
        {"../Loading.png", SCREEN.width, SCREEN.height, Cut::None, PaintStartUp},
    };
}

}  // namespace screen1024
