#pragma once

#include <cstdint>
#include <ctime>
#include <functional>
#include <string>
#include <vector>

// The wheel's bonus spin as operators set it.
struct TBonusSpinRules {
    bool Enabled = false;
    int Chance = 300;              // one game in that many; below 1 none
    std::vector<int> Multipliers;  // percent
    std::vector<int> Days;         // 0 is Sunday
    std::vector<int> Hours;
    int HoldAmount = 0;  // credits that the wheel must have won; below 1 no condition
    int HoldDays = 30;   // within that many days
};

// Appends the numbers of a list like "10:20:30:". What stands after the last colon is no entry.
void ParseGrpValues(const std::string& text, std::vector<int>& values);

// The multiplier in percent when the new game is a bonus spin, else 0. `profit` is asked only when it
// matters.
int DrawBonusSpin(const TBonusSpinRules& rules, const std::tm& localTime,
                  const std::function<int64_t(int days)>& profit, const std::function<int(int)>& drawBelow);
