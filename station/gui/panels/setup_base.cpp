#include "station/gui/panels/setup_base.h"

#include <cstdio>

#include "framework/application.h"
#include "platform/clock.h"
#include "station/data/db_param.h"
#include "station/data/db_pilot.h"
#include "station/data/lang_messages.h"
#include "station/gui/drawing/fonts.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/drawing/row_caption.h"

using brix2::pApp;

namespace {

constexpr int WHITE = 0xFFFFFF;
constexpr int KEY_WIDTH = 80;
constexpr int KEY_HEIGHT = 54;
constexpr int KEYPAD_X = 12;
constexpr int KEYPAD_Y = 593;
constexpr int BUTTONS_Y = 648;

constexpr int CAPTION_WIDTH = 150;
constexpr int ONE_LINE_WIDTH = 100;
constexpr int CAPTION_LINE_HEIGHT = 18;  // two of them stand beside a row

constexpr int SAVED_MS = 3500;
constexpr size_t LONGEST_TEXT = 1000;  // that the database takes, in bytes

struct TPanelKey {
    const char* eventId;
    const char* caption;
    const char* line2;
};
constexpr TPanelKey KEYPAD[] = {
    {"btn1", "1", "_@/"},  {"btn2", "2", "abc"}, {"btn3", "3", "def"},  {"btn4", "4", "ghi"},
    {"btn5", "5", "jkl"},  {"btn6", "6", "mno"}, {"btn7", "7", "pqrs"}, {"btn8", "8", "tuv"},
    {"btn9", "9", "wxyz"}, {"btn0", "0", "_"},
};

int SavedFor(const std::string& owner) {
    if (owner == StationAddress()) return SAVED_FOR_STATION;
    if (owner == WheelAddress()) return SAVED_FOR_WHEEL;
    return owner == MasterAddress() ? SAVED_FOR_MASTER : 0;
}

// "" when nothing has to be restarted.
std::string WhatToRestart(int savedFor, bool forAll) {
    if (savedFor & SAVED_FOR_MASTER) return LanguageText(1534, "You must RESTART THE ROULETTE");
    if (savedFor & SAVED_FOR_WHEEL || (savedFor == 0 && forAll))
        return LanguageText(706, "You must RESTART ALL playboards");
    return savedFor & SAVED_FOR_STATION ? LanguageText(705, "You must RESTART THIS playboard") : "";
}

// What a parameter held before it was written, in case the others can't be.
struct TWrittenParam {
    explicit TWrittenParam(TDBParam& param)
        : param(param), number(param.NumValue), text(param.StrValue), forceModified(param.forceModified) {}
    void TakeBack() const {
        param.NumValue = number;
        param.StrValue = text;
        param.forceModified = forceModified;
    }

    TDBParam& param;
    std::string number;
    std::string text;
    int forceModified;
};

}  // namespace

TSetupBase::TSetupBase(gcn::Container* parent, int x, int y, int width, int height, bool keypad)
    : TMenuPanelBase(parent, x, y, width, height) {
    pCaptionLabel = AddLabel("SETUP MENU", 25, 22, width - 50, 23, WHITE);
    pCaptionLabel->setAlignment(gcn::Graphics::CENTER);
    pInfoLabel = AddLabel("", 35, 55, 758, 17, WHITE);
    pInfoLabel->setAlignment(gcn::Graphics::CENTER);
    pFocusWidget = nullptr;
    SetBackGroundImage(LoadPicture("SetupPanel.png", width, height));

    const auto addKey = [this](int column, int y, const TPanelKey& key) {
        return AddButton(key.eventId, key.caption, KEYPAD_X + column * KEY_WIDTH, y, KEY_WIDTH, KEY_HEIGHT,
                         pPanelButtons, key.line2, WHITE);
    };
    if (keypad) {
        int column = 0;
        for (const TPanelKey& key : KEYPAD) {
            TStyleButton2* button = addKey(column++, KEYPAD_Y, key);
            button->showCaption2 = true;
            AddTypingButton(button);
        }
    }
    pBtnExit = addKey(0, BUTTONS_Y, {"btnClear", LanguageText(608, "Exit").c_str(), "[ CLR ]"});
    pBtnExit->sound = "menu_back.wav";
    pBtnSave = addKey(1, BUTTONS_Y, {"btnRepeat", LanguageText(635, "Save").c_str(), "[ RPT ]"});
    pBtnSave->sound = "menu_validate.wav";
    if (keypad) pBtnTextMode = addKey(2, BUTTONS_Y, {"btn1st12", "123", "[ 1st12 ]"});
    pBtnEven = addKey(6, BUTTONS_Y, {"btnEven", "<<-", "[ EVN ]"});
    pBtnRed = addKey(7, BUTTONS_Y, {"btnRed", "<-", "[ RED ]"});
    pBtnBlack = addKey(8, BUTTONS_Y, {"btnBlack", "->", "[ BLK ]"});
    pBtnOdd = addKey(9, BUTTONS_Y, {"btnOdd", "->>", "[ ODD ]"});
    SetChildrenTabInEnabled(false);
}

std::shared_ptr<TDBParam> TSetupBase::Bind(const std::string& name, const std::string& owner) {
    auto param = std::make_shared<TDBParam>(name, DBPilot);
    param->Address = owner;
    param->LangID = DEFAULT_LANGUAGE;
    Params.push_back(param);
    return param;
}

template <class Row>
Row* TSetupBase::Listen(Row* row) {
    row->addActionListener(this);
    row->addKeyListener(this);
    return row;
}

TParamSlideValue* TSetupBase::AddValueSelect(const std::string& caption, const std::string& name,
                                             const std::string& owner, int x, int y, int width, int height,
                                             bool vertical, bool textMode) {
    auto* selector = Listen(new TParamSlideValue(this, x + CAPTION_WIDTH, y, width, height, Bind(name, owner),
                                                 vertical, textMode));
    AddRowCaption(selector, caption, x, y, height, false);
    return selector;
}

int TSetupBase::AddValue2ValueSelect(TParamSlideValue* selector, const std::string& caption,
                                     const std::string& value, int64_t number) {
    if (!selector) return -1;
    selector->AddValue(caption, value, number);
    return 0;
}

TDBButton* TSetupBase::AddCheckBox(const std::string& caption, const std::string& name,
                                   const std::string& owner, int x, int y, int width, int height) {
    auto* button = Listen(new TDBButton(Bind(name, owner), ""));
    button->SetTypeCheckValue("ON", "1", "OFF", "0");
    button->setFrameSize(2);
    button->setSize(width, height);
    button->setTabInEnabled(true);
    add(button, x + CAPTION_WIDTH, y);
    AddRowCaption(button, caption, x, y, height, true);
    return button;
}

TDBEdit* TSetupBase::AddTextEdit(const std::string& caption, const std::string& name,
                                 const std::string& owner, int x, int y, int width, int height,
                                 bool textField) {
    auto* edit = Listen(new TDBEdit(Bind(name, owner)));
    edit->SetStringType(textField ? 1 : 0);
    edit->setSize(width, height);
    edit->setTabInEnabled(true);
    add(edit, x, y);
    textFields.emplace_back(caption.empty() ? name : caption, edit);
    if (!caption.empty()) {
        TStyleLabel* label = AddLine(caption + "  ", x, y);
        label->setY(y + height / 2 - label->getHeight() / 2);
        edit->captionLabel = label;
    }
    return edit;
}

// One line of text that ends at `right`.
TStyleLabel* TSetupBase::AddLine(const std::string& text, int right, int y) {
    TStyleLabel* line = AddLabel(text, right, y, CAPTION_WIDTH, 23, WHITE);
    line->setFont(LowerFont(line->getFont(), CAPTION_LINE_HEIGHT));
    line->adjustSize();
    line->setX(right - line->getWidth());
    return line;
}

template <class Row>
void TSetupBase::AddRowCaption(Row* row, const std::string& caption, int x, int y, int height,
                               bool longFirstLine) {
    const int middle = y + height / 2;
    TStyleLabel* line = AddLine(caption + "  ", x + CAPTION_WIDTH, y);
    row->captionLabel = line;
    if (line->getWidth() <= ONE_LINE_WIDTH) {
        line->setY(middle - line->getHeight() / 2);
        return;
    }
    const auto [first, second] = WrapCaption(caption, longFirstLine);
    TStyleLabel* secondLine = AddLine(second, x + CAPTION_WIDTH, middle - 2);
    row->captionLabel2 = secondLine;
    line->setCaption(first);
    for (TStyleLabel* half : {line, secondLine}) {
        half->setFont(FittingFont(half->getFont(), half->getCaption(), CAPTION_WIDTH));
        half->adjustSize();
        half->setX(x + CAPTION_WIDTH - half->getWidth());
    }
    line->setY(middle - line->getHeight() + 2);
}

int TSetupBase::SetCaption(const std::string& text) {
    pCaptionLabel->setCaption(text);
    return 0;
}

int TSetupBase::SetNavVisible(bool visible) {
    for (TStyleButton2* button : {pBtnOdd, pBtnEven, pBtnBlack, pBtnRed}) button->setVisible(visible);
    return 0;
}

int TSetupBase::Show() {
    TMenuPanelBase::Show();
    if (!NoRefreshOnShow) Refresh();
    return 0;
}

int TSetupBase::FailSave(const std::string& what) {
    saveFailure = what;
    return -1;
}

int TSetupBase::Refresh() {
    hasRefreshFailed = true;
    if (!DBPilot || DBPilot->dbStartTR() != 0) {
        ShowDatabaseError();
        return -1;
    }
    bool isDone = true;
    for (const auto& param : Params) {
        param->forceModified = 0;
        param->Read("", param->LangID);
        isDone = isDone && !param->HasReadFailed();
    }
    DBPilot->dbCommitTR();
    hasRefreshFailed = !isDone;
    AfterRefreshData();
    if (isDone) return 0;
    ShowDatabaseError();
    return -1;
}

int TSetupBase::Save() {
    return SaveChanges(StationAddress(), false);
}

int TSetupBase::SaveForAll() {
    return SaveChanges(WheelAddress(), true);
}

std::string TSetupBase::Refusal(const std::string& address) {
    if (hasRefreshFailed) return LanguageText(52, "Database error");
    for (const auto& [caption, field] : textFields)
        if (field->getText().size() > LONGEST_TEXT) return "The text of \"" + caption + "\" is too long.";
    return BeforeSaveData(address);
}

int TSetupBase::SaveChanges(const std::string& address, bool forAll) {
    const std::string refusal = Refusal(address);
    if (!refusal.empty()) {
        ShowError(refusal);
        return SAVE_REFUSED;
    }
    saveFailure = LanguageText(52, "Database error");
    const int written = WriteChanges(address, forAll);
    const std::string failure = written < 0 ? saveFailure : AfterCommitData();
    if (written < 0 || !failure.empty()) {
        ShowError(failure);
        return SAVE_FAILED;
    }
    const int savedFor = written | ExtraSaveFlags;
    const std::string restart = WhatToRestart(savedFor, forAll);
    const std::string saved = LanguageText(738, "PARAMETERS SAVED!");
    if (restart.empty()) {
        // A double tap leaves what has to be restarted to be read.
        if (!pMessageBox->isVisible() || pMessageBox->GetCell(0, 1)->getCaption() != saved)
            ShowMessage("", saved, "", SAVED_MS);
    } else {
        ShowMessage(saved, restart, LanguageText(707, "for the changes to take effect."), SAVED_MS);
    }
    return savedFor == 0 ? SAVE_NOTHING_CHANGED : SAVE_DONE;
}

// TSavedFor of what was written; below 0 nothing was, and the fields are as changed as before.
int TSetupBase::WriteChanges(const std::string& address, bool forAll) {
    if (!DBPilot || DBPilot->dbStartTR() != 0) return -1;
    std::vector<TWrittenParam> written;
    int savedFor = 0;
    bool isDone = true;
    for (const auto& param : Params) {
        if (!isDone || !param->Modified()) continue;
        written.emplace_back(*param);
        const std::string owner = param->Address;
        if (forAll) {
            param->Address = address;
            std::printf("Saving global %s\n", param->Name.c_str());
        }
        isDone = param->Write() == 0;
        savedFor |= SavedFor(param->Address);
        param->Address = owner;
    }
    if (isDone && AfterSaveData(address) >= 0 && DBPilot->dbCommitTR() == 0) return savedFor;
    DBPilot->dbRollbackTR();
    for (const TWrittenParam& param : written) param.TakeBack();
    return -1;
}

int TSetupBase::Defaults() {
    bool isDone = DBPilot && DBPilot->dbStartTR() == 0;
    for (const auto& param : Params)
        if (isDone && param->Address != WheelAddress()) isDone = param->Delete("") == 0;
    if (isDone && DBPilot->dbCommitTR() == 0) return 0;
    if (DBPilot) DBPilot->dbRollbackTR();
    ShowDatabaseError();
    return -1;
}

void TSetupBase::action(const std::string& eventId, gcn::Widget*) {
    if (!isVisible()) return;
    if (eventId == "btnClear") {
        Hide();
    } else if (eventId == "btnRepeat") {
        if (pBtnSave->isVisible()) Save();
    } else {
        Type(eventId);
    }
}

void TSetupBase::Type(const std::string& eventId) {
    if (eventId == "btn1st12") {
        const char* mode = typing.NextMode();
        if (pBtnTextMode) pBtnTextMode->setCaption(mode);
        return;
    }
    for (const TTypedKey& typed : typing.Press(eventId, platform::Ticks())) {
        const auto key = static_cast<SDLKey>(typed.key);
        const auto modifier = static_cast<SDLMod>(typed.modifier);
        pApp->PostSDLKeyboardEvent(true, key, modifier);
        pApp->PostSDLKeyboardEvent(false, key, modifier);
    }
}
