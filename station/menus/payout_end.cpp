#include "station/menus/payout_end.h"

#include "framework/my_utils.h"
#include "station/game/admin_key_system.h"
#include "station/game/game_client.h"
#include "station/gui/language_caption.h"

namespace {
constexpr int WHITE = 0xFFFFFF;
constexpr int LINE_HEIGHT = 25;
}  // namespace

TPayoutEnd::TPayoutEnd(gcn::Container* parent, int x, int y, int width, int height)
    : TMenuPanelBase(parent, x, y, width, height),
      lblTitle(AddLabel("", 25, 22, 253, 23, WHITE)),
      cashable(AddAmount(60)),
      playable(AddAmount(120)),
      btnOk(AddButton("btnRepeat", "", 200, 361, 80, 54, pPanelButtons, "[ RPT ]", WHITE)),
      btnCancel(AddButton("btn0", "", 25, 361, 80, 54, pPanelButtons, "[ 0 ]", WHITE)) {
    lblTitle->setAlignment(gcn::Graphics::CENTER);
    btnOk->sound = "menu_validate.wav";
    btnCancel->sound = "menu_back.wav";
    AddSecondId("btnClear", "btn0");
}

TPayoutEnd::TAmount TPayoutEnd::AddAmount(int y) {
    const auto add = [this](int x, int lineY, gcn::Graphics::Alignment alignment) {
        TStyleLabel* label = AddLabel("", x, lineY, 125, 20, WHITE);
        label->setAlignment(alignment);
        return label;
    };
    return {add(27, y, gcn::Graphics::LEFT), add(153, y, gcn::Graphics::RIGHT),
            add(27, y + LINE_HEIGHT, gcn::Graphics::LEFT), add(153, y + LINE_HEIGHT, gcn::Graphics::RIGHT)};
}

void TPayoutEnd::Caption() {
    lblTitle->setCaption(LanguageText(721, "Confirm PayOUT"));
    cashable.creditCaption->setCaption(LanguageText(722, "Cashable credit"));
    cashable.moneyCaption->setCaption(LanguageText(723, "Cashable money"));
    playable.creditCaption->setCaption(LanguageText(724, "Playable credit"));
    playable.moneyCaption->setCaption(LanguageText(725, "Playable money"));
    btnOk->setCaption(LanguageText(609, "OK"));
    btnCancel->setCaption(LanguageText(612, "Cancel"));
}

void TPayoutEnd::TAmount::Show(int credits) const {
    credit->setCaption(MyUtils::int2str(pClient->CreditToVirtualCredit(credits)));
    money->setCaption(MyUtils::currency2string(pClient->CreditToMoney(credits)) + " " + Currency);
}

int TPayoutEnd::OnShow() {
    Caption();
    return pAdminKeySystem->PreparePayoutCredit();
}

void TPayoutEnd::logic() {
    if (!isVisible()) return;
    requestFocus();  // for the keys of the button board
    btnCancel->setVisible(!pAdminKeySystem->isHandpayInsteadOfPayout());
    btnOk->setEnabled(pAdminKeySystem->IsKeyAuthenticatedAtTheMoment());
    cashable.Show(pAdminKeySystem->GetPayoutCreditC());
    playable.Show(pAdminKeySystem->GetPayoutCreditP());
    logicChildren();
}

void TPayoutEnd::action(const std::string& eventId, gcn::Widget*) {
    if (!isVisible()) return;
    if (eventId == "btnRepeat") {
        // The key of the button board reports it without an attendant too.
        if (!pAdminKeySystem->IsKeyAuthenticatedAtTheMoment()) return;
        pAdminKeySystem->PayoutCommit();
    } else if ((eventId == "btn0" || eventId == "btnClear") && btnCancel->isVisible()) {
        pAdminKeySystem->PayoutCancel();
    } else {
        return;
    }
    Exit();
}
