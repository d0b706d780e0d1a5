#include "station/gui/widgets/style_radio_button.h"

#include "station/gui/drawing/caption_place.h"

TStyleRadioButton::TStyleRadioButton(const std::string& caption, const gcn::Color& color)
    : TStyleButtonBase(caption, color) {
    setMarked(true);
}

void TStyleRadioButton::mousePress(int, int, unsigned) {
    if (readOnly || !isEnabled() || !markOnPress || isMarked()) return;
    markedByThisPress = true;
    setMarked(true);
    generateAction();
}

// No click follows where the finger has left the button.
void TStyleRadioButton::mouseRelease(int x, int y, unsigned) {
    if (!IsOnButton(x, y)) markedByThisPress = false;
}

// The click that ends the press which marked the button has done its work already.
void TStyleRadioButton::mouseClick(int, int, unsigned button) {
    const bool done = markedByThisPress;
    markedByThisPress = false;
    if (readOnly || !isEnabled() || done || button != gcn::MouseEvent::LEFT) return;
    setMarked(!(unmarkOnClick && isMarked()));
    generateAction();
}

const gcn::Image* TStyleRadioButton::CurrentImage() const {
    const gcn::Image* high = highImage.get();
    const gcn::Image* normal = highlighted && high ? high : normalImage.get();
    if (isEnabled()) {
        if (isMarked()) return isFocused() && high ? high : downImage.get();
        return normal;
    }
    if (disabledImage) return disabledImage.get();
    return isMarked() && downImage ? downImage.get() : normal;
}

void TStyleRadioButton::draw(gcn::Graphics* graphics) {
    const gcn::Image* image = CurrentImage();
    if (!image && !isEnabled()) return;
    if (image) graphics->drawImage(image, 0, 0);

    const int lineHeight = LineHeight();
    const int x = CaptionX(alignment, captionWidth != 0 ? captionWidth : getWidth()) + captionOffsetX;
    const int y = getHeight() / 2 - lineHeight / 2 + captionOffsetY;
    graphics->setColor(captionColor);
    const int apart = HasTwoLines() ? lineHeight / 2 + lineSpacing / 2 : 0;
    DrawLine(graphics, FirstLineFont(), getCaption(), x, y - apart, alignment);
    if (!HasTwoLines()) return;
    graphics->setFont(SecondLineFont());
    graphics->drawText(caption2, x, y + apart, alignment);
}
