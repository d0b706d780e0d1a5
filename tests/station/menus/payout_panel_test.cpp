#include "station/menus/money/payout_panel.h"

#include <gtest/gtest.h>

#include "tests/station/screen/trial_screen.h"

namespace {

// Keys of the panel, as places on the screen.
constexpr TScreenArea OK{603, 623, 80, 54};
constexpr TScreenArea BESIDE{100, 500, 10, 10};

TPayoutPanelBase* NewKeypad(gcn::Container* parent, int x, int y, int width, int height) {
    return new TPayoutPanel(parent, x, y, width, height);
}

TEST(PayoutPanel, PlayerWithoutAHopperWaitsForTheAttendant) {
    TTrialScreen screen({}, NewKeypad);
    screen.Touch("btnPay");
    ASSERT_TRUE(screen.Keypad->isVisible());
    screen.Touch(BESIDE);
    EXPECT_FALSE(screen.Keypad->isVisible());

    screen.Touch("btnPay");
    screen.Panel->action("btnRepeat", screen.Panel);
    EXPECT_EQ(screen.Game.Client.GetClientLock(), LOCK_NONE) << "nothing names the cabinet's key as OK";
    screen.Touch(OK);
    EXPECT_EQ(screen.Game.Client.GetClientLock(), LOCK_HANDPAY_PENDING);
    EXPECT_FALSE(screen.Keypad->isVisible());
    EXPECT_EQ(screen.Game.Client.GetPlayerBalance(), 1000);
}

TEST(PayoutPanel, AnOpenKeypadPaysNothingInAnErrorThatForbidsIt) {
    TTrialScreen screen({{"ALLOW_PAYOUT_WHILE_ERROR", 0}}, NewKeypad);
    screen.Touch("btnPay");
    dynamic_cast<TStyleButton2&>(*screen.Keypad->getWidgetAt(120, 370)).showCaption2 = true;
    screen.Raise("SAEnterErrorGameError");
    screen.Touch(OK);
    screen.Panel->action("btnRepeat", nullptr);  // the cabinet's key that OK names
    EXPECT_EQ(screen.Game.Client.GetClientLock(), LOCK_NONE);
    screen.Raise("SAExitErrorGameError");
    screen.Touch(OK);
    EXPECT_EQ(screen.Game.Client.GetClientLock(), LOCK_HANDPAY_PENDING);
}

// Money comes while the keypad is open: first booked by this station, then by somebody else.
TEST(PayoutPanel, ShowsAndPaysTheBalanceAsItIsNow) {
    TTrialScreen screen({}, NewKeypad);
    screen.Touch("btnPay");
    screen.Game.Client.PayIN(MCID_KEY_CASHABLE, 2, 1, nullptr, false);
    screen.Frame();
    EXPECT_EQ(screen.Keys.GetPayoutCredit(), 1200);
    screen.Game.Watch("HOPER_CashoutButtonPressed");
    screen.Game.Money.HopperPays = true;
    screen.Game.Database.Now.Counters[{TRIAL_STATION, ACCOUNT_CASHABLE}] = 1500;
    screen.Touch(OK);
    EXPECT_EQ(screen.Game.DataOf("HOPER_CashoutButtonPressed"), 1500);

    screen.Game.Client.UnlockClient();
    screen.Frame();
    screen.Touch("btnPay");
    screen.Game.Database.Unreachable = true;
    screen.Touch(OK);
    EXPECT_EQ(screen.Game.Raised("HOPER_CashoutButtonPressed"), 1) << "nobody knows what the balance is";
}

}  // namespace
