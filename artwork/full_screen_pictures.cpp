#include "artwork/chips.h"
#include "artwork/numbers.h"
#include "artwork/picture.h"
#include "artwork/player_screen.h"
#include "artwork/racetrack_cloth.h"
#include "artwork/table_cloth.h"

namespace {

constexpr Box SCREEN{0, 0, 1280, 1024};

void PaintInvitation(Canvas& canvas) {
    canvas.Rectangle({0, 860, 1280, 164})
        .FillDown(860, 164, {{0, BLACK.At(0)}, {0.4, BLACK.At(0.7)}, {1, BLACK.At(0.8)}});
    canvas.Text("Touch the screen to play", Face::App, 34, DISPLAY, 640, 962);
}

void PaintTitleSlide(Canvas& canvas) {
    PaintCloth(canvas, SCREEN);
    canvas.Rectangle(SCREEN).FillAround({640, 420}, 260, 860, {{0, BLACK.At(0)}, {1, BLACK.At(0.6)}});
    for (int i = 24; i > 0; i -= 3) canvas.Circle(640, 396, 310 + i).Fill(BLACK.At(0.05));
    PaintWheel(canvas, {640, 390}, 310);
    canvas.Text("ROULETTE", Face::Engraved, 92, BRASS_LETTERS, 640, 806, Align::Centre, 20);
}

void PaintClothSlide(Canvas& canvas, void (*paintCloth)(Canvas&, SkinLook), double scale, Point middle) {
    PaintCloth(canvas, SCREEN);
    {
        const Canvas::Moved toMiddle(canvas, 640, 460);
        cairo_rotate(canvas.Context(), -0.10);
        cairo_scale(canvas.Context(), scale, scale);
        cairo_translate(canvas.Context(), -middle.x, -middle.y);
        paintCloth(canvas, SkinLook::Normal);
    }
    canvas.Rectangle(SCREEN).FillAround({640, 460}, 300, 900, {{0, BLACK.At(0)}, {1, BLACK.At(0.7)}});
}

void PaintSlides(Canvas& canvas) {
    PaintTitleSlide(canvas);
    PaintInvitation(canvas);
    {
        const Canvas::Moved second(canvas, 0, SCREEN.height);
        canvas.Rectangle(SCREEN);
        const Canvas::Clip clip(canvas);
        PaintClothSlide(canvas, PaintTable, 1.9, {560, 620});
        PaintInvitation(canvas);
    }
    const Canvas::Moved third(canvas, 0, 2 * SCREEN.height);
    canvas.Rectangle(SCREEN);
    const Canvas::Clip clip(canvas);
    PaintClothSlide(canvas, PaintRacetrack, 1.7, {860, 620});
    PaintInvitation(canvas);
}

void PaintStartUp(Canvas& canvas) {
    PaintTitleSlide(canvas);
    canvas.Text("Starting …", Face::App, 26, DISPLAY.At(0.85), 640, 920);
}

}  // namespace

Pictures FullScreenPictures() {
    return {
        {"ScreenSaver.bmp", 1280, 3 * 1024, Cut::None, PaintSlides},
        // Read from the station's working directory, before it knows of any other.
        {"../Loading.png", 1280, 1024, Cut::None, PaintStartUp},
    };
}
