#include "station/gui/editors/edit_look.h"

int EditColor(bool changed, bool focused) {
    return changed ? EDIT_CHANGED : focused ? EDIT_FOCUSED : EDIT_UNCHANGED;
}

void DrawField(gcn::Graphics* graphics, const gcn::TextField& field, int scroll) {
    constexpr int LEFT = 3;
    const gcn::Font* font = field.getFont();
    const int height = font->getHeight();
    const int y = (field.getHeight() - height) / 2;
    graphics->setColor(field.getBackgroundColor());
    graphics->fillRectangle(gcn::Rectangle(0, 0, field.getWidth(), field.getHeight()));
    graphics->setColor(field.getForegroundColor());
    if (field.isFocused()) {
        const int caret =
            LEFT - 1 - scroll + font->getWidth(field.getText().substr(0, field.getCaretPosition()));
        graphics->drawLine(caret, y, caret, y + height - 1);
    }
    graphics->setFont(field.getFont());
    graphics->drawText(field.getText(), LEFT - scroll, y);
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
