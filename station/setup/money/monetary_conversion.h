#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "station/data/money_channels.h"

class TDBPilot;

// The table by which the database turns money into credits: a row for each bill and coin channel, and six for
// keys, transfers and tickets. Everything here reads and writes in the pilot's transaction and never ends it.

// So much money buys so many credits; both are at least 1.
struct TConversion {
    bool GivesWholeCredits(int64_t cents) const;

    int64_t money = 1;
    int64_t credits = 1;
};

std::string BillValueName(int channel);  // of the parameter, which holds whole money
std::string CoinValueName(int channel);  // in cents

std::optional<TConversion> ReadConversion(TDBPilot& pilot);  // nothing when the database didn't answer

// After false the caller has to roll back.
bool RewriteBillRows(TDBPilot& pilot, const std::string& currency);
bool RewriteCoinRows(TDBPilot& pilot, const std::string& currency);

// One of the two as a transaction of its own, for which no operator waits: a failure goes to the log.
void RewriteUnattended(bool (*rewrite)(TDBPilot&, const std::string&), TDBPilot& pilot,
                       const std::string& currency);
