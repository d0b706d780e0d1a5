#pragma once

constexpr int BILL_CHANNELS = 9;
constexpr int COIN_CHANNELS = 8;
constexpr int NO_MCID = -1;

// The row of the monetary conversion table that says what a channel's money is worth. Channels count from 1.
constexpr int BillMCID(int channel) {
    return channel >= 1 && channel <= BILL_CHANNELS ? 2000 + 2 * (channel - 1) : NO_MCID;
}
constexpr int BillChannel(int mcid) {
    return (mcid - BillMCID(1)) / 2 + 1;
}
constexpr int CoinMCID(int channel) {
    return channel >= 1 && channel <= COIN_CHANNELS ? 3000 + 2 * (channel - 1) : NO_MCID;
}
constexpr int CoinChannel(int mcid) {
    return (mcid - CoinMCID(1)) / 2 + 1;
}

constexpr bool IsBill(int mcid) {
    return mcid % 2 == 0 && mcid >= BillMCID(1) && mcid <= BillMCID(BILL_CHANNELS);
}
constexpr bool IsCoin(int mcid) {
    return mcid % 2 == 0 && mcid >= CoinMCID(1) && mcid <= CoinMCID(COIN_CHANNELS);
}

constexpr int PAYER_RECYCLER = 3;  // the hoppers are 1 and 2
constexpr int PAYERS[] = {1, 2, PAYER_RECYCLER};
