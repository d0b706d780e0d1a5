#pragma once

#include <string>

#include "station/gui/drawing/fonts.h"
#include "station/gui/widgets/style_button2.h"
#include "station/gui/widgets/style_label.h"
#include "station/gui/widgets/style_radio_button.h"
#include "station/screen/player_screen_places.h"

// Languages differ in the length of their words, and the places on the screen don't. So a text that is too
// wide for its place takes a smaller font.

TScreenFont Fitting(const TScreenFont& font, const std::string& text, int width);
inline gcn::SDLTrueTypeFont* FittingFont(const TScreenFont& font, const std::string& text, int width) {
    const TScreenFont fitting = Fitting(font, text, width);
    return LoadFont(fitting.file, fitting.size);
}

struct TTwoLines {
    std::string first;
    std::string second;
};

// At the first blank at or after that byte; a text without one is all in the first line.
TTwoLines SplitAtBlank(const std::string& text, size_t from = 0);

constexpr int KEY_MARGIN =
    7;  // between a text and the side of its rectangle, in which the key stands a little inside

template <class Button>
void SetSecondLine(Button& button, const TScreenFont& font, const std::string& text) {
    button.caption2 = text;
    button.caption2Font = FittingFont(font, text, button.getWidth() - 2 * KEY_MARGIN);
}

// Two lines stand as far apart as the letters of the key's own font are high, which is too close for letters
// of that size.
inline void SpreadLines(TStyleButton2& button, const TScreenFont& font, bool hasTwoLines) {
    button.setFont(LoadFont(font.file, hasTwoLines ? font.size * 5 / 4 : font.size));
}
inline void SpreadLines(TStyleRadioButton&, const TScreenFont&, bool) {}  // it has a spacing

template <class Button>
void CaptionKey(Button& button, const TScreenFont& font, int secondLineSize, const TTwoLines& lines) {
    SpreadLines(button, font, !lines.second.empty());
    button.setCaption(lines.first);
    button.captionFont = FittingFont(font, lines.first, button.getWidth() - 2 * KEY_MARGIN);
    SetSecondLine(button, {font.file, secondLineSize}, lines.second);
}

// A text of the player's screen, at its place.
class TFittingLabel : public TStyleLabel {
public:
    // 0: the place's
    explicit TFittingLabel(const TLabelPlace& place, int fontSize = 0, int textWidth = 0);

    using TStyleLabel::setCaption;
    void setCaption(const std::string& text, int languageId = 0) override;

private:
    const TScreenFont nominalFont;
    const int textWidth;
};
