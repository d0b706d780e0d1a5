#pragma once

#include <cstdint>

#include "station/gui/pictures.h"
#include "station/gui/sdl_true_type_font.h"
#include "station/gui/widget_adapter.h"

// One choice out of its group, drawn like a push button.
class TStyleRadioButton : public TPressedWidget<gcn::RadioButton> {
public:
    TStyleRadioButton(const std::string& caption, const gcn::Color& color);

    void setNormalImage(TPicture image) { normalImage = std::move(image); }
    void setHighImage(TPicture image) { highImage = std::move(image); }
    void setDownImage(TPicture image) { downImage = std::move(image); }
    void setDisabledImage(TPicture image) { disabledImage = std::move(image); }

    bool isMarked() const { return isSelected(); }
    virtual void setMarked(bool marked) { setSelected(marked); }  // unmarks the others of the group
    bool isEnabled() const;
    void setEnabled(bool enabled) override;
    void setLightBlinkDelay(uint8_t delay);
    void setAlignment(gcn::Graphics::Alignment value) { alignment = value; }
    gcn::Graphics::Alignment getAlignment() const { return alignment; }
    void seLine2Font(gcn::Font* font);
    void fontChanged() override;

    void draw(gcn::Graphics* graphics) override;
    void mousePress(int x, int y, unsigned button) override;
    void mouseClick(int x, int y, unsigned button) override;

    uint16_t keyLight = 0;
    std::string caption2;
    bool showCaption2 = true;
    bool markOnPress = true;
    bool unmarkOnClick = false;
    bool readOnly = false;
    gcn::Color captionColor;
    int captionOffsetX = 0;
    int captionOffsetY = 0;
    int lineSpacing = 0;
    int captionWidth = 0;      // 0: the button's
    bool highlighted = false;  // the high picture stands for the normal one
    gcn::SDLTrueTypeFont* captionFont = nullptr;
    gcn::SDLTrueTypeFont* caption2Font = nullptr;

private:
    const gcn::Image* CurrentImage() const;

    TPicture normalImage, highImage, downImage, disabledImage;
    bool enabled = true;
    std::string disabledEventId;
    gcn::Graphics::Alignment alignment = gcn::Graphics::CENTER;
    uint8_t keyLightBlinkDelay = 0;
};
