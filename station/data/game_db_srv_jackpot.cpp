// The jackpot's procedures. All answer RES_RESULT and RES_CAPTION first.

#include "framework/return_codes.h"
#include "station/data/game_db_srv_object.h"

using platform::DatabaseStatement;

int TGameDBSrvObject::AskJackpot(const std::string& sql, const Values& values, std::string& description,
                                 const Take& take) {
    int result = RET_GENERAL_ERROR;
    const bool answered = Run(Weight::Essential, sql, values, [&](DatabaseStatement& row) {
        if (!row.Fetch()) return;
        result = static_cast<int>(row.Integer(0));
        description = row.Text(1);
        if (take) take(row);
    });
    return answered ? result : RET_GENERAL_ERROR;
}

// The description tells an attendant how far a failed reset came.
int TGameDBSrvObject::jReset(const std::string& jackpot, std::string& description) {
    int result = RET_GENERAL_ERROR;
    const bool answered =
        InTransaction([&] {
            description = groupFailed ? "jReset: Transaction start error" : "jReset: Statement execute error";
            return Run(Weight::Essential, "select RES_RESULT, RES_CAPTION from J_RESET(?)", {jackpot},
                       [&](DatabaseStatement& row) {
                           description = "jReset: Statement fetch error";
                           if (row.Fetch()) {
                               result = static_cast<int>(row.Integer(0));
                               description = row.Text(1);
                           } else {
                               description = "jReset: Statement fetch2 error";
                           }
                       })
                       ? RET_OK
                       : RET_GENERAL_ERROR;
        }) == RET_OK;
    return answered ? result : RET_GENERAL_ERROR;
}

int TGameDBSrvObject::jSetToValue(const std::string& jackpot, int64_t cents, std::string&) {
    return Change(Weight::Essential,
                  "update JACKPOT_PHASE_DATA set POT_VALUE_MONEY = cast(? as bigint) / 100.00 "
                  "where JACKPOT_ID = ?",
                  {cents, jackpot});
}

int TGameDBSrvObject::jOnOff(const std::string& jackpot, int enabled, std::string& description) {
    return AskJackpot("select RES_RESULT, RES_CAPTION from J_ON_OFF(?, ?)", {jackpot, int64_t{enabled}},
                      description);
}

int TGameDBSrvObject::jGamble(const std::string& jackpot, const std::string& client, int forceWinLoose,
                              int64_t probability, int64_t& winCents, std::string& description) {
    return AskJackpot("select RES_RESULT, RES_CAPTION, RES_WIN_CENTS from J_GAMBLE(?, ?, ?, ?)",
                      {jackpot, client, int64_t{forceWinLoose}, probability}, description,
                      [&](DatabaseStatement& row) { winCents = row.Integer(2); });
}

int TGameDBSrvObject::jBet(const std::string& jackpot, const std::string& client, int64_t betCents,
                           std::string& description) {
    return AskJackpot("select RES_RESULT, RES_CAPTION from J_BET(?, ?, ?)", {jackpot, client, betCents},
                      description);
}

int TGameDBSrvObject::jGetStatus(const std::string& jackpot, int64_t& potCents, std::string& status,
                                 int64_t& clientsIn, int64_t& clientsOut, int64_t& clientsWin,
                                 int64_t& clientsTimeout, std::string& description) {
    return AskJackpot(
        "select RES_RESULT, RES_CAPTION, RES_POT_VALUE_CENTS, RES_JACKPOT_STATUS, "
        "RES_CLIENTS_IN, RES_CLIENTS_OUT, RES_CLIENTS_WIN, RES_CLIENTS_TIMEOUT from J_STATUS(?)",
        {jackpot}, description, [&](DatabaseStatement& row) {
            potCents = row.Integer(2);
            status = row.Text(3);
            clientsIn = row.Integer(4);
            clientsOut = row.Integer(5);
            clientsWin = row.Integer(6);
            clientsTimeout = row.Integer(7);
        });
}

int TGameDBSrvObject::jAddToPot(const std::string& jackpot, int64_t currentPotCents, int64_t reloadPotCents,
                                std::string& description) {
    return AskJackpot("select RES_RESULT, RES_CAPTION from J_ADD_TO_POT(?, ?, ?)",
                      {jackpot, currentPotCents, reloadPotCents}, description);
}

std::optional<TOwedPrize> TGameDBSrvObject::jGetOwed(const std::string& clientIP) {
    TOwedPrize prize;
    const bool answered =
        Run(Weight::Incidental, "select OWED_CENTS, FORCED from JACKPOT_OWED where CLIENT_IP = ?", {clientIP},
            [&](DatabaseStatement& row) {
                if (row.Fetch()) prize = {row.Integer(0), static_cast<int>(row.Integer(1))};
            });
    return answered ? std::optional(prize) : std::nullopt;
}

int TGameDBSrvObject::jSetOwed(const std::string& clientIP, TOwedPrize prize, bool isDrawnElsewhere) {
    return Run(Weight::Essential, "execute procedure J_SET_OWED(?, ?, ?, ?)",
               {clientIP, prize.Cents, int64_t{prize.WinLoose}, int64_t{isDrawnElsewhere}})
               ? RET_OK
               : RET_GENERAL_ERROR;
}
