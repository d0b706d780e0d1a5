#include "database/wheel_database.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <set>

#include "database/fault_text.h"
#include "database/missing_parts.h"
#include "platform/database_create.h"
#include "platform/database_statement.h"

namespace database {
namespace {

using platform::DatabaseAddress;
using platform::DatabaseConnection;
using platform::DatabaseError;
using platform::DatabaseStatement;
using platform::DatabaseTransaction;

// Lets one program at a time create or update a database file in this folder.
class FolderLock {
public:
    explicit FolderLock(const std::filesystem::path& folder)
        : descriptor(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
        if (descriptor < 0)
            throw SetupError("There is no folder " + folder.string() + ": create it, or check eSRV_DB_PATH.");
        flock(descriptor, LOCK_EX);
    }
    ~FolderLock() { close(descriptor); }
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    const int descriptor;
};

void Execute(DatabaseTransaction& transaction, const std::string& sql) {
    try {
        DatabaseStatement(transaction, sql).Execute();
    } catch (const DatabaseError& error) {
        throw DatabaseError(std::string(error.what()) + " (in: " + sql.substr(0, 80) + ")", error.SqlCode,
                            error.EngineCode);
    }
}

// The names of all tables, columns, constraints, indexes and sequences.
std::set<std::string> StoredParts(DatabaseConnection& connection) {
    DatabaseTransaction transaction(connection);
    DatabaseStatement names(
        transaction,
        "select trim(RDB$RELATION_NAME) from RDB$RELATIONS where RDB$SYSTEM_FLAG = 0 union "
        "select trim(RDB$RELATION_NAME) || '.' || trim(RDB$FIELD_NAME) from RDB$RELATION_FIELDS "
        "where RDB$SYSTEM_FLAG = 0 union "
        "select trim(RDB$CONSTRAINT_NAME) from RDB$RELATION_CONSTRAINTS "
        "where RDB$CONSTRAINT_NAME not starting with 'RDB$' union "
        "select trim(RDB$INDEX_NAME) from RDB$INDICES where RDB$SYSTEM_FLAG = 0 union "
        "select trim(RDB$GENERATOR_NAME) from RDB$GENERATORS where RDB$SYSTEM_FLAG = 0");
    std::set<std::string> found;
    for (names.Execute(); names.Fetch();) found.insert(names.Text(0));
    return found;
}

// The server restores a backup that is cut short without a complaint. It only never opens that database for
// more than one user.
void RefuseUnfinishedRestore(DatabaseConnection& connection, const DatabaseAddress& address) {
    constexpr int SINGLE_USER = 2;
    DatabaseTransaction transaction(connection);
    DatabaseStatement mode(transaction, "select MON$SHUTDOWN_MODE from MON$DATABASE");
    mode.Execute();
    if (mode.Fetch() && mode.Integer(0) == SINGLE_USER)
        throw SetupError(
            address.Path +
            " is shut down, as a restore leaves it whose backup is cut short: restore a whole backup.");
}

struct Version {
    int Number = 0;  // 0: creation was cut off, or never began
    std::string Digest;
};

Version StoredVersion(DatabaseConnection& connection, const DatabaseAddress& address) {
    const std::set<std::string> stored = StoredParts(connection);
    if (stored.empty()) return {};
    if (stored.count("SCHEMA_VERSION") == 0)
        throw SetupError(address.Path + " is the database of another system: check eSRV_DB_PATH.");
    DatabaseTransaction transaction(connection);
    DatabaseStatement version(transaction, "select VERSION, DIGEST from SCHEMA_VERSION");
    version.Execute();
    if (!version.Fetch()) return {};
    return {static_cast<int>(version.Integer(0)), version.Text(1)};
}

// Programs of the last version can work with more tables and columns than they know. So this may stay when
// the rest fails, as it has to be committed before rows can be stored there.
void AddMissingParts(DatabaseConnection& connection, const Schema& schema) {
    DatabaseTransaction transaction(connection);
    const std::set<std::string> stored = StoredParts(connection);
    for (const Script& script : schema.Definitions)
        for (const std::string& sql : platform::SplitScript(script.Text))
            for (const std::string& missing : MissingParts(sql, stored)) Execute(transaction, missing);
    transaction.Commit();
}

void MoveOnce(DatabaseTransaction& transaction, const Script& upgrade) {
    DatabaseStatement taken(transaction, "select NAME from SCHEMA_UPGRADES where NAME = ?");
    taken.Execute(upgrade.Name);
    if (taken.Fetch()) return;
    for (const std::string& sql : platform::SplitScript(upgrade.Text)) Execute(transaction, sql);
    DatabaseStatement(transaction, "insert into SCHEMA_UPGRADES(NAME) values (?)").Execute(upgrade.Name);
}

// All or nothing: procedures of two versions must never work together, nor with the other's rows.
void Renew(DatabaseConnection& connection, const Schema& schema) {
    DatabaseTransaction transaction(connection);
    for (const Script& script : schema.Definitions)
        for (const std::string& sql : platform::SplitScript(script.Text))
            if (!IsKept(sql)) Execute(transaction, sql);
    for (const Script& upgrade : schema.Upgrades) MoveOnce(transaction, upgrade);
    for (const Script& seed : schema.Seeds)
        for (const std::string& sql : platform::SplitScript(seed.Text)) Execute(transaction, sql);
    DatabaseStatement(transaction,
                      "update or insert into SCHEMA_VERSION(ONLY_ROW, VERSION, DIGEST, CHANGED) "
                      "values (1, ?, ?, current_timestamp) matching (ONLY_ROW)")
        .Execute(schema.Version(), schema.Digest());
    transaction.Commit();
}

Outcome Update(const DatabaseAddress& address, const Schema& schema) {
    DatabaseConnection connection(address);
    connection.Connect();
    RefuseUnfinishedRestore(connection, address);
    // One update at a time, from whichever machine: the server itself can end where two make the same tables.
    // This row is in an empty database too, and stays as it is.
    DatabaseTransaction lock(connection);
    Execute(lock, "comment on character set NONE is 'being updated'");
    const Version stored = StoredVersion(connection, address);
    if (stored.Number > schema.Version())
        throw SetupError("The database is newer (schema " + std::to_string(stored.Number) +
                         ") than these programs (schema " + std::to_string(schema.Version()) +
                         "): install the newer programs.");
    if (stored.Number == schema.Version() && stored.Digest == schema.Digest()) return Outcome::UpToDate;
    AddMissingParts(connection, schema);
    Renew(connection, schema);
    return stored.Number > 0 ? Outcome::Updated : Outcome::Created;
}

// A file gets its name when it is complete.
Outcome SetUpFile(const DatabaseAddress& address, const Schema& schema) {
    const std::filesystem::path path = std::filesystem::absolute(address.Path);
    const FolderLock lock(path.parent_path());
    if (std::filesystem::exists(path)) return Update(address, schema);

    DatabaseAddress unfinished = address;
    unfinished.Path = path.string() + ".unfinished";
    std::error_code ignored;
    std::filesystem::remove(unfinished.Path, ignored);  // of a creation that was cut off
    try {
        platform::CreateDatabase(unfinished);
        Update(unfinished, schema);
        std::filesystem::rename(unfinished.Path, path);
    } catch (...) {
        std::filesystem::remove(unfinished.Path, ignored);
        throw;
    }
    return Outcome::Created;
}

bool IsMissing(const DatabaseError& error) {
    return std::string(error.what()).find("No such file") != std::string::npos;
}

Outcome SetUpOnServer(const DatabaseAddress& address, const Schema& schema) {
    try {
        return Update(address, schema);
    } catch (const DatabaseError& error) {
        if (!IsMissing(error)) throw;
    }
    platform::CreateDatabase(address);
    // What a failure leaves behind stays: another update may wait there, and completes it.
    return Update(address, schema);
}

}  // namespace

Outcome CreateOrUpdate(const DatabaseAddress& address, const Schema& schema) {
    try {
        return address.Server.empty() ? SetUpFile(address, schema) : SetUpOnServer(address, schema);
    } catch (const DatabaseError& error) {
        throw SetupError(FaultText(error, address));
    } catch (const std::filesystem::filesystem_error& error) {
        throw SetupError("Can't store " + address.Path + ": " + error.code().message() + ".");
    }
}

std::vector<std::string> CheckCredits(const DatabaseAddress& address) {
    try {
        DatabaseConnection connection(address);
        RefuseUnfinishedRestore(connection, address);
        StoredVersion(connection, address);  // refuses the database of another system
        DatabaseTransaction transaction(connection);
        DatabaseStatement check(transaction, "select * from CHECK_CREDITS");
        std::vector<std::string> faults;
        for (check.Execute(); check.Fetch();)
            faults.push_back(check.Text(0) + ", account " + check.Text(1) + ": holds " + check.Text(2) +
                             " credits, its transfers say " + check.Text(3));
        DatabaseStatement prizes(transaction, "select * from CHECK_PRIZES");
        for (prizes.Execute(); prizes.Fetch();)
            faults.push_back(prizes.Text(0) + ", jackpot: was paid " + prizes.Text(1) +
                             " prize(s) and is owed " + prizes.Text(2) + " cents, which its " +
                             prizes.Text(3) + " won draw(s) don't explain");
        return faults;
    } catch (const DatabaseError& error) {
        if (error.IsSchemaFault())
            throw SetupError("The database " + address.Path +
                             " is older than this program: bring it up to date with \"wheeldb update\".");
        throw SetupError(FaultText(error, address));
    }
}

}  // namespace database
