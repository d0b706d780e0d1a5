#include "station/gui/editors/param_slide_value.h"

#include <algorithm>
#include <cstdlib>

#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/data/db_param.h"
#include "station/gui/drawing/fonts.h"

namespace {

constexpr int BUTTON_SIZE = 50;
constexpr int ARROW_HALF_WIDTH = 7;
constexpr int CAPTION_MARGIN = 4;
constexpr int NARROWEST_STEP = 4;  // lines between narrower ones would be all that is to be seen
constexpr int BLACK = 0x000000;
constexpr int ENABLED_COLOR = 0x362A08;
constexpr int DISABLED_COLOR = 0x887070;
constexpr int CURRENT_COLOR = 0x808080;
constexpr int FOCUSED_COLOR = 0xE6E210;
constexpr int UNFOCUSED_COLOR = 0x86B200;

int Rounded(double value) {
    return static_cast<int>(MyUtils::round(value, 0));
}

// From the end of a horizontal selector to the middle of its arrow: a narrow one needs the room for its
// value.
int ArrowInset(int width) {
    return width < 4 * BUTTON_SIZE ? 10 : 20;
}

}  // namespace

TParamSlideValue::TParamSlideValue(gcn::Container* parent, int x, int y, int width, int height,
                                   std::shared_ptr<TDBParam> param, bool vertical, bool textMode)
    : TStyleContainer(parent, x, y, width, height),
      param(std::move(param)),
      vertical(vertical),
      textMode(textMode) {
    if (this->param) {
        this->param->AddRefeshAction(
            [](void* selector, void*) { return static_cast<TParamSlideValue*>(selector)->getValueDB(); },
            this);
        this->param->ValueKind = textMode ? TEXT_ONLY : NUMBER_ONLY;
    }
    if (vertical) {
        AddStepButton("^", "btnBlack", {1, 1, width - 2, BUTTON_SIZE}, -10);
        AddStepButton("v", "btnRed", {1, height - BUTTON_SIZE, width - 2, BUTTON_SIZE}, 10);
    } else {
        AddStepButton(">", "btnBlack", {width - BUTTON_SIZE, 0, BUTTON_SIZE, height}, 0);
        AddStepButton("<", "btnRed", {0, 0, BUTTON_SIZE, height}, 0);
    }
    setFocusable(true);
    setTabInEnabled(true);
}

TParamSlideValue::~TParamSlideValue() {
    if (param) param->RemoveActions(this);
}

void TParamSlideValue::AddStepButton(const char* caption, const char* eventId, gcn::Rectangle place,
                                     int captionOffsetY) {
    auto* button = new TStyleButton2(caption, 0xFFFFFF);
    button->setDimension(place);
    button->captionOffsetY = captionOffsetY;
    if (!vertical)
        button->captionOffsetX = (BUTTON_SIZE / 2 - ArrowInset(getWidth())) * (place.x == 0 ? -1 : 1);
    button->setEventId(eventId);
    button->repeatDelay = 1000;
    button->repeatInterval = 150;
    button->addActionListener(this);
    add(button);
}

void TParamSlideValue::AddValue(const std::string& caption, const std::string& value, int64_t number) {
    entries.push_back({caption, value, number});
    current = 0;
}

int TParamSlideValue::SetValue(const std::string& value, int64_t number) {
    if (entries.empty()) return -1;
    Select(value, number);
    WriteToParam();
    return 0;
}

void TParamSlideValue::Select(const std::string& value, int64_t number) {
    for (current = 0; current < Count(); ++current) {
        const TValueDescriptor& entry = *Current();
        if (textMode ? entry.value == value : entry.number == number) return;
    }
    entries.push_back({(textMode ? "_" : "*") + value, value, number});
}

bool TParamSlideValue::Offers(const std::string& value) const {
    return std::any_of(entries.begin(), entries.end(),
                       [&](const TValueDescriptor& entry) { return entry.value == value; });
}

void TParamSlideValue::ClearValues() {
    entries.clear();
    current = UNSET;
}

void TParamSlideValue::StepUntil(int direction, const std::function<bool(int64_t)>& fits) {
    if (IsBlank() || fits(GetintValue())) return;
    for (int steps = 1; steps < Count(); ++steps) {
        const int candidate = (current + direction * steps + Count()) % Count();
        if (!fits(entries[static_cast<size_t>(candidate)].number)) continue;
        current = candidate;
        WriteToParam();
        return;
    }
}

void TParamSlideValue::NextValue() {
    if (entries.empty()) return;
    current = (current + 1) % Count();
    WriteToParam();
}

void TParamSlideValue::PrevValue() {
    if (entries.empty()) return;
    current = current <= 0 ? Count() - 1 : current - 1;
    WriteToParam();
}

const TParamSlideValue::TValueDescriptor* TParamSlideValue::Current() const {
    return current >= 0 && current < Count() ? &entries[static_cast<size_t>(current)] : nullptr;
}

int64_t TParamSlideValue::GetintValue() const {
    return Current() ? Current()->number : 0;
}

std::string TParamSlideValue::GetstrValue() const {
    return Current() ? Current()->value : "";
}

void TParamSlideValue::WriteToParam() {
    if (!param) return;
    const std::string value = textMode ? Current()->value : std::to_string(Current()->number);
    param->setNumValue(value);
    param->setStringValue(value);
}

int TParamSlideValue::getValueDB() {
    if (!param || entries.empty()) return 0;
    const std::string& text = param->NewStrValue;
    const std::string& number = param->NewNumValue.empty() ? text : param->NewNumValue;
    const bool isMissing = param->ReadResult < 0 || param->HasReadFailed();
    if (isMissing && text.empty() && number.empty()) {
        current = UNSET;
        return 0;
    }
    // A row that a program has added with its default may hold the number alone.
    const bool byText = !text.empty() || (textMode && Offers(""));
    Select(byText ? text : number, std::strtoll(number.c_str(), nullptr, 10));
    return 0;
}

void TParamSlideValue::setVisible(bool visible) {
    TStyleContainer::setVisible(visible);
    SetVisible(captionLabel, visible);
    SetVisible(captionLabel2, visible);
}

void TParamSlideValue::action(const std::string& eventId, gcn::Widget*) {
    if (!isEnabled()) return;
    if (eventId == "btnBlack") {
        NextValue();
    } else if (eventId == "btnRed") {
        PrevValue();
    } else {
        return;
    }
    brix2::pApp->PlaySound("menu_select.wav", -1);
}

void TParamSlideValue::draw(gcn::Graphics* graphics) {
    if (!isVisible() || entries.empty()) return;
    graphics->setFont(getFont());
    const gcn::Color focusColor = isFocused() ? FOCUSED_COLOR : UNFOCUSED_COLOR;
    if (isOpaque()) {
        graphics->setColor(isEnabled() ? ENABLED_COLOR : DISABLED_COLOR);
        graphics->fillRectangle(gcn::Rectangle(0, 0, getWidth() - 1, getHeight() - 1));
    }
    if (vertical) {
        DrawVertical(graphics, focusColor);
    } else {
        DrawHorizontal(graphics, focusColor);
    }
    drawChildren(graphics);
}

void TParamSlideValue::DrawHorizontal(gcn::Graphics* graphics, const gcn::Color& focusColor) {
    const int width = getWidth();
    const int height = getHeight();
    graphics->setColor(isFocused() ? focusColor : BLACK);  // a row without a value shows it nowhere else
    graphics->drawRectangle(gcn::Rectangle(0, 0, width, height));
    graphics->setColor(BLACK);
    graphics->drawLine(BUTTON_SIZE, 0, BUTTON_SIZE, height);
    graphics->drawLine(width - BUTTON_SIZE - 1, 0, width - BUTTON_SIZE - 1, height - 1);

    const double step = static_cast<double>(width - 2 * BUTTON_SIZE) / Count();
    double x = BUTTON_SIZE;
    for (int i = 0; i < Count(); ++i, x += step) {
        if (i > 0 && step >= NARROWEST_STEP) {
            graphics->setColor(BLACK);
            graphics->drawLine(Rounded(x), 0, Rounded(x), height);
        }
        if (i == current) {
            graphics->setColor(CURRENT_COLOR);
            graphics->fillRectangle(gcn::Rectangle(Rounded(x), 0, std::max(2, Rounded(step)), height));
        }
    }
    if (!Current()) return;

    const int room = width - 2 * (ArrowInset(width) + ARROW_HALF_WIDTH + CAPTION_MARGIN);
    gcn::Font* const font = FittingFont(LowerFont(getFont(), height - 8), Current()->caption, room);
    const std::string caption = FittingText(*font, Current()->caption, room);
    const int box = font->getWidth(caption) + 2 * CAPTION_MARGIN;
    graphics->setFont(font);
    graphics->setColor(BLACK);
    graphics->fillRectangle(gcn::Rectangle(width / 2 - box / 2 - 1, 4, box + 2, height - 8));
    graphics->setColor(focusColor);
    graphics->fillRectangle(gcn::Rectangle(width / 2 - box / 2, 5, box, height - 10));
    graphics->setColor(BLACK);
    graphics->drawText(caption, width / 2, height / 2 - font->getHeight() / 2 - 1, gcn::Graphics::CENTER);
}

void TParamSlideValue::DrawVertical(gcn::Graphics* graphics, const gcn::Color& focusColor) {
    const int width = getWidth();
    const int height = getHeight();
    graphics->setColor(BLACK);
    graphics->fillRectangle(gcn::Rectangle(0, 0, width, height));
    graphics->setColor(focusColor);
    graphics->fillRectangle(gcn::Rectangle(1, 31, width - 2, height - 62));
    graphics->setColor(BLACK);
    if (Current())
        graphics->drawText(Current()->caption, width / 2, height / 2 - getFont()->getHeight() / 2,
                           gcn::Graphics::CENTER);
}
