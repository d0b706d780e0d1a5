#include "artwork/menu_pictures.h"

#include <cmath>

#include "artwork/materials.h"
#include "artwork/numbers.h"

// A recess for the station's counters and one for the wheel's, each with a line above its profit.
void PaintCountersPanel(Canvas& canvas) {
    PaintWholePanel(canvas);
    for (const double top : {56, 189}) {
        const Box block{18, top, canvas.Width() - 36.0, 123};
        PaintWell(canvas, block, 5);
        canvas.Rectangle({block.x + 10, top + 91, block.width - 20, 1}).Fill(BRASS.At(0.5));
    }
}

void PaintNoLastGame(Canvas& canvas) {
    const Box screen{0, 0, double(canvas.Width()), double(canvas.Height())};
    const Point middle{screen.CentreX(), screen.height * 0.36};
    PaintCloth(canvas, screen, middle);
    canvas.Text("No picture of this game", Face::App, 40, DISPLAY, middle.x, middle.y);
    canvas.Rectangle({middle.x - 200, middle.y + 42, 400, 1}).Fill(BRASS.At(0.7));
}

void PaintStatisticsWheel(Canvas& canvas, bool doubleZero) {
    const double x = canvas.Width() / 2.0, y = canvas.Height() / 2.0;
    const double rim = x - 2, outer = rim - 22, inner = 184;
    canvas.Circle(x, y, rim).FillDown(0, 2 * y, {{0, WALNUT_TOP}, {1, WALNUT_BOTTOM}});
    canvas.Circle(x, y, inner).Fill(LACQUER);

    const int pockets = NumbersOnWheel(doubleZero);
    const double step = 2 * M_PI / pockets;
    for (int pocket = 0; pocket < pockets; ++pocket) {
        const int number = NumberClockwiseFromZero(doubleZero, pocket);
        const Canvas::Moved turned(canvas, x, y);
        cairo_rotate(canvas.Context(), pocket * step);
        canvas.RingSector(0, 0, inner, outer, -M_PI / 2 - step / 2, -M_PI / 2 + step / 2).KeepPath();
        canvas.Fill(PaintOf(number).top);
        canvas.Stroke(BRASS, 1);
        canvas.Text(NumberCaption(number), PaintOf(number).numeral, 24, NUMERAL, 0, 24 - outer);
    }
    canvas.Circle(x, y, rim).Stroke(BRASS, 1);
}
