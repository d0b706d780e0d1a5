#include "station/gui/widgets/style_button2.h"

#include <algorithm>

#include "framework/application.h"
#include "framework/my_utils.h"
#include "platform/clock.h"
#include "station/data/player_input.h"
#include "station/gui/drawing/caption_place.h"
#include "station/gui/drawing/language_caption.h"

namespace {

const gcn::Color DISABLED_SHADE{0x979797};

uint32_t Now() {
    return std::max<uint32_t>(1, platform::Ticks());
}

}  // namespace

TStyleButton2::TStyleButton2(const std::string& caption, const gcn::Color& color, const std::string& sound)
    : TStyleButtonBase(caption, color), disabledCaptionColor(color - DISABLED_SHADE), sound(sound) {
    setForegroundColor(color);
    addActionListener(this);
}

TStyleButton2::~TStyleButton2() {
    if (brix2::pApp) brix2::pApp->RemoveTimedTasks(this);
}

void TStyleButton2::setCaption(const std::string& text, int languageId) {
    const TLanguageCaption caption = LanguageCaption(text, languageId, captionLanguage);
    captionImage = caption.image;
    if (!captionImage) mCaption = caption.text;
}

void TStyleButton2::setEnabled(bool enable) {
    if (!enable && enabled && longPressLocked && longPressInterval != 0) OnLongPressDisable();
    TStyleButtonBase::setEnabled(enable);
}

void TStyleButton2::mousePress(int, int, unsigned) {
    if (firstPressTick == 0 || MyUtils::IsTime(lastPressTick, PRESS_IS_OVER_MS, false))
        firstPressTick = Now();
    lastPressTick = Now();
    if (pressStartTick == 0) pressStartTick = lastPressTick;
}

void TStyleButton2::mouseRelease(int x, int y, unsigned) {
    const bool longPress = firstPressTick != 0 && MyUtils::IsTime(firstPressTick, longPressInterval, false);
    firstPressTick = 0;
    if (longPressInterval == 0) return;
    if (!isEnabled() || !IsOnButton(x, y)) {
        pressStartTick = 0;
        return;
    }
    if (longPress && !longPressLocked) {
        longPressLocked = true;
        longPressEventId = getEventId();
        setEventId(DISABLED_EVENT_ID);
    } else if (longPressLocked) {
        // Only after the click that follows this release.
        brix2::pApp->RunOnceAfter(1, this, &TStyleButton2::OnLongPressDisable,
                                  "TStyleButton2::OnLongPressDisable,1");
    }
    pressStartTick = 0;
}

void TStyleButton2::OnLongPressDisable() {
    longPressLocked = false;
    if (longPressEventId.empty()) return;
    setEventId(longPressEventId);
    longPressEventId.clear();
}

void TStyleButton2::action(const std::string&, gcn::Widget*) {
    if (!isEnabled()) return;
    if (!sound.empty()) brix2::pApp->PlaySound(sound, -1);
    clicked = true;
}

void TStyleButton2::logic() {
    if (pressStartTick == 0) return;
    if (!isVisible() || MyUtils::IsTime(lastPressTick, PRESS_IS_OVER_MS, false)) {
        pressStartTick = 0;
        return;
    }
    const bool isHeld = firstPressTick != 0 && MyUtils::IsTime(firstPressTick, repeatDelay, false);
    if (isHeld && repeatDelay != 0 && repeatInterval != 0 &&
        MyUtils::IsTime(lastRepeatTick, repeatInterval, true))
        generateAction();
}

TStyleButton2::Look TStyleButton2::CurrentLook() const {
    if (!isEnabled() || dimmed) return Look::Disabled;
    return isPressed() || clicked || pressStartTick != 0 ? Look::Pressed : Look::Normal;
}

void TStyleButton2::draw(gcn::Graphics* graphics) {
    if (!isVisible()) return;
    const Look look = CurrentLook();
    if (captionFont && rotation != 0) captionFont->setRotation(rotation);
    if (DrawImage(graphics, look)) DrawCaption(graphics, look);
    if (captionFont && rotation != 0) captionFont->setRotation(0);
    clicked = false;
}

// False: there is nothing to see of this button.
bool TStyleButton2::DrawImage(gcn::Graphics* graphics, Look look) {
    graphics->setColor(captionColor);
    if (look == Look::Disabled && disabledImage) {
        graphics->setColor(disabledCaptionColor);
        graphics->drawImage(disabledImage.get(), 0, 0);
        return true;
    }
    if (look == Look::Disabled && !(drawNormalWhenDisabled && normalImage)) return false;

    const bool high = look != Look::Disabled && highImage && (longPressLocked || isFocused());
    const TPicture& image = high ? highImage : look == Look::Pressed ? downImage : normalImage;
    if (image) graphics->drawImage(image.get(), imageX, imageY);
    return true;
}

void TStyleButton2::DrawCaption(gcn::Graphics* graphics, Look look) {
    const bool pressed = look == Look::Pressed;
    if (captionImage) {
        graphics->drawImage(captionImage, captionImageX + pressed, captionImageY + pressed);
        return;
    }
    const int lineHeight = LineHeight();
    const int x = CaptionX(getAlignment(), captionWidth != 0 ? captionWidth : getWidth()) + captionOffsetX +
                  (pressed ? pressShiftX : 0);
    const int y = getHeight() / 2 - lineHeight / 2 + captionOffsetY + (pressed ? pressShiftY : 0);
    if (captionFont && rotation != 0) {
        graphics->setFont(captionFont);
        graphics->drawText(getCaption(), x, HasTwoLines() ? y - lineHeight / 2 : y, getAlignment());
    } else {
        DrawLine(graphics, FirstLineFont(), getCaption(), x, HasTwoLines() ? y - lineHeight / 2 : y,
                 getAlignment());
    }
    if (!HasTwoLines()) return;
    DrawLine(graphics, SecondLineFont(), caption2, x, y + lineHeight / 2, getAlignment());
}
