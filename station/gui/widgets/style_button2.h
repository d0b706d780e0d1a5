#pragma once

#include "station/gui/widgets/style_button_base.h"

// The push button.
class TStyleButton2 : public TStyleButtonBase<gcn::Button>, public TActionListener {
public:
    TStyleButton2(const std::string& caption, const gcn::Color& color, const std::string& sound = "");
    ~TStyleButton2() override;

    // Id above 0: the text (or picture) of that id, the given one being its default; 0: the given text as it
    // is; below 0: none.
    void setCaption(const std::string& text, int languageId = 0);
    void setCaption2(const std::string& text) { caption2 = text; }
    void setEnabled(bool enable) override;

    void draw(gcn::Graphics* graphics) override;
    void logic() override;
    void mousePress(int x, int y, unsigned button) override;
    void mouseRelease(int x, int y, unsigned button) override;
    void action(const std::string& eventId,
                gcn::Widget* widget) override;  // its own press, before the panel's

    bool dimmed = false;  // looks disabled and isn't
    gcn::Color disabledCaptionColor;
    int imageX = 0;
    int imageY = 0;
    int captionImageX = 0;
    int captionImageY = 0;
    int pressShiftX = 1;
    int pressShiftY = 1;
    int captionLanguage = -1;
    std::string sound;
    bool drawNormalWhenDisabled = true;
    uint32_t longPressInterval = 0;  // ms; a longer press locks the button until the next one; 0: never
    bool longPressLocked = false;
    uint32_t repeatDelay = 0;  // ms; with both set a held button repeats its action
    uint32_t repeatInterval = 0;
    int tag = 0;  // the owner's
    double rotation = 0;

protected:
    bool IsLightOn() const override { return OwnEventId() != DISABLED_EVENT_ID; }

private:
    enum class Look { Normal, Pressed, Disabled };

    Look CurrentLook() const;
    bool DrawImage(gcn::Graphics* graphics, Look look);
    void DrawCaption(gcn::Graphics* graphics, Look look);
    void OnLongPressDisable();

    gcn::Image* captionImage = nullptr;  // the language tables'
    std::string longPressEventId;
    bool clicked = false;         // looks pressed in the next frame
    uint32_t firstPressTick = 0;  // until the release
    uint32_t pressStartTick = 0;  // 0: doesn't look pressed
    uint32_t lastPressTick = 0;
    uint32_t lastRepeatTick = 0;
};
