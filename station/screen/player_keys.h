#pragma once

// What the keys of the player's screen depend on, apart from the keys themselves.

struct TPlayerStatus {
    int playCredit = 0;
    int betCredit = 0;
    int payoutBalance = 0;
    bool isLocked = false;
    bool isPayoutPossible = false;
    int fittingViews = 0;  // as TGameClient::CheckBetsBoardCompatibility has them
};

enum EPayoutKey { PAYOUT_CONFIRMED = 0, PAYOUT_OFF = 1, PAYOUT_AT_ONCE = 2 };

struct TPlayerKeySettings {
    bool canChangeDenomination = false;
    bool canLock = true;
    int payoutKey = PAYOUT_CONFIRMED;
};

struct TEnabledKeys {
    bool denomination;
    bool repeat;
    bool lock;
    bool payout;
    bool toTable;
    bool toTrack;
};
TEnabledKeys EnabledKeys(const TPlayerStatus& status, const TPlayerKeySettings& settings);

// What the key that repeats bets says.
enum class ERepeatText { Repeat, Double, AutoRepeat };
ERepeatText RepeatText(bool isLatched, int betCredit);

// What the next press of the chip that takes bets away does.
enum class EEraser { Clear, ClearAll, Denied };
EEraser EraserAfter(int buttonClearResult, int betCredit);

// The fewest virtual credits that are worth the given money; 0 when no number of them is.
int FewestCreditsWorth(double money, double moneyOfOneCredit);
