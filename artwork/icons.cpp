#include "artwork/icons.h"

#include <cmath>

namespace {

constexpr double LINE = 2.6;

void PaintRepeat(Canvas& canvas, double x, double y, Color color) {
    const double end = 1.56 * M_PI;
    cairo_new_path(canvas.Context());
    cairo_arc(canvas.Context(), x, y + 1, 11, -0.12 * M_PI, end);
    canvas.Stroke(color, LINE);
    const double tipX = x + 11 * std::cos(end) + 3;
    const double tipY = y + 1 + 11 * std::sin(end);
    canvas.Line({{tipX - 7, tipY - 6.5}, {tipX, tipY}, {tipX - 7, tipY + 6.5}}).Stroke(color, LINE);
}

void PaintUndo(Canvas& canvas, double x, double y, Color color) {
    canvas.Line({{x - 12, y - 5}, {x + 4, y - 5}});
    cairo_arc(canvas.Context(), x + 4, y + 2.5, 7.5, -M_PI / 2, M_PI / 2);
    cairo_line_to(canvas.Context(), x - 5, y + 10);
    canvas.Stroke(color, LINE);
    canvas.Line({{x - 6.5, y - 10.5}, {x - 12.5, y - 5}, {x - 6.5, y + 0.5}}).Stroke(color, LINE);
}

void PaintNeighbours(Canvas& canvas, double x, double y, Color color) {
    for (int i = -1; i <= 1; ++i) {
        canvas.Rounded({x + i * 15 - 6, y - 8, 12, 16}, 2);
        if (i == 0)
            canvas.Fill(color);
        else
            canvas.Stroke(color, LINE);
    }
}

void PaintCrown(Canvas& canvas, double x, double y, Color color) {
    for (int column = -1; column <= 1; ++column)
        for (int row = -1; row <= 1; ++row)
            if (column || row) canvas.Circle(x + column * 10, y + row * 9, 2.6).Fill(color);
    canvas.Rounded({x - 3.5, y - 3.5, 7, 7}, 1).Fill(color);
}

void PaintZeros(Canvas& canvas, const char* zeros, double x, double y, Color color) {
    canvas.Rounded({x - 17, y - 11, 34, 22}, 11).Stroke(color, 2.2);
    canvas.Text(zeros, Face::Heavy, 16, color, x, y);
}

}  // namespace

void PaintIcon(Canvas& canvas, Icon icon, double x, double y, Color color) {
    cairo_save(canvas.Context());
    cairo_set_line_cap(canvas.Context(), CAIRO_LINE_CAP_ROUND);
    switch (icon) {
        case Icon::None:
            break;
        case Icon::Repeat:
            PaintRepeat(canvas, x, y, color);
            break;
        case Icon::Undo:
            PaintUndo(canvas, x, y, color);
            break;
        case Icon::Neighbours:
            PaintNeighbours(canvas, x, y, color);
            break;
        case Icon::Racetrack:
            canvas.Rounded({x - 19, y - 9, 38, 18}, 9).Stroke(color, LINE);
            canvas.Rounded({x - 12, y - 3, 24, 6}, 3).Stroke(color, 1.6);
            break;
        case Icon::Table:
            canvas.Rounded({x - 18, y - 10, 36, 20}, 2).Stroke(color, LINE);
            canvas.Line({{x - 6, y - 10}, {x - 6, y + 10}}).Line({{x + 6, y - 10}, {x + 6, y + 10}});
            canvas.Line({{x - 18, y}, {x + 18, y}}).Stroke(color, 1.8);
            break;
        case Icon::Bookmark:
            canvas.Polygon({{x - 9, y - 13}, {x + 9, y - 13}, {x + 9, y + 13}, {x, y + 5}, {x - 9, y + 13}});
            canvas.Stroke(color, LINE);
            break;
        case Icon::Up:
            canvas.Line({{x - 9, y + 4}, {x, y - 5}, {x + 9, y + 4}}).Stroke(color, LINE);
            break;
        case Icon::Down:
            canvas.Line({{x - 9, y - 4}, {x, y + 5}, {x + 9, y - 4}}).Stroke(color, LINE);
            break;
        case Icon::Start:
            canvas.Polygon({{x - 7, y - 11}, {x + 12, y}, {x - 7, y + 11}}).KeepPath();
            canvas.Fill(color);
            canvas.Stroke(color, LINE);
            break;
        case Icon::Question:
            canvas.Text("?", Face::Heavy, 34, color, x, y);
            break;
        case Icon::Dots:
            for (int i = -1; i <= 1; ++i) canvas.Circle(x + i * 14, y, 3.6).Fill(color);
            break;
        case Icon::Crown:
            PaintCrown(canvas, x, y, color);
            break;
        case Icon::SingleZero:
            PaintZeros(canvas, "0", x, y, color);
            break;
        case Icon::DoubleZero:
            PaintZeros(canvas, "00", x, y, color);
            break;
        case Icon::Back:
            canvas.Line({{x + 5, y - 10}, {x - 6, y}, {x + 5, y + 10}}).Stroke(color, 3);
            break;
        case Icon::Forward:
            canvas.Line({{x - 5, y - 10}, {x + 6, y}, {x - 5, y + 10}}).Stroke(color, 3);
            break;
        case Icon::Close:
            canvas.Line({{x - 9, y - 9}, {x + 9, y + 9}}).Line({{x + 9, y - 9}, {x - 9, y + 9}});
            canvas.Stroke(color, 3);
            break;
    }
    cairo_restore(canvas.Context());
}
