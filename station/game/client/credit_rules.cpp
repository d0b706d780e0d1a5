#include "station/game/client/credit_rules.h"

#include <algorithm>
#include <cmath>

namespace {

// 19.99 * 100 is 1998.9999999999998: what binary fractions fall short of, at any size of the amount.
double WithoutBinaryFraction(double amount) {
    return std::floor(amount + 1e-6 + amount * 1e-15);
}

int Move(int wanted, int available) {
    return std::max(0, std::min(wanted, available));
}

}  // namespace

bool TakeForBet(TCredits& onTable, const TCredits& balance, int credits) {
    const int playable = Move(credits, balance.Playable - onTable.Playable);
    const int cashable = Move(credits - playable, balance.Cashable - onTable.Cashable);
    onTable.Playable += playable;
    onTable.Cashable += cashable;
    return playable + cashable == credits;
}

bool GiveBackBet(TCredits& onTable, int credits) {
    const int cashable = Move(credits, onTable.Cashable);
    const int playable = Move(credits - cashable, onTable.Playable);
    onTable.Cashable -= cashable;
    onTable.Playable -= playable;
    return playable + cashable == credits;
}

double CreditToMoney(const TCreditRate& rate, long long credits) {
    return static_cast<double>(credits * rate.CurrencyToCredit) / rate.CreditToCurrency;
}

long long MoneyToCredit(const TCreditRate& rate, double money) {
    if (!(money > 0)) return 0;
    return static_cast<long long>(WithoutBinaryFraction(money * rate.CreditToCurrency)) /
           rate.CurrencyToCredit;
}

long long CreditToVirtualCredit(long long coefficient, long long credits) {
    if (coefficient == 0) return credits;
    const long long virtualCredits = credits / coefficient;
    return virtualCredits * coefficient > credits ? -1 : virtualCredits;
}

long long VirtualCreditToCredit(long long coefficient, long long virtualCredits) {
    return coefficient == 0 ? virtualCredits : virtualCredits * coefficient;
}
