#include "station/gui/messages/payout_box.h"

#include "framework/my_utils.h"
#include "platform/clock.h"
#include "station/devices/money_acceptor.h"
#include "station/gui/drawing/language_caption.h"
#include "station/gui/messages/message_box.h"
#include "station/gui/panels/panel_base.h"

namespace {

constexpr int DEVICES[] = {1, 2, 3};  // two hoppers and the recycler
constexpr uint32_t FIRST_SHOWN_AFTER_MS = 2200;
constexpr int SHOWN_MS = 1300;  // after the last coin
constexpr int FIRST_AMOUNT_ROW = 2;

const std::string RIGHT_MARGIN(21, ' ');

std::string AmountLine(int id, const char* defaultText, double amount) {
    return MyUtils::trim(LanguageText(id, defaultText)) + "  " + MyUtils::currency2string(amount) + " " +
           TPanelBase::Currency + RIGHT_MARGIN;
}

}  // namespace

TPayoutBox::TPayoutBox(TMoneyAcceptor& money, TMessageBox& box)
    : money(money), box(box), isPaying(IsPaying()) {
    for (int row = FIRST_AMOUNT_ROW; row < FIRST_AMOUNT_ROW + 3; ++row)
        box.SetCellAligment(0, row, gcn::Graphics::RIGHT);
}

// Of a board that is silent nobody knows whether it pays: what it told last stands still.
bool TPayoutBox::IsPaying() const {
    if (!money.IsCoinCommunicationOK()) return false;
    for (const int device : DEVICES)
        if (money.GetHoperCTG(device) != 0) return true;
    return false;
}

// The pass after the last coin still shows the box, with everything paid.
void TPayoutBox::Poll() {
    const bool wasPaying = isPaying;
    isPaying = IsPaying();
    if (!wasPaying || money.isTestMode()) {
        start = platform::Ticks();
    } else if (MyUtils::IsTime(start, FIRST_SHOWN_AFTER_MS, false)) {
        Show();
    }
}

bool TPayoutBox::SaysThatItIsEmpty() const {
    return isStuck && box.isVisible();
}

void TPayoutBox::Show() {
    double pending = 0;
    double paid = 0;
    isStuck = false;
    for (const int device : DEVICES) {
        const double value = money.GetHoperCoinsValueInCents(device) / 100.0;
        pending += money.GetHoperCTG(device) * value;
        paid += money.GetHoperCP(device) * value;
        isStuck = isStuck || money.IsHoperErrorAndCoinsPending(device);
    }
    box.SetCaption(0, 0,
                   isStuck ? LanguageText(1515, "PAYOUT EMPTY, please call attendant.")
                           : LanguageText(1514, "PAYING, please take your money."));
    box.SetCaption(0, FIRST_AMOUNT_ROW, AmountLine(1541, "Total To Pay:  ", pending + paid));
    box.SetCaption(0, FIRST_AMOUNT_ROW + 1, AmountLine(1542, "Pending To Pay:  ", pending));
    box.SetCaption(0, FIRST_AMOUNT_ROW + 2, AmountLine(1543, "Already Paid:  ", paid));
    box.ShowMessage(SHOWN_MS);
}
