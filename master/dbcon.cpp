#include "master/dbcon.h"

#include <algorithm>
#include <climits>
#include <cstdio>
#include <exception>
#include <mutex>
#include <stdexcept>
#include <utility>

#include "framework/application.h"
#include "master/database_guard.h"
#include "platform/clock.h"
#include "platform/connection_name.h"
#include "platform/database_connection.h"
#include "platform/database_error.h"
#include "platform/database_statement.h"
#include "platform/database_transaction.h"
#include "platform/lock_patience.h"

namespace dbcon {

struct TMyData {
    TMyData(platform::DatabaseAddress address, std::string masterAddress)
        : DB(std::move(address)), FixedMasterIP(std::move(masterAddress)) {}

    std::recursive_mutex DBMutex;
    int CallerHolds = 0;      // transactions begun by StartTransaction, each keeps the mutex
    bool ReadFailed = false;  // within them: a default stands for a value that nobody knows
    bool MayReconnect = false;
    bool LacksSchema = false;
    bool PlaysGames = false;
    bool HasTwin = false;
    platform::ConnectionName Name;
    unsigned NamedConnection = 0;
    platform::DatabaseConnection DB;
    // Waiting for ever would stop the wheel; nobody keeps a row for that long.
    platform::DatabaseTransaction Transaction{
        DB, {platform::Access::Write, platform::Isolation::Snapshot, platform::Locks::Wait, 10}};
    const std::string FixedMasterIP;
    int RepairRetriesInGame = 0;
    std::string LoggedFault;
    uint32_t FaultLoggedAt = 0;  // ticks
    TDatabaseGuard Guard;
};

TMyData* pMyData = nullptr;

namespace {

constexpr int NO_CONNECTION = -3;
constexpr size_t MAX_NAME = 40;
constexpr size_t MAX_LOG_TEXT = 150;
constexpr char INSTALLED_MASTER[] = "192.168.0.254";
constexpr char TWIN_TEXT[] = "Another wheelhost plays with this database. This one waits until it has ended.";

thread_local unsigned failedReads = 0;

std::string Setting(const char* name) {
    return brix2::pApp ? brix2::pApp->GetParam(name)->AsString() : "";
}

std::string MasterIP() {
    return pMyData->FixedMasterIP.empty() ? Setting("MasterIP") : pMyData->FixedMasterIP;
}

platform::DatabaseValue TextOrNull(const std::string& text) {
    if (text.empty()) return platform::DatabaseNull{};
    return text;
}

platform::DatabaseValue NumberOrNull(std::optional<int32_t> number) {
    if (!number) return platform::DatabaseNull{};
    return int64_t{*number};
}

int32_t Limited(int64_t value) {
    return static_cast<int32_t>(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX));
}

// A prepared text that has run; its first row is fetched.
struct TQuery {
    template <class... Values>
    explicit TQuery(const char* sql, const Values&... values) : Statement(pMyData->Transaction, sql) {
        Statement.Execute(values...);
        HasRow = Statement.Columns().empty() ? false : Statement.Fetch();
    }
    int Integer(int column) const { return Limited(Statement.Integer(column)); }

    platform::DatabaseStatement Statement;
    bool HasRow = false;
};

// Another connection than the last one ends what that has left behind.
void TakeName() {
    pMyData->NamedConnection = pMyData->DB.ConnectionNumber();
    pMyData->HasTwin = !pMyData->Name.Take(pMyData->DB, "wheelhost");
    if (!pMyData->HasTwin) return;
    pMyData->DB.Disconnect();
    throw std::runtime_error(TWIN_TEXT);
}

bool IsNameMissing() {
    return pMyData->PlaysGames && pMyData->NamedConnection != pMyData->DB.ConnectionNumber();
}

// The start may have made the connection anew.
void BeginTransaction() {
    pMyData->Transaction.Start();
    if (!IsNameMissing()) return;
    pMyData->Transaction.Rollback();
    TakeName();
    pMyData->Transaction.Start();
}

enum TTransactionEnd {
    END_ALWAYS,  // also one that the caller began
    END_IF_OURS,
};

// Every attempt fails anew. The database can't take these lines, so they are of the file's own kind.
void LogFault(const std::string& reason) {
    constexpr uint32_t AGAIN_AFTER_MS = 10 * 60 * 1000;
    const uint32_t now = platform::Ticks();
    if (reason == pMyData->LoggedFault && now - pMyData->FaultLoggedAt < AGAIN_AFTER_MS) return;
    pMyData->LoggedFault = reason;
    pMyData->FaultLoggedAt = now;
    brix2::logman::WriteLog(brix2::LT_INFO, "Database: " + reason);
}

// The frame of every operation: its failure is one line and an undone transaction, never an exception.
template <class Work>
int Run(const char* operation, int failure, TTransactionEnd end, Work work) {
    std::lock_guard<std::recursive_mutex> lock(pMyData->DBMutex);
    auto& transaction = pMyData->Transaction;
    const bool leaveOpen = end == END_IF_OURS && transaction.IsStarted();
    try {
        BeginTransaction();
        const int result = work();
        if (leaveOpen) return result;
        if (result >= 0) {
            transaction.Commit();
        } else {
            transaction.Rollback();
        }
        return result;
    } catch (const std::exception& error) {
        std::printf("IBPPException %s: %s\n", operation, error.what());
        LogFault(error.what());
        const auto* fault = dynamic_cast<const platform::DatabaseError*>(&error);
        if (fault && fault->IsSchemaFault()) pMyData->LacksSchema = true;
    }
    transaction.Rollback();
    return failure;
}

// A connection that the server has dropped is made anew by whoever needs it next, but not amid a group, whose
// first half is lost. An attempt may take long: after one that fails only RepairConnection tries.
bool IsReady() {
    std::lock_guard<std::recursive_mutex> lock(pMyData->DBMutex);
    if (pMyData->DB.IsConnected()) return true;
    return pMyData->CallerHolds == 0 && std::exchange(pMyData->MayReconnect, false) && Connect() == 0;
}

// 0 when an operation may ask the database, else its result: `failure` without a console or with bad
// arguments.
int Refusal(bool argumentsAreGood, int failure) {
    if (!pMyData || !argumentsAreGood) return failure;
    return IsReady() ? 0 : NO_CONNECTION;
}

template <class Number, class Convert>
int GetParam(const char* operation, const std::string& address, const std::string& name, Number* number,
             std::string* text, std::string* caption, std::string* description, int languageId,
             Convert convert) {
    if (name.size() > MAX_NAME) return -2;
    ++failedReads;  // until there is an answer
    if (const int refusal = Refusal(true, -2)) return refusal;
    return Run(operation, -1, END_IF_OURS, [&] {
        const TQuery query(
            "select RES_NUM_VALUE, RES_STR_VALUE, RES_PARAM_CAPTION, RES_PARAM_DESCRIPTION, RESULT "
            "from GET_PARAM(?, ?, ?)",
            address, name, languageId);
        if (!query.HasRow) return -1;
        if (number && !query.Statement.IsNull(0)) *number = convert(query.Statement);
        std::string* const texts[] = {text, caption, description};
        for (int i = 0; i < 3; ++i) {
            if (texts[i] && !query.Statement.IsNull(i + 1)) *texts[i] = query.Statement.Text(i + 1);
        }
        --failedReads;
        return query.Integer(4);
    });
}

int GetIntFor(const std::string& address, const std::string& name, int32_t* number, std::string* text,
              std::string* caption, std::string* description, int languageId) {
    return GetParam("GetParamInt", address, name, number, text, caption, description, languageId,
                    [](const platform::DatabaseStatement& row) { return Limited(row.Integer(0)); });
}

int SetFor(const std::string& address, const std::string& user, const std::string& name, int32_t number,
           const std::string& text, const std::string& caption, const std::string& description,
           int languageId) {
    if (const int refusal = Refusal(name.size() <= MAX_NAME, -2)) return refusal;
    for (platform::LockPatience patience;; patience.Wait()) {
        bool conflict = false;
        const int result = Run("SetParamInt", -1, END_ALWAYS, [&] {
            try {
                const TQuery query("select RESULT from SET_PARAM(?, ?, ?, ?, ?, ?, ?, ?)", address, user,
                                   name, TextOrNull(caption), TextOrNull(description), languageId, number,
                                   TextOrNull(text));
                const int answer = query.HasRow ? query.Integer(0) : -1;
                if (answer < 0) std::printf("Transaction error for: SET_PARAM of %s\n", name.c_str());
                return answer;
            } catch (const platform::DatabaseError& error) {
                conflict = error.IsLockConflict() && !patience.IsOver();
                if (!conflict) throw;
                std::puts("deadlock detected, waiting..");
                return -1;
            }
        });
        if (!conflict) return result;
    }
}

int ReadOrAddFor(const std::string& address, const std::string& name, int32_t* number, std::string* text,
                 int32_t numberDefault, const std::string& textDefault, const std::string& caption,
                 const std::string& description, int languageId) {
    if (number) *number = numberDefault;
    if (text) *text = textDefault;
    // Only the database itself may say that a parameter is missing: a passing fault must not cost an operator
    // his setting.
    bool isMissing = false;
    if (pMyData && IsReady() && name.size() <= MAX_NAME) {
        std::string stored;
        const int result = Run("GetParamInt", -2, END_IF_OURS, [&] {
            const TQuery query("select RES_NUM_VALUE, RES_STR_VALUE, RESULT from GET_PARAM(?, ?, ?)", address,
                               name, 0);
            isMissing = query.HasRow && query.Integer(2) < 0;
            if (isMissing || !query.HasRow) return 0;
            if (number && !query.Statement.IsNull(0)) *number = query.Integer(0);
            if (text && !query.Statement.IsNull(1)) *text = query.Statement.Text(1);
            return 0;
        });
        if (result < 0) isMissing = false;
        if (result == 0 && !isMissing) return 0;
    }
    if (isMissing) {
        SetFor(address, "DEFAULT", name, numberDefault, textDefault, caption, description, languageId);
        std::printf("Adding '%s=%d,%s' in database for client ip %s.\n", name.c_str(), numberDefault,
                    textDefault.c_str(), address.c_str());
    } else {
        std::printf("Can not read '%s' from database, taking %d,%s.\n", name.c_str(), numberDefault,
                    textDefault.c_str());
        ++failedReads;
        if (pMyData) pMyData->ReadFailed = true;
    }
    return 0;
}

std::string Shortened(const std::string& text, size_t length) {
    if (text.size() <= length) return text;
    while (length > 0 && (text[length] & 0xC0) == 0x80) --length;  // never half a letter
    return text.substr(0, length);
}

int InitConsole(const std::string& fixedAddress, const std::string& accessModeAddress,
                const std::string& server, const std::string& path) {
    try {
        std::puts("DBConsole init...");
        platform::DatabaseAddress address{server, path, Setting("DBUser"), Setting("DBPass")};
        pMyData = new TMyData(address, fixedAddress);
        if (Connect() != 0) {
            std::puts("DBConsole connect error. Exiting...");
            delete pMyData;
            pMyData = nullptr;
            return -2;
        }
        int32_t accessMode = 0;
        ReadOrAddFor(accessModeAddress, "DB_ACCESS_MODE", &accessMode, nullptr, 0, "0", "DB Access Mode",
                     "Acess to db, 0-sync(slow,reliable), 1-async when power ok(fast,semi-reliable), "
                     "2-async allways(fast, not-reliable)",
                     11);
        pMyData->Guard.Start(address, accessMode);
        std::puts("DONE. DBConsole initialized.");
        return 0;
    } catch (const std::exception&) {
        std::puts("DBConsole EXCEPTION cought. Exiting...");
        return -3;
    }
}

template <class End>
int EndTransaction(const char* operation, End end) {
    if (!pMyData) return -2;
    std::lock_guard<std::recursive_mutex> lock(pMyData->DBMutex);
    int result = !IsConnected() ? NO_CONNECTION : pMyData->ReadFailed ? -4 : 0;
    try {
        end(pMyData->Transaction);
    } catch (const std::exception& error) {
        std::printf("DBCON:%s IBPP:EXCEPTION %s\n", operation, error.what());
        LogFault(error.what());
        pMyData->Transaction.Rollback();
        if (result == 0) result = -4;
    }
    // Also when the connection broke in between: the other threads wait for this.
    if (pMyData->CallerHolds > 0) {
        --pMyData->CallerHolds;
        pMyData->DBMutex.unlock();
    }
    return result;
}

}  // namespace

int Init(const std::string& server, const std::string& path) {
    if (path.empty()) return -1;
    return InitConsole("", INSTALLED_MASTER, server, path);
}

int Init(const std::string& masterAddress, const std::string& server, const std::string& path) {
    if (masterAddress.empty() || path.empty()) return -1;
    return InitConsole(masterAddress, masterAddress, server, path);
}

int Destroy() {
    if (!pMyData) return -1;
    pMyData->Guard.Stop();
    delete pMyData;
    pMyData = nullptr;
    return 0;
}

int TakeGames() {
    if (!pMyData) return -1;
    std::lock_guard<std::recursive_mutex> lock(pMyData->DBMutex);
    pMyData->PlaysGames = true;
    Disconnect();
    return Connect() == 0 ? 0 : -1;
}

int Connect() {
    if (!pMyData) return -1;
    std::lock_guard<std::recursive_mutex> lock(pMyData->DBMutex);
    if (pMyData->DB.IsConnected()) return 1;
    const auto& address = pMyData->DB.Address();
    std::printf("Connecting to database %s on server %s...\n", address.Path.c_str(), address.Server.c_str());
    try {
        pMyData->DB.Connect();
        if (IsNameMissing()) TakeName();
        pMyData->MayReconnect = true;
        pMyData->LacksSchema = false;
        std::puts("DB connected successfuly.");
        return 0;
    } catch (const platform::DatabaseError& error) {
        std::printf("IBPP:SQLEXCEPTION %s\n", error.what());
        LogFault(error.what());
    } catch (const std::exception& error) {
        std::printf("IBPP:EXCEPTION %s\n", error.what());
    }
    return -1;
}

int Disconnect() {
    if (!pMyData) return -1;
    std::lock_guard<std::recursive_mutex> lock(pMyData->DBMutex);
    pMyData->DB.Disconnect();
    pMyData->MayReconnect = false;
    return 0;
}

bool IsConnected() {
    if (!pMyData) return false;
    std::lock_guard<std::recursive_mutex> lock(pMyData->DBMutex);
    return pMyData->DB.IsConnected();
}

unsigned AnsweringConnection() {
    constexpr uint32_t AT_ONCE_MS = 1000;
    if (!pMyData) return 0;
    const uint32_t asked = platform::Ticks();
    std::lock_guard<std::recursive_mutex> lock(pMyData->DBMutex);  // another thread may wait for an answer
    if (!IsReady()) return 0;
    const int result = Run("AnsweringConnection", -1, END_IF_OURS, [&] {
        const TQuery query("select 1 from RDB$DATABASE");
        return query.Integer(0);
    });
    return result > 0 && platform::Ticks() - asked < AT_ONCE_MS ? pMyData->DB.ConnectionNumber() : 0;
}

int RepairConnection() {
    if (!pMyData) return -4;
    std::lock_guard<std::recursive_mutex> lock(pMyData->DBMutex);
    ++pMyData->RepairRetriesInGame;
    Disconnect();
    if (Connect() < 0) return NO_CONNECTION;
    if (pMyData->RepairRetriesInGame <= 2) ServiceDatabase();
    return 0;
}

std::string SchemaAdvice() {
    if (!pMyData) return "";
    std::lock_guard<std::recursive_mutex> lock(pMyData->DBMutex);
    if (pMyData->HasTwin) return TWIN_TEXT;
    if (!pMyData->LacksSchema) return "";
    return "The database is older than this program: bring it up to date with \"wheeldb update\".";
}

int ServiceDatabase() {
    if (const int refusal = Refusal(true, -4)) return refusal;
    return Run("DB_SERVICE", -1, END_ALWAYS, [] {
        const TQuery query("execute procedure DB_SERVICE");
        return 0;
    });
}

int StartTransaction() {
    if (!pMyData) return -2;
    pMyData->DBMutex.lock();
    if (!IsReady()) {
        pMyData->DBMutex.unlock();
        return NO_CONNECTION;
    }
    if (pMyData->CallerHolds++ == 0) pMyData->ReadFailed = false;
    try {
        BeginTransaction();
    } catch (const std::exception& error) {
        // The caller's first statement tries again.
        std::printf("DBCON:TrStart IBPP:EXCEPTION %s\n", error.what());
    }
    return 0;
}

int CommitTransaction() {
    return EndTransaction("Commit", [](platform::DatabaseTransaction& transaction) { transaction.Commit(); });
}

int RollbackTransaction() {
    return EndTransaction("RollBack",
                          [](platform::DatabaseTransaction& transaction) { transaction.Rollback(); });
}

TReading::TReading() : failedBefore(failedReads) {}

bool TReading::HasFailed() const {
    return failedReads != failedBefore;
}

int GetParamInt(const std::string& name, int32_t* number, std::string* text, std::string* caption,
                std::string* description, int languageId) {
    if (!pMyData) return -2;
    return GetIntFor(MasterIP(), name, number, text, caption, description, languageId);
}

int GetParamFloat(const std::string& name, double* number, std::string* text, std::string* caption,
                  std::string* description, int languageId) {
    if (!pMyData) return -2;
    return GetParam("GetParamFloat", MasterIP(), name, number, text, caption, description, languageId,
                    [](const platform::DatabaseStatement& row) { return row.Double(0); });
}

int SetParamInt(const std::string& user, const std::string& name, int32_t number, const std::string& text,
                const std::string& caption, const std::string& description, int languageId) {
    if (!pMyData) return -2;
    return SetFor(MasterIP(), user, name, number, text, caption, description, languageId);
}

int ReadOrAddParam(const std::string& name, int32_t* number, std::string* text, int32_t numberDefault,
                   const std::string& textDefault, const std::string& caption, const std::string& description,
                   int languageId) {
    return ReadOrAddFor(pMyData ? MasterIP() : "", name, number, text, numberDefault, textDefault, caption,
                        description, languageId);
}

int ReadOrAddParamForClient(const std::string& address, const std::string& name, int32_t* number,
                            std::string* text, int32_t numberDefault, const std::string& textDefault,
                            const std::string& caption, const std::string& description, int languageId) {
    return ReadOrAddFor(address, name, number, text, numberDefault, textDefault, caption, description,
                        languageId);
}

int OpenGame(int32_t* gameId) {
    if (const int refusal = Refusal(gameId != nullptr, -3)) return refusal;
    return Run("OpenGame", -4, END_ALWAYS, [&] {
        const TQuery query("select RES_GAME_ID, RESULT from SRV_OPEN_GAME(?)", MasterIP());
        if (!query.HasRow || query.Integer(0) <= 0) return -4;
        if (query.Integer(1) != 0) return -std::abs(query.Integer(1));
        *gameId = query.Integer(0);
        pMyData->RepairRetriesInGame = 0;
        return 0;
    });
}

int CloseGame(int32_t gameId) {
    if (const int refusal = Refusal(true, -4)) return refusal;
    return Run("CloseGame", -5, END_ALWAYS, [&] {
        const TQuery query("select RESULT from SRV_CLOSE_GAME(?, ?)", MasterIP(), gameId);
        return query.HasRow ? query.Integer(0) : -5;
    });
}

int SaveGameState(int32_t gameId, int state, int winNumber, const std::string& text,
                  std::optional<int32_t> closeInMs) {
    if (Refusal(true, FAILED_TO_SAVE) != 0) return FAILED_TO_SAVE;
    return Run("SaveGameState", FAILED_TO_SAVE, END_ALWAYS, [&] {
        const TQuery query("select RESULT from SRV_SAVE_STATE(?, ?, ?, ?, ?, ?)", MasterIP(), gameId, state,
                           winNumber, TextOrNull(text), NumberOrNull(closeInMs));
        return query.HasRow ? query.Integer(0) : FAILED_TO_SAVE;
    });
}

int SaveLuckyNumber(int32_t gameId, int16_t* luckyNumber) {
    if (Refusal(true, FAILED_TO_SAVE) != 0) return FAILED_TO_SAVE;
    return Run("SaveLuckyNumber", FAILED_TO_SAVE, END_ALWAYS, [&] {
        const TQuery query("select RES_LUCKY_NUMBER from SRV_LUCKY_NUMBER(?, ?)", gameId, *luckyNumber);
        if (!query.HasRow) return UNKNOWN_GAME;
        *luckyNumber = static_cast<int16_t>(query.Integer(0));
        return 0;
    });
}

int GetJackpotOutcome(int32_t gameId, int* luckyNumber) {
    if (const int refusal = Refusal(true, -4)) return refusal;
    return Run("GetJackpotOutcome", -5, END_ALWAYS, [&] {
        const TQuery query(
            "select iif(WIN_NUMBER = LUCKY_NUMBER, LUCKY_NUMBER, -1) "
            "from GAME_PHASE_DATA where GAME_ID = ? and WIN_NUMBER is not null",
            gameId);
        if (!query.HasRow) return NO_GAME;
        *luckyNumber = query.Integer(0);
        return 0;
    });
}

int GetLastGame(TLastGame& game) {
    if (const int refusal = Refusal(true, -4)) return refusal;
    return Run("GetLastGame", -5, END_ALWAYS, [&] {
        const TQuery query(
            "select RES_GAME_ID, RES_STATE, RES_PHASE, RES_WIN_NUM, RESULT "
            "from SRV_LAST_GAME(?)",
            MasterIP());
        if (!query.HasRow || query.Integer(4) < 0) return NO_GAME;
        game = {query.Integer(0), query.Integer(1), query.Integer(2), query.Integer(3)};
        return 0;
    });
}

int GetBetSavingSeconds() {
    if (const int refusal = Refusal(true, -4)) return refusal;
    return Run("GetBetSavingSeconds", -5, END_IF_OURS, [&] {
        const TQuery query("select RES_SECONDS from SRV_BET_SAVING_TIME(?)", MasterIP());
        return query.HasRow ? query.Integer(0) : -5;
    });
}

int CountClientsInGame(int32_t gameId, bool withCreditOnly) {
    if (const int refusal = Refusal(true, -4)) return refusal;
    return Run("CountClientsInGame", -5, END_ALWAYS, [&] {
        const TQuery query("select RES_CLIENTS, RES_CLIENTS_WITH_CREDIT from SRV_C_C_IN_GAME(?, ?)",
                           MasterIP(), gameId);
        return query.HasRow ? query.Integer(withCreditOnly ? 1 : 0) : -5;
    });
}

int CountStakes(int32_t gameId) {
    if (const int refusal = Refusal(true, -4)) return refusal;
    return Run("CountStakes", -5, END_IF_OURS, [&] {
        return TQuery("select count(*) from BETS_HISTORY where GAME_ID = ?", gameId).Integer(0);
    });
}

int GetWinNumberHistory(uint8_t* numbers, int count) {
    std::fill_n(numbers, std::max(count, 0), static_cast<uint8_t>(255));
    if (const int refusal = Refusal(true, -2)) return refusal;
    return Run("GetWinNumberHistory", -1, END_ALWAYS, [&] {
        TQuery query("select RES_WIN_NUM from C_WIN_NUM_HIST2(?, ?)", count, MasterIP());
        bool hasRow = query.HasRow;
        for (int i = 0; i < count && hasRow; ++i, hasRow = query.Statement.Fetch()) {
            numbers[i] = static_cast<uint8_t>(query.Integer(0));
        }
        return 0;
    });
}

int GetProfit(int days, int64_t* credits) {
    if (const int refusal = Refusal(credits != nullptr, -4)) return refusal;
    return Run("GetProfit", -5, END_IF_OURS, [&] {
        const TQuery query("select RES_PROFIT_CRE from SRV_PROFIT(?, ?)", MasterIP(), days);
        *credits = query.HasRow ? query.Statement.Integer(0) : 0;
        return 0;
    });
}

int WriteLog(uint32_t gameId, uint32_t type, const std::string& message) {
    if (const int refusal = Refusal(true, -2)) return refusal;
    return Run("WRITE_LOG", -1, END_IF_OURS, [&] {
        const TQuery query("execute procedure WRITE_LOG(?, ?, ?, ?)", MasterIP(), gameId, type,
                           Shortened(message, MAX_LOG_TEXT));
        return 0;
    });
}

int RegisterInstance(const std::string& hardwareAddress, const std::string& version,
                     const std::string& status, TInstance* instance) {
    if (const int refusal = Refusal(true, -4)) return refusal;
    return Run("RegisterInstance", -5, END_ALWAYS, [&] {
        const TQuery query(
            "select RES_MASTER_IP, RES_ROULETTE_IP, RES_NAME, RESULT from SRV_INSTANCE(?, ?, ?)",
            hardwareAddress, version, status);
        if (!query.HasRow) return -5;
        if (instance) *instance = {query.Statement.Text(0), query.Statement.Text(1), query.Statement.Text(2)};
        return query.Integer(3);
    });
}

std::string itoa(int64_t value, int base) {
    if (base < 2 || base > 16) return "";
    std::string digits;
    uint64_t rest = value < 0 ? 0 - static_cast<uint64_t>(value) : static_cast<uint64_t>(value);
    do {
        digits.insert(digits.begin(), "0123456789abcdef"[rest % static_cast<uint64_t>(base)]);
        rest /= static_cast<uint64_t>(base);
    } while (rest != 0);
    return value < 0 ? "-" + digits : digits;
}

}  // namespace dbcon
