#include "station/screen/fitting_text.h"

#include "station/gui/drawing/fonts.h"

namespace {

constexpr int SMALLEST_FONT = 8;

}  // namespace

TScreenFont Fitting(const TScreenFont& font, const std::string& text, int width) {
    TScreenFont fitting = font;
    while (fitting.size > SMALLEST_FONT && LoadFont(font.file, fitting.size)->getWidth(text) > width)
        --fitting.size;
    return fitting;
}

TTwoLines SplitAtBlank(const std::string& text, size_t from) {
    const size_t blank = text.find(' ', from);
    if (blank == std::string::npos) return {text, ""};
    return {text.substr(0, blank), text.substr(blank + 1)};
}

TFittingLabel::TFittingLabel(const TLabelPlace& place, int fontSize, int textWidth)
    : TStyleLabel("", place.color),
      nominalFont{place.font.file, fontSize > 0 ? fontSize : place.font.size},
      textWidth(textWidth > 0 ? textWidth : place.area.width) {
    setSize(place.area.width, place.area.height + 1);
    setAlignment(place.align == TTextAlign::Right ? gcn::Graphics::RIGHT : gcn::Graphics::CENTER);
    setFont(LoadFont(nominalFont.file, nominalFont.size));
}

void TFittingLabel::setCaption(const std::string& text, int languageId) {
    if (languageId == 0 && text == getCaption()) return;
    TStyleLabel::setCaption(text, languageId);
    setFont(FittingFont(nominalFont, getCaption(), textWidth));
}
