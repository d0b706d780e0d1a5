#pragma once

#include <deque>
#include <string>

// A coin or a bill on its way to becoming credit.
struct TMoneyIn {
    bool IsCoin() const;

    int MCID = 0;
    int MoneyId = 0;  // of its unconfirmed record; 0 while it has none
};

// What is in the machine and waits for the database, on the station's own disk: MCID and money id, a pair to
// a line. The file is there only while something waits.
class TUnbookedMoneyFile {
public:
    std::deque<TMoneyIn> Load(const std::string& folder);
    // False when the file may still tell something else.
    bool Store(const std::deque<TMoneyIn>& waiting);
    bool Exists() const { return !stored.empty(); }

private:
    std::string path;
    std::string stored;
};
