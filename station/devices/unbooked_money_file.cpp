#include "station/devices/unbooked_money_file.h"

#include <filesystem>
#include <fstream>

#include "platform/durable_file.h"
#include "station/devices/money_channels.h"

namespace {

std::string Text(const std::deque<TMoneyIn>& waiting) {
    std::string text;
    for (const TMoneyIn& money : waiting)
        text += std::to_string(money.MCID) + " " + std::to_string(money.MoneyId) + "\n";
    return text;
}

}  // namespace

bool TMoneyIn::IsCoin() const {
    return MCID >= CoinMCID(1);
}

std::deque<TMoneyIn> TUnbookedMoneyFile::Load(const std::string& folder) {
    if (folder.empty()) return {};
    path = folder + "/unbooked_money.txt";
    std::deque<TMoneyIn> waiting;
    std::ifstream file(path);
    for (TMoneyIn money; file >> money.MCID >> money.MoneyId;) {
        if (money.MCID >= BillMCID(1) && money.MCID <= CoinMCID(COIN_CHANNELS)) waiting.push_back(money);
    }
    stored = Text(waiting);
    return waiting;
}

bool TUnbookedMoneyFile::Store(const std::deque<TMoneyIn>& waiting) {
    const std::string text = Text(waiting);
    if (text == stored || path.empty()) return true;
    if (!text.empty() && platform::ReplaceFile(path, text)) {
        stored = text;
        return true;
    }
    // On a full disk no list is better than an old one, by which money would be credited twice.
    std::error_code failure;
    std::filesystem::remove(path, failure);
    if (!failure) stored.clear();
    return !failure;
}
