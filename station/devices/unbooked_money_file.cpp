#include "station/devices/unbooked_money_file.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <utility>

#include "framework/log_manager.h"
#include "framework/my_utils.h"
#include "platform/durable_file.h"
#include "station/data/money_channels.h"

namespace {

constexpr char FILE_NAME[] = "/unbooked_money.txt";

// The first word of a line.
constexpr char STATION[] = "station";
constexpr char TAKEN[] = "taken";
constexpr char RETURNED[] = "returned";
constexpr const char* ON_THE_WAY[BILL_ACCEPTORS] = {"in-validator", "in-coin-board"};
constexpr const char* IN_DOUBT[BILL_ACCEPTORS] = {"doubt-validator", "doubt-coin-board"};

std::string Line(const char* word, const TMoneyIn& money) {
    std::ostringstream line;
    line << word << " " << money.MCID << " " << money.MoneyId << " " << money.After << "\n";
    return line.str();
}

std::string Text(const TMoneyList& list, const std::deque<TMoneyIn>& heard) {
    std::string text = std::string(STATION) + " " + list.Station + "\n";
    for (const TMoneyIn& money : list.Taken) text += Line(TAKEN, money);
    for (const TMoneyIn& money : heard) text += Line(TAKEN, money);
    for (const TMoneyIn& bill : list.Returned) text += Line(RETURNED, bill);
    for (size_t i = 0; i < list.OnTheWay.size(); ++i)
        if (list.OnTheWay[i])
            text += Line(list.IsInDoubt[i] ? IN_DOUBT[i] : ON_THE_WAY[i], *list.OnTheWay[i]);
    return text;
}

std::optional<TMoneyIn> ReadMoney(const std::string& numbers) {
    // Former versions grouped the digits as the player reads them.
    for (const std::locale& format : {std::locale::classic(), MyUtils::number_format}) {
        std::istringstream line(numbers);
        line.imbue(format);
        TMoneyIn money;
        const bool isWhole = !(line >> money.MCID >> money.MoneyId >> money.After).fail();
        if (isWhole && money.MCID >= BillMCID(1) && money.MCID <= CoinMCID(COIN_CHANNELS)) return money;
    }
    return std::nullopt;
}

TMoneyList Parse(const std::string& text) {
    TMoneyList list;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        const size_t end = std::min(line.find(' '), line.size());
        const std::string word = line.substr(0, end), rest = MyUtils::trim(line.substr(end));
        if (word == STATION) {
            list.Station = rest;
        } else if (const auto money = ReadMoney(rest)) {
            if (word == TAKEN) list.Taken.push_back(*money);
            if (word == RETURNED) list.Returned.push_back(*money);
            for (size_t i = 0; i < list.OnTheWay.size(); ++i) {
                if (word == IN_DOUBT[i]) list.IsInDoubt[i] = true;
                if (word == ON_THE_WAY[i] || word == IN_DOUBT[i]) list.OnTheWay[i] = money;
            }
        }
    }
    return list;
}

// It listed only what was taken, without a word before the numbers.
TMoneyList ParseFormer(const std::string& path) {
    TMoneyList list;
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);)
        if (const auto money = ReadMoney(line)) list.Taken.push_back(*money);
    return list;
}

bool LacksRecord(const std::deque<TMoneyIn>& waiting) {
    return std::any_of(waiting.begin(), waiting.end(),
                       [](const TMoneyIn& money) { return money.MoneyId == 0; });
}

void MakePrivateFolder(const std::string& path) {
    std::error_code failure;
    if (std::filesystem::create_directories(path, failure))
        std::filesystem::permissions(path, std::filesystem::perms::owner_all, failure);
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

bool TUnbookedMoneyFile::HearStacked(EBillAcceptor acceptor, int mcid) {
    const std::lock_guard lock(mutex);
    std::optional<TMoneyIn>& expected = list.OnTheWay[acceptor];
    if (!expected || expected->MCID != mcid) return false;
    heard.push_back(*std::exchange(expected, std::nullopt));
    Write();
    return true;
}

void TUnbookedMoneyFile::HearReturned(EBillAcceptor acceptor) {
    const std::lock_guard lock(mutex);
    std::optional<TMoneyIn>& expected = list.OnTheWay[acceptor];
    if (!expected) return;
    list.Returned.push_back(*std::exchange(expected, std::nullopt));
    Write();
}

TMoneyList TUnbookedMoneyFile::Load(const std::string& folder, const std::string& formerFolder) {
    const std::lock_guard lock(mutex);
    list = {};
    heard.clear();
    if (folder.empty()) return {};
    path = folder + FILE_NAME;
    std::error_code failure;
    if (std::filesystem::exists(path, failure) || failure) {
        std::ifstream file(path);
        stored = {std::istreambuf_iterator<char>(file), {}};
        list = Parse(stored);
    } else {
        MakePrivateFolder(folder);
        const std::string former = formerFolder + FILE_NAME;
        list = ParseFormer(former);
        Write();
        if (stored.empty())
            list = {};  // every further start would take it again
        else
            std::filesystem::remove(former, failure);
    }
    storedLacksRecord = LacksRecord(list.Taken);
    return list;
}

void TUnbookedMoneyFile::Expect(EBillAcceptor acceptor, std::optional<TMoneyIn> bill) {
    const std::lock_guard lock(mutex);
    list.OnTheWay[acceptor] = bill;
    list.IsInDoubt[acceptor] = false;
    Write();
}

bool TUnbookedMoneyFile::Doubt(EBillAcceptor acceptor) {
    const std::lock_guard lock(mutex);
    if (!list.OnTheWay[acceptor]) return false;
    list.IsInDoubt[acceptor] = true;
    Write();
    return true;
}

bool TUnbookedMoneyFile::Expects(EBillAcceptor acceptor) {
    const std::lock_guard lock(mutex);
    return list.OnTheWay[acceptor].has_value();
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
    list.Taken.push_back(money);
    return money;
}

bool TUnbookedMoneyFile::Store(const std::deque<TMoneyIn>& waiting) {
    const std::lock_guard lock(mutex);
    list.Taken = waiting;
    return Write();
}

std::deque<TMoneyIn> TUnbookedMoneyFile::Returned() {
    const std::lock_guard lock(mutex);
    return list.Returned;
}

void TUnbookedMoneyFile::ForgetReturned(const TMoneyIn& bill) {
    const std::lock_guard lock(mutex);
    const auto line = std::find(list.Returned.begin(), list.Returned.end(), bill);
    if (line != list.Returned.end()) list.Returned.erase(line);
    Write();
}

bool TUnbookedMoneyFile::Write() {
    const std::string text = Text(list, heard);
    if (text == stored || path.empty()) return true;
    if (platform::ReplaceFile(path, text)) {
        stored = text;
        storedLacksRecord = LacksRecord(list.Taken) || LacksRecord(heard);
        hasComplained = false;
        return true;
    }
    // On a full disk no list is better than an old one, by which money would be credited twice.
    std::error_code failure;
    std::filesystem::resize_file(path, 0, failure);
    if (!failure) {
        stored.clear();
        storedLacksRecord = false;
    }
    if (!std::exchange(hasComplained, true))
        brix2::logman::WriteLog(brix2::LS_BILL | brix2::LT_ERROR, "BA: Can not write " + path);
    // An old line with a record does no harm: the next start asks the database about it.
    return !storedLacksRecord;
}
