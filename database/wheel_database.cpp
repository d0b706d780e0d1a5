#include "database/wheel_database.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <set>
#include <sstream>

#include "database/fault_text.h"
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

// The names of all tables, indexes and sequences: they share no name.
std::set<std::string> StoredObjects(DatabaseConnection& connection) {
    DatabaseTransaction transaction(connection);
    DatabaseStatement names(
        transaction,
        "select trim(RDB$RELATION_NAME) from RDB$RELATIONS where RDB$SYSTEM_FLAG = 0 union "
        "select trim(RDB$INDEX_NAME) from RDB$INDICES where RDB$SYSTEM_FLAG = 0 union "
        "select trim(RDB$GENERATOR_NAME) from RDB$GENERATORS where RDB$SYSTEM_FLAG = 0");
    std::set<std::string> found;
    for (names.Execute(); names.Fetch();) found.insert(names.Text(0));
    return found;
}

// The name in "create table NAME", "create unique descending index NAME" and "create sequence NAME"; empty
// for everything that can be repeated.
std::string CreatedOnce(const std::string& sql) {
    std::istringstream words(sql);
    std::string word, name;
    words >> word;
    if (word != "create") return "";
    while (words >> word && (word == "unique" || word == "descending")) {
    }
    if (word != "table" && word != "index" && word != "sequence") return "";
    words >> name;
    return name.substr(0, name.find('('));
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
    const std::set<std::string> objects = StoredObjects(connection);
    if (objects.empty()) return {};
    if (objects.count("SCHEMA_VERSION") == 0)
        throw SetupError(address.Path + " is the database of another system: check eSRV_DB_PATH.");
    DatabaseTransaction transaction(connection);
    DatabaseStatement version(transaction, "select VERSION, DIGEST from SCHEMA_VERSION");
    version.Execute();
    if (!version.Fetch()) return {};
    return {static_cast<int>(version.Integer(0)), version.Text(1)};
}

std::string StoreVersion(int version, const std::string& digest) {
    return "update or insert into SCHEMA_VERSION(ONLY_ROW, VERSION, DIGEST, CHANGED) values (1, " +
           std::to_string(version) + ", '" + digest + "', current_timestamp) matching (ONLY_ROW)";
}

void Upgrade(DatabaseConnection& connection, const Schema& schema, int from) {
    for (const Script& step : schema.Upgrades) {
        const int number = UpgradeNumber(step);
        if (number <= from) continue;
        DatabaseTransaction transaction(connection);
        for (const std::string& sql : platform::SplitScript(step.Text)) Execute(transaction, sql);
        Execute(transaction, StoreVersion(number, ""));
        transaction.Commit();
    }
}

// All or nothing: procedures of two versions must never work together.
void Define(DatabaseConnection& connection, const Schema& schema) {
    const std::set<std::string> objects = StoredObjects(connection);
    DatabaseTransaction transaction(connection);
    for (const Script& script : schema.Definitions)
        for (const std::string& sql : platform::SplitScript(script.Text))
            if (objects.count(CreatedOnce(sql)) == 0) Execute(transaction, sql);
    transaction.Commit();
}

void Fill(DatabaseConnection& connection, const Schema& schema) {
    DatabaseTransaction transaction(connection);
    for (const Script& seed : schema.Seeds)
        for (const std::string& sql : platform::SplitScript(seed.Text)) Execute(transaction, sql);
    Execute(transaction, StoreVersion(schema.Version(), schema.Digest()));
    transaction.Commit();
}

Outcome Update(const DatabaseAddress& address, const Schema& schema) {
    DatabaseConnection connection(address);
    connection.Connect();
    RefuseUnfinishedRestore(connection, address);
    const Version stored = StoredVersion(connection, address);
    if (stored.Number > schema.Version())
        throw SetupError("The database is newer (schema " + std::to_string(stored.Number) +
                         ") than these programs (schema " + std::to_string(schema.Version()) +
                         "): install the newer programs.");
    if (stored.Number == schema.Version() && stored.Digest == schema.Digest()) return Outcome::UpToDate;
    if (stored.Number > 0) Upgrade(connection, schema, stored.Number);
    Define(connection, schema);
    Fill(connection, schema);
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
    try {
        return Update(address, schema);
    } catch (...) {
        try {
            platform::DropDatabase(address);
        } catch (const DatabaseError&) {  // the first failure is the one to tell
        }
        throw;
    }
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
