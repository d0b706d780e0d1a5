#include "tests/system/evening/station_log.h"

#include <cstdio>
#include <cstring>
#include <fstream>
#include <utility>

namespace evening {
namespace {

constexpr int LAST_MCID_BY_HAND = 1002;

const char* After(const std::string& line, const char* text) {
    const size_t at = line.find(text);
    return at == std::string::npos ? nullptr : line.c_str() + at + std::strlen(text);
}

}  // namespace

Sight StationLog::Look() {
    const std::lock_guard lock(mutex);
    std::ifstream text(file);
    text.seekg(readTo);
    for (std::string line; std::getline(text, line) && !text.eof(); readTo = text.tellg()) Read(line);
    return sight;
}

void StationLog::Read(const std::string& line) {
    const auto after = [&](const char* text) { return After(line, text); };
    ReadHandPay(line);
    if (after(" POWER_ON ")) sight.AreBetsOpen = sight.IsKeyIn = false;
    if (after("Bets are allowed.")) sight.AreBetsOpen = true, sight.BetsOpened = Now();
    if (after("Bets are denied.")) sight.AreBetsOpen = false;
    if (after("Saved bets to database")) sight.BetsSaved = Now();
    for (const char* text :
         {"Bets are denied.", "Calculating wins", "Jackpot won", "Payout OK", "Paying OUT via",
          "LockClient request with code=7", "Stacking bill", "Ticket in start", "AFT Payin"})
        if (after(text)) sight.MoneyMoved = Now();
    for (const char* payer : {"LockClient request with code=7", "LockClient request with code=2"})
        if (after(payer)) sight.CashedOut = Now();
    if (after("Key 3 (") || after("Key 3(")) sight.IsKeyIn = after("Key 3 (");

    const int payer = after("Recycler") ? 3 : after("Hoper2") ? 2 : 1;
    if (after("Nothing tells whether the player has")) sight.PayersInDoubt.insert(payer);
    if (after("The attendant says that the player has")) sight.PayersInDoubt.erase(payer);
    if (const char* record = after("was stacked or went back. Monetary ID="))
        sight.BillInDoubt = std::atoi(record);
    for (const char* text : {"Bill confirmed", "The attendant says that the bill", " is void."})
        if (after(text)) sight.BillInDoubt = 0;
    if (after(" POWER_ON ")) sight.PayersInDoubt.clear(), sight.BillInDoubt = 0;

    if (after(" POWER_ON ") || after("Unlocking client from lock")) sight.Lock = LOCK_NONE;
    if (const char* code = after("LockClient request with code=")) {
        const int lock = std::atoi(code);
        if (sight.Lock == LOCK_NONE || sight.Lock == LOCK_HOPPER || lock == LOCK_HANDPAY_PENDING) {
            if (lock != sight.Lock) sight.LockedSince = Now();
            sight.Lock = lock;
        }
    }
}

void StationLog::ReadHandPay(const std::string& line) {
    const auto byHand = [&](const char* text, const char* format) {
        int mcid = 0, credits = 0;
        const char* rest = After(line, text);
        return rest && std::sscanf(rest, format, &mcid, &credits) == 2 && mcid <= LAST_MCID_BY_HAND ? credits
                                                                                                    : 0;
    };
    if (After(line, " POWER_ON ") || After(line, "Database lost while committing"))
        sight.HandPaysInDoubt += std::exchange(openHandPay, 0);
    if (After(line, "Payout OK.") || After(line, "Payout FAILURE.")) openHandPay = 0;
    openHandPay += byHand("PayOUT request(", "%*[^M]MCID=%d, %*[^=]=%d");
    sight.PaidByHand += byHand("Payout OK.", " MCID: %d Quantity: %d");
}

}  // namespace evening
