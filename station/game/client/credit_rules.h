#pragma once

// How credits are split between accounts, and what they are worth.

// An amount from the restricted account (it can only be played) and from the cashable one.
struct TCredits {
    int Playable = 0;
    int Cashable = 0;
    int Sum() const { return Playable + Cashable; }
};

// Puts credits of the balance on the table, restricted ones first. False when there weren't enough: what
// there was lies on the table.
bool TakeForBet(TCredits& onTable, const TCredits& balance, int credits);
// Takes them back, cashable ones first. False when fewer lay there.
bool GiveBackBet(TCredits& onTable, int credits);

// Money = credits * CurrencyToCredit / CreditToCurrency.
struct TCreditRate {
    int CurrencyToCredit = 1;
    int CreditToCurrency = 1;
};

double CreditToMoney(const TCreditRate& rate, long long credits);
// Parts of a credit are cut off, never rounded up: that would make credits out of nothing.
long long MoneyToCredit(const TCreditRate& rate, double money);

// A coefficient of 0 is one that isn't chosen yet.
long long CreditToVirtualCredit(long long coefficient, long long credits);
long long VirtualCreditToCredit(long long coefficient, long long virtualCredits);
