#include "station/menus/hoppers/hopper_retry_panel.h"

#include <algorithm>

#include "framework/action_names.h"
#include "framework/application.h"
#include "station/devices/money_acceptor.h"
#include "station/game/client/game_client.h"
#include "station/game/keys/admin_key_system.h"
#include "station/menus/menu_parts.h"

using brix2::pApp;

namespace {

constexpr int RECYCLER = 3;
constexpr int HOPPERS[] = {1, 2};
constexpr int DEVICES[] = {RECYCLER, 1, 2};

// In refill mode the hoppers owe nobody anything.
bool IsStuck(int device) {
    TMoneyAcceptor* money = TPanelBase::pMoneyAcceptor;
    return money && !money->isTestMode() && money->IsHoperErrorAndCoinsPending(device) &&
           money->GetHoperCTG(device) != 0;
}

double UnpaidMoney(int device) {
    TMoneyAcceptor& money = *TPanelBase::pMoneyAcceptor;
    return 1.0 * money.GetHoperCTG(device) * money.GetHoperCoinsValueInCents(device) / 100;
}

// A silent one may go on paying, and nobody counts it.
std::string OwedText(int device) {
    TMoneyAcceptor& money = *TPanelBase::pMoneyAcceptor;
    const bool answers =
        device == RECYCLER ? money.IsBillRecyclerCommunicationOK() : money.IsHopperCommunicationOK(device);
    const bool isEmpty = device == RECYCLER ? money.IsHoperLow(device) : money.GetHoperStock(device) <= 0;
    return (device == RECYCLER ? "Recycler" : "Hoper " + std::to_string(device)) +
           (!answers  ? " silent, check the tray, owes "
            : isEmpty ? " EMPTY, owes "
                      : " stopped, owes ") +
           MoneyText(UnpaidMoney(device));
}

}  // namespace

THopperRetryPanel::THopperRetryPanel(gcn::Container* parent, int x, int y, int width, int height,
                                     TMenuPanelBase& hoppers)
    : TMenuPanelBase(parent, x, y, width, height), hoppers(hoppers) {
    ShareParentsMessageBox(*this);
    AddText(*this, "Payout Error", {25, 25, 253, 23}, gcn::Graphics::CENTER);
    for (int line = 0; line < static_cast<int>(std::size(DEVICES)); ++line)
        owedLines.push_back(
            AddText(*this, "", {5, 65 + 25 * line, 293, 23}, gcn::Graphics::CENTER, WARNING_RED));
    btnRetry = AddBigButton(*this, {"btnRepeat", 1708, "Retry Payout", "[ RPT ]", 80, 146, SOUND_VALIDATE});
    btnHoppers = AddBigButton(*this, {"btnPay", 0, "Hopers", "[ PAY ]", 80, 216});
    btnHandpay =
        AddBigButton(*this, {"btnClear", 1709, "Pay via Hanpday", "[ CLR ]", 80, 287, SOUND_VALIDATE});
}

bool THopperRetryPanel::IsPayoutStuck() {
    return std::any_of(std::begin(DEVICES), std::end(DEVICES), IsStuck);
}

void THopperRetryPanel::UpdateButtons() {
    const bool hasKey = pAdminKeySystem->IsKeyAuthenticatedAtTheMoment();
    btnRetry->setVisible(std::any_of(std::begin(HOPPERS), std::end(HOPPERS), IsStuck));
    btnRetry->setEnabled(hasKey);
    btnHoppers->setVisible(btnRetry->isVisible() && KeyHolds(RIGHT_HOPPERS));
    btnHandpay->setEnabled(hasKey && IsPayoutStuck());
    auto line = owedLines.begin();
    for (const int device : DEVICES)
        if (IsStuck(device)) (*line++)->setCaption(OwedText(device));
    for (; line != owedLines.end(); ++line) (*line)->setCaption("");
}

// It has no Exit button, so it goes when there is nothing left to decide.
void THopperRetryPanel::logic() {
    if (isVisible() && !IsPayoutStuck()) Hide();
    TMenuPanelBase::logic();
}

void THopperRetryPanel::action(const std::string& eventId, gcn::Widget*) {
    if (eventId == "btnRepeat") Retry();
    if (eventId == "btnPay") hoppers.Show();
    if (eventId == "btnClear") PayByHand();
}

void THopperRetryPanel::Retry() {
    for (const int hopper : HOPPERS) {
        if (!IsStuck(hopper)) continue;
        const double unpaid = UnpaidMoney(hopper);
        if (pMoneyAcceptor->ResumeHoper(hopper) < 0) return ShowError("The hopper did not take the command.");
        pApp->WriteLog(OPERATOR_NOTE, pClient->RegGameId, "Retrying hopper%d payment for %.2f%s.", hopper,
                       unpaid, Currency.c_str());
    }
    Exit();
}

// The menu then opens the hand pay for its confirmation.
void THopperRetryPanel::PayByHand() {
    double notStarted = 0;
    for (const int device : DEVICES) {
        if (!IsStuck(device)) continue;
        const double unpaid = UnpaidMoney(device);
        if (pMoneyAcceptor->DoHandpayForValueNotPaidByHopper(device) < 0) notStarted += unpaid;
    }
    if (notStarted > 0) return ShowError("The handpay of " + MoneyText(notStarted) + " did not start.");
    Hide();
    pApp->GenerateAction(Action::OnShowAdminMenu);
}
