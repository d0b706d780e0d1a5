#include "tests/system/evening/station_log.h"

#include <cmath>
#include <cstring>
#include <fstream>

namespace evening {

Sight StationLog::Look() {
    const std::lock_guard lock(mutex);
    std::ifstream text(file);
    text.seekg(readTo);
    for (std::string line; std::getline(text, line) && !text.eof(); readTo = text.tellg()) Read(line);
    return sight;
}

void StationLog::Read(const std::string& line) {
    const auto after = [&](const char* text) {
        const size_t at = line.find(text);
        return at == std::string::npos ? nullptr : line.c_str() + at + std::strlen(text);
    };
    if (after(" POWER_ON ")) sight.AreBetsOpen = sight.IsKeyIn = false;
    if (after("Bets are allowed.")) sight.AreBetsOpen = true, sight.BetsOpened = Now();
    if (after("Bets are denied.")) sight.AreBetsOpen = false;
    if (after("Saved bets to database")) sight.BetsSaved = Now();
    for (const char* text :
         {"Bets are denied.", "Calculating wins", "Jackpot won", "Payout OK", "Paying OUT via",
          "LockClient request with code=7", "Stacking bill", "Ticket in start", "AFT Payin"})
        if (after(text)) sight.MoneyMoved = Now();
    if (after("Key 3 (") || after("Key 3(")) sight.IsKeyIn = after("Key 3 (");

    if (after(" POWER_ON ") || after("Unlocking client from lock")) {
        sight.Lock = LOCK_NONE;
        sight.AsksForAttendant &= !after("from lock 7");
    }
    if (const char* code = after("LockClient request with code=")) {
        const int lock = std::atoi(code);
        if (sight.Lock == LOCK_NONE || sight.Lock == LOCK_HOPPER || lock == LOCK_HANDPAY_PENDING) {
            if (lock != sight.Lock) sight.LockedSince = Now();
            sight.Lock = lock;
        }
    }
    if (after("Station stays locked for the attendant.")) {
        sight.AsksForAttendant = true;
        sight.LeftToAttendant += std::llround(100 * std::atof(after("s (")));
    }
}

}  // namespace evening
