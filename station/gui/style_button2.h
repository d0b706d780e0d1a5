#pragma once

#include <cstdint>

#include "station/gui/pictures.h"
#include "station/gui/sdl_true_type_font.h"
#include "station/gui/widget_adapter.h"

constexpr char DISABLED_EVENT_ID[] = "buttonDISABLED";  // what a disabled button reports; no panel handles it

// The push button: pictures for its looks, one or two lines of text.
class TStyleButton2 : public TPressedWidget<gcn::Button>, public TActionListener {
public:
    TStyleButton2(const std::string& caption, const gcn::Color& color, const std::string& sound = "");
    ~TStyleButton2() override;

    // Id above 0: the text (or picture) of that id, the given one being its default; 0: the given text as it
    // is; below 0: none.
    void setCaption(const std::string& text, int languageId = 0);
    void setCaption2(const std::string& text) { caption2 = text; }
    void setNormalImage(TPicture image) { normalImage = std::move(image); }
    void setHighImage(TPicture image) { highImage = std::move(image); }  // with the focus, or locked
    void setDownImage(TPicture image) { downImage = std::move(image); }
    void setDisabledImage(TPicture image) { disabledImage = std::move(image); }

    bool isEnabled() const;
    void setEnabled(bool enabled) override;
    void setLightBlinkDelay(uint8_t delay);
    void seLine2Font(gcn::Font* font);  // back to the widget's own font, whatever is given
    void fontChanged() override;

    void draw(gcn::Graphics* graphics) override;
    void logic() override;
    void mousePress(int x, int y, unsigned button) override;
    void mouseRelease(int x, int y, unsigned button) override;
    void action(const std::string& eventId,
                gcn::Widget* widget) override;  // its own press, before the panel's

    std::string caption2;
    bool showCaption2 = true;
    uint16_t keyLight = 0;  // of the cabinet key that belongs to the button; 0: none
    bool dimmed = false;    // looks disabled and isn't
    gcn::Color captionColor;
    gcn::Color disabledCaptionColor;
    int imageX = 0;
    int imageY = 0;
    int captionImageX = 0;
    int captionImageY = 0;
    int captionOffsetX = 0;
    int captionOffsetY = 0;
    int pressShiftX = 1;
    int pressShiftY = 1;
    int captionWidth = 0;  // 0: the button's
    int captionLanguage = -1;
    std::string sound;
    bool drawNormalWhenDisabled = true;
    uint32_t longPressInterval = 0;  // ms; a longer press locks the button until the next one; 0: never
    uint32_t repeatDelay = 0;        // ms; both set: a held button repeats its action
    uint32_t repeatInterval = 0;
    int tag = 0;  // the owner's
    double rotation = 0;
    gcn::SDLTrueTypeFont* captionFont = nullptr;
    gcn::SDLTrueTypeFont* caption2Font = nullptr;

    bool isLongPressLocked() const { return longPressLocked; }

private:
    enum class Look { Normal, Pressed, Disabled };

    Look CurrentLook() const;
    void DrawCaption(gcn::Graphics* graphics, Look look);
    void SendKeyLight(bool on, uint8_t blinkDelay);
    void OnLongPressDisable();

    TPicture normalImage, highImage, downImage, disabledImage;
    gcn::Image* captionImage = nullptr;  // the language tables'
    bool enabled = true;
    std::string disabledEventId;
    bool clicked = false;  // looks pressed in the next frame
    bool longPressLocked = false;
    std::string longPressEventId;
    uint32_t firstPressTick = 0;  // until the release
    uint32_t pressStartTick = 0;  // 0: not pressed. A finger's press ends without a release
    uint32_t lastPressTick = 0;
    uint32_t lastRepeatTick = 0;
    uint8_t keyLightBlinkDelay = 0;
};
