#include "artwork/calibration_pictures.h"

#include "artwork/materials.h"

namespace {

void PaintGround(Canvas& canvas, const TCalibrationLayout& layout, const char* title) {
    canvas.Rectangle({0, 0, double(layout.Width), double(layout.Height)}).Fill(LACQUER);
    canvas.Text(title, Face::Engraved, 28, BRASS_LETTERS, 80, 46, Align::Left, 2);
}

// The cross lies on the very pixel.
void PaintTarget(Canvas& canvas, TTouchPoint target, const char* name) {
    const double x = target.X + 0.5, y = target.Y + 0.5;
    canvas.Circle(x, y, 34).Fill(ACCENT.At(0.12));
    canvas.Circle(x, y, 34).Stroke(ACCENT, 3);
    canvas.Circle(x, y, 14).Stroke(ACCENT, 1.5);
    canvas.Line({{x - 48, y}, {x + 48, y}}).Stroke(DISPLAY, 1);
    canvas.Line({{x, y - 48}, {x, y + 48}}).Stroke(DISPLAY, 1);
    canvas.Text(name, Face::App, 20, DISPLAY, x, y + 70);
}

void PaintTargets(Canvas& canvas, const TCalibrationLayout& layout) {
    PaintGround(canvas, layout, "TOUCH CALIBRATION");
    PaintTarget(canvas, layout.FirstTarget, "Point 1");
    PaintTarget(canvas, layout.SecondTarget, "Point 2");
}

void PaintButton(Canvas& canvas, const Box& zone, const char* caption) {
    PaintKey(canvas, zone, {KeyKind::Dark, 0, 10, 4}, KeyLook::Normal);
    canvas.Text(caption, Face::App, zone.height * 0.27, DISPLAY, zone.CentreX(), zone.CentreY() - 2);
}

// Touches leave black dots, so the field for them is light.
void PaintTest(Canvas& canvas, const TCalibrationLayout& layout) {
    constexpr double TOP = 140, MARGIN = 80, GAP = 40;
    PaintGround(canvas, layout, "TOUCH TEST");
    const Box field{MARGIN, TOP, layout.Width - 2 * MARGIN, layout.Save.y - GAP - TOP};
    PaintWindow(canvas, field);
    for (const double across : {0.08, 0.29, 0.5, 0.71, 0.92}) {
        for (const double down : {0.14, 0.5, 0.86})
            canvas.Circle(field.x + across * field.width, field.y + down * field.height, 16).Stroke(BRASS, 2);
    }
    PaintButton(canvas, layout.Save, "Save");
    PaintButton(canvas, layout.Discard, "Discard");
}

}  // namespace

Pictures CalibrationPictures(const TCalibrationLayout& layout) {
    return {
        {"TouchCalib.png", layout.Width, layout.Height, Cut::None,
         [=](Canvas& canvas) { PaintTargets(canvas, layout); }},
        {"TouchCalibConfirm.png", layout.Width, layout.Height, Cut::None,
         [=](Canvas& canvas) { PaintTest(canvas, layout); }},
    };
}
