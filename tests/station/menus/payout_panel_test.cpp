#include "station/menus/money/payout_panel.h"

#include <gtest/gtest.h>

#include "tests/station/screen/trial_screen.h"

namespace {

constexpr char ATTENDANT_KEY[] = "1-2-3-4-5-6-7";

// Keys of the panel, as places on the screen.
constexpr TScreenArea OK{603, 623, 80, 54};
constexpr TScreenArea CONFIRM{690, 623, 80, 54};
constexpr TScreenArea CLEAR = CONFIRM;
constexpr TScreenArea PLUS_1{515, 482, 80, 54};
constexpr TScreenArea PLUS_10{603, 482, 80, 54};
constexpr TScreenArea BESIDE{100, 500, 10, 10};

TPayoutPanelBase* NewKeypad(gcn::Container* parent, int x, int y, int width, int height) {
    return new TPayoutPanel(parent, x, y, width, height);
}

// A player without a hopper gets his money from an attendant, who confirms it with his key.
TEST(PayoutPanel, PlayerIsPaidByTheAttendant) {
    TTrialScreen screen({}, NewKeypad);
    screen.Touch("btnPay");
    ASSERT_TRUE(screen.Keypad->isVisible());
    screen.Touch(BESIDE);
    EXPECT_FALSE(screen.Keypad->isVisible());

    screen.Touch("btnPay");
    screen.Touch(OK);
    EXPECT_EQ(screen.Game.Client.GetClientLock(), LOCK_HANDPAY_PENDING);
    EXPECT_FALSE(screen.Keypad->isVisible());
    EXPECT_EQ(screen.Game.Client.GetPlayerBalance(), 1000);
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

// An attendant who may pay parts chooses an amount within the balance of 10.00.
TEST(PayoutPanel, AttendantPaysAPart) {
    TTrialScreen screen({{"ALLOW_PARTIAL_PAYOUT", 1}}, NewKeypad);
    screen.Keys.KeyIn(ATTENDANT_KEY);
    screen.Keypad->AttendantMode = 1;
    screen.Keypad->Show();
    screen.Touch(PLUS_1);
    screen.Touch(PLUS_10);  // more than there is
    screen.Touch(PLUS_1);
    EXPECT_EQ(screen.Keys.GetPayoutCredit(), 200);
    screen.Touch(CLEAR);
    EXPECT_EQ(screen.Keys.GetPayoutCredit(), 0);
    screen.Touch(PLUS_1);
    screen.Touch(OK);
    screen.Touch(CONFIRM);
    EXPECT_EQ(screen.Game.Client.GetPlayerBalance(), 900);
}

}  // namespace
