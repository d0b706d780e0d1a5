#include "station/gui/editors/db_edit.h"

#include <algorithm>

#include "station/data/db_param.h"
#include "station/gui/drawing/utf8_text.h"
#include "station/gui/editors/edit_look.h"

namespace {

bool IsNoDigit(char c) {
    return c < '0' || c > '9';
}

}  // namespace

TDBEdit::TDBEdit(std::shared_ptr<TDBParam> param) : param(std::move(param)) {
    setWidth(150);
    setFrameSize(EDIT_FRAME);
    addFocusListener(this);
    SetStringType(0);
    if (!this->param) return;
    this->param->AddRefeshAction([](void* edit, void*) { return static_cast<TDBEdit*>(edit)->getValueDB(); },
                                 this);
}

TDBEdit::~TDBEdit() {
    if (param) param->RemoveActions(this);
}

void TDBEdit::SetStringType(int type) {
    stringType = type;
    if (param) param->ValueKind = type == 0 ? NUMBER_ONLY : TEXT_ONLY;
}

int TDBEdit::getValueDB() {
    if (param) gcn::TextField::setText(stringType == 0 ? param->NewNumValue : param->NewStrValue);
    return 0;
}

void TDBEdit::setText(const std::string& text) {
    gcn::TextField::setText(text);
    if (!param) return;
    param->setNumValue(text);
    param->setStringValue(text);
}

void TDBEdit::keyPressed(gcn::KeyEvent& event) {
    const std::string before = getText();
    gcn::TextField::keyPressed(event);
    if (!param) return;

    std::string text = WholeCharacters(getText());
    const gcn::Key& key = event.getKey();
    if (stringType == 0 && text != before) {
        while (!text.empty() && getFont()->getWidth(text) > getWidth() - 4) text.pop_back();
        if (key.isCharacter() && !key.isNumber())
            text.erase(std::remove_if(text.begin(), text.end(), IsNoDigit), text.end());
    }
    if (text != getText() || text != before) setText(text);
}

void TDBEdit::focusGained(const gcn::Event&) {
    if (!param) return;
    param->RollActions(TRefreshKind::Refresh);
    setFrameSize(EDIT_FOCUSED_FRAME);
    setCaretPosition(0);
}

void TDBEdit::focusLost(const gcn::Event&) {
    setFrameSize(EDIT_FRAME);
}

void TDBEdit::setVisible(bool visible) {
    TWidget::setVisible(visible);
    SetVisible(captionLabel, visible);
}

void TDBEdit::draw(gcn::Graphics* graphics) {
    setBackgroundColor(EditColor(param && param->Modified() != 0, param && isFocused()));
    DrawField(graphics, *this, mXScroll);
    DrawCornerMark(graphics, *this, stringType == 0);
}

void TDBEdit::drawFrame(gcn::Graphics* graphics) {
    DrawRings(graphics, *this, getFrameSize() + 1, getBaseColor() + gcn::Color(0x404040), TShade::Darker);
}
