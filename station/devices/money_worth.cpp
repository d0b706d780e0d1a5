#include "station/devices/money_worth.h"

#include <cmath>

#include "framework/formatted.h"
#include "platform/database_error.h"
#include "station/data/db_pilot.h"
#include "station/devices/money_channels.h"

bool TMoneyWorth::Read(TDBPilot& pilot) {
    const TDBPilotScope scope(pilot);
    try {
        const auto rows = pilot.dbQuery(
            "select MON_C_ID, coalesce(MON_C_COEFFICIENT, 0) from MONETARY_CONVERSION "
            "where MON_C_ID between ? and ?",
            {int64_t{BillMCID(1)}, int64_t{CoinMCID(COIN_CHANNELS)}});
        if (!rows) return false;
        std::map<int, double> now;
        while (rows->Fetch()) now[static_cast<int>(rows->Integer(0))] = rows->Double(1);
        credits = std::move(now);
        return true;
    } catch (const platform::DatabaseError&) {
        return false;
    }
}

std::string TMoneyWorth::Objection(int mcid) const {
    constexpr double AS_GOOD_AS_WHOLE = 0.001;  // as for the database, which counts in binary fractions
    const auto row = credits.find(mcid);
    if (row == credits.end()) return "MONETARY_CONVERSION has no row for it";
    const double worth = row->second;
    if (worth >= 1 - AS_GOOD_AS_WHOLE && std::abs(worth - std::round(worth)) < AS_GOOD_AS_WHOLE) return "";
    return Formatted("it is worth %g credits", worth);
}
