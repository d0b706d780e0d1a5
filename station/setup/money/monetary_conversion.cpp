#include "station/setup/money/monetary_conversion.h"

#include <algorithm>
#include <numeric>

#include "framework/action_names.h"
#include "framework/application.h"
#include "station/data/db_param.h"
#include "station/data/db_pilot.h"
#include "station/data/lang_messages.h"
#include "station/devices/money_worth.h"

namespace {

constexpr int64_t FIRST_BILL_ID = BillMCID(1);
constexpr int64_t FIRST_COIN_ID = CoinMCID(1);
constexpr int64_t IDS_OF_A_KIND = 1000;
constexpr int64_t RESTRICTED = 10;
constexpr int64_t CASHABLE = 11;

struct TRow {
    int64_t id;
    std::string description;
    int64_t creditType = CASHABLE;
};
const TRow FIXED_ROWS[] = {
    {1001, "Key Playable", RESTRICTED},    {1002, "Key Cashable"},
    {1003, "AFT Playable", RESTRICTED},    {1004, "AFT Cashable"},
    {1005, "Ticket Playable", RESTRICTED}, {1006, "Ticket Cashable"},
};

// 0 for a parameter without a row.
std::optional<int64_t> ReadNumber(TDBPilot& pilot, const char* owner, const std::string& name) {
    TDBParam param(name, &pilot);
    param.Read(brix2::pApp->GetParam(owner)->AsString(), DEFAULT_LANGUAGE);
    if (param.HasReadFailed()) return std::nullopt;
    return std::strtoll(param.NumValue.c_str(), nullptr, 10);
}

bool Clear(TDBPilot& pilot, int64_t firstId, int64_t lastId) {
    return pilot.dbExecuteSQL("delete from MONETARY_CONVERSION where MON_C_ID between ? and ?",
                              {firstId, lastId}) == 0;
}

// The row of something that is worth `amount / parts` in money.
bool Insert(TDBPilot& pilot, const TRow& row, int64_t amount, int parts, const TConversion& conversion,
            const std::string& currency) {
    const double credits = static_cast<double>(amount) * static_cast<double>(conversion.credits) /
                           (static_cast<double>(conversion.money) * parts);
    return pilot.dbExecuteSQL(
               "insert into MONETARY_CONVERSION(MON_C_ID, MON_C_COEFFICIENT, MON_DESCRIPTION, MON_VALUE, "
               "MON_CURRENCY, MON_CREDIT_TYPE) values (?, ?, ?, ?, ?, ?)",
               {row.id, credits, row.description, static_cast<double>(amount) / parts, currency,
                row.creditType}) == 0;
}

int64_t ChannelId(int64_t firstId, int channel) {
    return firstId + 2 * (channel - 1);
}

}  // namespace

bool TConversion::GivesWholeCredits(int64_t cents) const {
    return cents % (money * 100 / std::gcd(money * 100, credits)) == 0;
}

std::string BillValueName(int channel) {
    return "BILL_" + std::to_string(channel) + "_VALUE";
}

std::string CoinValueName(int channel) {
    return "COIN_" + std::to_string(channel) + "_VALUE";
}

std::optional<TConversion> ReadConversion(TDBPilot& pilot) {
    const auto money = ReadNumber(pilot, "ClientIP", "BILL_CURRENCY_TO_CREDIT");
    const auto credits = ReadNumber(pilot, "ClientIP", "BILL_CREDIT_TO_CURRENCY");
    if (!money || !credits) return std::nullopt;
    return TConversion{std::clamp<int64_t>(*money, 1, INT64_MAX / 100), std::max<int64_t>(*credits, 1)};
}

bool RewriteBillRows(TDBPilot& pilot, const std::string& currency) {
    const auto conversion = ReadConversion(pilot);
    if (!conversion || !Clear(pilot, FIRST_BILL_ID, FIRST_BILL_ID + IDS_OF_A_KIND - 1) ||
        !Clear(pilot, FIXED_ROWS[0].id, std::rbegin(FIXED_ROWS)->id))
        return false;
    // Whatever other rows there are, they give cashable credits.
    if (pilot.dbExecuteSQL("update MONETARY_CONVERSION set MON_CREDIT_TYPE = ?", {CASHABLE}) != 0)
        return false;
    for (int channel = 1; channel <= BILL_CHANNELS; ++channel) {
        const auto value = ReadNumber(pilot, "RouletteIP", BillValueName(channel));
        if (!value) return false;
        const TRow row{ChannelId(FIRST_BILL_ID, channel), currency + " " + std::to_string(*value)};
        if (*value != 0 && !Insert(pilot, row, *value, 1, *conversion, currency)) return false;
    }
    return std::all_of(std::begin(FIXED_ROWS), std::end(FIXED_ROWS),
                       [&](const TRow& row) { return Insert(pilot, row, 1, 1, *conversion, currency); });
}

bool RewriteCoinRows(TDBPilot& pilot, const std::string& currency) {
    const auto conversion = ReadConversion(pilot);
    if (!conversion || !Clear(pilot, FIRST_COIN_ID, FIRST_COIN_ID + IDS_OF_A_KIND - 1)) return false;
    for (int channel = 1; channel <= COIN_CHANNELS; ++channel) {
        const auto cents = ReadNumber(pilot, "RouletteIP", CoinValueName(channel));
        if (!cents) return false;
        const std::string worth =
            *cents >= 100 ? std::to_string(*cents / 100) : std::to_string(*cents) + "cent";
        const TRow row{ChannelId(FIRST_COIN_ID, channel), currency + " " + worth};
        if (*cents != 0 && !Insert(pilot, row, *cents, 100, *conversion, currency)) return false;
    }
    return true;
}

void RewriteUnattended(bool (*rewrite)(TDBPilot&, const std::string&), TDBPilot& pilot,
                       const std::string& currency) {
    TDBPilotScope scope(pilot);
    if (pilot.dbStartTR() == 0 && rewrite(pilot, currency) && scope.Commit() == 0)
        return brix2::pApp->GenerateAction(Action::MonetaryConversionRewritten);
    brix2::pApp->WriteLog(brix2::LS_DATABASE | brix2::LT_ERROR,
                          "The monetary conversion table was not rewritten.");
}
