#include "station/setup/play_board/play_board_config.h"

#include <algorithm>
#include <cstdlib>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "platform/database_error.h"
#include "station/data/db_param.h"
#include "station/data/db_pilot.h"
#include "station/data/game_db_srv.h"
#include "station/devices/human_input_devices.h"
#include "station/game/client/game_client.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"
#include "station/setup/money/monetary_conversion.h"
#include "station/setup/play_board/play_board_rows.h"
#include "station/setup/play_board/stake_setup.h"

using brix2::pApp;
using namespace play_board;

namespace {

constexpr char SINGLE_MODE[] = "0";
constexpr char MULTI_MODE[] = "1";
constexpr char STAKES_MODE[] = "2";
constexpr int CLEARED_MS = 3500;

// A row may hold the number or the text alone.
bool IsOn(const TDBParam& flag) {
    return std::strtoll((flag.StrValue.empty() ? flag.NumValue : flag.StrValue).c_str(), nullptr, 10) != 0;
}

}  // namespace

TPlayBoardConfig::TPlayBoardConfig(gcn::Container* parent, int x, int y, int width, int height)
    : TSettingsPanel(parent, x, y, width, height, false) {
    SetCaption(LanguageText(922, "Playboard setup"));
    AddHeading("Denomiation", 145, 62);
    AddDenominationTexts();
    AddSelectors(DenominationRows());
    pFocusWidget = &Selector(BASE_MONEY);
    Governed(AddBigButton(*this, {"btn13", 0, "Board Limits Setup", "[ 13 ]", 591, 150}),
             PLAYS_BY_BOARD_LIMITS);
    pBoardLimitsSetup = AddEditor(BOARD_LIMITS);
    for (size_t slot = 0; slot < STAKE_COUNT; ++slot) AddStakeSlot(static_cast<int>(slot));
    AddHeading("Miscellaneous", 145, 295);
    AddHeading("Graphics", 535, 295);
    AddSelectors(StationRows());
    AddSaveButtons();
}

void TPlayBoardConfig::AddDenominationTexts() {
    AddText(*this, " = ", {498, 107, 50, 17}, gcn::Graphics::CENTER);
    pCreditValueLabel = Governed(AddText(*this, "", {412, 148, 175, 17}), NOT_MULTI);
    Governed(AddText(*this, "RAM CLEAR needed to change base denomination.", {336, 79, 450, 17},
                     gcn::Graphics::RIGHT),
             NOT_RAM_CLEARED);
    for (const int y : {186, 224, 262})
        denominationLabels.push_back(Governed(AddText(*this, "", {404, y, 130, 17}), MULTI));
}

void TPlayBoardConfig::AddStakeSlot(int slot) {
    const int x = 147 + 80 * slot;
    const std::string toggleKey = std::to_string(15 + 3 * slot);
    const std::string editKey = std::to_string(14 + 3 * slot);
    TStakeSlot& stake = stakes[static_cast<size_t>(slot)];
    stake.toggle =
        Governed(AddToggle("btn" + toggleKey, "", "grpSTAKE" + std::to_string(slot), x, 178), STAKES);
    stake.toggle->caption2 = "[ " + toggleKey + " ]";
    stake.editId = "btn" + editKey;
    Governed(AddButton(stake.editId, "EDIT", x, 236, 80, 54, pPanelButtons, "[ " + editKey + " ]", WHITE),
             STAKES | FIRST_STAKE_ON << slot);
    stake.enable = Bind("STAKE_" + std::to_string(slot) + "_ENABLE", StationAddress());
    stake.enable->ValueKind = TEXT_ONLY;
    stake.editor = AddEditor(slot);
}

TStakeSetup* TPlayBoardConfig::AddEditor(int stakeId) {
    auto* editor = new TStakeSetup(stakeId, this, 0, 0, getWidth(), getHeight());
    Params.insert(Params.end(), editor->Parameters().begin(), editor->Parameters().end());
    return editor;
}

// Where the cabinet has keys, a button's second line names its key.
void TPlayBoardConfig::AddSaveButtons() {
    TStyleButton2* clear = AddSmallButton(*this, {"btnChip", 633, "Defaults", "[ CHIP ]", 266, 648});
    TStyleButton2* saveHere =
        AddSmallButton(*this, {"btnBigSeries", 635, "Save", "[ BIGSERIE ]", 186, 648, SOUND_VALIDATE});
    if (pHID && pHID->GetKeyboardType() != 0) return pBtnSave->setCaption(LanguageText(634, "Save4All"));
    const auto write = [](TStyleButton2* button, const char* first, const std::string& second) {
        button->setCaption(first);
        button->caption2 = second;
        button->showCaption2 = true;
    };
    write(clear, "Clear", "Terminal");
    write(saveHere, "Save for", "Terminal");
    write(pBtnSave, "Save", LanguageText(634, "for ALL"));
}

TStakeSetup& TPlayBoardConfig::Editor(int stakeId) const {
    return stakeId < 0 ? *pBoardLimitsSetup : *stakes.at(static_cast<size_t>(stakeId)).editor;
}

std::vector<TStakeSetup*> TPlayBoardConfig::Editors() const {
    std::vector<TStakeSetup*> editors = {pBoardLimitsSetup};
    for (const TStakeSlot& stake : stakes) editors.push_back(stake.editor);
    return editors;
}

// --- While it is open

int TPlayBoardConfig::OnShow() {
    isRamCleared = pDBSrv->IsMachineRamCleared();
    return 0;
}

void TPlayBoardConfig::AfterRefreshData() {
    for (const TStakeSlot& stake : stakes) stake.toggle->setMarked(IsOn(*stake.enable));
    for (TStakeSetup* editor : Editors()) editor->AfterRefreshData();
    RememberStakes();
}

bool TPlayBoardConfig::IsMode(const char* mode) const {
    return Selector(MODE).GetstrValue() == mode;
}

bool TPlayBoardConfig::IsFirstDenominationAboveBase() const {
    const TParamSlideValue& first = Selector(DENOMINATIONS[0]);
    return IsMode(MULTI_MODE) && !first.IsBlank() && first.GetintValue() != 1;
}

TConditions TPlayBoardConfig::Conditions() {
    TConditions holding = (isRamCleared ? RAM_CLEARED : NOT_RAM_CLEARED) |
                          (IsMode(MULTI_MODE) ? MULTI : NOT_MULTI) | If(IsMode(STAKES_MODE), STAKES) |
                          If(IsMode(SINGLE_MODE) || IsMode(MULTI_MODE), PLAYS_BY_BOARD_LIMITS) |
                          If(!IsFirstDenominationAboveBase(), FIRST_IS_BASE);
    for (size_t slot = 0; slot < STAKE_COUNT; ++slot)
        holding |= If(stakes[slot].toggle->isMarked(), FIRST_STAKE_ON << slot);
    return holding;
}

void TPlayBoardConfig::UpdateRows() {
    ShowValuesInMoney();
    ForceIndivisible();
}

void TPlayBoardConfig::ShowValuesInMoney() {
    const auto text = [currency = Selector(CURRENCY).GetstrValue()](double money) {
        return MyUtils::currency2string(money) + " " + currency;
    };
    const auto number = [this](const char* name) {
        return static_cast<double>(Selector(name).GetintValue());
    };
    if (IsMode(STAKES_MODE))
        for (const TStakeSlot& stake : stakes)
            stake.toggle->setCaption(text(pClient->CreditToMoney(stake.editor->getStakeValueCredits())));

    const double creditValue = number(BASE_CREDITS) != 0 ? number(BASE_MONEY) / number(BASE_CREDITS) : 0;
    pCreditValueLabel->setCaption("1 credit = " + text(creditValue));
    for (size_t i = 0; i < denominationLabels.size(); ++i) {
        const double multiple = number(DENOMINATIONS[i]);
        denominationLabels[i]->setCaption(
            i > 0 && multiple == 1 ? "" : "credit = " + text(multiple * creditValue));
    }
}

// Without the base among the denominations a balance could fit none of them.
void TPlayBoardConfig::ForceIndivisible() {
    TParamSlideValue& indivisible = Selector(INDIVISIBLE);
    if (IsFirstDenominationAboveBase()) {
        if (!indivisibleBeforeForcing) indivisibleBeforeForcing = indivisible.GetintValue() != 0;
        indivisible.SetValue("1", 1);
    } else if (indivisibleBeforeForcing) {
        indivisible.SetValue(*indivisibleBeforeForcing ? "1" : "0", *indivisibleBeforeForcing);
        indivisibleBeforeForcing.reset();
    }
}

void TPlayBoardConfig::action(const std::string& eventId, gcn::Widget* widget) {
    for (const TStakeSlot& stake : stakes) {
        if (eventId == stake.toggle->getEventId()) return stake.toggle->setMarked(!stake.toggle->isMarked());
        if (eventId != stake.editId) continue;
        stake.editor->Show();
        return;
    }
    if (eventId == "btn13") {
        pBoardLimitsSetup->Show();
    } else if (eventId == "btnBigSeries") {
        Save();
    } else if (eventId == "btnRepeat") {
        if (SaveForAll() >= 0) Refresh();
    } else if (eventId == "btnChip") {
        if (Defaults() == 0 && Refresh() == 0)
            ShowMessage(LanguageText(705, "You must RESTART THIS playboard"), "",
                        LanguageText(707, "for the changes to take effect."), CLEARED_MS);
    } else {
        TSetupBase::action(eventId, widget);
    }
}

// --- Saving

std::string TPlayBoardConfig::BeforeSaveData(const std::string& address) {
    TDBParam& money = Selector(BASE_MONEY).Param();
    TDBParam& credits = Selector(BASE_CREDITS).Param();
    money.forceModified = credits.forceModified = 0;
    isConversionChanged = money.Modified() || credits.Modified();
    if (Selector(BASE_MONEY).GetintValue() <= 0)
        return "Invalid value for \"Conversion\" - it must be greater than 0.";
    if (Selector(BASE_CREDITS).GetintValue() <= 0)
        return "Invalid value for \"= Credit\" - it must be greater than 0.";
    if (isConversionChanged && !pDBSrv->IsMachineRamCleared())
        return "Can not change \"" + LanguageText(757, "Base denomination") +
               "\" if machine is not RAM CLEARED!!!";
    for (TStakeSetup* editor : Editors()) {
        const std::string refusal = editor->BeforeSaveData(address);
        if (!refusal.empty()) return refusal;
    }
    if (HaveStakesChanged()) return "Another station has changed the stakes. Please open this panel again.";
    // The two are one rate, and another station may have changed the other one.
    money.forceModified = credits.forceModified = isConversionChanged;
    FitSettingsToMode();
    changedNames.clear();
    for (const auto& param : Params)
        if (param->Modified()) changedNames.insert(param->Name);
    return "";
}

void TPlayBoardConfig::RememberStakes() {
    for (TStakeSlot& stake : stakes) stake.storedValue = stake.editor->StakeValue().NumValue;
}

// By another station. What was edited here would go to other stakes than those on the screen.
bool TPlayBoardConfig::HaveStakesChanged() const {
    const auto isEdited = [this](const TStakeSlot& stake) {
        if (IsMode(STAKES_MODE) && stake.toggle->isMarked() != IsOn(*stake.enable)) return true;
        const auto& params = stake.editor->Parameters();
        return std::any_of(params.begin(), params.end(), [](const auto& param) { return param->Modified(); });
    };
    const auto isAnother = [](const TStakeSlot& stake) {
        const TDBParam& shown = stake.editor->StakeValue();
        TDBParam stored(shown.Name, DBPilot);
        stored.Read(shown.Address, shown.LangID);
        // One without a row is shown with the game's default.
        return !stored.HasReadFailed() && stored.ReadResult >= 0 && stored.NumValue != stake.storedValue;
    };
    return std::any_of(stakes.begin(), stakes.end(), isEdited) &&
           std::any_of(stakes.begin(), stakes.end(), isAnother);
}

void TPlayBoardConfig::FitSettingsToMode() {
    if (IsMode(MULTI_MODE)) {
        TParamSlideValue& third = Selector(DENOMINATIONS[2]);
        if (third.GetintValue() == Selector(DENOMINATIONS[1]).GetintValue()) third.SetValue("1", 1);
    } else if (IsMode(SINGLE_MODE) || IsMode(STAKES_MODE)) {
        for (const char* denomination : DENOMINATIONS) Selector(denomination).SetValue("1", 1);
        // "WITH BUTTON PAY" is hidden there, and PAY would never pay.
        TParamSlideValue& change = Selector(SELECT_WHILE_PLAYING);
        if (change.GetintValue() == 2) change.SetValue("1", 1);
    } else {
        return;
    }
    if (IsMode(STAKES_MODE)) {
        if (std::none_of(stakes.begin(), stakes.end(),
                         [](const TStakeSlot& stake) { return stake.toggle->isMarked(); }))
            stakes[0].toggle->setMarked(true);
        SortStakes();
    }
    for (const TStakeSlot& stake : stakes)
        stake.enable->setStringValue(IsMode(STAKES_MODE) && stake.toggle->isMarked() ? "1" : "0");
}

void TPlayBoardConfig::SortStakes() {
    std::vector<std::pair<TStakeSetup*, bool>> sorted;
    for (const TStakeSlot& stake : stakes) sorted.emplace_back(stake.editor, stake.toggle->isMarked());
    std::stable_sort(sorted.begin(), sorted.end(), [](const auto& one, const auto& other) {
        return one.first->getStakeValueCredits() < other.first->getStakeValueCredits();
    });
    for (size_t slot = 0; slot < STAKE_COUNT; ++slot) {
        const auto [editor, isOn] = sorted[slot];
        if (editor != stakes[slot].editor) editor->setNewStakeID(static_cast<int>(slot));
        stakes[slot].editor = editor;
        stakes[slot].toggle->setMarked(isOn);
    }
}

int TPlayBoardConfig::AfterSaveData(const std::string& address) {
    if (address == WheelAddress() && !HandOwnValuesToWheel()) return -1;
    // In the same transaction, or a power cut would leave every bill at the old rate.
    if (isConversionChanged && !(RewriteCoinRows(*DBPilot, Currency) && RewriteBillRows(*DBPilot, Currency)))
        return -1;
    return 0;
}

// What was saved for this station earlier is on the screen too, and so is meant for all. The rows are copied
// as they are: no widget could hold every value that they may have.
bool TPlayBoardConfig::HandOwnValuesToWheel() {
    const std::string station = StationAddress();
    std::map<std::string, std::pair<int64_t, std::string>> ownRows;
    try {
        const auto rows = DBPilot->dbQuery(
            "select ATTR_NAME, NUM_VALUE, STR_VALUE from CONFIGURATION where CLIENT_IP = ?", {station});
        if (!rows) return false;
        while (rows->Fetch()) {
            const std::string text = rows->Text(rows->IsNull(2) ? 1 : 2);
            ownRows[rows->Text(0)] = {
                rows->IsNull(1) ? std::strtoll(text.c_str(), nullptr, 10) : rows->Integer(1), text};
        }
    } catch (const platform::DatabaseError&) {
        return false;
    }
    for (const auto& param : Params) {
        const auto own = ownRows.find(param->Name);
        if (param->Address != station || own == ownRows.end()) continue;
        TDBParam forAll(param->Name, DBPilot);
        forAll.Address = WheelAddress();
        forAll.LangID = param->LangID;
        forAll.NewNumValue = std::to_string(own->second.first);
        forAll.NewStrValue = own->second.second;
        if (changedNames.count(param->Name) == 0 && forAll.Write() != 0) return false;
        if (param->Delete(station) != 0) return false;
    }
    return true;
}

std::string TPlayBoardConfig::AfterCommitData() {
    for (TStakeSetup* editor : Editors()) editor->AfterCommitData();
    RememberStakes();
    if (isConversionChanged) pApp->GenerateAction(Action::UpdateMCIDConfigurationAfterDenomiChange);
    return "";
}
