#include "master/jackpot/bonus_spin.h"

#include <algorithm>
#include <cstdlib>

namespace {

bool Has(const std::vector<int>& values, int value) {
    return std::find(values.begin(), values.end(), value) != values.end();
}

}  // namespace

void ParseGrpValues(const std::string& text, std::vector<int>& values) {
    size_t from = 0;
    for (size_t colon; (colon = text.find(':', from)) != std::string::npos; from = colon + 1) {
        values.push_back(static_cast<int>(std::strtol(text.substr(from, colon - from).c_str(), nullptr, 10)));
    }
}

int DrawBonusSpin(const TBonusSpinRules& rules, const std::tm& localTime,
                  const std::function<int64_t(int days)>& profit, const std::function<int(int)>& drawBelow) {
    if (!rules.Enabled || rules.Chance < 1 || rules.Multipliers.empty()) return 0;
    const bool isItsDay = std::any_of(rules.Days.begin(), rules.Days.end(),
                                      [&](int day) { return day % 7 == localTime.tm_wday; });
    if (!isItsDay || !Has(rules.Hours, localTime.tm_hour)) return 0;
    if (drawBelow(rules.Chance) != 0) return 0;
    if (rules.HoldAmount >= 1 && profit(rules.HoldDays) <= rules.HoldAmount) return 0;
    return rules.Multipliers[drawBelow(static_cast<int>(rules.Multipliers.size()))];
}
