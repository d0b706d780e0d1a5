#pragma once

#include <cstdint>
#include <string>

#include "station/screen/fitting_text.h"

class TGameClient;
struct TBetStake;

// How the station's SHOW_MAIN_BALANCE_IN_CREDIT shows amounts.
struct TBalanceDisplay {
    bool startsInCredits;
    bool canToggle;
    bool chipsFollow;  // chips and bets are in money while the amounts are
};
TBalanceDisplay BalanceDisplay(int64_t setting);

std::string AmountText(TGameClient& client, long long credits, bool inCredits);
// Of virtual credits, as limits and chips have them, with two decimals and no currency.
std::string MoneyText(TGameClient& client, long long virtualCredits);
// "Min Bet: 0.10 EUR" and "Max Bet: ...", of a plain number. Without a maximum there is no second line.
TTwoLines LimitLines(TGameClient& client, const TBetStake& stake);
std::string ChipText(TGameClient& client, int chipValue, bool inCredits);
