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
    : TMenuPanelBase(parent, x, y, width, height) {
    AddLabel(LanguageText(721, "Confirm PayOUT"), 25, 22, 253, 23, WHITE)
        ->setAlignment(gcn::Graphics::CENTER);
    cashable = AddAmount(722, "Cashable credit", 723, "Cashable money", 60);
    playable = AddAmount(724, "Playable credit", 725, "Playable money", 120);
    btnOk =
        AddButton("btnRepeat", LanguageText(609, "OK"), 200, 361, 80, 54, pPanelButtons, "[ RPT ]", WHITE);
    btnOk->sound = "menu_validate.wav";
    btnCancel =
        AddButton("btn0", LanguageText(612, "Cancel"), 25, 361, 80, 54, pPanelButtons, "[ 0 ]", WHITE);
    btnCancel->sound = "menu_back.wav";
}

TPayoutEnd::TAmount TPayoutEnd::AddAmount(int creditId, const char* credit, int moneyId, const char* money,
                                          int y) {
    const auto addLine = [this](const std::string& caption, int lineY) {
        AddLabel(caption, 27, lineY, 125, 20, WHITE);
        TStyleLabel* value = AddLabel("0", 153, lineY, 125, 20, WHITE);
        value->setAlignment(gcn::Graphics::RIGHT);
        return value;
    };
    return {addLine(LanguageText(creditId, credit), y),
            addLine(LanguageText(moneyId, money), y + LINE_HEIGHT)};
}

void TPayoutEnd::TAmount::Show(int credits) const {
    credit->setCaption(MyUtils::int2str(pClient->CreditToVirtualCredit(credits)));
    money->setCaption(MyUtils::currency2string(pClient->CreditToMoney(credits)) + " " + Currency);
}

int TPayoutEnd::OnShow() {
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
