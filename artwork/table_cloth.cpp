#include "artwork/table_cloth.h"

#include "artwork/numbers.h"
#include "station/screen/player_screen_places.h"

namespace {

const OutsideBet OUTSIDE_BETS[] = {
    {"1 – 12", {101, 736, 357, 79}, 41},
    {"13 – 24", {460, 736, 358, 79}, 41},
    {"25 – 36", {820, 736, 358, 79}, 41},
    {"2 : 1", {1181, 446, 89, 88}, 0},
    {"2 : 1", {1181, 536, 89, 88}, 0},
    {"2 : 1", {1181, 626, 89, 88}, 0},
    {"1 – 18", {101, 817, 178, 90}, 41},
    {"EVEN", {281, 817, 178, 90}, 41},
    {"RED", {461, 817, 178, 90}, 41, TNumberColor::Red},
    {"BLACK", {641, 817, 178, 90}, 41, TNumberColor::Black},
    {"ODD", {821, 817, 178, 90}, 41},
    {"19 – 36", {1001, 817, 177, 90}, 41},
};

constexpr TableStyle STYLE{46, 30, CLOTH_LIGHT};
constexpr double FRAME = 5;  // of a touched number
constexpr double OUTSIDE_FRAME = 4;

}  // namespace

void PaintNumberField(Canvas& canvas, int number, const Box& box, const Box& field, const TableStyle& style,
                      SkinLook look) {
    const NumberPaint& paint = PaintOf(number);
    canvas.Rectangle(box);
    const Canvas::Clip clip(canvas);
    canvas.Rectangle(box).Fill(CLOTH_LINE);

    if (look == SkinLook::DisableWin) {
        canvas.Rounded(field, 3).Fill(paint.bottom);
        canvas.Rounded(field.Inside(FRAME), 4).Fill(WON_FIELD);
    } else {
        canvas.Rounded(field, 2.5).FillDown(box.y, box.height, {{0, paint.top}, {1, paint.bottom}});
        if (look == SkinLook::Hover) {
            canvas.Rounded(field, 2.5).Fill(WHITE.At(0.12));
            canvas.Hairline(field, 5, ACCENT, FRAME);
        }
    }
    canvas.Text(NumberCaption(number), paint.numeral, style.numeralSize,
                look == SkinLook::DisableWin ? paint.bottom : NUMERAL, box.CentreX(), box.CentreY() - 2);
}

void PaintOutsideBet(Canvas& canvas, const OutsideBet& bet, const TableStyle& style, SkinLook look) {
    const Box& field = bet.field;
    const bool colored = bet.color != TNumberColor::None;
    const bool black = bet.color == TNumberColor::Black;
    canvas.Rounded(field, 2.5);
    const Canvas::Clip clip(canvas);
    if (colored) {
        const NumberPaint& paint = PaintOf(bet.color);
        canvas.Rectangle(field).FillDown(field.y, field.height, {{0, paint.top}, {1, paint.bottom}});
    } else {
        PaintCloth(canvas, field, style.light);
        canvas.Rectangle(field).Fill(WHITE.At(0.05));
    }
    const double split = field.y + bet.bandHeight;
    if (bet.bandHeight > 0) {
        canvas.Rectangle({field.x, split, field.width, field.height}).Fill(BLACK.At(black ? 0.1 : 0.2));
        canvas.Rectangle({field.x, split, field.width, 1}).Fill(CLOTH_LINE.At(0.22));
    }

    Color ink = NUMERAL;
    if (look == SkinLook::Hover) {
        canvas.Rectangle(field).Fill(WHITE.At(0.12));
        canvas.Hairline(field, 3, ACCENT, OUTSIDE_FRAME);
    } else if (look == SkinLook::DisableWin) {
        const Color frame = colored ? PaintOf(bet.color).bottom : CLOTH;
        canvas.Rectangle(field).Fill(frame);
        canvas.Rounded(field.Inside(OUTSIDE_FRAME), 3).Fill(WON_FIELD);
        if (bet.bandHeight > 0)
            canvas.Rectangle({field.x + OUTSIDE_FRAME, split, field.width - 2 * OUTSIDE_FRAME, 1})
                .Fill(BRASS.At(0.7));
        ink = frame;
    }
    const Face face = colored ? PaintOf(bet.color).numeral : Face::Heavy;
    const double y = bet.bandHeight > 0 ? field.y + bet.bandHeight / 2 : field.CentreY();
    canvas.Text(bet.text, face, style.outsideSize, ink, field.CentreX(), y);
}

void PaintTable(Canvas& canvas, SkinLook look) {
    for (const Box& lines : {Box{8, 444, 1172, 272}, Box{1180, 444, 92, 272}, Box{99, 734, 1081, 175}})
        canvas.Rectangle(lines).Fill(CLOTH_LINE);
    for (const TBoardButtonPlace& place : TABLE_BUTTON_PLACES) {
        if (place.button > NUMBER_DOUBLE_ZERO) continue;
        Box field = Box(place.area).Inside(1);
        // The zeros end one pixel short of the first column.
        if (NumberColor(place.button) == TNumberColor::Green) field.width += 1;
        PaintNumberField(canvas, place.button, place.area, field, STYLE, look);
    }
    for (const OutsideBet& bet : OUTSIDE_BETS) PaintOutsideBet(canvas, bet, STYLE, look);
}
