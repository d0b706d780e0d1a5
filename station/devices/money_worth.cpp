#include "station/devices/money_worth.h"

#include <cmath>
#include <utility>

#include "framework/formatted.h"
#include "station/data/game_db_srv.h"
#include "station/data/money_channels.h"

bool TMoneyWorth::Read(TGameDBSrv& database) {
    auto now = database.GetMoneyWorth(BillMCID(1), CoinMCID(COIN_CHANNELS));
    if (now) credits = std::move(*now);
    return now.has_value();
}

std::string TMoneyWorth::Objection(int mcid) const {
    constexpr double AS_GOOD_AS_WHOLE = 0.001;  // as for the database, which counts in binary fractions
    const auto row = credits.find(mcid);
    if (row == credits.end()) return "MONETARY_CONVERSION has no row for it";
    const double worth = row->second;
    if (worth >= 1 - AS_GOOD_AS_WHOLE && std::abs(worth - std::round(worth)) < AS_GOOD_AS_WHOLE) return "";
    return Formatted("it is worth %g credits", worth);
}
