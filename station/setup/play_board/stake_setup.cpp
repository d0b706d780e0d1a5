#include "station/setup/play_board/stake_setup.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

#include "station/data/db_param.h"
#include "station/game/bets/stake_settings.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"

namespace {

constexpr char STAKE_VALUE[] = "MIN_BET_35_1";
constexpr int MAX_BET_CHIP = 33333;
constexpr int LARGEST_FACTOR = 2700;
constexpr double NOT_FILLED = -1;

enum : TConditions { AUTO_FILL = 1 };

struct TStakeRow {
    const char* name;
    const char* caption;
    int x, y;
    double autoFill;  // times the stake's value
};

// clang-format off
constexpr TStakeRow CHIPS[] = {
    {"CHIP_1_VALUE", "CHIP 1",   0, 100,  0},
    {"CHIP_2_VALUE", "CHIP 2",   0, 138,  1},
    {"CHIP_3_VALUE", "CHIP 3",   0, 176,  2},
    {"CHIP_4_VALUE", "CHIP 4", 390, 100,  5},
    {"CHIP_5_VALUE", "CHIP 5", 390, 138, 10},
    {"CHIP_6_VALUE", "CHIP 6", 390, 176, 20},
};

constexpr TStakeRow LIMITS[] = {
    {"BET_MIN_PB",              "Table Min",           196, 260, NOT_FILLED},
    {"BET_MAX_PB",              "Table Max",           587, 260, 800},
    {STAKE_VALUE,               "Min 35 to 1",         196, 300, NOT_FILLED},
    {"MIN_BET_17_1",            "Min 17 to 1",         196, 330, 1},
    {"MIN_BET_11_1",            "Min 11 to 1",         196, 360, 1.5},
    {"MIN_BET_8_1",             "Min 8 to 1",          196, 390, 1.5},
    {"MIN_BET_5_1",             "Min 5 to 1",          196, 420, 2},
    {"MIN_BET_2_1",             "Min 2 to 1",          196, 450, 3},
    {"MIN_BET_1_1",             "Min 1 to 1",          196, 480, 4},
    {"MAX_BET_35_1",            "Max 35 to 1",         587, 300, 20},
    {"MAX_BET_17_1",            "Max 17 to 1",         587, 330, 40},
    {"MAX_BET_11_1",            "Max 11 to 1",         587, 360, 60},
    {"MAX_BET_8_1",             "Max 8 to 1",          587, 390, 80},
    {"MAX_BET_5_1",             "Max 5 to 1",          587, 420, 120},
    {"MAX_BET_2_1",             "Max 2 to 1",          587, 450, 240},
    {"MAX_BET_1_1",             "Max 1 to 1",          587, 480, 360},
    {"MAX_BETS_COUNT_ON_TABLE", "Max Chips Positions", 196, 520, NOT_FILLED},
    {"MAX_WIN_PB",              "Max Win",             587, 520, LARGEST_FACTOR},
};
// clang-format on

TChoices ChipValues() {
    return Numbered(Steps(1, 10) + TNumbers{12, 15, 16, 20, 25} + Steps(30, 100, 10) +
                    TNumbers{120, 150, 160, 200, 250} + Steps(300, 1000, 100) +
                    TNumbers{1200, 1500, 2000, 2500, 3000, 5000}) +
           TChoices{{"MAX", MAX_BET_CHIP}, {"CLR", 0}};
}

int64_t Number(const TDBEdit& field) {
    return std::strtoll(field.getText().c_str(), nullptr, 10);
}

// What was stored by other means may lie in an editor that the operator can't even open.
bool IsTyped(const TDBEdit& field) {
    return field.Param().NewNumValue != field.Param().NumValue;
}

}  // namespace

TStakeSetup::TStakeSetup(int id, TMenuPanelBase* parent, int x, int y, int width, int height)
    : TSettingsPanel(parent, x, y, width, height, true) {
    ShareMessageBoxOf(*parent);
    NoRefreshOnShow = true;
    pBtnSave->setVisible(false);
    pBtnExit->setCaption("Back");
    pInfoLabel->setCaption("VALUES ARE IN CREDITS");
    for (const TStakeRow& chip : CHIPS)
        AddSelectors({{chip.name, STATION, chip.caption, chip.x, chip.y, 250, AS_NUMBER, ChipValues()}});
    pFocusWidget = &Selector(CHIPS[0].name);
    Governed(AddSmallButton(*this, {"btn14", 0, "Auto Fill", "[ 14 ]", 405, 297}), AUTO_FILL);
    for (const TStakeRow& limit : LIMITS)
        AddFields({{limit.name, STATION, limit.caption, limit.x, limit.y, 200, AS_NUMBER}});
    stakeId = id;
    for (const auto& param : Params) param->Name.insert(0, StakePrefix(stakeId));
}

std::string TStakeSetup::NameWithoutPrefix(const TDBParam& param) const {
    return param.Name.substr(StakePrefix(stakeId).size());
}

int TStakeSetup::getStakeValueCredits() const {
    return static_cast<int>(std::clamp<int64_t>(Number(Field(STAKE_VALUE)), INT_MIN, INT_MAX));
}

TDBParam& TStakeSetup::StakeValue() const {
    return Field(STAKE_VALUE).Param();
}

void TStakeSetup::setNewStakeID(int newId) {
    for (const auto& param : Params) {
        param->Name = StakePrefix(newId) + NameWithoutPrefix(*param);
        param->forceModified = 1;
    }
    stakeId = newId;
}

// A stake that was never played has no rows. The game would take its defaults.
void TStakeSetup::AfterRefreshData() {
    for (const auto& param : Params)
        if (param->ReadResult < 0 && !param->HasReadFailed())
            param->ShowAsStored(std::to_string(StakeDefault(NameWithoutPrefix(*param))));
}

std::string TStakeSetup::BeforeSaveData(const std::string&) {
    const std::string owner = stakeId < 0 ? "of the board limits" : "of stake " + std::to_string(stakeId + 1);
    for (const TStakeRow& limit : LIMITS) {
        const int64_t credits = Number(Field(limit.name));
        if (IsTyped(Field(limit.name)) && (credits < 0 || credits > INT_MAX))
            return "Invalid value for \"" + std::string(limit.caption) + "\" " + owner;
    }
    for (const TStakeRow& limit : LIMITS) {
        std::string name = limit.name;
        const size_t min = name.find("MIN_");
        if (min == std::string::npos) continue;
        const TDBEdit &least = Field(name), &most = Field(name.replace(min, 3, "MAX"));
        // A maximum of 0 is none.
        if ((IsTyped(least) || IsTyped(most)) && Number(most) != 0 && Number(least) > Number(most))
            return "\"" + std::string(limit.caption) + "\" " + owner + " is above its maximum";
    }
    return "";
}

std::string TStakeSetup::AfterCommitData() {
    offersAutoFill = false;
    return "";
}

void TStakeSetup::UpdateRows() {
    SetCaption(stakeId < 0 ? LanguageText(938, "Board limits setup")
                           : LanguageText(937, "Stake setup") + " " + CreditsAsMoney(getStakeValueCredits()));
    offersAutoFill = offersAutoFill || Field(STAKE_VALUE).Param().Modified();
}

TConditions TStakeSetup::Conditions() {
    return If(offersAutoFill, AUTO_FILL);
}

void TStakeSetup::action(const std::string& eventId, gcn::Widget* widget) {
    if (eventId == "btn14") return AutoFill();
    TSetupBase::action(eventId, widget);
}

void TStakeSetup::AutoFill() {
    const int base = getStakeValueCredits();
    if (base < 0 || base > INT_MAX / LARGEST_FACTOR)
        return ShowMessage("Invalid value", "", Field(STAKE_VALUE).getText(), 4000);
    const auto filled = [base](const TStakeRow& row) {
        return static_cast<int64_t>(base * row.autoFill + 0.5);
    };
    for (const TStakeRow& limit : LIMITS)
        if (limit.autoFill != NOT_FILLED) Field(limit.name).setText(std::to_string(filled(limit)));
    for (const TStakeRow& chip : CHIPS)
        Selector(chip.name).SetValue(std::to_string(filled(chip)), filled(chip));
}
