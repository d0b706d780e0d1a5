#include "station/data/game_db_srv_object.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <utility>

#include "database/schema_check.h"
#include "framework/application.h"
#include "framework/return_codes.h"
#include "platform/clock.h"
#include "platform/lock_patience.h"
#include "station/data/addresses.h"

using platform::DatabaseError;
using platform::DatabaseStatement;
using platform::DatabaseTransaction;

namespace {

constexpr platform::TransactionMode MODE{platform::Access::Write, platform::Isolation::Snapshot,
                                         platform::Locks::NoWait, 0};
constexpr int LOWEST_VERSION = 40;
constexpr int HIGHEST_VERSION = 49;

}  // namespace

TGameDBSrvObject::TGameDBSrvObject() : transaction(connection, MODE) {}

TGameDBSrvObject::~TGameDBSrvObject() = default;

int TGameDBSrvObject::Load(void*) {
    pBets = nullptr;
    pGameClient = nullptr;
    const auto fill = [this](std::string& text, const char* parameter) {
        if (text.empty()) text = pApplication->GetParam(parameter)->AsString();
    };
    fill(DBFileName, "DBPath");
    fill(DBSRVIP, "DBServer");
    fill(DBUName, "DBUser");
    fill(DBPassword, "DBPass");

    std::printf("Trying to connect to database %s:%s with username %s.\n", DBSRVIP.c_str(),
                DBFileName.c_str(), DBUName.c_str());
    if (DBConnect(DBSRVIP, DBFileName, DBUName, DBPassword) != RET_OK) return -1;
    std::printf("Connected to database %s:%s with username %s.\n", DBSRVIP.c_str(), DBFileName.c_str(),
                DBUName.c_str());

    const auto version = static_cast<int>(GetParamIntForIP(StationAddress(pApplication), "DB_VERSION"));
    if (version < LOWEST_VERSION || version > HIGHEST_VERSION) {
        std::printf("\nIncompatible DB_VERSION. Required %d, connected to version %d\n", LOWEST_VERSION,
                    version);
        std::puts("PROGRAM MAY NOT WORK PROPERLY!!!");
    }
    CheckSchema();
    return RET_OK;
}

void TGameDBSrvObject::CheckSchema() {
    try {
        const std::string advice = database::SchemaAdvice(connection);
        if (!advice.empty()) pApplication->WriteLog(brix2::LS_DATABASE | brix2::LT_CRITICAL_ERROR, advice);
    } catch (const DatabaseError& error) {
        std::printf("IBPP:SQLEXCEPTION %s\n", error.what());
        ++Unanswered;
    }
}

int TGameDBSrvObject::Unload() {
    WinNumbers.clear();
    return RET_OK;
}

int TGameDBSrvObject::DBConnect(const std::string& server, const std::string& path, const std::string& user,
                                const std::string& password) {
    transactionDepth = 0;
    reconnectPause.Reached();
    connection.SetAddress({server, path, user, password});
    try {
        connection.Connect();
        EndEarlierConnection();
        return RET_OK;
    } catch (const DatabaseError& error) {
        std::printf("IBPP:SQLEXCEPTION %s\n", error.what());
        return -2;
    } catch (const std::exception&) {
        std::printf("Unknown exception while connecting to %s\n", server.c_str());
        return -4;
    }
}

int TGameDBSrvObject::DBDisconnect() {
    connection.SetAddress({DBSRVIP, DBFileName, DBUName, DBPassword});  // for the next start of a transaction
    return RET_OK;
}

bool TGameDBSrvObject::isConnected() {
    return connection.IsConnected();
}

int TGameDBSrvObject::InTransaction(const std::function<int()>& steps) {
    const unsigned unansweredBefore = Unanswered;
    for (platform::LockPatience patience;;) {
        Unanswered = unansweredBefore;  // a repetition asks them again
        StartTransaction();
        int result = RET_GENERAL_ERROR;
        try {
            result = steps();
        } catch (...) {
            RollbackTransaction();
            throw;
        }
        if (result < 0)
            RollbackTransaction();
        else if (const int failed = CommitTransaction())
            result = failed;
        if (result >= 0 || transactionDepth > 0 || !worthRepeating || !patience.Wait()) return result;
    }
}

void TGameDBSrvObject::StartTransaction() {
    if (++transactionDepth > 1) return;
    groupFailed = true;
    worthRepeating = false;
    bookingTransaction = 0;
    counts.clear();
    if (!reconnectPause.Over()) return;
    try {
        transaction.Start();
        if (connection.ConnectionNumber() != knownConnection) {
            transaction.Rollback();
            EndEarlierConnection();
            transaction.Start();
            PrepareCloseOfBets();  // it may be that of this game
        }
        groupFailed = false;
        reconnectPause.Reached();
    } catch (const DatabaseError& error) {
        std::printf("TrStart IBPP:EXCEPTION %s\n", error.what());
        if (!connection.IsConnected()) reconnectPause.Failed();
    }
}

int TGameDBSrvObject::CommitTransaction(bool force) {
    const bool wasOpen = transactionDepth > 0;
    if (transactionDepth == 1 || (wasOpen && force)) SendCounts();
    if (--transactionDepth > 0 && !force) return groupFailed ? RET_TRANSACTION_ERROR : RET_OK;
    transactionDepth = 0;
    if (wasOpen && groupFailed) {
        EndTransaction(false);
        return RET_TRANSACTION_ERROR;
    }
    if (!transaction.IsStarted()) {
        std::printf("Commit - Transaction not started: previous SQL was:  %s", "NONE");
        return wasOpen ? RET_TRANSACTION_ERROR : RET_OK;
    }
    if (EndTransaction(true)) return RET_OK;
    return committedTooLate ? TOO_LATE : RET_TRANSACTION_ERROR;
}

void TGameDBSrvObject::RollbackTransaction(bool force) {
    const bool wasOpen = transactionDepth > 0;
    if (--transactionDepth > 0 && !force) {
        groupFailed = true;
        return;
    }
    transactionDepth = 0;
    if (!wasOpen) std::printf("Rollback - Transaction not started: previous SQL was:  %s", "NONE");
    EndTransaction(false);
}

bool TGameDBSrvObject::IsTransactionStarted() {
    return transaction.IsStarted();
}

bool TGameDBSrvObject::EndTransaction(bool commit) {
    const bool committed = commit && Commit();
    if (!committed) transaction.Rollback();
    const bool repeat = worthRepeating;  // what they do now may be a transaction of its own
    for (TTransactionListener* listener : TransactionListeners)
        committed ? listener->OnDbTransactionCommit() : listener->OnDbTransactionRollback();
    worthRepeating = repeat;
    return committed;
}

bool TGameDBSrvObject::Commit() {
    committedTooLate = false;
    try {
        transaction.Commit();
        return true;
    } catch (const DatabaseError& error) {
        std::printf("Commit IBPP:EXCEPTION %s\n", error.what());
        transaction.Rollback();
        worthRepeating = error.IsLockConflict();
        committedTooLate = std::strstr(error.what(), "BETS_TOO_LATE") != nullptr;
        if (error.IsConnectionLost()) ++Unanswered;  // its callers are told that all of it failed
        return error.IsConnectionLost() && bookingTransaction != 0 && WasBooked();
    }
}

// The connection went while the database was asked to commit: only the database knows whether it did. Whoever
// moves money changes a counter or makes a record, and each row tells the transaction that wrote it.
bool TGameDBSrvObject::WasBooked() {
    constexpr int TRIES = 10;
    for (int i = 0; i < TRIES; ++i) {
        if (i > 0) platform::SleepMs(200);
        try {
            connection.Connect();
            EndEarlierConnection();  // afterwards the old transaction is either committed or gone
            DatabaseTransaction look(connection, MODE);
            DatabaseStatement rows(
                look,
                "select 1 from DIGITAL_COUNTERS where RDB$RECORD_VERSION = ? union all "
                "select 1 from MONETARY where MON_ID > (select max(MON_ID) - 1000 from MONETARY) "
                "and RDB$RECORD_VERSION = ?");
            rows.Execute(bookingTransaction, bookingTransaction);
            return rows.Fetch();
        } catch (const DatabaseError& error) {
            std::printf("IBPP:SQLEXCEPTION %s\n", error.what());
        }
    }
    pApplication->WriteLog(
        brix2::LS_DATABASE | brix2::LT_CRITICAL_ERROR, 0,
        "Database lost while committing transaction %lld. Check the credits of this station.",
        static_cast<long long>(bookingTransaction));
    return false;
}

void TGameDBSrvObject::EndEarlierConnection() {
    knownConnection = connection.ConnectionNumber();
    ++ConnectionsMade;
    ForgetParams();  // others may have changed them meanwhile
    const bool isSecond = !ConnectionName.empty();
    if (isSecond) connectionName = {};  // twins are told by their first ones
    if (!connectionName.Take(connection,
                             ModuleName + " " + (isSecond ? ConnectionName : StationAddress(pApplication))))
        GiveWayToTwin();
    HasTwin = false;
}

// Two stations of one number would both recover the same bets and both pay their win.
void TGameDBSrvObject::GiveWayToTwin() {
    const std::string text = "Another station is running as " + StationAddress(pApplication) +
                             ". Check CLIENT_IP. This one waits until it has ended.";
    if (!std::exchange(HasTwin, true))
        pApplication->WriteLog(brix2::LS_DATABASE | brix2::LT_CRITICAL_ERROR, text);
    connection.Disconnect();
    throw DatabaseError(text, 0, 0);
}

bool TGameDBSrvObject::Execute(Weight weight, DatabaseStatement& statement, const std::string& sql,
                               const Values& values, const Take& take) {
    if (groupFailed || !SendCounts()) {
        if (take) ++Unanswered;
        return false;
    }
    try {
        statement.ExecuteWith(values);
        if (take) take(statement);
        return true;
    } catch (const DatabaseError& error) {
        // A row that another station is just adding is an answer too.
        if (take && !error.IsLockConflict() && !error.IsDuplicateKey()) ++Unanswered;
        if (!error.IsLockConflict())
            std::printf("IBPP:SQLEXCEPTION %s\n", error.what());
        else if (error.SqlCode == -913)
            std::printf("deadlock detected, waiting..(%s)\n", sql.c_str());
        if (weight != Weight::Incidental || error.IsConnectionLost()) {
            groupFailed = true;
            worthRepeating = error.IsLockConflict() || (weight == Weight::Shared && error.IsDuplicateKey());
        }
        return false;
    }
}

DatabaseStatement& TGameDBSrvObject::Prepared(const std::string& sql) {
    auto& statement = prepared[sql];
    if (!statement) statement = std::make_unique<DatabaseStatement>(transaction, sql);
    return *statement;
}

bool TGameDBSrvObject::Run(Weight weight, const std::string& sql, const Values& values, const Take& take) {
    DatabaseStatement& statement = Prepared(sql);
    if (transactionDepth > 0) return Execute(weight, statement, sql, values, take);
    if (weight == Weight::Incidental) weight = Weight::Essential;  // it is the whole group
    return InTransaction([&] {
               return Execute(weight, statement, sql, values, take) ? RET_OK : RET_GENERAL_ERROR;
           }) == RET_OK;
}

bool TGameDBSrvObject::SQLExecute(const std::string& sql, const Values& values) {
    return InTransaction([&] {
               DatabaseStatement statement(transaction, sql);
               return Execute(Weight::Essential, statement, sql, values, nullptr) ? RET_OK
                                                                                  : RET_GENERAL_ERROR;
           }) == RET_OK;
}

int TGameDBSrvObject::Ask(Weight weight, const std::string& sql, const Values& values) {
    int result = RET_GENERAL_ERROR;
    const bool answered = Run(weight, sql, values, [&](DatabaseStatement& row) {
        if (row.Fetch()) result = static_cast<int>(row.Integer(0));
    });
    return answered ? result : RET_GENERAL_ERROR;
}

int TGameDBSrvObject::Change(Weight weight, const std::string& sql, const Values& values) {
    return Run(weight, sql, values) ? RET_OK : RET_TRANSACTION_ERROR;
}

bool TGameDBSrvObject::Book(const std::string& sql, const Values& values, const Take& take) {
    return Run(Weight::Essential, sql, values, [&](DatabaseStatement& row) {
        if (!row.Fetch()) return;
        bookingTransaction = row.Integer(row.ColumnIndex("CURRENT_TRANSACTION"));
        take(row);
    });
}
