#include "master/jackpot/game_db_srv_object.h"

#include <cstdio>

#include "platform/database_error.h"
#include "platform/database_statement.h"
#include "platform/database_transaction.h"
#include "platform/lock_patience.h"

namespace {

constexpr int NO_RESULT = -4;

}  // namespace

int TGameDBSrvObject::DBConnect(const std::string& server, const std::string& path, const std::string& user,
                                const std::string& password) {
    try {
        connection.SetAddress({server, path, user, password});
        connection.Connect();
        return 0;
    } catch (const platform::DatabaseError&) {
        return -1;
    }
}

int TGameDBSrvObject::jGetStatus(const std::string& levelName, TJackpotState& state) {
    platform::LockPatience patience(10, 100, 100);  // the next pass asks again, and the program's end waits
    while (true) {
        try {
            platform::DatabaseTransaction transaction(
                connection,
                {platform::Access::Write, platform::Isolation::Snapshot, platform::Locks::NoWait});
            platform::DatabaseStatement status(
                transaction,
                "select RES_POT_VALUE_CENTS, RES_RELOAD_POT_VALUE_CENTS, RES_JACKPOT_STATUS, RES_CLIENTS_IN, "
                "RES_CLIENTS_OUT, RES_CLIENTS_WIN, RES_CLIENTS_TIMEOUT, RES_RESULT, RES_CAPTION from "
                "J_STATUS(?)");
            status.Execute(levelName);
            if (!status.Fetch()) return NO_RESULT;
            const auto number = [&](int column) { return static_cast<int>(status.Integer(column)); };
            state = {status.Integer(0), status.Integer(1), status.Text(2), number(3),
                     number(4),         number(5),         number(6),      status.Text(8)};
            const int result = number(7);
            transaction.Commit();  // the bets that waited are now in the pot
            return result;
        } catch (const platform::DatabaseError& error) {
            if (error.IsLockConflict() && patience.Wait()) continue;
            std::printf("Jackpot DB: %s\n", error.what());
            return NO_RESULT;
        }
    }
}
