#include "station/gui/board/board_button.h"

#include <algorithm>

#include "station/gui/drawing/fonts.h"

namespace {

constexpr int CAPTION_BELOW_MIDDLE = 27;
constexpr int CAPTION_FONT_SIZE = 12;
constexpr int CAPTION_MARGIN = 5;
constexpr int SMALLEST_MARGIN = 3;
constexpr int TEXT_COLORS[TBoardButton::CAPTION_STYLES] = {0xD2D2D2, 0x191919};

std::string WithoutCurrency(const std::string& amount) {
    return amount.substr(0, amount.find_last_of("0123456789") + 1);
}

}  // namespace

TBoardButton::TBoardButton(TBoardShape outline) : shape(std::move(outline)) {
    const TScreenArea& box = shape.Box();
    captionCentre = {box.x + box.width / 2, box.y + box.height / 2 + CAPTION_BELOW_MIDDLE};
}

void TBoardButton::setResource(SDL_Surface* highlight, SDL_Surface* won,
                               const TPicture (&backgrounds)[CAPTION_STYLES]) {
    highlightImage = MakePicture(shape.Cut(highlight));
    wonImage = MakePicture(shape.Cut(won));
    for (int style = 0; style < CAPTION_STYLES; ++style) captionBackgrounds[style] = backgrounds[style];
}

void TBoardButton::SetButtonCaptionXY(int x, int y) {
    const TPicture& background = captionBackgrounds[CAPTION_POSSIBLE_WIN];
    if (background) captionCentre = {x + background->getWidth() / 2, y + background->getHeight() / 2};
}

void TBoardButton::SetButtonCaption(const std::string& text, TCaptionStyle style) {
    caption = text;
    captionStyle = style;
}

void TBoardButton::drawButton(gcn::Graphics& graphics) const {
    const TPicture& image = IsHigh() ? highlightImage : wonImage;
    if (image && (IsHigh() || IsWon())) graphics.drawImage(image.get(), shape.Box().x, shape.Box().y);
}

void TBoardButton::drawButtonCaption(gcn::Graphics& graphics) const {
    if (caption.empty()) return;
    const TCaptionStyle style = captionBackgrounds[captionStyle] ? captionStyle : CAPTION_POSSIBLE_WIN;
    const gcn::Image* background = captionBackgrounds[style].get();
    if (!background) return;
    const int whole = background->getWidth(), height = background->getHeight();
    const int room = captionRoom > 0 ? captionRoom : whole - 2 * SMALLEST_MARGIN;
    gcn::SDLTrueTypeFont* font = LoadFont("AppFontBold.ttf", CAPTION_FONT_SIZE);
    const std::string text = font->getWidth(caption) > room ? WithoutCurrency(caption) : caption;
    font = FittingFont(font, text, room);
    const int width = isCaptionNarrow ? std::min(whole, font->getWidth(text) + 2 * CAPTION_MARGIN) : whole;
    const int x = captionCentre.x - width / 2, y = captionCentre.y - height / 2;
    const int half = width / 2;
    graphics.drawImage(background, 0, 0, x, y, half, height);
    graphics.drawImage(background, whole - (width - half), 0, x + half, y, width - half, height);
    graphics.setColor(TEXT_COLORS[style]);
    font->drawString(&graphics, text, captionCentre.x - font->getWidth(text) / 2,
                     captionCentre.y - font->getHeight() / 2 + 1);
}
