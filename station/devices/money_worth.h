#pragma once

#include <map>
#include <string>

class TGameDBSrv;

// What the money of each channel is worth, by the table with which the database books it. A coin or a bill
// that gives no whole credits must stay the player's: the rest of it would be lost to him.
class TMoneyWorth {
public:
    bool Read(TGameDBSrv& database);        // false: not answered, and what was known still holds
    std::string Objection(int mcid) const;  // against keeping such money; empty for none

private:
    std::map<int, double> credits;  // of one coin or bill
};
