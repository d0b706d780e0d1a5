#include "artwork/table_cloth.h"

#include <cmath>

#include "artwork/numbers.h"
#include "variants/station-1024/artwork/board_cloth.h"
#include "variants/station-1024/board_places.h"

namespace screen1024 {
namespace {

constexpr TableStyle STYLE{38, 26, LIGHT};
constexpr double LINE = 2;

constexpr double NAME_BAND = 19;
constexpr double BAND_NAME_SIZE = 17;
constexpr double FRAME = 4;  // of a touched or won field

struct Name {
    int button;
    const char* text;
    TNumberColor color = TNumberColor::None;
};

// A chip lands in the middle, where it covers only the dash of a dozen.
constexpr Name NAMES[] = {
    {BUTTON_DOZEN_1, "  1   –   12"}, {BUTTON_DOZEN_2, "13   –   24"}, {BUTTON_DOZEN_3, "25   –   36"},
    {BUTTON_COLUMN_1, "2 : 1"},       {BUTTON_COLUMN_2, "2 : 1"},      {BUTTON_COLUMN_3, "2 : 1"},
};
// These fields are too narrow for that: their names stand in a band below the chip.
constexpr Name EVEN_CHANCES[] = {
    {BUTTON_LOW_HALF, "1 – 18"},
    {BUTTON_HIGH_HALF, "19 – 36"},
    {BUTTON_EVEN, "EVEN"},
    {BUTTON_ODD, "ODD"},
    {BUTTON_RED, "RED", TNumberColor::Red},
    {BUTTON_BLACK, "BLACK", TNumberColor::Black},
};

// The buttons stray from the lines by a pixel or two. These are the middles of the lines.
double LineAcross(double x) {
    if (x < 50) return 13;
    return x > 970 ? 1006 : 85 + 71 * std::round((x - 85) / 71);
}
double LineDown(double y) {
    double nearest = 0;
    for (const double line : {298, 376, 415, 454, 532, 601, 669})
        if (std::abs(line - y) < std::abs(nearest - y)) nearest = line;
    return nearest;
}

Box BetweenLines(const Box& button) {
    const double left = LineAcross(button.x), top = LineDown(button.y);
    return {left, top, LineAcross(button.Right()) - left, LineDown(button.Bottom()) - top};
}

void PaintEvenChance(Canvas& canvas, const Name& name, const Box& field, SkinLook look) {
    PaintOutsideBet(canvas, {"", field, 0, name.color}, STYLE, look);
    const bool won = look == SkinLook::DisableWin;
    const Color ink = !won ? NUMERAL : name.color == TNumberColor::None ? CLOTH : PaintOf(name.color).bottom;
    const double split = field.Bottom() - NAME_BAND;
    if (look == SkinLook::Normal) {
        canvas.Rounded(field, 2.5);
        const Canvas::Clip clip(canvas);
        canvas.Rectangle({field.x, split, field.width, NAME_BAND}).Fill(BLACK.At(0.28));
        canvas.Rectangle({field.x, split - 1, field.width, 1}).Fill(CLOTH_LINE.At(0.22));
    }
    // Where the chip lands, which hides the ring.
    canvas.Circle(field.CentreX(), split - CHIP_SIZE / 2.0 - 1, 12).Stroke(ink.At(0.35), 1.5);
    canvas.Text(name.text, Face::Heavy, BAND_NAME_SIZE, ink, field.CentreX(),
                split + (NAME_BAND - (look == SkinLook::Normal ? 0 : FRAME - 1)) / 2, Align::Centre, 2);
}

}  // namespace

void PaintTable(Canvas& canvas, bool doubleZero, SkinLook look) {
    const std::vector<TBoardButtonPlace> buttons = TableButtons(doubleZero);
    for (const TBoardButtonPlace& place : buttons)
        canvas.Rectangle(BetweenLines(place.area).Inside(-LINE / 2));
    canvas.Fill(CLOTH_LINE);
    for (const TBoardButtonPlace& place : buttons) {
        const Box box = BetweenLines(place.area), field = box.Inside(LINE / 2);
        if (place.button <= NUMBER_DOUBLE_ZERO)
            PaintNumberField(canvas, place.button, box, field, STYLE, look);
        for (const auto& name : NAMES)
            if (name.button == place.button)
                PaintOutsideBet(canvas, {name.text, field, 0, name.color}, STYLE, look);
        for (const Name& name : EVEN_CHANCES)
            if (name.button == place.button) PaintEvenChance(canvas, name, field, look);
    }
}

}  // namespace screen1024
