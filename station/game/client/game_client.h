#pragma once

#include <climits>
#include <cstdint>
#include <functional>
#include <string>

#include "framework/app_module.h"
#include "link/counter_ids.h"

// What the player can't use the station for, and why.
enum EClientLock : int {
    LOCK_NONE = 0,
    LOCK_HANDPAY_REQUESTED = 1,
    LOCK_TRANSACTION = 2,
    LOCK_HANDPAY_PENDING = 3,
    LOCK_OUT_OF_ORDER = 4,
    LOCK_BILL_ACCEPTOR_ERROR = 5,
    LOCK_DOOR_OPEN = 6,
    LOCK_HOPPER = 7,
    LOCK_EXTERNAL_MEMORY = 8,
    LOCK_MECHANICAL_COUNTERS = 9,
};
// A hopper, a printer or the casino's system is taking the credits.
constexpr bool IsMachinePaying(int lock) {
    return lock == LOCK_TRANSACTION || lock == LOCK_HOPPER;
}
// Credits that are on their way out must not be played as well.
constexpr bool AreCreditsLeaving(int lock) {
    return lock == LOCK_HANDPAY_PENDING || IsMachinePaying(lock);
}

// Rows of the monetary conversion table. Odd ids stand for restricted credit, even ids for cashable credit.
constexpr int MCID_KEY_PLAYABLE = 1001;
constexpr int MCID_KEY_CASHABLE = 1002;
constexpr int MCID_AFT_PLAYABLE = 1003;
constexpr int MCID_AFT_CASHABLE = 1004;
constexpr int MCID_TICKET_PLAYABLE = 1005;
constexpr int MCID_TICKET_CASHABLE = 1006;

constexpr int CHIP_ERASER = 0;
constexpr int CHIP_MAX_BET = 33333;

// What Lateral's types do.
enum ELateral {
    LATERAL_NEIGHBOURS = 2,
    LATERAL_SPREAD = 3,
    LATERAL_GROW = 4,
    LATERAL_CAVALS = 5,
    LATERAL_ONLY_SIDES = 6,
};

// RestoreBetsCredit: the stored bets contradict themselves and stay with the machine. Any other answer below
// 0 means that nothing has happened.
constexpr int BETS_TAKEN_BY_MACHINE = -5;

// CalculateWins: the database doesn't tell which bets play. Any other answer below 0 is a win, negated, that
// could not be paid.
constexpr int STORED_BETS_UNKNOWN = INT_MIN;

// A short text of the game's history, shown on the picture that is kept of every game.
struct TGameEvent {
    std::string Text;
    void* pData = nullptr;  // not owned
    int Number = 0;
};

// "GameClient1": the player's credits and bets. Everything that touches them goes through here, on the main
// thread. Credits are whole credits; chips, limits and history are in virtual credits, each worth the
// coefficient in credits.
class TGameClient : public brix2::TAppModule {
public:
    // Locks
    virtual int LockClient(short code) = 0;
    virtual int UnlockClient() = 0;
    virtual int GetClientLock() = 0;
    // The accounting host's own lock 1, on a free station only: -1 otherwise.
    virtual int LockForHost() = 0;
    // Lifts a lock of the accounting link or of a payout. Lock 1 stays, or comes now, if somebody here has
    // asked for it too.
    virtual int UnlockForHost() = 0;
    virtual bool IsLockedByHostAlone() = 0;
    virtual uint32_t GetClientLockTimestamp() = 0;
    virtual void LockPlayboard() = 0;
    virtual void UnlockPlayboard() = 0;
    virtual bool GetPlayboardLock() = 0;

    // Credits
    virtual int GetClientLastBet() = 0;
    virtual int GetClientLastWin() = 0;
    virtual int GetClientMaxPossibleWin() = 0;
    virtual int GetPossibleWinCredits(int number) = 0;
    virtual int GetClientBetCredit() = 0;
    virtual int GetClientWinCredit() = 0;
    virtual int GetClientPlayCredit() = 0;
    virtual int GetClientRestrictedPlayableCredit() = 0;
    virtual int GetClientNonRestrictedPlayableCredit() = 0;
    virtual int GetClientCashableCredit() = 0;
    virtual int GetPlayerBalance() = 0;
    virtual int GetPlayerPayoutBalance(bool rounding) = 0;
    virtual int RoundCreditsForPayout(int credits) = 0;
    // Of the last payout with this money.
    virtual int AbortPaidCreditsAndStartHandpay(int credits, int mcid) = 0;
    virtual double CreditToMoney(long long credits) = 0;
    bool HasWholeUnit(int credits) { return CreditToMoney(credits) >= 1; }  // hoppers pay no part of one
    virtual bool HasWholeCoin(int credits) = 0;  // that a hopper here pays; a unit where there is none
    virtual long long MoneyToCredit(double money) = 0;
    virtual long long CreditToVirtualCredit(long long credits) = 0;
    virtual long long VirtualCreditToCredit(long long virtualCredits) = 0;
    virtual void SetVirtualCreditCoefficient(long coefficient) = 0;
    virtual int GetVirtualCreditCoefficient() = 0;
    virtual bool WasCreditCoefficientSet() = 0;

    // Money
    virtual bool IsPayinPossible() = 0;
    virtual bool IsPayoutPossible() = 0;
    virtual int StartUnattendedPayOUT(int credits) = 0;  // -1: everything
    // True when the hoppers here have no coin so small. The player is told that an attendant pays it.
    virtual bool LeavesCents(int credits) = 0;
    virtual void StartHandpayPayout() = 0;
    virtual bool CashOutAtHost(int credits) = 0;  // also as a ticket; false: there is no host
    virtual int PayOUT(int mcid, long credits, int creditType) = 0;
    // `exceptional`: the money is already inside and has to be credited whatever locks the station.
    virtual int PayIN(int mcid, double money, int confirm, long* credits, bool exceptional) = 0;
    virtual int GetLastMonConvID() = 0;
    virtual int ConfirmPayIN(long moneyId, bool countIt) = 0;
    // A prize may be won by an earlier game than the present one, which is 0.
    virtual int WinCreditsPayin(std::string source, unsigned int credits, int gameId = 0) = 0;
    // `move` calls PayIN, ConfirmPayIN, PayOUT or AbortPaidCreditsAndStartHandpay. The steps get the credits
    // and run inside that transaction: both happen, or neither. Those of a caller further out run too.
    template <class Move>
    int BookTogether(std::function<int(long long credits)> steps, Move move) {
        const auto outer = joinedSteps;
        joinedSteps = [=](long long credits) {
            const int result = outer ? outer(credits) : 0;
            return result < 0 ? result : steps(credits);
        };
        const int result = move();
        joinedSteps = outer;
        return result;
    }

    // The round
    virtual int PrepareForBets() = 0;   // 0: chips were taken off that may be placed anew; else 1
    virtual bool AreBetsClosing() = 0;  // the stake is still to be stored, and late in a moment
    virtual int SaveBets() = 0;
    virtual int RecoverBets() = 0;
    virtual int RestoreBetsCredit(bool keepBets) = 0;
    virtual int PlaceBetsAgain() = 0;  // of a game whose bets open anew, once they are allowed
    virtual int CalculateWins(int number) = 0;
    virtual int RegisterClient(long gameId) = 0;
    virtual int UnregisterClient(long gameId) = 0;
    virtual int GetLastValidGameId() = 0;

    // Bets
    virtual int SetBettingChipValue(int virtualCredits) = 0;
    virtual int GetBettingChipValue() = 0;
    virtual int GetCurrentBetX() = 0;
    virtual int GetCurrentBetY() = 0;
    virtual int SetCurrentBet(int x, int y) = 0;
    virtual int GetBet(int x, int y) = 0;
    virtual int ClrBet(int x, int y) = 0;
    virtual int AddBet(int x, int y) = 0;
    virtual int AddBet(int x, int y, int credits) = 0;
    virtual int MoveBet(int x1, int y1, int x2, int y2) = 0;
    virtual int BigSeries() = 0;
    virtual int ZerroGame() = 0;
    virtual int Orphans() = 0;
    virtual int Serie58() = 0;
    virtual int TrackBigSeries(bool cavals) = 0;
    virtual int TrackZerroGame(bool cavals) = 0;
    virtual int TrackOrphans(bool cavals) = 0;
    virtual int TrackSerie58(bool cavals) = 0;
    virtual int Lateral(int count, int type) = 0;
    virtual int MaxBet() = 0;
    virtual int ClrLastBet() = 0;
    virtual int ClrBets() = 0;
    virtual int ButtonClear(bool all) = 0;
    virtual int MemoryGame() = 0;
    virtual int BetsUndo() = 0;
    virtual int RedLeftTrack() = 0;
    virtual int BlackLeftTrack() = 0;
    virtual int RedRightTrack() = 0;
    virtual int BlackRightTrack() = 0;
    virtual int Finali() = 0;
    virtual int RedSplit() = 0;
    virtual int BlackSplit() = 0;
    virtual int HotNumbers(int count) = 0;
    virtual int ColdNumbers(int count) = 0;
    virtual int RedSnake() = 0;
    virtual int BlackSnake() = 0;
    virtual int PrisonBets() = 0;
    virtual int MagicRing() = 0;
    virtual int RepeatBetsFromPreviousGame() = 0;
    virtual int RepeatBetsFromGame(long gameId) = 0;
    virtual int GetBetsValueFromGame(long gameId) = 0;
    virtual int RepeatBets() = 0;
    virtual bool IsPlayerPresent() = 0;
    virtual bool IsPlayerDefinitelyGone120sec() = 0;
    virtual void DenyBets() = 0;
    virtual void AllowBets() = 0;
    virtual bool AreBetsAllowed() = 0;
    virtual void TakeChipsBack() = 0;  // of a player who is paid, also while the game is interrupted
    virtual bool CanTakeChipsBack() = 0;
    virtual bool AreBetsOpen() = 0;  // also on a locked station
    virtual bool CanBet() = 0;       // his credits are enough for a bet, or on the table
    // He was paid and his last bets have played, or he has lost all and pays in no more. Less than a coin may
    // have stayed. "OnPlayerLeft" tells it.
    virtual bool HasPlayerLeft() = 0;
    virtual void ToggleAutoPlay() = 0;
    virtual void SetWideBet(int count) = 0;
    virtual int CheckBetsBoardCompatibility() = 0;

    // Events for the picture of the game, oldest first
    virtual void PushGameEvent(std::string text, void* data, int number) = 0;
    virtual int GetGameEvent(int index, std::string* text, void** data, int* number) = 0;
    virtual int GetGameEvent(std::string* text, void** data, int* number) = 0;
    virtual TGameEvent* GetGameEvent(int index) = 0;
    virtual int PopGameEvent() = 0;
    virtual int CountGameEvents() = 0;

    // The credits poll reads the accounts again every 5 s. While it is disabled the balance follows no
    // booking, and whatever pays works on old credits: it is no way to hold a display.
    virtual void PauseCreditsPoll() = 0;
    virtual void ResumeCreditsPoll() = 0;
    virtual void DisableCreditsPoll() = 0;
    virtual void EnableCreditsPoll() = 0;
    virtual bool IsCreditPollEnabled() = 0;
    virtual void fakeSetClientCashableCredit(long credits) = 0;
    virtual int _getClientCredit() = 0;  // below 0: not read, the balance is the last known
    virtual bool isPayinPending() = 0;
    virtual int getPendingMCID() = 0;  // id of the money record that waits, and no MCID; 0: none

    int RegGameId = 0;              // the game in which the station is registered, 0 in none
    bool NeedsRestart = false;      // a credit has another value by now: no money goes in or out until then
    int HighestAwaitedNumber = -1;  // a bet waits for the touch of a number up to this one; -1: none waits
    int WinCreditType =
        ACCOUNT_CASHABLE;  // the account on which WinCreditsPayin books; roulette wins are cashable

    // What the picture of the game tells in credits; -1 while the game has no such value yet.
    int BalanceAtBetsOpen = -1;
    int BalanceAtBetsClose = -1;
    int TableBetValue = 0;
    int TableWinValue = 0;
    int BalanceAfterGame = -1;

protected:
    int RunJoinedSteps(long long credits) { return joinedSteps ? joinedSteps(credits) : 0; }

private:
    std::function<int(long long)> joinedSteps;
};
