#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/app_module.h"
#include "platform/database_connection.h"
#include "platform/database_statement.h"
#include "platform/database_transaction.h"
#include "station/data/reconnect_pause.h"

// The station's second connection to the wheel's database, module "DBPilot1": parameters, panels and reports
// use it. Its one transaction starts by itself and ends only by dbCommitTR or dbRollbackTR. Main thread only.
class TDBPilot : public brix2::TAppModule {
public:
    using Values = std::vector<platform::DatabaseValue>;

    TDBPilot();
    ~TDBPilot() override;

    int Load(void* data) override;
    int Unload() override;

    int dbConnect();  // 0 also when it was connected
    int dbDisconnect();
    int isConnected();
    int isTransactionStarted();
    int dbStartTR();
    int dbCommitTR();  // 0 also when nothing was started; a failed commit rolls back
    int dbRollbackTR();

    // Runs one statement, "?" standing for the values; 0 or -1. Nobody else sees the change before the
    // commit.
    int dbExecuteSQL(const std::string& sql, const Values& values = {});
    // The same for a text with rows: call Fetch on what comes back. Null when it failed.
    std::unique_ptr<platform::DatabaseStatement> dbQuery(const std::string& sql, const Values& values = {});
    // The one row of a procedure, as texts; empty when it failed. A procedure that writes runs, and meets a
    // held row, only at the fetch. The text stays prepared, since a panel sends it hundreds of times.
    std::vector<std::string> dbQueryRow(const std::string& sql, const Values& values = {});

    std::string LastSQL;
    unsigned Unanswered = 0;  // as that of "GameDBSrv1"

private:
    bool Run(const std::string& sql, const std::function<void()>& execute);

    platform::DatabaseConnection connection;
    platform::DatabaseTransaction transaction;
    std::map<std::string, platform::DatabaseStatement> prepared;
    bool wanted = false;  // connected by dbConnect: a connection that was cut is made anew
    ReconnectPause reconnectPause;
};

// Joins the pilot's transaction, or starts one and ends it again.
class TDBPilotScope {
public:
    explicit TDBPilotScope(TDBPilot& pilot) : pilot(pilot), own(pilot.isTransactionStarted() != 1) {}
    ~TDBPilotScope() {
        if (own) pilot.dbRollbackTR();
    }
    TDBPilotScope(const TDBPilotScope&) = delete;
    TDBPilotScope& operator=(const TDBPilotScope&) = delete;

    int Commit() { return own ? pilot.dbCommitTR() : 0; }

private:
    TDBPilot& pilot;
    const bool own;
};
