#include "master/jackpot/jackpot_database.h"

#include <cstdio>

#include "platform/database_error.h"
#include "platform/database_statement.h"
#include "platform/database_transaction.h"
#include "platform/lock_patience.h"

namespace {

constexpr int NO_RESULT = -4;

}  // namespace

int TJackpotDatabase::DBConnect(const std::string& server, const std::string& path, const std::string& user,
                                const std::string& password) {
    try {
        connection.SetAddress({server, path, user, password});
        connection.Connect();
        return 0;
    } catch (const platform::DatabaseError&) {
        return -1;
    }
}

int TJackpotDatabase::Ask(const char* sql, const std::vector<platform::DatabaseValue>& values,
                          const std::function<int(const platform::DatabaseStatement&)>& take) {
    platform::LockPatience patience(10, 100, 100);  // the next pass asks again, and the program's end waits
    while (true) {
        try {
            platform::DatabaseTransaction transaction(
                connection,
                {platform::Access::Write, platform::Isolation::Snapshot, platform::Locks::NoWait});
            platform::DatabaseStatement statement(transaction, sql);
            statement.ExecuteWith(values);
            if (!statement.Fetch()) return NO_RESULT;
            const int result = take(statement);
            transaction.Commit();  // the bets that waited are now in the pot
            return result;
        } catch (const platform::DatabaseError& error) {
            if (error.IsLockConflict() && patience.Wait()) continue;
            std::printf("Jackpot DB: %s\n", error.what());
            return NO_RESULT;
        }
    }
}

int TJackpotDatabase::jGetStatus(const std::string& levelName, TJackpotState& state) {
    return Ask(
        "select RES_POT_VALUE_CENTS, RES_RELOAD_POT_VALUE_CENTS, RES_JACKPOT_STATUS, RES_CLIENTS_IN, "
        "RES_CLIENTS_OUT, RES_CLIENTS_WIN, RES_CLIENTS_TIMEOUT, RES_RESULT, RES_CAPTION from J_STATUS(?)",
        {levelName}, [&](const platform::DatabaseStatement& row) {
            const auto number = [&](int column) { return static_cast<int>(row.Integer(column)); };
            state = {row.Integer(0), row.Integer(1), row.Text(2), number(3),
                     number(4),      number(5),      number(6),   row.Text(8)};
            return number(7);
        });
}

int TJackpotDatabase::jReset(const std::string& levelName, std::string& caption) {
    return Ask("select RES_RESULT, RES_CAPTION from J_RESET(?)", {levelName},
               [&](const platform::DatabaseStatement& row) {
                   caption = row.Text(1);
                   return static_cast<int>(row.Integer(0));
               });
}

int TJackpotDatabase::jIsOfWheel(const std::string& wheel) {
    return Ask("select iif(OWN_WHEEL() = ?, 1, 0) from RDB$DATABASE", {wheel},
               [](const platform::DatabaseStatement& row) { return static_cast<int>(row.Integer(0)); });
}

int TJackpotDatabase::jGetUntoldGame(const std::string& wheel, int after) {
    return Ask(
        "select first 1 GAME_ID from JACKPOT_CLIENTS where STATUS = 'IN' and LUCKY_NUMBER is null "
        "and JACKPOT_WHEEL(CLIENT_IP) = ? and GAME_ID > ? order by GAME_ID",
        {wheel, int64_t{after}},
        [](const platform::DatabaseStatement& row) { return static_cast<int>(row.Integer(0)); });
}

int TJackpotDatabase::jTellOutcome(const std::string& wheel, int gameId, int luckyNumber) {
    return Ask("select RES_RESULT from J_TELL_OUTCOME(?, ?, ?)",
               {wheel, int64_t{gameId}, int64_t{luckyNumber}},
               [](const platform::DatabaseStatement& row) { return static_cast<int>(row.Integer(0)); });
}
