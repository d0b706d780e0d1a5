#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "platform/database_connection.h"
#include "platform/database_statement.h"

// The jackpot's database, which may stand on another server than the games'. For one thread.
class TJackpotDatabase {
public:
    struct TJackpotState {
        int64_t PotCents = 0;
        int64_t ReloadPotCents = 0;
        std::string Status;
        int ClientsIn = 0, ClientsOut = 0, ClientsWin = 0, ClientsTimeout = 0;
        std::string Caption;
    };

    // 0, or -1.
    int DBConnect(const std::string& server, const std::string& path, const std::string& user,
                  const std::string& password);
    void DBDisconnect() { connection.Disconnect(); }
    bool isConnected() const { return connection.IsConnected(); }

    // The database's result; -4 when it gave none.
    int jGetStatus(const std::string& levelName, TJackpotState& state);
    int jReset(const std::string& levelName, std::string& caption);
    // 1 when this is the wheel's own database, else 0.
    int jIsOfWheel(const std::string& wheel);
    // The first game after that one whose outcome a bet of the wheel waits for.
    int jGetUntoldGame(const std::string& wheel, int after);
    int jTellOutcome(const std::string& wheel, int gameId, int luckyNumber);

private:
    // `take` gets the row and gives the result.
    int Ask(const char* sql, const std::vector<platform::DatabaseValue>& values,
            const std::function<int(const platform::DatabaseStatement&)>& take);

    platform::DatabaseConnection connection;
};
