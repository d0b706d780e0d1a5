#include "artwork/materials.h"
#include "artwork/numbers.h"
#include "artwork/picture.h"
#include "station/screen/player_screen_places.h"

namespace {

constexpr int NO_NUMBER = -1;

void PaintLastNumber(Canvas& canvas, int number) {
    const Box oval{0, 0, double(canvas.Width()), double(canvas.Height())};
    const bool empty = number == NO_NUMBER;
    const NumberPaint& paint = PaintOf(number);
    canvas.Rounded(oval, 62).FillDown(
        0, oval.height, {{0, empty ? Color{0x101B29} : paint.top}, {1, empty ? LACQUER : paint.bottom}});
    canvas.Hairline(oval.Inside(3), 59, CLOTH_LINE.At(empty ? 0.45 : 0.9), 2);
    if (!empty)
        canvas.Text(NumberCaption(number), Face::Black, 104, {0xFFF9EC}, oval.CentreX(), oval.CentreY());
}

}  // namespace

// A tile of the history: framed when it is the newest number, with a dash when the player had a bet.
void PaintHistoryTile(Canvas& canvas, TNumberColor color, bool newest, bool bet) {
    const Box tile{0, 0, 53, 53};
    canvas.Rectangle(tile).Fill(LACQUER);
    canvas.Rounded(tile.Inside(1), 5).Fill(PaintOf(color).tile);
    if (newest)
        canvas.Hairline(tile.Inside(0.5), 5.5, DISPLAY, 3);
    else
        canvas.Hairline(tile.Inside(1), 5, WHITE.At(color == TNumberColor::Black ? 0.22 : 0.14));
    if (bet) canvas.Rounded({15, 44, 23, 3}, 1.5).Fill({0xE7DBBE});
}

Pictures NumberPictures() {
    const TScreenArea& area = PictureArea("lastWin");
    Pictures pictures;
    for (int number = NO_NUMBER; number <= NUMBER_DOUBLE_ZERO; ++number)
        pictures.push_back(
            {"00_WinNumbers/LastWin" + (number == NO_NUMBER ? "None" : NumberCaption(number)) + ".png",
             area.width, area.height, Cut::Soft,
             [number](Canvas& canvas) { PaintLastNumber(canvas, number); }});

    constexpr struct {
        const char* name;
        TNumberColor color;
    } colors[] = {{"Blk", TNumberColor::Black}, {"Red", TNumberColor::Red}, {"Grn", TNumberColor::Green}};
    for (const auto& [name, color] : colors)
        for (const bool newest : {false, true})
            for (const bool bet : {false, true})
                pictures.push_back(
                    {std::string(name) + (newest ? "NumL" : "Num") + (bet ? "_full.png" : "_empty.png"), 53,
                     53, Cut::None, [color = color, newest, bet](Canvas& canvas) {
                         PaintHistoryTile(canvas, color, newest, bet);
                     }});
    return pictures;
}
