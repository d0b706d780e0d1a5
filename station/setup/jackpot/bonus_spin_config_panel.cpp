#include "station/setup/jackpot/bonus_spin_config_panel.h"

#include "station/data/db_param.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"

namespace {

constexpr char ENABLE[] = "BONUSSPIN_ENABLE";
constexpr char HOLD[] = "BONUSSPIN_HOLD_AMOUNT";  // its number is the amount, its text the days
constexpr int COLUMN_X[] = {149, 244, 338, 432, 529, 626, 725};
constexpr int HOURS_Y[] = {284, 338, 392, 446};

enum : TConditions { ON = 1 };

}  // namespace

TBonusSpinConfigPanel::TBonusSpinConfigPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TSettingsPanel(parent, x, y, width, height, true) {
    SetCaption(LanguageText(940, "Bonus Spin Configuration utility"));
    AddSelectors({{ENABLE, WHEEL_WIDE, "Bonus Spin Enable", 155, 60, 300, AS_TEXT, OffOn()}});
    pFocusWidget = &Selector(ENABLE);

    // The cabinet's keys lie in rows that count by three.
    const auto row = [](int firstKey, int y, const std::vector<int>& values) {
        std::vector<TButton> buttons;
        for (const int value : values) {
            const int column = static_cast<int>(buttons.size());
            buttons.push_back(
                {"btn" + std::to_string(firstKey + 3 * column), std::to_string(value), value, column, y});
        }
        return buttons;
    };
    AddGroup("Chances", BindText("BONUSSPIN_CHANCE"), false, row(18, 96, {50, 100, 150, 200, 250, 300}));
    AddGroup("Multipliers", BindText("BONUSSPIN_MULTIPLIER"), true, row(17, 156, {10, 20, 30, 50, 100, 200}));
    AddGroup("Week days", BindText("BONUSSPIN_DAYS"), true,
             {{"btn34", "SUNDAY", 0, 6, 219},
              {"btn16", "MONDAY", 1, 0, 219},
              {"btn19", "TUESDAY", 2, 1, 219},
              {"btn22", "WEDNES.", 3, 2, 219},
              {"btn25", "THURSDAY", 4, 3, 219},
              {"btn28", "FRIDAY", 5, 4, 219},
              {"btn31", "SATURDAY", 6, 5, 219}});
    std::vector<TButton> hours;
    for (int hour = 0; hour < 24; ++hour)
        hours.push_back(
            {"btnDays" + std::to_string(hour + 1), std::to_string(hour), hour, hour % 7, HOURS_Y[hour / 7]});
    AddGroup("Day hours", BindText("BONUSSPIN_HOURS"), true, hours);

    AddFields({{HOLD, WHEEL_WIDE, "Hold amount", 151, 511, 172, AS_NUMBER, ON}});
    Field(HOLD).Param().ValueKind = NUMBER_AND_TEXT;
    AddGroup(
        nullptr, Field(HOLD).Param(), false,
        {{"btnHold1", "DAY", 1, 3, 511}, {"btnHold2", "WEEK", 7, 4, 511}, {"btnHold3", "MONTH", 30, 5, 511}});
    ExtraSaveFlags = SAVED_FOR_MASTER;  // it reads them at its start only
}

TDBParam& TBonusSpinConfigPanel::BindText(const char* name) {
    TDBParam& param = *Bind(name, WheelAddress());
    param.ValueKind = TEXT_ONLY;
    return param;
}

void TBonusSpinConfigPanel::AddGroup(const char* caption, TDBParam& param, bool isList,
                                     const std::vector<TButton>& buttons) {
    if (caption) Governed(AddText(*this, caption, {34, buttons.front().y, 98, 17}), ON);
    TGroup group{&param, isList, {}, ""};
    for (const TButton& button : buttons) {
        const std::string value = std::to_string(button.value);
        group.buttons.emplace_back(
            value, Governed(AddToggle(button.eventId, button.caption, param.Name + (isList ? value : ""),
                                      COLUMN_X[button.column], button.y),
                            ON));
    }
    groups.push_back(group);
}

std::string TBonusSpinConfigPanel::TGroup::Text() const {
    std::string text;
    for (const auto& [value, button] : buttons)
        if (button->isMarked()) text += isList ? value + ":" : value;
    return text;
}

TConditions TBonusSpinConfigPanel::Conditions() {
    return If(Selector(ENABLE).GetstrValue() == "1", ON);
}

void TBonusSpinConfigPanel::AfterRefreshData() {
    for (TGroup& group : groups) {
        const std::string& text = group.param->StrValue;
        for (const auto& [value, button] : group.buttons)
            button->setMarked(group.isList ? (":" + text).find(":" + value + ":") != std::string::npos
                                           : text == value);
        group.textWhenRead = group.Text();
    }
}

void TBonusSpinConfigPanel::UpdateRows() {
    for (const TGroup& group : groups) {
        const std::string text = group.Text();
        group.param->NewStrValue = text == group.textWhenRead ? group.param->StrValue : text;
    }
}

std::string TBonusSpinConfigPanel::BeforeSaveData(const std::string&) {
    UpdateRows();
    return "";
}

std::string TBonusSpinConfigPanel::AfterCommitData() {
    AfterRefreshData();
    return "";
}
