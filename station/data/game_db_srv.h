#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "framework/app_module.h"
#include "platform/database_value.h"
#include "station/data/transaction_listener.h"

class TLangMessages;

// What the database said about a parameter. One that is missing or was not answered reads as 0 and "".
struct TParamAnswer {
    bool Answered = false;  // if not, keep the last good value and ask again
    bool Found = false;
    int64_t Number = 0;
    std::string Text;
};

// A jackpot that was won and is not paid yet.
struct TOwedPrize {
    int64_t Cents = 0;
    int GameId = 0;  // which has won it
};

// What plays for the jackpot with a station's bets.
struct TJackpotBet {
    int GameId = 0;
    int64_t Cents = 0;
    std::optional<std::string> Numbers;  // " 5 17 ": where enough is bet to win; none: left to chance
    int64_t CreditCents = 1;             // prizes are whole credits
};

// A bet that is still to be drawn, or a prize that waits.
struct TJackpotEntry {
    int GameId = 0;  // 0: there is neither
    bool IsWon = false;
    int PaidGameId = 0;  // which won the last prize that was handed out
};

struct TJackpotGame {
    bool HasStake = false;           // the station's; one that was given back doesn't play
    std::optional<int> Number;       // once it has come
    std::optional<int> LuckyNumber;  // -1: it doesn't play for the jackpot; none: nobody has stored it
};

// What a station stores when bets close, and what the database says to it.
struct TClosingBets {
    int64_t Cashable = 0;  // the stake, by account
    int64_t Playable = 0;
    int TooLateSeconds = 0;   // after the close; 0: never asked
    bool WasCutOff = false;   // then bets that are stored already may play for a twin
    int RefusedAccount = 0;   // the account that doesn't have its part
    int64_t ClosedMsAgo = 0;  // by the database's clock, when they are late
};

enum class EMoneyRecord { Missing, Unconfirmed, Confirmed };

// What an attendant at one station has ordered another to pay out. Once it has ended nothing changes any
// more.
struct TPayoutOrder {
    enum TState {
        ORDERED = 0,
        TAKEN = 1,
        DONE = 2,       // all that was to be paid by hand is booked
        LEFT = 3,       // to the station's own devices and its own attendant
        WITHDRAWN = 4,  // by whoever ordered it, or by the time that has passed
        PAID_THERE = 5  // by one of them
    };
    int64_t Id = 0;  // 0: there was none
    TState State = ORDERED;
    int64_t PaidCents = 0;  // booked as paid by hand, for this order
    std::string OrderedBy;  // the station's address
    std::string OrderTime;
    bool IsUntold = false;  // money was booked, and no attendant was told to hand it over

    bool HasEnded() const { return State >= DONE; }
};

// The station's service over the wheel's database, module "GameDBSrv1".
//
// Every operation runs in a transaction of its own, or joins the one that its caller has started. What
// answers a number gives -4 when the database didn't answer, and below 0 nothing has happened. Main thread
// only.
//
// Money moves in groups:
//
//     const int result = pDBSrv->InTransaction([&] {
//         if (pDBSrv->ClientCreditTransfer("Roulette", game, station, wheel, credits, 11) != 0) return -1;
//         return pCounterSystem->IncrementBetsCounters(credits);
//     });
class TGameDBSrv : public brix2::TAppModule {
public:
    using Values = std::vector<platform::DatabaseValue>;

    std::vector<int> WinNumbers;   // what LoadWinNums or LoadHotCold loaded last
    int NewestWinNumberGame = 0;   // the newest game that they were taken from
    unsigned Unanswered = 0;       // questions; a station that misses an answer in its start begins anew
    unsigned ConnectionsMade = 0;  // grows when one was lost, also if nobody saw it missing
    bool HasTwin = false;          // another station runs under this one's number, and it plays
    std::set<TTransactionListener*> TransactionListeners;  // from their Load to their Unload

    // Used by Load and by every later reconnect; what is empty comes from the application's parameters.
    std::string DBSRVIP;
    std::string DBFileName;
    std::string DBUName;
    std::string DBPassword;
    // Unique among all who use that database: a new connection ends the older ones of its name. Empty: the
    // station's address, which is unique at its own wheel only.
    std::string ConnectionName;

    // 0, -2 refused by the database, -4 any other failure.
    virtual int DBConnect(const std::string& server, const std::string& path, const std::string& user,
                          const std::string& password) = 0;
    virtual int DBDisconnect() = 0;
    virtual bool isConnected() = 0;

    // --- Transactions: write access, a snapshot, no waiting for rows that others hold.

    // Runs the steps as one group: all of them happen, or none. Their answer comes back; below 0 rolls back.
    // When another program held a row, the whole group runs again with a new snapshot, so steps start from
    // values that they read inside, and the program's own state changes only after the answer. Groups may
    // stand in groups.
    virtual int InTransaction(const std::function<int()>& steps) = 0;

    // The same by hand, without the repetition. Start and end come in pairs; only the outermost end counts.
    // An inner rollback, or a change that failed, fails the whole group: what follows in it answers -4.
    virtual void StartTransaction() = 0;
    // 0, or when nothing of the group has happened RET_TRANSACTION_ERROR or TOO_LATE. Forced: ends it at any
    // depth.
    virtual int CommitTransaction(bool force = false) = 0;
    virtual void RollbackTransaction(bool force = false) = 0;
    virtual bool IsTransactionStarted() = 0;

    // One statement without a result; "?" stand for the values.
    virtual bool SQLExecute(const std::string& sql, const Values& values = {}) = 0;

    // --- Games and stored bets

    virtual int GetWinNumberForGame(int64_t gameId) = 0;  // 0 to 36, 37 for "00", -1 none yet
    // The credits already won back from the wheel in that game, always this station's.
    virtual int GetWinCreditForGame(const std::string& clientIP, int64_t gameId) = 0;
    virtual int IsClientInGame(const std::string& clientIP) = 0;  // the game's id, 0 in none
    virtual int RegisterClient(const std::string& clientIP, int64_t gameId, int64_t credits, int langId) = 0;
    virtual int UnregisterClient(const std::string& clientIP, int64_t gameId) = 0;
    // Takes the stake to the wheel and stores the grid of "Bets1". A transaction that does no more, whatever
    // it has counted before, costs four answers of the database. TOO_LATE may also be the answer to its
    // commit.
    static constexpr int TOO_LATE = -5;
    static constexpr int OTHERS_ARE_STORED = -6;
    virtual int SaveClientBets(const std::string& clientIP, int64_t gameId, TClosingBets& bets) = 0;
    // Hands the stored bets to "GameClient1". 1: there are none.
    virtual int RestoreClientBets(const std::string& clientIP, int64_t gameId, int64_t* creditsOnTable,
                                  int64_t* betSum) = 0;
    virtual int HasClientBets(const std::string& clientIP, int64_t gameId) = 0;  // 1 or 0
    // They have won or lost and never play again: RestoreClientBets no longer finds them.
    virtual int SettleClientBets(const std::string& clientIP, int64_t gameId) = 0;
    // For bets that are given back while others are taken: TOO_LATE as above.
    virtual int EraseClientBets(const std::string& clientIP, int64_t gameId, int tooLateSeconds) = 0;
    virtual int LoadWinNums(int count) = 0;  // of the last games, the oldest first
    virtual int LoadHotCold(int count) = 0;  // each number of the last games once, the rarest first
    static constexpr int GAMES_FOR_HOT_AND_COLD = 200;

    // --- Credits, money and counters

    // Id of the money record, or below 0. Unconfirmed money waits for ConfirmMoneyIN.
    virtual int ClientMoneyIN(const std::string& clientIP, int64_t gameId, int conversionId,
                              double moneyValue, int confirm, int64_t* creditValue) = 0;
    virtual int ConfirmMoneyIN(int64_t moneyId, int64_t* creditValue) = 0;
    // For money that went back: an unconfirmed record that has a value may be a bill in the stacker.
    virtual int VoidMoneyIN(int64_t moneyId) = 0;
    virtual int GetNewestMoneyId() = 0;  // of any station
    // The first record after that one which is neither confirmed nor void; 0: none.
    virtual int FindUnconfirmedMoneyIN(const std::string& clientIP, int conversionId, int64_t afterId) = 0;
    // Missing also when somebody else has that id by now. The former address: of a station that got a new
    // one.
    virtual std::optional<EMoneyRecord> GetMoneyRecord(int64_t moneyId, int conversionId,
                                                       const std::string& clientIP,
                                                       const std::string& formerIP) = 0;
    virtual int TakeOverMoneyIN(int64_t moneyId, const std::string& clientIP) = 0;  // from the former one
    // The credits for one of each money, by conversion id.
    virtual std::optional<std::map<int, double>> GetMoneyWorth(int firstId, int lastId) = 0;
    // The money to pay for the credits; 0 or less is a failure.
    virtual double ClientMoneyOut(const std::string& clientIP, int64_t gameId, int conversionId,
                                  int64_t creditValue, int creditType) = 0;
    // Of the last payout of this kind, what wasn't paid after all. 0 when the credits have moved.
    virtual int ClientMoneyOutBack(const std::string& clientIP, int64_t gameId, int conversionId,
                                   int64_t creditValue) = 0;
    // 0 when the credits have moved. Nothing moves for 0 credits, which answers -1.
    virtual int ClientCreditTransfer(const std::string& text, int64_t gameId, const std::string& fromIP,
                                     const std::string& toIP, int64_t credits, int creditType) = 0;
    // -5: the counter has never counted. A failed read leaves the outputs alone.
    virtual int GetCounter(const std::string& clientIP, int counterIndex, int64_t* value,
                           std::string* date) = 0;
    // The station's own totals, by their numbers below 1000. One that has never counted isn't there.
    virtual std::optional<std::map<int, int64_t>> GetTotals(const std::string& clientIP) = 0;
    // In a group it is sent with the next question, or with the commit, which then tells of a failure.
    virtual int IncCounter(const std::string& clientIP, int counterIndex, int64_t value) = 0;
    virtual int DecCounter(const std::string& clientIP, int counterIndex, int64_t value, bool flag) = 0;
    virtual int ResetCounter(const std::string& clientIP, int counterIndex) = 0;
    // The order's id; 0 while the station has another one. Below 0: not answered.
    virtual int64_t OrderPayout(const std::string& clientIP, const std::string& orderedBy) = 0;
    virtual int TakePayoutOrder(const std::string& clientIP, int64_t id) = 0;  // 0: it is to be carried out
    // Joins the booking, and fails it when the order has ended meanwhile.
    virtual int BookPayoutOrder(const std::string& clientIP, int64_t id, int64_t cents) = 0;
    virtual int EndPayoutOrder(const std::string& clientIP, int64_t id, TPayoutOrder::TState state) = 0;
    virtual std::optional<TPayoutOrder> GetPayoutOrder(const std::string& clientIP) = 0;  // the last one
    // 1: the attendant at that station is told what to hand over, and nobody else. 0: another was, or may
    // still be. Before somebody was, no other order takes the place of a paid one.
    virtual int TellPayoutOrder(int64_t id, const std::string& station) = 0;
    virtual int GetGlobalCreditStatus() = 0;
    virtual bool IsMachineRamCleared() = 0;

    // --- Parameters: the station's own value, else the whole wheel's

    TParamAnswer ReadParam(const std::string& clientIP, const std::string& name);
    // With one question all whose names are like the pattern. Nothing: not answered.
    virtual std::optional<std::map<std::string, TParamAnswer>> ReadParams(const std::string& clientIP,
                                                                          const std::string& pattern) = 0;
    // 0 when it was there; 1 when it was missing, and the default is now stored for the whole wheel; -4 when
    // it was not answered, and the default in the outputs is no setting.
    virtual int ReadOrAddParamPS(const std::string& clientIP, const std::string& name, int64_t* number,
                                 std::string* text, int64_t defaultNumber, const char* defaultText,
                                 const char* caption, const char* description, int langId) = 0;
    // The same for a number, whose text is its digits. The default also when not answered.
    int64_t ReadOrAddNumber(const std::string& clientIP, const std::string& name, int64_t defaultNumber,
                            const char* caption, const char* description, int langId);
    // Below 0: missing (-1) or not read (-4), and the outputs are left alone. Every output may be null.
    virtual int _GetParamForIP(const std::string& clientIP, const std::string& name, int64_t* number,
                               std::string* text, std::string* caption, std::string* description,
                               int langId) = 0;
    // 0 and "" also when not answered: only for a module's Load and for what governs neither money nor
    // rights.
    int64_t GetParamIntForIP(const std::string& clientIP, const std::string& name);
    std::string GetParamStrForIP(const std::string& clientIP, const std::string& name);
    // No number and null texts leave what is stored.
    virtual int _SetParam(const std::string& clientIP, const std::string& user, const std::string& name,
                          std::optional<int64_t> number, const char* text, const char* caption,
                          const char* description, int langId, bool logChange) = 0;
    // For all addresses. % and _ in the pattern stand for other letters, \ takes that from them.
    virtual int DeleteKey(const std::string& pattern) = 0;

    // --- Log, texts, mini game

    virtual int WriteLog(const std::string& clientIP, int64_t gameId, uint32_t logType,
                         const std::string& message) = 0;
    virtual int LoadLangDesc(TLangMessages* target) = 0;
    virtual int LoadLangMsgs(int langId, TLangMessages* target) = 0;
    virtual int tmpInsertLangMessage(int messageId, const std::string& text) = 0;
    virtual int MiniGameHistoryInsert(const std::string& clientIP, int64_t gameId, int64_t betCredits,
                                      int64_t winCredits, const std::string& description) = 0;

    // --- Jackpot: what the procedure answered, with its own words in `description`

    static constexpr int JACKPOT_RUNS = 1;  // it wasn't won, and a reset leaves its pot alone
    virtual int jReset(const std::string& jackpot, std::string& description) = 0;
    virtual int jSetToValue(const std::string& jackpot, int64_t cents, std::string& description) = 0;
    virtual int jOnOff(const std::string& jackpot, int enabled, std::string& description) = 0;
    // luckyNumber: on which the game has won the jackpot, or -1.
    virtual int jGamble(const std::string& jackpot, const std::string& client, int forceWinLoose,
                        int luckyNumber, TOwedPrize& prize, std::string& description) = 0;
    virtual int jBet(const std::string& jackpot, const std::string& client, const TJackpotBet& bet,
                     std::string& description) = 0;
    virtual int jTakeBack(const std::string& jackpot, const std::string& client, int gameId) = 0;
    virtual std::optional<TJackpotEntry> jGetEntry(const std::string& jackpot, const std::string& client) = 0;
    virtual int jGetStatus(const std::string& jackpot, int64_t& potCents, std::string& status,
                           int64_t& clientsIn, int64_t& clientsOut, int64_t& clientsWin,
                           int64_t& clientsTimeout, std::string& description) = 0;
    virtual int jAddToPot(const std::string& jackpot, int64_t currentPotCents, int64_t reloadPotCents,
                          std::string& description) = 0;
    // Always in the station's own database, wherever the jackpot is drawn. Nothing: not answered.
    virtual std::optional<TJackpotGame> jGetGame(const std::string& clientIP, int gameId) = 0;
    virtual std::optional<TOwedPrize> jGetOwed(const std::string& clientIP) = 0;
    virtual int jSetOwed(const std::string& clientIP, TOwedPrize prize, bool isDrawnElsewhere) = 0;
};
