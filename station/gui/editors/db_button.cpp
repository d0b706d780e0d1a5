#include "station/gui/editors/db_button.h"

#include <algorithm>

#include "station/data/db_param.h"
#include "station/gui/drawing/caption_place.h"
#include "station/gui/editors/edit_look.h"

TDBButton::TDBButton(std::shared_ptr<TDBParam> param, const std::string& caption)
    : TPressedWidget(caption), param(std::move(param)) {
    setBaseColor(0x000000);
    setFrameSize(4);
    addActionListener(this);
    if (!this->param) return;
    this->param->AddRefeshAction(
        [](void* button, void*) { return static_cast<TDBButton*>(button)->Refresh(); }, this);
}

TDBButton::~TDBButton() {
    if (param) param->RemoveActions(this);
}

void TDBButton::SetTypeCheckValue(const std::string& newOnCaption, const std::string& newOnValue,
                                  const std::string& newOffCaption, const std::string& newOffValue) {
    onCaption = newOnCaption;
    onValue = newOnValue;
    offCaption = newOffCaption;
    offValue = newOffValue;
}

void TDBButton::setValue(bool newOn) {
    on = newOn;
    mCaption = on ? onCaption : offCaption;
    if (!param) return;
    param->setNumValue(on ? onValue : offValue);
    param->setStringValue(on ? onValue : offValue);
}

int TDBButton::Refresh() {
    if (!param) return 0;
    const auto holds = [this](const std::string& value) {
        return value == param->NewNumValue || value == param->NewStrValue;
    };
    if (holds(onValue)) {
        on = true;
        mCaption = onCaption;
    }
    if (holds(offValue)) {
        on = false;
        mCaption = offCaption;
    }
    if (param->NewNumValue.empty() && param->NewStrValue.empty()) {  // there is no such row yet
        on = false;
        mCaption.clear();
    }
    return 0;
}

void TDBButton::action(const std::string&, gcn::Widget*) {
    if (!param) return;
    setValue(!on);
    param->RollActions(TRefreshKind::Refresh);
}

void TDBButton::focusGained(const gcn::Event&) {
    if (param) param->RollActions(TRefreshKind::Refresh);
}

void TDBButton::mousePress(int, int, unsigned button) {
    mMousePressed = mHasMouse = button == gcn::MouseEvent::LEFT;
}

void TDBButton::mouseRelease(int, int, unsigned) {
    mMousePressed = false;
}

void TDBButton::setVisible(bool visible) {
    TPressedWidget::setVisible(visible);
    SetVisible(captionLabel, visible);
    SetVisible(captionLabel2, visible);
}

void TDBButton::draw(gcn::Graphics* graphics) {
    const int width = getWidth();
    const int height = getHeight();
    for (int y = 0; y < height; ++y) {
        const int green = std::max(0, 255 - 5 * y);
        const int red = std::clamp(255 - 5 * (height - y), 0, 255);
        graphics->setColor(on ? gcn::Color(0, green, 0) : gcn::Color(red, 0, 0));
        graphics->drawLine(0, y, width, y);
    }
    const int shift = isPressed() ? 1 : 0;
    graphics->setColor(0x000000);
    graphics->setFont(getFont());
    graphics->drawText(getCaption(), CaptionX(getAlignment(), width) + shift,
                       height / 2 - getFont()->getHeight() / 2 + shift, getAlignment());
}

void TDBButton::drawFrame(gcn::Graphics* graphics) {
    gcn::Color color = getBaseColor();
    for (unsigned i = 0; i < getFrameSize(); ++i) color = color - gcn::Color(0x202020);
    if (isPressed()) {
        color = color - gcn::Color(0x303030);
    } else if (isFocused()) {
        color = color - gcn::Color(0x101010);
    }
    DrawRings(graphics, *this, getFrameSize(), color, TShade::Lighter);
}
