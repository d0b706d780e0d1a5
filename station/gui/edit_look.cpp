#include "station/gui/edit_look.h"

int EditColor(bool changed, bool focused) {
    return changed ? EDIT_CHANGED : focused ? EDIT_FOCUSED : EDIT_UNCHANGED;
}

void DrawRings(gcn::Graphics* graphics, const gcn::Widget& widget, unsigned rings, gcn::Color color,
               TShade change) {
    const int frame = static_cast<int>(widget.getFrameSize());
    const int width = widget.getWidth() + 2 * frame;
    const int height = widget.getHeight() + 2 * frame;
    for (int i = 0; i < static_cast<int>(rings); ++i) {
        graphics->setColor(color);
        graphics->drawLine(i, i, i, height - i);
        graphics->drawLine(width - i, i, width - i, height - i);
        graphics->drawLine(i, i, width - i, i);
        graphics->drawLine(i, height - i, width - i, height - i);
        color = change == TShade::Lighter ? color + gcn::Color(0x202020) : color - gcn::Color(0x202020);
    }
}

void DrawCornerMark(gcn::Graphics* graphics, const gcn::Widget& widget, bool isNumber) {
    const int frame = static_cast<int>(widget.getFrameSize());
    const int right = widget.getWidth() + 2 * frame;
    const int bottom = widget.getHeight() + 2 * frame;
    if (isNumber) {
        graphics->drawLine(right - 5, bottom - 5, right - 5, bottom - 9);
        graphics->drawLine(right - 3, bottom - 5, right - 5, bottom - 9);
        graphics->drawLine(right - 3, bottom - 5, right - 3, bottom - 9);
    } else {
        graphics->drawLine(right - 5, bottom - 9, right - 3, bottom - 3);
        graphics->drawLine(right - 4, bottom - 9, right - 4, bottom - 3);
    }
}
