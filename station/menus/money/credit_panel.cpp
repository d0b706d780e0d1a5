#include "station/menus/money/credit_panel.h"

#include <cmath>

#include "framework/my_utils.h"
#include "station/game/client/game_client.h"
#include "station/game/keys/admin_key_system.h"
#include "station/game/wheel_setting.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"
#include "station/menus/money/preset_keys.h"

namespace {

// What is less than a credit would be taken and not booked.
bool IsWorthWholeCredits(double money) {
    TGameClient& client = *TPanelBase::pClient;
    return std::abs(client.CreditToMoney(client.MoneyToCredit(money)) - money) < 1e-6;
}

}  // namespace

TCreditPanel::TCreditPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TMenuPanelBase(parent, x, y, width, height) {
    ShareParentsMessageBox(*this);
    AddTitle(*this, LanguageText(925, "PayIN manager"));
    AddText(*this, LanguageText(708, "Money"), {27, 70, 125, 20});
    lblMoneyValue = AddText(*this, "", {153, 70, 125, 20}, gcn::Graphics::RIGHT);
    AddText(*this, "=", {27, 100, 125, 20});
    lblCreditValue = AddText(*this, "", {153, 100, 125, 20}, gcn::Graphics::RIGHT);
    lblRest = AddText(*this, "Only whole credits can be paid in.", {25, 140, 253, 20}, gcn::Graphics::CENTER,
                      WARNING_RED);

    for (int i = 0; i < PRESETS; ++i) {
        const TPresetKey& preset = PRESET_KEYS[i];
        const std::string number = std::to_string(i + 1);
        const int money = WheelSetting("PAYIN_BTN" + number + "_VALUE", preset.usualMoney,
                                       "Payin Button" + number + " Value",
                                       "Value on button " + number + " on attendant payin panel.");
        btnPreset.push_back(AddSmallButton(*this, {preset.eventId, 0, "", preset.key, preset.x, preset.y}));
        AddValue(i, money, "+" + MyUtils::int2str(money), btnPreset.back());
    }
    AddSecondId("btnBigSeries", "btn2");
    AddSecondId("btnOrphans", "btn5");

    AddExitButton(*this);
    btnOk = AddSmallButton(*this, OK_BUTTON);
    AddSmallButton(*this, {"btn0", 610, "Clear", "[ 0 ]", 200, 361});
}

void TCreditPanel::UpdateButtons() {
    for (int i = 0; i < PRESETS; ++i)
        btnPreset[i]->setEnabled(pClient->CreditToVirtualCredit(pClient->MoneyToCredit(GetValue(i))) > 0);
    const double money = pAdminKeySystem->GetPayinMoneyValue();
    const bool isWhole = IsWorthWholeCredits(money);
    btnOk->setEnabled(KeyHolds(RIGHT_PAYIN) && isWhole);
    lblRest->setVisible(!isWhole);
    lblMoneyValue->setCaption(MoneyText(money));
    lblCreditValue->setCaption(CreditsAsShown(pClient->MoneyToCredit(money)) + " " +
                               LanguageText(709, "Credit"));
}

void TCreditPanel::action(const std::string& eventId, gcn::Widget*) {
    for (int i = 0; i < PRESETS; ++i)
        if (eventId == PRESET_KEYS[i].eventId) pAdminKeySystem->IncPayinMoneyValue(GetValue(i));
    if (eventId == "btn0" || eventId == "btnClear") pAdminKeySystem->ClearPayinMoneyValue();
    if (eventId == "btnClear") Hide();
    if (eventId == "btnRepeat") Commit();
}

void TCreditPanel::Commit() {
    const double money = pAdminKeySystem->GetPayinMoneyValue();
    if (money > 0) {
        if (pAdminKeySystem->PayinCommit() != 0) return ShowError(MoneyText(money) + " was not paid in.");
        pAdminKeySystem->ClearPayinMoneyValue();
        if (!AreCreditsLeaving(pClient->GetClientLock())) pClient->UnlockClient();
    }
    Exit();
}
