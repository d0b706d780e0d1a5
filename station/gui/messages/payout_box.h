#pragma once

#include <cstdint>

class TMessageBox;
class TMoneyAcceptor;

// Shows what the hoppers and the bill recycler still have to pay, once that takes longer than a moment.
class TPayoutBox {
public:
    TPayoutBox(TMoneyAcceptor& money, TMessageBox& box);

    void Poll();
    bool SaysThatItIsEmpty() const;

private:
    bool IsPaying() const;
    void Show();

    TMoneyAcceptor& money;
    TMessageBox& box;
    bool isPaying;
    bool isStuck = false;
    uint32_t start = 0;
};
