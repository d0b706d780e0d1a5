#include "station/devices/unbooked_money_file.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <utility>

#include "framework/log_manager.h"
#include "platform/durable_file.h"
#include "station/devices/money_channels.h"

namespace {

std::string Text(const std::deque<TMoneyIn>& waiting) {
    std::string text;
    for (const TMoneyIn& money : waiting)
        text += std::to_string(money.MCID) + " " + std::to_string(money.MoneyId) + " " +
                std::to_string(money.After) + "\n";
    return text;
}

bool LacksRecord(const std::deque<TMoneyIn>& waiting) {
    return std::any_of(waiting.begin(), waiting.end(),
                       [](const TMoneyIn& money) { return money.MoneyId == 0; });
}

}  // namespace

bool TMoneyIn::IsCoin() const {
    return MCID >= CoinMCID(1);
}

void TUnbookedMoneyFile::HearTakenUnasked(int mcid) {
    const std::lock_guard lock(mutex);
    if (isTestMode || mcid < BillMCID(1)) return;
    heard.push_back({mcid, 0, newestRecord});
    Write();
}

void TUnbookedMoneyFile::HearStacked(EBillAcceptor acceptor, int mcid) {
    const std::lock_guard lock(mutex);
    if (!expected[acceptor] || expected[acceptor]->MCID != mcid) return;
    heard.push_back(*std::exchange(expected[acceptor], std::nullopt));
    Write();
}

std::deque<TMoneyIn> TUnbookedMoneyFile::Load(const std::string& folder) {
    const std::lock_guard lock(mutex);
    if (folder.empty()) return {};
    path = folder + "/unbooked_money.txt";
    withModule.clear();
    heard.clear();
    std::ifstream file(path);
    for (TMoneyIn money; file >> money.MCID >> money.MoneyId >> money.After;) {
        if (money.MCID >= BillMCID(1) && money.MCID <= CoinMCID(COIN_CHANNELS)) withModule.push_back(money);
    }
    stored = Text(withModule);
    storedLacksRecord = LacksRecord(withModule);
    return withModule;
}

void TUnbookedMoneyFile::Expect(EBillAcceptor acceptor, std::optional<TMoneyIn> bill) {
    const std::lock_guard lock(mutex);
    expected[acceptor] = bill;
}

void TUnbookedMoneyFile::SetTestMode(bool on) {
    const std::lock_guard lock(mutex);
    isTestMode = on;
}

void TUnbookedMoneyFile::NoteRecord(int moneyId) {
    const std::lock_guard lock(mutex);
    newestRecord = std::max(newestRecord, moneyId);
}

int TUnbookedMoneyFile::NewestRecord() {
    const std::lock_guard lock(mutex);
    return newestRecord;
}

std::deque<TMoneyIn>::iterator TUnbookedMoneyFile::FindHeard(int mcid, int moneyId) {
    return std::find_if(heard.begin(), heard.end(), [&](const TMoneyIn& money) {
        return money.MCID == mcid && money.MoneyId == moneyId;
    });
}

bool TUnbookedMoneyFile::HasHeardUnasked(int mcid) {
    const std::lock_guard lock(mutex);
    return FindHeard(mcid, 0) != heard.end();
}

std::optional<TMoneyIn> TUnbookedMoneyFile::Take(int mcid, int moneyId) {
    const std::lock_guard lock(mutex);
    auto line = FindHeard(mcid, moneyId);
    if (line == heard.end()) line = FindHeard(mcid, 0);  // its record was made only afterwards
    if (line == heard.end()) return std::nullopt;
    const TMoneyIn money{mcid, moneyId, line->After};
    heard.erase(line);
    withModule.push_back(money);
    return money;
}

bool TUnbookedMoneyFile::Store(const std::deque<TMoneyIn>& waiting) {
    const std::lock_guard lock(mutex);
    withModule = waiting;
    return Write();
}

bool TUnbookedMoneyFile::Write() {
    const std::string text = Text(withModule) + Text(heard);
    if (text == stored || path.empty()) return true;
    if (!text.empty() && platform::ReplaceFile(path, text)) {
        stored = text;
        storedLacksRecord = LacksRecord(withModule) || LacksRecord(heard);
        hasComplained = false;
        return true;
    }
    // On a full disk no list is better than an old one, by which money would be credited twice.
    std::error_code failure;
    std::filesystem::remove(path, failure);
    if (!failure) {
        stored.clear();
        storedLacksRecord = false;
    }
    if ((failure || !text.empty()) && !std::exchange(hasComplained, true))
        brix2::logman::WriteLog(brix2::LS_BILL | brix2::LT_ERROR, "BA: Can not write " + path);
    // An old line with a record does no harm: the next start asks the database about it.
    return !storedLacksRecord;
}
