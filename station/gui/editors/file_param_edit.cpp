#include "station/gui/editors/file_param_edit.h"

#include <cstdio>

#include "link/client/file_param_script.h"
#include "link/client/whclientdrv.h"
#include "station/game/application/roulette_client.h"
#include "station/gui/drawing/utf8_text.h"
#include "station/gui/editors/edit_look.h"

namespace {

constexpr uint32_t ANSWER_MS = 1000;
constexpr int CAPTION_WIDTH = 150;
constexpr int CAPTION_GAP = 6;

std::string RunOnMaster(const std::string& script) {
    return whclientdrv::ExecuteBashScript(MasterLink(), script, ANSWER_MS);
}

bool IsErrorText(const std::string& answer) {
    return answer.empty() || answer == "!timeout!" || answer.compare(0, 6, "!Error") == 0;
}

}  // namespace

TFileParamEdit::TFileParamEdit(TStyleContainer* parent, int x, int y, int width, int height,
                               const std::string& file, const std::string& key, int mode,
                               const std::string& caption)
    : captionLabel(new TStyleLabel(caption, 0xFFFFFF)), file(file), key(key), mode(mode) {
    captionLabel->setAlignment(gcn::Graphics::RIGHT);
    captionLabel->setSize(CAPTION_WIDTH, height);
    parent->add(captionLabel, x - CAPTION_WIDTH - CAPTION_GAP, y);
    setSize(width, height);
    setFrameSize(EDIT_FRAME);
    addFocusListener(this);
    addActionListener(parent);
    addKeyListener(parent);
    parent->add(this, x, y);
}

std::string TFileParamEdit::ReadScript() const {
    switch (mode) {
        case KEY_VALUE:
        case KEY_QUOTED:
            return ReadFileValueScript(file, key, mode == KEY_QUOTED, parseField);
        case WHOLE_FILE:
            return GetWholeFileScript(file);
        default:
            return "";
    }
}

std::string TFileParamEdit::WriteScript() const {
    switch (mode) {
        case KEY_VALUE:
        case KEY_QUOTED:
            return StoreFileValueScript(file, key, getText(), mode == KEY_QUOTED, prependText);
        case WHOLE_FILE:
            return StoreWholeFileScript(file, getText());
        default:
            return "";
    }
}

bool TFileParamEdit::Reload() {
    const std::string answer = whclientdrv::ReadByScript(MasterLink(), ReadScript(), ANSWER_MS);
    known = !IsErrorText(answer) && answer.size() <= LONGEST_VALUE;
    setText(answer == "!NoData!" ? "" : answer);
    loadedText = getText();
    std::printf("Reading %s of %s\n", key.c_str(), file.c_str());
    return !IsErrorText(answer);
}

void TFileParamEdit::LeaveUnread() {
    known = false;
    loadedText = "!timeout!";
    setText(loadedText);
}

int TFileParamEdit::Save() {
    if (!isModified() || getText().empty()) return 1;
    BeforeSave(this);
    std::printf("Writing %s of %s\n", key.c_str(), file.c_str());
    if (!known || getText().size() > LONGEST_VALUE) return -1;
    const std::string answer = RunOnMaster(WriteScript());
    if (answer == "!timeout!") return loadedText = answer, NOT_TOLD;  // so the old text is a change, too
    if (answer != FILE_VALUE_STORED) return -1;
    loadedText = getText();
    return 0;
}

void TFileParamEdit::keyPressed(gcn::KeyEvent& event) {
    gcn::TextField::keyPressed(event);
    const std::string whole = WholeCharacters(getText());
    if (whole != getText()) setText(whole);
}

void TFileParamEdit::focusGained(const gcn::Event&) {
    setFrameSize(EDIT_FOCUSED_FRAME);
    setCaretPosition(0);
}

void TFileParamEdit::focusLost(const gcn::Event&) {
    setFrameSize(EDIT_FRAME);
}

void TFileParamEdit::setVisible(bool visible) {
    TWidget::setVisible(visible);
    captionLabel->setVisible(visible);
}

void TFileParamEdit::draw(gcn::Graphics* graphics) {
    setBackgroundColor(isEnabled() ? EditColor(isModified(), isFocused()) : gcn::Color(EDIT_DISABLED));
    const std::string text = getText();
    const int characters = CharacterCount(text);
    if (!mask.empty() && characters > 1 && (isModified() || !IsErrorText(text))) {
        size_t last = text.size() - 1;
        while (last > 0 && (static_cast<unsigned char>(text[last]) & 0xC0) == 0x80) --last;
        std::string masked;
        for (int i = 1; i < characters; ++i) masked += mask;
        setText(masked + text.substr(last));
        DrawField(graphics, *this, mXScroll);
        setText(text);
        setCaretPosition(static_cast<unsigned>(text.size()));
    } else {
        DrawField(graphics, *this, mXScroll);
    }
    DrawCornerMark(graphics, *this, true);
}
