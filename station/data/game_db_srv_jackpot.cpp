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
            return Run(Weight::Essential, "select RES_RESULT, RES_CAPTION, RES_WAS_WON from J_RESET(?)",
                       {jackpot},
                       [&](DatabaseStatement& row) {
                           description = "jReset: Statement fetch error";
                           if (row.Fetch()) {
                               result = static_cast<int>(row.Integer(0));
                               description = row.Text(1);
                               if (result == RET_OK && row.Integer(2) == 0) result = JACKPOT_RUNS;
                           } else {
                               description = "jReset: Statement fetch2 error";
                           }
                       })
                       ? RET_OK
                       : RET_GENERAL_ERROR;
        }) == RET_OK;
    return answered ? result : RET_GENERAL_ERROR;
}

int TGameDBSrvObject::jSetToValue(const std::string& jackpot, int64_t cents, std::string& description) {
    return AskJackpot("select RES_RESULT, RES_CAPTION from J_SET_TO_VALUE(?, ?)", {jackpot, cents},
                      description);
}

int TGameDBSrvObject::jOnOff(const std::string& jackpot, int enabled, std::string& description) {
    return AskJackpot("select RES_RESULT, RES_CAPTION from J_ON_OFF(?, ?)", {jackpot, int64_t{enabled}},
                      description);
}

int TGameDBSrvObject::jGamble(const std::string& jackpot, const std::string& client, int forceWinLoose,
                              int luckyNumber, TOwedPrize& prize, std::string& description) {
    constexpr int64_t PROBABILITY = 1;
    return AskJackpot(
        "select RES_RESULT, RES_CAPTION, RES_WIN_CENTS, RES_GAME_ID from J_GAMBLE(?, ?, ?, ?, ?)",
        {jackpot, client, int64_t{forceWinLoose}, PROBABILITY, int64_t{luckyNumber}}, description,
        [&](DatabaseStatement& row) {
            prize = {row.Integer(2), static_cast<int>(row.Integer(3))};
        });
}

int TGameDBSrvObject::jBet(const std::string& jackpot, const std::string& client, const TJackpotBet& bet,
                           std::string& description) {
    const platform::DatabaseValue numbers =
        bet.Numbers ? platform::DatabaseValue(*bet.Numbers) : platform::DatabaseNull{};
    return AskJackpot(JACKPOT_BET,
                      {jackpot, client, bet.Cents, int64_t{bet.GameId}, numbers, bet.CreditCents},
                      description);
}

int TGameDBSrvObject::jTakeBack(const std::string& jackpot, const std::string& client, int gameId) {
    return Change(Weight::Essential, "execute procedure J_TAKE_BACK(?, ?, ?)",
                  {jackpot, client, int64_t{gameId}});
}

std::optional<TJackpotEntry> TGameDBSrvObject::jGetEntry(const std::string& jackpot,
                                                         const std::string& client) {
    TJackpotEntry entry;
    const bool answered = Run(Weight::Incidental,
                              "select RES_GAME_ID, RES_STATUS, (select first 1 GAME_ID from JACKPOT_CLIENTS "
                              "where CLIENT_IP = ? and STATUS = 'PAID' order by LAST_UPDATE descending) "
                              "from RDB$DATABASE left join J_ENTRY(?, ?) on 1 = 1",
                              {client, jackpot, client}, [&](DatabaseStatement& row) {
                                  if (row.Fetch())
                                      entry = {static_cast<int>(row.Integer(0)), row.Text(1) == "WIN",
                                               static_cast<int>(row.Integer(2))};
                              });
    return answered ? std::optional(entry) : std::nullopt;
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

std::optional<TJackpotGame> TGameDBSrvObject::jGetGame(const std::string& clientIP, int gameId) {
    TJackpotGame game;
    const auto number = [](DatabaseStatement& row, int column) {
        return row.IsNull(column) ? std::nullopt : std::optional(static_cast<int>(row.Integer(column)));
    };
    const bool answered =
        Run(Weight::Incidental,
            "select iif(exists(select 1 from BETS_HISTORY where GAME_ID = ? and CLIENT_IP = ?), 1, 0), "
            "G.WIN_NUMBER, G.LUCKY_NUMBER from RDB$DATABASE left join GAME_PHASE_DATA G on G.GAME_ID = ?",
            {int64_t{gameId}, clientIP, int64_t{gameId}}, [&](DatabaseStatement& row) {
                if (row.Fetch()) game = {row.Integer(0) != 0, number(row, 1), number(row, 2)};
            });
    return answered ? std::optional(game) : std::nullopt;
}

std::optional<TOwedPrize> TGameDBSrvObject::jGetOwed(const std::string& clientIP) {
    TOwedPrize prize;
    const bool answered =
        Run(Weight::Incidental, "select OWED_CENTS, GAME_ID from JACKPOT_OWED where CLIENT_IP = ?",
            {clientIP}, [&](DatabaseStatement& row) {
                if (row.Fetch()) prize = {row.Integer(0), static_cast<int>(row.Integer(1))};
            });
    return answered ? std::optional(prize) : std::nullopt;
}

int TGameDBSrvObject::jSetOwed(const std::string& clientIP, TOwedPrize prize, bool isDrawnElsewhere) {
    return Run(Weight::Essential, "execute procedure J_SET_OWED(?, ?, 0, ?, ?)",
               {clientIP, prize.Cents, int64_t{isDrawnElsewhere}, int64_t{prize.GameId}})
               ? RET_OK
               : RET_GENERAL_ERROR;
}
