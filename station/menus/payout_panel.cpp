#include "station/menus/payout_panel.h"

#include <SDL.h>

#include "framework/application.h"
#include "framework/my_utils.h"
#include "station/game/admin_key_system.h"
#include "station/game/game_client.h"
#include "station/game/wheel_setting.h"
#include "station/gui/language_caption.h"
#include "station/menus/payout_end.h"

using brix2::pApp;

namespace {

constexpr int WHITE = 0xFFFFFF;

// A value of 0 stands for the whole balance.
constexpr struct {
    const char* id;
    const char* key;  // of the button board
    int x, y;
    const char* parameter;
    const char* usual;
} PRESETS[PAYOUT_PRESETS] = {
    {"btn3", "[ 3 ]", 25, 220, "PAYOUT_BTN1_VALUE", "1"},
    {"btn6", "[ 6 ]", 113, 220, "PAYOUT_BTN2_VALUE", "10"},
    {"btn9", "[ 9 ]", 200, 220, "PAYOUT_BTN3_VALUE", "50"},
    {"btn2", "[ 2 ]", 25, 281, "PAYOUT_BTN4_VALUE", "100"},
    {"btn5", "[ 5 ]", 113, 281, "PAYOUT_BTN5_VALUE", "1000"},
    {"btn8", "[ 8 ]", 200, 281, "PAYOUT_BTN6_VALUE", "10000"},
};
constexpr int LAST_PRESET = PAYOUT_PRESETS - 1;

}  // namespace

TPayoutPanel::TPayoutPanel(gcn::Container* parent, int x, int y, int width, int height)
    : TPayoutPanelBase(parent, x, y, width, height) {
    lblTitle = AddLabel("", 25, 22, 253, 23, WHITE);
    lblTitle->setAlignment(gcn::Graphics::CENTER);
    lblCredit = AddLabel("", 27, 70, 125, 20, WHITE);
    lblCreditValue = AddLabel("0", 153, 70, 125, 20, WHITE);
    lblCreditValue->setAlignment(gcn::Graphics::RIGHT);
    lblMoney = AddLabel("", 27, 100, 125, 20, WHITE);
    lblMoneyValue = AddLabel("0", 153, 100, 125, 20, WHITE);
    lblMoneyValue->setAlignment(gcn::Graphics::RIGHT);
    AddPresets();

    btnExit = AddButton("btnClear", "", 25, 361, 80, 54, pPanelButtons, "[ CLR ]", WHITE);
    btnExit->sound = "menu_back.wav";
    btnOk = AddButton("btnRepeat", "", 113, 361, 80, 54, pPanelButtons, "[ RPT ]", WHITE);
    btnOk->sound = "menu_validate.wav";
    btnClear = AddButton("btn0", "", 200, 361, 80, 54, pPanelButtons, "[ 0 ]", WHITE);

    AllowPartialPayout = WheelSetting("ALLOW_PARTIAL_PAYOUT", "0", "Allow PartialPayout/Handpay",
                                      "1-Partial payout, 0-Allways handpay.") != 0;
    pPayoutEnd = new TPayoutEnd(this, 0, 0, 300, 500);
    pPayoutEnd->SetBackGroundImage(LoadPicture("PayPanel.png", 300, 500));
    pApp->AddActionListener("OnAdminKeyIn", this, &TPayoutPanel::OnAdminKeyIn);
}

void TPayoutPanel::AddPresets() {
    for (int i = 0; i < PAYOUT_PRESETS; ++i) {
        const auto& preset = PRESETS[i];
        const std::string number = std::to_string(i + 1);
        const int money = WheelSetting(
            preset.parameter, preset.usual, "PayOUT button " + number,
            "Value of button " + number + " on the attendant pay-out panel. 0-all available credit.");
        btnPreset[i] = AddButton(preset.id, "", preset.x, preset.y, 80, 54, pPanelButtons, preset.key, WHITE);
        AddValue(i, money,
                 i == LAST_PRESET && money == 0 ? LanguageText(710, "ALL") : "+" + MyUtils::int2str(money),
                 btnPreset[i]);
    }
}

void TPayoutPanel::Caption() {
    lblTitle->setCaption(LanguageText(926, "PayOUT Manager"));
    lblCredit->setCaption(LanguageText(709, "Credit"));
    lblMoney->setCaption(LanguageText(708, "Money"));
    btnExit->setCaption(LanguageText(608, "Exit"));
    btnClear->setCaption(LanguageText(610, "Clear"));
}

void TPayoutPanel::TakeAll() {
    pClient->ClrBets();
    pAdminKeySystem->ClearPayoutCredit();
    pAdminKeySystem->IncPayoutCredit(pClient->GetPlayerPayoutBalance(false));
}

void TPayoutPanel::incPayoutCre(int money) {
    if (money == 0) return TakeAll();
    pClient->ClrBets();
    pAdminKeySystem->IncPayoutCredit(static_cast<int>(pClient->MoneyToCredit(money)));
}

void TPayoutPanel::action(const std::string& eventId, gcn::Widget*) {
    if (!isVisible()) return;
    if (eventId == "btnClear") {
        Hide();
    } else if (eventId == "btnRepeat") {
        StartPayout();
    } else if (eventId == "btn0" && btnClear->isVisible()) {
        pAdminKeySystem->ClearPayoutCredit();
        pClient->ClrBets();
    }
    for (int i = 0; i < PAYOUT_PRESETS; ++i)
        if (eventId == PRESETS[i].id && btnPreset[i]->isVisible()) incPayoutCre(GetValue(i));
}

void TPayoutPanel::StartPayout() {
    pClient->_getClientCredit();
    FollowBalance();
    if (pAdminKeySystem->GetPayoutCredit() < 1) TakeAll();
    const int credits = pAdminKeySystem->GetPayoutCredit();
    if (credits > 0 && AttendantMode != 0) {
        if (!AllowPartialPayout) pClient->StartHandpayPayout();
        pPayoutEnd->Show();
        return;
    }
    if (credits > 0) pClient->StartUnattendedPayOUT(credits);
    Hide();
}

int TPayoutPanel::OnShow() {
    Caption();
    for (int i = 0; i < LAST_PRESET; ++i)
        btnPreset[i]->setEnabled(pClient->CreditToVirtualCredit(pClient->MoneyToCredit(GetValue(i))) > 0);
    pPayoutEnd->Hide();
    for (TStyleButton2* preset : btnPreset) preset->setVisible(ChoosesAmount());
    btnClear->setVisible(ChoosesAmount());
    return 0;
}

int TPayoutPanel::AfterShow() {
    // On a locked station a hand pay may wait for its attendant.
    if (pClient->GetClientLock() == LOCK_NONE) pAdminKeySystem->ClearPayoutCredit();
    if (pAdminKeySystem->GetPayoutCredit() != 0 && AttendantMode != 0) return pPayoutEnd->Show();
    if (pClient->GetPlayerPayoutBalance(false) == 0 && AttendantMode == 0) Hide();
    FollowBalance();
    return 0;
}

// Where no amount is chosen it is all there is, also when money comes while the keypad is open.
void TPayoutPanel::FollowBalance() {
    if (ChoosesAmount() || pPayoutEnd->isVisible() || pAdminKeySystem->isHandpayInsteadOfPayout()) return;
    pAdminKeySystem->ClearPayoutCredit();
    pAdminKeySystem->IncPayoutCredit(pClient->GetPlayerPayoutBalance(false));
}

// The attendant's menu unlocks the station and opens its own keypad. Without one the key alone does: it opens
// what the player locked, and confirms a waiting hand pay here.
void TPayoutPanel::OnAdminKeyIn() {
    if (pAttendantMenu) return;
    const int lock = pClient->GetClientLock();
    if (lock == LOCK_HANDPAY_REQUESTED) pClient->UnlockClient();
    if (lock != LOCK_HANDPAY_PENDING) return;
    AttendantMode = 1;
    Show();
}

void TPayoutPanel::logic() {
    // Whatever has locked the station may be paying already.
    if (isVisible() && AttendantMode == 0 && pClient->GetClientLock() != LOCK_NONE) Hide();
    if (!isVisible()) return;
    FollowBalance();
    const int credits = pAdminKeySystem->GetPayoutCredit();
    lblCreditValue->setCaption(MyUtils::int2str(pClient->CreditToVirtualCredit(credits)));
    lblMoneyValue->setCaption(MyUtils::currency2string(pClient->CreditToMoney(credits)) + " " + Currency);
    btnOk->setCaption(credits > 0 ? LanguageText(609, "OK") : LanguageText(710, "ALL"));
    logicChildren();
}

int TPayoutPanel::Ioctl(unsigned code, intptr_t data) {
    if (code != brix2::AIOCTL_HANDLE_SDL_EVENT || data == 0 || !isVisible()) return 0;
    const SDL_Event& event = *reinterpret_cast<const SDL_Event*>(data);
    if (event.type != SDL_MOUSEBUTTONDOWN && event.type != SDL_MOUSEBUTTONUP) return 0;
    int left = 0, top = 0;
    getAbsolutePosition(left, top);
    const int x = event.button.x - left;
    const int y = event.button.y - top;
    if (x >= 0 && x <= getWidth() && y >= 0 && y <= getHeight()) return 0;
    if (event.type == SDL_MOUSEBUTTONUP) Hide();
    return 1;
}
