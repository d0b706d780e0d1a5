#include "station/setup/common/settings_panel.h"

#include "station/gui/drawing/fonts.h"
#include "station/menus/menu_parts.h"

namespace {

constexpr int SELECTOR_HEIGHT = 30;
constexpr int FIELD_HEIGHT = 25;

std::string AddressOf(EOwner owner) {
    if (owner == STATION) return StationAddress();
    return owner == WHEEL_WIDE ? WheelAddress() : MasterAddress();
}

}  // namespace

void TSettingsPanel::AddSelectors(const std::vector<TSelectorRow>& rows) {
    for (const TSelectorRow& row : rows) {
        TParamSlideValue* selector =
            AddValueSelect(row.caption, row.name, AddressOf(row.owner), row.x, row.y, row.width,
                           SELECTOR_HEIGHT, false, row.storedAs == AS_TEXT);
        for (const TChoice& choice : row.choices)
            AddValue2ValueSelect(selector, choice.caption, choice.value, choice.number);
        // An empty caption would take the touches of the selector to its left.
        if (row.caption.empty()) selector->captionLabel->setWidth(0);
        selectors[row.name] = Governed(selector, row.shownIf, row.enabledIf);
    }
}

void TSettingsPanel::AddFields(const std::vector<TFieldRow>& rows) {
    for (const TFieldRow& row : rows)
        fields[row.name] = Governed(AddTextEdit(row.caption, row.name, AddressOf(row.owner), row.x, row.y,
                                                row.width, FIELD_HEIGHT, row.storedAs == AS_TEXT),
                                    row.shownIf);
}

TStyleLabel* TSettingsPanel::AddHeading(const std::string& text, int x, int y) {
    TStyleLabel* heading = AddLabel(text, x, y, 179, 24, WHITE);
    heading->setFont(LoadFont("AppFont.ttf", 18));
    return heading;
}

TStyleComfirmButton2* TSettingsPanel::AddPresetButton(int keyNumber, const std::string& caption, int x,
                                                      int y) {
    const std::string key = std::to_string(keyNumber);
    TStyleComfirmButton2* button =
        AddComfirmButton("btn" + key, caption, x, y, 140, 54, pPanelBigButtons, "[ " + key + " ]", WHITE);
    button->armedCaption = "Load Preset?";
    return button;
}

TStyleRadioButton* TSettingsPanel::AddToggle(const std::string& eventId, const std::string& caption,
                                             const std::string& group, int x, int y) {
    TStyleRadioButton* toggle = AddRadioButtonCustom(eventId, caption, group, getX() + x, getY() + y, 80, 54,
                                                     pPanelButtons, nullptr, 0, 0, WHITE);
    toggle->markOnPress = false;
    toggle->unmarkOnClick = true;
    toggle->setMarked(false);
    toggle->removeActionListener(this);
    return toggle;
}

int TSettingsPanel::Show() {
    const int result = TSetupBase::Show();
    UpdateButtons();
    return result;
}

void TSettingsPanel::UpdateButtons() {
    const gcn::Widget* const focused = GetCurrentFocusedWidget();
    UpdateRows();
    const TConditions missing = ~Conditions();
    for (const TGoverned& row : governed) {
        if (row.shownIf != ALWAYS) SetVisible(row.widget, (row.shownIf & missing) == 0);
        if (row.enabledIf != ALWAYS) SetEnabled(row.widget, (row.enabledIf & missing) == 0);
    }
    // The tab key must not walk from a panel in front to the rows that it covers.
    const bool isInFront = FrontPanel() == this;
    for (const auto& row : selectors) row.second->setTabInEnabled(isInFront);
    // The cabinet's keys come by way of the focus, and a row that is hidden or disabled passes none on.
    if (focused && focused->getParent() == this && !focused->isEnabled()) requestFocus();
}
