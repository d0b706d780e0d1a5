#include "station/gui/widgets/style_label.h"

#include "framework/my_utils.h"
#include "station/gui/drawing/fonts.h"
#include "station/gui/drawing/language_caption.h"

TStyleLabel::TStyleLabel(const std::string& caption, const gcn::Color& color) : TWidget(caption) {
    setForegroundColor(color);
    setBackgroundColor(TRANSPARENT_COLOR);
    setFocusable(false);
    setTabInEnabled(false);
}

void TStyleLabel::setCaption(const std::string& text, int languageId) {
    const TLanguageCaption caption = LanguageCaption(text, languageId, captionLanguage);
    captionImage = caption.image;
    if (!captionImage) mCaption = caption.text;
    if (upperCase) mCaption = MyUtils::ToUppercase(mCaption);
}

void TStyleLabel::setCaption(gcn::Image* image) {
    if (!image) return;
    setCaption("");
    captionImage = image;
}

void TStyleLabel::DrawBackground(gcn::Graphics* graphics) {
    if (getBackgroundColor() == gcn::Color(TRANSPARENT_COLOR)) return;
    graphics->setColor(getBackgroundColor());
    graphics->fillRectangle(gcn::Rectangle(0, 0, getWidth(), getHeight()));
}

void TStyleLabel::draw(gcn::Graphics* graphics) {
    if (captionImage) {
        graphics->drawImage(captionImage, captionImageX, captionImageY);
        return;
    }
    DrawBackground(graphics);

    int x = 0;
    int y = 0;
    constexpr int FREE = 2;  // of a line's height no letter has
    gcn::Font* const font = LowerFont(FittingFont(getFont(), getCaption(), getWidth()), getHeight() + FREE);
    const int textHeight = font->getHeight();
    switch (verticalAlignment) {
        case VERTICAL_TOP:
            break;
        case VERTICAL_BOTTOM:
            y = getHeight() - textHeight;
            break;
        case VERTICAL_CENTER:
            y = getHeight() / 2 - textHeight / 2;
            break;
        default:
            throw GCN_EXCEPTION("Uknown vertical alignment.");
    }
    switch (getAlignment()) {
        case gcn::Graphics::LEFT:
            break;
        case gcn::Graphics::CENTER:
            x = getWidth() / 2;
            break;
        case gcn::Graphics::RIGHT:
            x = getWidth();
            break;
        default:
            throw GCN_EXCEPTION("Uknown horizontal alignment.");
    }
    graphics->setFont(font);
    graphics->setColor(getForegroundColor());
    // A label may be as low as its line, and above that capital letters have their accents.
    const int above = textHeight / 2;
    graphics->popClipArea();
    graphics->pushClipArea({getX(), getY() - above, getWidth(), getHeight() + above});
    graphics->drawText(getCaption(), x, y + above, getAlignment());
    graphics->popClipArea();
    graphics->pushClipArea(getDimension());
}
