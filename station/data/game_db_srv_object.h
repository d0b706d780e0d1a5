#pragma once

#include <memory>
#include <unordered_map>

#include "platform/connection_name.h"
#include "platform/database_connection.h"
#include "platform/database_error.h"
#include "platform/database_statement.h"
#include "platform/database_transaction.h"
#include "station/data/game_db_srv.h"
#include "station/data/reconnect_pause.h"

class TBets;
class TGameClient;

// One of the questions at the close of bets.
inline const std::string JACKPOT_BET = "execute procedure J_BET(?, ?, ?, ?, ?, ?)";

class TGameDBSrvObject : public TGameDBSrv {
public:
    TGameDBSrvObject();
    ~TGameDBSrvObject() override;

    int Load(void* data) override;
    int Unload() override;

    int DBConnect(const std::string& server, const std::string& path, const std::string& user,
                  const std::string& password) override;
    int DBDisconnect() override;
    bool isConnected() override;

    int InTransaction(const std::function<int()>& steps) override;
    void StartTransaction() override;
    int CommitTransaction(bool force = false) override;
    void RollbackTransaction(bool force = false) override;
    bool IsTransactionStarted() override;
    bool SQLExecute(const std::string& sql, const Values& values = {}) override;

    int GetWinNumberForGame(int64_t gameId) override;
    int GetWinCreditForGame(const std::string& clientIP, int64_t gameId) override;
    int IsClientInGame(const std::string& clientIP) override;
    int RegisterClient(const std::string& clientIP, int64_t gameId, int64_t credits, int langId) override;
    int UnregisterClient(const std::string& clientIP, int64_t gameId) override;
    int SaveClientBets(const std::string& clientIP, int64_t gameId, TClosingBets& bets) override;
    int RestoreClientBets(const std::string& clientIP, int64_t gameId, int64_t* creditsOnTable,
                          int64_t* betSum) override;
    int HasClientBets(const std::string& clientIP, int64_t gameId) override;
    int SettleClientBets(const std::string& clientIP, int64_t gameId) override;
    int EraseClientBets(const std::string& clientIP, int64_t gameId, int tooLateSeconds) override;
    int LoadWinNums(int count) override;
    int LoadHotCold(int count) override;

    int ClientMoneyIN(const std::string& clientIP, int64_t gameId, int conversionId, double moneyValue,
                      int confirm, int64_t* creditValue) override;
    int ConfirmMoneyIN(int64_t moneyId, int64_t* creditValue) override;
    int VoidMoneyIN(int64_t moneyId) override;
    int GetNewestMoneyId() override;
    int FindUnconfirmedMoneyIN(const std::string& clientIP, int conversionId, int64_t afterId) override;
    std::optional<EMoneyRecord> GetMoneyRecord(int64_t moneyId, int conversionId, const std::string& clientIP,
                                               const std::string& formerIP) override;
    int TakeOverMoneyIN(int64_t moneyId, const std::string& clientIP) override;
    std::optional<std::map<int, double>> GetMoneyWorth(int firstId, int lastId) override;
    double ClientMoneyOut(const std::string& clientIP, int64_t gameId, int conversionId, int64_t creditValue,
                          int creditType) override;
    int ClientMoneyOutBack(const std::string& clientIP, int64_t gameId, int conversionId,
                           int64_t creditValue) override;
    int ClientCreditTransfer(const std::string& text, int64_t gameId, const std::string& fromIP,
                             const std::string& toIP, int64_t credits, int creditType) override;
    int GetCounter(const std::string& clientIP, int counterIndex, int64_t* value, std::string* date) override;
    std::optional<std::map<int, int64_t>> GetTotals(const std::string& clientIP) override;
    int IncCounter(const std::string& clientIP, int counterIndex, int64_t value) override;
    int DecCounter(const std::string& clientIP, int counterIndex, int64_t value, bool flag) override;
    int ResetCounter(const std::string& clientIP, int counterIndex) override;
    int64_t OrderPayout(const std::string& clientIP, const std::string& orderedBy) override;
    int TakePayoutOrder(const std::string& clientIP, int64_t id) override;
    int BookPayoutOrder(const std::string& clientIP, int64_t id, int64_t cents) override;
    int EndPayoutOrder(const std::string& clientIP, int64_t id, TPayoutOrder::TState state) override;
    std::optional<TPayoutOrder> GetPayoutOrder(const std::string& clientIP) override;
    int TellPayoutOrder(int64_t id, const std::string& station) override;
    int GetGlobalCreditStatus() override;
    bool IsMachineRamCleared() override;

    std::optional<std::map<std::string, TParamAnswer>> ReadParams(const std::string& clientIP,
                                                                  const std::string& pattern) override;
    int ReadOrAddParamPS(const std::string& clientIP, const std::string& name, int64_t* number,
                         std::string* text, int64_t defaultNumber, const char* defaultText,
                         const char* caption, const char* description, int langId) override;
    int _GetParamForIP(const std::string& clientIP, const std::string& name, int64_t* number,
                       std::string* text, std::string* caption, std::string* description,
                       int langId) override;
    int _SetParam(const std::string& clientIP, const std::string& user, const std::string& name,
                  std::optional<int64_t> number, const char* text, const char* caption,
                  const char* description, int langId, bool logChange) override;
    int DeleteKey(const std::string& pattern) override;

    int WriteLog(const std::string& clientIP, int64_t gameId, uint32_t logType,
                 const std::string& message) override;
    int LoadLangDesc(TLangMessages* target) override;
    int LoadLangMsgs(int langId, TLangMessages* target) override;
    int tmpInsertLangMessage(int messageId, const std::string& text) override;
    int MiniGameHistoryInsert(const std::string& clientIP, int64_t gameId, int64_t betCredits,
                              int64_t winCredits, const std::string& description) override;

    int jReset(const std::string& jackpot, std::string& description) override;
    int jSetToValue(const std::string& jackpot, int64_t cents, std::string& description) override;
    int jOnOff(const std::string& jackpot, int enabled, std::string& description) override;
    int jGamble(const std::string& jackpot, const std::string& client, int forceWinLoose, int luckyNumber,
                TOwedPrize& prize, std::string& description) override;
    int jBet(const std::string& jackpot, const std::string& client, const TJackpotBet& bet,
             std::string& description) override;
    int jTakeBack(const std::string& jackpot, const std::string& client, int gameId) override;
    std::optional<TJackpotEntry> jGetEntry(const std::string& jackpot, const std::string& client) override;
    int jGetStatus(const std::string& jackpot, int64_t& potCents, std::string& status, int64_t& clientsIn,
                   int64_t& clientsOut, int64_t& clientsWin, int64_t& clientsTimeout,
                   std::string& description) override;
    int jAddToPot(const std::string& jackpot, int64_t currentPotCents, int64_t reloadPotCents,
                  std::string& description) override;
    std::optional<TJackpotGame> jGetGame(const std::string& clientIP, int gameId) override;
    std::optional<TOwedPrize> jGetOwed(const std::string& clientIP) override;
    int jSetOwed(const std::string& clientIP, TOwedPrize prize, bool isDrawnElsewhere) override;

    // While a station starts it asks for hundreds of parameters, and on a slow line that takes minutes. In
    // between, one question has answered them; what is missing or has changed is still asked for.
    void KeepParams();
    void ForgetParams() { keptParams.clear(); }

private:
    // What a failed statement does to the group it stands in.
    enum class Weight {
        Essential,   // fails it: the rest of the group makes no sense without this change
        Shared,      // the same, and the row may be one that another station has just added: worth repeating
        Incidental,  // nothing: reads, log lines, texts and defaults
    };
    using Take = std::function<void(platform::DatabaseStatement&)>;

    // Runs one text of ours and lets `take` read the answer, joined or in a transaction of its own; false
    // when it failed. `take` runs again when the transaction is repeated.
    bool Run(Weight weight, const std::string& sql, const Values& values, const Take& take = nullptr);
    // The whole number that a procedure answers, else -4.
    int Ask(Weight weight, const std::string& sql, const Values& values);
    // For a change without an answer of its own: 0, or RET_TRANSACTION_ERROR.
    int Change(Weight weight, const std::string& sql, const Values& values);
    // Runs a text that moves money; it selects current_transaction last. `take` gets the fetched row.
    bool Book(const std::string& sql, const Values& values, const Take& take);
    int AskJackpot(const std::string& sql, const Values& values, std::string& description,
                   const Take& take = nullptr);
    int LoadNumbers(const std::string& sql, int count);
    int SetParam(Weight weight, const std::string& clientIP, const std::string& user, const std::string& name,
                 std::optional<int64_t> number, const char* text, const char* caption,
                 const char* description, int langId);

    platform::DatabaseStatement& Prepared(const std::string& sql);
    bool Execute(Weight weight, platform::DatabaseStatement& statement, const std::string& sql,
                 const Values& values, const Take& take);
    bool SendCounts();
    bool EndTransaction(bool commit);
    bool Commit();
    bool WasBooked();
    void CheckSchema();
    void EndEarlierConnection();
    void PrepareCloseOfBets();
    void GiveWayToTwin();

    int RefuseLateBets(int64_t gameId, int tooLateSeconds);  // 0 when they are in time
    void LogLateness(int64_t gameId);

    platform::DatabaseConnection connection;
    platform::DatabaseTransaction transaction;
    // Texts of ours are prepared once; they stay so for the connection's life.
    std::unordered_map<std::string, std::unique_ptr<platform::DatabaseStatement>> prepared;

    std::map<std::string, TParamAnswer> keptParams;  // of this station

    int transactionDepth = 0;
    bool groupFailed = false;
    bool worthRepeating = false;
    bool committedTooLate = false;
    std::string counts;  // of the open group, not sent yet: "counter,amount;"
    std::string countsOf;
    int64_t bookingTransaction = 0;  // its number in the database, once it has moved money
    unsigned knownConnection = 0;
    platform::ConnectionName connectionName;
    ReconnectPause reconnectPause;

    TBets* pBets = nullptr;
    TGameClient* pGameClient = nullptr;
};
