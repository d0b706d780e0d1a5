#include "station/menus/money/payout_end.h"

#include <utility>

#include "framework/application.h"
#include "station/game/keys/admin_key_system.h"
#include "station/gui/drawing/language_caption.h"
#include "station/menus/menu_parts.h"
#include "station/sas/sas_module.h"

TPayoutEnd::TPayoutEnd(gcn::Container* parent, int x, int y, int width, int height)
    : TMenuPanelBase(parent, x, y, width, height),
      cashable(AddAmount(60, LanguageText(722, "Cashable credit"), LanguageText(723, "Cashable money"))),
      playable(AddAmount(120, LanguageText(724, "Playable credit"), LanguageText(725, "Playable money"))),
      btnOk(AddSmallButton(*this, CONFIRM_BUTTON)),
      btnCancel(AddSmallButton(*this, {"btn0", 612, "Cancel", "[ 0 ]", 25, 361, SOUND_BACK})) {
    ShareParentsMessageBox(*this);
    AddTitle(*this, LanguageText(721, "Confirm PayOUT"));
    AddSecondId("btnClear", "btn0");
}

TPayoutEnd::TAmount TPayoutEnd::AddAmount(int y, const std::string& creditCaption,
                                          const std::string& moneyCaption) {
    const auto line = [this](const std::string& caption, int top) {
        AddText(*this, caption, {27, top, 125, 20});
        return AddText(*this, "", {153, top, 125, 20}, gcn::Graphics::RIGHT);
    };
    return {line(creditCaption, y), line(moneyCaption, y + 25)};
}

void TPayoutEnd::TAmount::Show(int credits) const {
    credit->setCaption(CreditsAsShown(credits));
    money->setCaption(CreditsAsMoney(credits));
}

int TPayoutEnd::OnShow() {
    AwaitsHandpayMode = IsOver = false;
    return pAdminKeySystem->PreparePayoutCredit();
}

void TPayoutEnd::UpdateButtons() {
    const bool wasOver = IsOver;
    TellWhetherItIsOver();
    if (wasOver && IsOver) return;  // what he has paid stands there until the panel has closed
    const bool isHandpay = pAdminKeySystem->isHandpayInsteadOfPayout();
    btnCancel->setVisible(!isHandpay);
    // He may have paid it already when the power went: first he reads so.
    const bool isAllRead = pAdminKeySystem->GetUnconfirmedHandpay() == 0;
    btnOk->setEnabled(KeyHolds(RIGHT_PAYOUT) && !IsOver && isAllRead && (isHandpay || !AwaitsHandpayMode));
    cashable.Show(pAdminKeySystem->GetPayoutCreditC());
    playable.Show(pAdminKeySystem->GetPayoutCreditP());
}

void TPayoutEnd::action(const std::string& eventId, gcn::Widget*) {
    if (eventId == "btnRepeat") Commit();
    if (eventId != "btn0") return;
    pAdminKeySystem->PayoutCancel();
    Leave();
}

void TPayoutEnd::Leave() {
    IsOver = true;  // and he knows
    Exit();
}

// Another attendant may have paid it from elsewhere, or unlocked the station, while this one counts the
// money.
void TPayoutEnd::TellWhetherItIsOver() {
    const bool isOver =
        !pAdminKeySystem->isHandpayInsteadOfPayout() && pAdminKeySystem->GetPayoutCredit() == 0;
    if (isOver == std::exchange(IsOver, isOver)) return;
    if (!isOver) return HideMessage();
    auto* sas = brix2::pApp->FindModule<TSASModuleIF>("SAS1");
    if (sas && sas->HasResetHandpay())
        ShowMessage("", "The accounting system has reset this hand pay.", "Ask there before you pay.",
                    UNTIL_HIDDEN);
    else
        ShowMessage("", "HAND NOTHING OVER", "Somebody else has ended this payout.", UNTIL_HIDDEN);
}

// The attendant hands out cash when the menu closes, so it closes only on what is booked. One of the two
// parts may have been: then the other is shown for the next try. At 0 the station is only released.
void TPayoutEnd::Commit() {
    const bool isOwed = pAdminKeySystem->GetPayoutCreditC() + pAdminKeySystem->GetPayoutCreditP() > 0;
    if (pAdminKeySystem->PayoutCommit() == 0) return isOwed ? Leave() : TellWhetherItIsOver();
    ShowError(CreditsAsMoney(pAdminKeySystem->GetPayoutCreditC() + pAdminKeySystem->GetPayoutCreditP()) +
              " was not paid out.");
    pAdminKeySystem->PreparePayoutCredit();
}
