#include "artwork/numbers.h"
#include "variants/station-1024/artwork/player_screen.h"
#include "variants/station-1024/artwork/subjects.h"

namespace screen1024 {
namespace {

// It takes the place of the wheel in its window.
void PaintLastNumber(Canvas& canvas, int number) {
    const Canvas::Moved toScreen(canvas, -LAST_WIN.x, -LAST_WIN.y);
    PaintWell(canvas, LAST_WIN_WELL, 10);
    const Box oval = Box{LAST_WIN_WELL.CentreX() - 118, LAST_WIN_WELL.CentreY() - 60, 236, 120};
    const NumberPaint& paint = PaintOf(number);
    canvas.Rounded(oval, 60).FillDown(oval.y, oval.height, {{0, paint.top}, {1, paint.bottom}});
    canvas.Hairline(oval.Inside(3), 57, CLOTH_LINE.At(0.9), 2);
    canvas.Text(NumberCaption(number), Face::Black, 100, {0xFFF9EC}, oval.CentreX(), oval.CentreY());
}

void PaintTile(Canvas& canvas, TNumberColor color, bool newest) {
    const Box whole{0, 0, double(canvas.Width()), double(canvas.Height())};
    canvas.Rectangle(whole).Fill(LACQUER);
    if (color == TNumberColor::None) return;
    const Box tile = newest ? whole : Box(HISTORY_TILE);
    canvas.Rounded(tile, 4).Fill(PaintOf(color).tile);
    if (newest)
        canvas.Hairline(tile, 4, DISPLAY, 1.5);
    else
        canvas.Hairline(tile, 4, WHITE.At(color == TNumberColor::Black ? 0.26 : 0.14));
}

Picture Tile(const std::string& name, TNumberColor color, bool newest) {
    return {name + ".bmp", HISTORY_PICTURE.width, HISTORY_PICTURE.height, Cut::None,
            [=](Canvas& canvas) { PaintTile(canvas, color, newest); }};
}

}  // namespace

Pictures NumberPictures() {
    Pictures pictures{Tile("EmptyNum", TNumberColor::None, false)};
    for (const bool newest : {false, true})
        for (const auto& [name, color] : {std::pair{"Blk", TNumberColor::Black},
                                          {"Red", TNumberColor::Red},
                                          {"Grn", TNumberColor::Green}})
            pictures.push_back(Tile(name + std::string(newest ? "NumL" : "Num"), color, newest));
    for (const bool doubleZero : {false, true})
        for (const TPocketPlace& pocket : Racetrack(doubleZero).pockets)
            pictures.push_back(
                {LastWinFile(pocket.number, doubleZero), LAST_WIN.width, LAST_WIN.height, Cut::None,
                 [number = pocket.number](Canvas& canvas) { PaintLastNumber(canvas, number); }});
    return pictures;
}

}  // namespace screen1024
