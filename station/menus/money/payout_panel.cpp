#include "station/menus/money/payout_panel.h"

#include <SDL.h>

#include "framework/action_names.h"
#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/game/client/game_client.h"
#include "station/game/keys/admin_key_system.h"
#include "station/game/wheel_setting.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/system_gui.h"
#include "station/menus/menu_parts.h"
#include "station/menus/money/payout_end.h"

using brix2::pApp;

namespace {

constexpr int LAST_PRESET = PRESETS - 1;

// Else it would leave the player a rest that he can't bet.
bool IsWholeOnScreen(int money) {
    TGameClient& client = *TPanelBase::pClient;
    const long long credits = client.MoneyToCredit(money), shown = client.CreditToVirtualCredit(credits);
    return shown > 0 && client.VirtualCreditToCredit(shown) == credits;
}

}  // namespace

TPayoutPanel::TPayoutPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TPayoutPanelBase(parent, x, y, width, height) {
    ShareParentsMessageBox(*this);
    lblTitle = AddTitle(*this, "");
    lblCredit = AddText(*this, "", {27, 70, 125, 20});
    lblCreditValue = AddText(*this, "0", {153, 70, 125, 20}, gcn::Graphics::RIGHT);
    lblMoney = AddText(*this, "", {27, 100, 125, 20});
    lblMoneyValue = AddText(*this, "0", {153, 100, 125, 20}, gcn::Graphics::RIGHT);
    AddPresets();
    btnExit = AddExitButton(*this);
    btnOk = AddSmallButton(*this, OK_BUTTON);
    btnClear = AddSmallButton(*this, {"btn0", 610, "Clear", "[ 0 ]", 200, 361});

    AllowPartialPayout = WheelSetting("ALLOW_PARTIAL_PAYOUT", "0", "Allow PartialPayout/Handpay",
                                      "1-Partial payout, 0-Allways handpay.") != 0;
    pPayoutEnd = new TPayoutEnd(this, 0, 0, 300, 500);
    pPayoutEnd->SetBackGroundImage(LoadPicture("PayPanel.png", 300, 500));
    pApp->AddActionListener(Action::AttendantMenuOnOpen, this, &TPayoutPanel::MakeWayForAttendant);
}

// A value of 0 stands for the whole balance.
void TPayoutPanel::AddPresets() {
    for (int i = 0; i < PRESETS; ++i) {
        const TPresetKey& preset = PRESET_KEYS[i];
        const std::string number = std::to_string(i + 1);
        const int money = WheelSetting(
            "PAYOUT_BTN" + number + "_VALUE", preset.usualMoney, "PayOUT button " + number,
            "Value of button " + number + " on the attendant pay-out panel. 0-all available credit.");
        btnPreset[i] = AddSmallButton(*this, {preset.eventId, 0, "", preset.key, preset.x, preset.y});
        AddValue(i, money,
                 i == LAST_PRESET && money == 0 ? LanguageText(710, "ALL") : "+" + MyUtils::int2str(money),
                 btnPreset[i]);
    }
}

// The player may have chosen another language.
void TPayoutPanel::Caption() {
    lblTitle->setCaption(LanguageText(926, "PayOUT Manager"));
    lblCredit->setCaption(LanguageText(709, "Credit"));
    lblMoney->setCaption(LanguageText(708, "Money"));
    btnExit->setCaption(LanguageText(608, "Exit"));
    btnClear->setCaption(LanguageText(610, "Clear"));
}

// Chips are taken back first. Once the ball is out they stay, and no attendant may hand out their credits.
int TPayoutPanel::ClearTable() {
    if (pClient->AreBetsOpen()) pClient->ClrBets();
    return AttendantMode != 0 ? pClient->GetClientPlayCredit() : pClient->GetPlayerPayoutBalance(false);
}

void TPayoutPanel::TakeAll() {
    pClient->TakeChipsBack();  // he leaves, also in an error
    const int payable = ClearTable();
    pAdminKeySystem->ClearPayoutCredit();
    pAdminKeySystem->IncPayoutCredit(payable);
}

void TPayoutPanel::incPayoutCre(int money) {
    if (money == 0) return TakeAll();
    const long long credits = pClient->MoneyToCredit(money);
    if (pAdminKeySystem->GetPayoutCredit() + credits <= ClearTable())
        pAdminKeySystem->IncPayoutCredit(static_cast<int>(credits));
}

void TPayoutPanel::action(const std::string& eventId, gcn::Widget* widget) {
    if (eventId == "btnClear") {
        Hide();
    } else if (eventId == "btnRepeat") {
        // A player may press the cabinet's REPEAT to play on, where nothing names it as OK.
        if (AttendantMode != 0 || widget == btnOk || btnOk->showCaption2) StartPayout();
    } else if (eventId == "btn0") {
        pAdminKeySystem->ClearPayoutCredit();
        if (pClient->AreBetsOpen()) pClient->ClrBets();
    }
    for (int i = 0; i < PRESETS; ++i)
        if (eventId == PRESET_KEYS[i].eventId) incPayoutCre(GetValue(i));
}

void TPayoutPanel::StartPayout() {
    // The player's keys come here past the button.
    if (AttendantMode == 0 && !pClient->IsPayoutPossible()) return;
    pClient->_getClientCredit();
    FollowBalance();
    if (pAdminKeySystem->GetPayoutCredit() < 1 || (AttendantMode != 0 && !AllowPartialPayout)) TakeAll();
    const int credits = pAdminKeySystem->GetPayoutCredit();
    if (credits > 0 && AttendantMode != 0) {
        if (!AllowPartialPayout) pClient->StartHandpayPayout();
        pPayoutEnd->Show();
        pPayoutEnd->AwaitsHandpayMode = !AllowPartialPayout;
        return;
    }
    if (credits > 0) pClient->StartUnattendedPayOUT(credits);
    Hide();
}

int TPayoutPanel::OnShow() {
    Caption();
    for (int i = 0; i < LAST_PRESET; ++i) btnPreset[i]->setEnabled(IsWholeOnScreen(GetValue(i)));
    pPayoutEnd->Hide();
    for (TStyleButton2* preset : btnPreset) preset->setVisible(ChoosesAmount());
    btnClear->setVisible(ChoosesAmount());
    return 0;
}

int TPayoutPanel::AfterShow() {
    // On a locked station a hand pay may wait for its attendant.
    if (pClient->GetClientLock() == LOCK_NONE || !pAdminKeySystem->isHandpayInsteadOfPayout())
        pAdminKeySystem->ClearPayoutCredit();
    if (pAdminKeySystem->GetPayoutCredit() != 0 && AttendantMode != 0) return pPayoutEnd->Show();
    if (pClient->GetPlayerPayoutBalance(false) == 0 && AttendantMode == 0) Hide();
    FollowBalance();
    return 0;
}

// The next player's attendant would be asked to confirm it.
int TPayoutPanel::OnHide() {
    if (isVisible() && AttendantMode == 0 && !pAdminKeySystem->isHandpayInsteadOfPayout())
        pAdminKeySystem->ClearPayoutCredit();
    return 0;
}

// Where no amount is chosen it is all there is, also when money comes while the keypad is open.
void TPayoutPanel::FollowBalance() {
    if (ChoosesAmount() || pPayoutEnd->isVisible() || pAdminKeySystem->isHandpayInsteadOfPayout()) return;
    pAdminKeySystem->ClearPayoutCredit();
    const bool chipsStay = AttendantMode != 0 && !pClient->CanTakeChipsBack();
    pAdminKeySystem->IncPayoutCredit(chipsStay ? pClient->GetClientPlayCredit()
                                               : pClient->GetPlayerPayoutBalance(false));
}

// Both keypads prepare their amount in the key system.
void TPayoutPanel::MakeWayForAttendant() {
    if (AttendantMode == 0) Hide();
}

void TPayoutPanel::UpdateButtons() {
    FollowBalance();
    const int credits = pAdminKeySystem->GetPayoutCredit();
    lblCreditValue->setCaption(CreditsAsShown(credits));
    lblMoneyValue->setCaption(CreditsAsMoney(credits));
    btnOk->setCaption(credits > 0 ? LanguageText(609, "OK") : LanguageText(710, "ALL"));
    btnOk->setEnabled(AttendantMode == 0
                          ? pClient->IsPayoutPossible()
                          : KeyHolds(RIGHT_PAYOUT) && !IsMachinePaying(pClient->GetClientLock()));
}

void TPayoutPanel::logic() {
    // Whatever has locked the station may be paying already.
    if (isVisible() && AttendantMode == 0 && pClient->GetClientLock() != LOCK_NONE) Hide();
    TPayoutPanelBase::logic();
}

int TPayoutPanel::Ioctl(unsigned code, intptr_t data) {
    if (code != brix2::AIOCTL_HANDLE_SDL_EVENT || data == 0 || !isVisible()) return 0;
    // A panel in front of it has the touch to itself.
    auto* const menu = dynamic_cast<TMenuPanelBase*>(getParent());
    if (menu && menu->FrontPanel() != FrontPanel()) return 0;
    const SDL_Event& event = *reinterpret_cast<const SDL_Event*>(data);
    if (event.type != SDL_MOUSEBUTTONDOWN && event.type != SDL_MOUSEBUTTONUP) return 0;
    int left = 0, top = 0;
    getAbsolutePosition(left, top);
    const int x = event.button.x - left;
    const int y = event.button.y - top;
    if (x >= 0 && x <= getWidth() && y >= 0 && y <= getHeight()) return 0;
    TellGUIOfTouch(event);
    if (event.type == SDL_MOUSEBUTTONUP) Hide();
    return 1;
}
