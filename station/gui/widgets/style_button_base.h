#pragma once

#include <cstdint>

#include "station/gui/drawing/fonts.h"
#include "station/gui/drawing/pictures.h"
#include "station/gui/widgets/widget_adapter.h"

constexpr char DISABLED_EVENT_ID[] = "buttonDISABLED";  // what a disabled button reports; no panel handles it

// Switches the light of a cabinet key; light 0 has none. Delay 0 is a steady light.
void SendKeyLight(uint16_t keyLight, bool on, uint8_t blinkDelay);

// What push and radio buttons share: pictures for their looks, one or two lines of text, the cabinet key's
// light, and an event id that waits while the button is disabled.
template <class Library>
class TStyleButtonBase : public TPressedWidget<Library> {
public:
    TStyleButtonBase(const std::string& caption, const gcn::Color& color) : captionColor(color) {
        this->mCaption = caption;
        this->setFrameSize(0);
        this->setFocusable(false);
        this->setTabInEnabled(false);
        captionFont = caption2Font = WidgetFont();
    }

    void setNormalImage(TPicture image) { normalImage = std::move(image); }
    void setHighImage(TPicture image) { highImage = std::move(image); }
    void setDownImage(TPicture image) { downImage = std::move(image); }
    void setDisabledImage(TPicture image) { disabledImage = std::move(image); }

    bool Answers(const std::string& eventId) const { return isEnabled() && OwnEventId() == eventId; }

    // By itself and through all that it lies in.
    bool isEnabled() const {
        const gcn::Widget* parent = this->getParent();
        while (parent && parent->isEnabled()) parent = parent->getParent();
        return enabled && this->isVisible() && !parent;
    }

    void setEnabled(bool enable) override {
        if (enabled == enable) return;
        if (keyLight != 0) SendKeyLight(keyLight, enable || keyLightBlinkDelay != 0, keyLightBlinkDelay);
        if (enable) {
            this->setEventId(disabledEventId);
        } else {
            disabledEventId = OwnEventId();
            this->setEventId(DISABLED_EVENT_ID);
        }
        enabled = enable;
    }

    void setLightBlinkDelay(uint8_t delay) {
        if (keyLightBlinkDelay == delay) return;
        keyLightBlinkDelay = delay;
        SendKeyLight(keyLight, delay != 0 || IsLightOn(), delay);
    }

    // Back to the widget's own font, whatever is given.
    void seLine2Font(gcn::Font* = nullptr) {
        if (auto* font = WidgetFont()) caption2Font = font;
    }

    void fontChanged() override {
        auto* font = WidgetFont();
        if (!font) return;
        if (caption2Font == captionFont) caption2Font = font;
        captionFont = font;
    }

    TPicture normalImage;
    TPicture highImage;
    TPicture downImage;
    TPicture disabledImage;
    std::string caption2;
    bool showCaption2 = true;
    uint16_t keyLight = 0;  // of the cabinet key that belongs to the button; 0: none
    gcn::Color captionColor;
    int captionOffsetX = 0;
    int captionOffsetY = 0;
    int captionWidth = 0;   // 0: the button's
    int captionMargin = 6;  // a picture of a key is a little smaller than its button
    gcn::SDLTrueTypeFont* captionFont;
    gcn::SDLTrueTypeFont* caption2Font;

protected:
    // The id that enabling gives back.
    virtual std::string OwnEventId() const { return this->getEventId(); }
    virtual bool IsLightOn() const { return isEnabled(); }
    bool IsOnButton(int x, int y) const {
        return x >= 0 && y >= 0 && x < this->getWidth() && y < this->getHeight();
    }

    gcn::Font* FirstLineFont() const { return FontFor(captionFont, this->getCaption()); }
    gcn::Font* SecondLineFont() const { return FontFor(caption2Font, caption2); }
    // In the middle of a line of the button's own font, also when the text has a smaller one.
    void DrawLine(gcn::Graphics* graphics, gcn::Font* font, const std::string& text, int x, int y,
                  gcn::Graphics::Alignment alignment) const {
        graphics->setFont(font);
        graphics->drawText(text, x, y + (LineHeight() - font->getHeight()) / 2, alignment);
    }
    int LineHeight() const { return LowerFont(this->getFont(), LineRoom())->getHeight(); }
    bool HasTwoLines() const { return showCaption2 && !caption2.empty(); }

    bool enabled = true;

private:
    int LineRoom() const { return HasTwoLines() ? this->getHeight() / 2 - 2 : this->getHeight(); }
    gcn::Font* FontFor(gcn::Font* own, const std::string& text) const {
        return FittingFont(LowerFont(own ? own : this->getFont(), LineRoom()), text,
                           this->getWidth() - 2 * captionMargin);
    }
    gcn::SDLTrueTypeFont* WidgetFont() const { return dynamic_cast<gcn::SDLTrueTypeFont*>(this->getFont()); }

    std::string disabledEventId;
    uint8_t keyLightBlinkDelay = 0;
};
