#pragma once

// Of SelectWhilePlaying: PAY is the denomination key, on a cabinet that has none
constexpr int SELECT_BY_PAY_KEY = 2;

// The parameters of the player's screen, read once when it is made.
struct TPlayerScreenSettings {
    // The station's own
    int SelectWhilePlaying = 1;  // ALLOW_DENOMINATION_SELECT_WHILE_PLAYING
    int LockButtonDisabled = 0;
    int PayoutButton = 0;  // PAYOUT_BUTTON_DISABLED, an EPayoutKey
    int ShowGameId = 1;
    int LateralBetMaxWidth = 4;

    // The whole wheel's
    int MessageFontSize = 18;
    int StatusFontSize = 22;
    int BalanceFontSize = 24;
    int ChipFontSize = 16;  // the board's; here it is only made to exist
    int TouchBetMode = 1;   // 1 a touch bets, 0 chips are dragged
};

// Those that every layout knows, over its defaults: all but ShowGameId and TouchBetMode.
TPlayerScreenSettings ReadPlayerScreenSettings(TPlayerScreenSettings defaults);
TPlayerScreenSettings ReadLargeScreenSettings();
