#include "station/data/db_pilot.h"

#include "framework/application.h"
#include "framework/return_codes.h"
#include "platform/database_error.h"
#include "platform/lock_patience.h"

using platform::DatabaseError;
using platform::DatabaseStatement;

namespace {

// No waiting: the row may be held by the other connection of this very thread.
constexpr platform::TransactionMode MODE{platform::Access::Write, platform::Isolation::Snapshot,
                                         platform::Locks::NoWait, 0};
constexpr uint32_t RETRY_MS = 150;  // once: the screen stands still meanwhile

}  // namespace

TDBPilot::TDBPilot() : transaction(connection, MODE) {}

TDBPilot::~TDBPilot() = default;

int TDBPilot::Load(void*) {
    const auto parameter = [this](const char* name) { return pApplication->GetParam(name)->AsString(); };
    connection.SetAddress(
        {parameter("DBServer"), parameter("DBPath"), parameter("DBUser"), parameter("DBPass")});
    dbConnect();
    return 0;
}

int TDBPilot::Unload() {
    dbDisconnect();
    return 0;
}

int TDBPilot::dbConnect() {
    if (connection.IsConnected()) return 0;
    try {
        transaction.Rollback();
        connection.Connect();
        wanted = true;
        reconnectPause.Reached();
        return 0;
    } catch (const DatabaseError& error) {
        ++Unanswered;
        brix2::logman::WriteLog(brix2::LS_DATABASE | brix2::LT_DEBUG_ERROR, 0, "<DB_CONNECT> %s",
                                error.what());
        return -1;
    }
}

int TDBPilot::dbDisconnect() {
    const bool was = wanted;
    wanted = false;
    connection.Disconnect();
    return was ? 0 : -1;
}

int TDBPilot::isConnected() {
    return connection.IsConnected() ? 1 : 0;
}

int TDBPilot::isTransactionStarted() {
    return transaction.IsStarted() ? 1 : 0;
}

int TDBPilot::dbStartTR() {
    if (!wanted || !reconnectPause.Over()) return -1;
    try {
        transaction.Start();
        reconnectPause.Reached();
        return 0;
    } catch (const DatabaseError& error) {
        brix2::logman::WriteLog(brix2::LS_DATABASE | brix2::LT_DEBUG_ERROR, 0, "<TR_START> %s", error.what());
        if (!connection.IsConnected()) reconnectPause.Failed();
        return -1;
    }
}

int TDBPilot::dbCommitTR() {
    if (!wanted) return -1;
    try {
        transaction.Commit();
        return 0;
    } catch (const DatabaseError& error) {
        if (error.IsConnectionLost()) ++Unanswered;
        brix2::logman::WriteLog(brix2::LS_DATABASE | brix2::LT_DEBUG_ERROR, 0, "<DB_COMMIT> %s",
                                error.what());
        transaction.Rollback();
        return -1;
    }
}

int TDBPilot::dbRollbackTR() {
    transaction.Rollback();
    return 0;
}

int TDBPilot::dbExecuteSQL(const std::string& sql, const Values& values) {
    return dbQuery(sql, values) != nullptr ? 0 : -1;
}

std::unique_ptr<DatabaseStatement> TDBPilot::dbQuery(const std::string& sql, const Values& values) {
    auto statement = std::make_unique<DatabaseStatement>(transaction, sql);
    return Run(sql, [&] { statement->ExecuteWith(values); }) ? std::move(statement) : nullptr;
}

std::vector<std::string> TDBPilot::dbQueryRow(const std::string& sql, const Values& values) {
    DatabaseStatement& statement = prepared.try_emplace(sql, transaction, sql).first->second;
    std::vector<std::string> row;
    const bool isDone = Run(sql, [&] {
        statement.ExecuteWith(values);
        while (statement.Fetch()) {  // to its end, so that the procedure is over
            row.resize(statement.Columns().size());
            for (size_t i = 0; i < row.size(); ++i) row[i] = statement.Text(static_cast<int>(i));
        }
    });
    return isDone ? row : std::vector<std::string>();
}

bool TDBPilot::Run(const std::string& sql, const std::function<void()>& execute) {
    LastSQL = sql;
    const bool own = !transaction.IsStarted();
    platform::LockPatience patience(2, RETRY_MS, RETRY_MS);
    while (dbStartTR() == 0) {
        try {
            execute();
            return true;
        } catch (const DatabaseError& error) {
            // What others started goes on without this statement. Our own start would make everybody after us
            // believe that somebody else is going to commit.
            if (own) transaction.Rollback();
            const bool isRowHeld = error.IsLockConflict() || error.IsDuplicateKey();
            if (!isRowHeld) ++Unanswered;
            if (own && isRowHeld && patience.Wait()) continue;
            brix2::logman::WriteLog(brix2::LS_DATABASE | brix2::LT_DEBUG_ERROR, 0, "<DB_EXECUTE> %s in: %s",
                                    error.what(), sql.c_str());
            return false;
        }
    }
    ++Unanswered;
    return false;
}
