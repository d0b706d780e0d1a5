#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <tuple>
#include <vector>

#include "framework/timed_task.h"
#include "station/game/bets/bet_history.h"
#include "station/game/bets/composite_bets.h"
#include "station/game/client/credit_rules.h"
#include "station/game/client/game_client.h"
#include "station/game/client/master_link.h"

class TBets;
class TBoardGraphics;
class TCounterSystem;
class TGameDBSrv;
class TJackpotClient;
struct TBetStake;
struct TClosingBets;
class TLangMessages;
class TMoneyAcceptor;
class TSystemDevices;

// Its operations stand in game_client_object.cpp (loading, credits, locks, events), game_client_bets.cpp,
// game_client_composite_bets.cpp, game_client_round.cpp (registration to win), game_client_recovery.cpp and
// game_client_money.cpp.
class TGameClientObject : public TGameClient {
public:
    explicit TGameClientObject(std::unique_ptr<TMasterLink> master = StationMasterLink());

    int Load(void* data) override;
    int Unload() override;
    int Poll() override;
    void OnEnable() override;
    void OnDisable() override;

    int LockClient(short code) override;
    int UnlockClient() override;
    int LockForHost() override;
    int UnlockForHost() override;
    bool IsLockedByHostAlone() override { return ClientLock == LOCK_HANDPAY_REQUESTED && !isLockWantedHere; }
    int GetClientLock() override { return ClientLock; }
    uint32_t GetClientLockTimestamp() override { return ClientLockTimestamp; }
    void LockPlayboard() override { PlayboardLock = true; }
    void UnlockPlayboard() override { PlayboardLock = false; }
    bool GetPlayboardLock() override { return PlayboardLock; }

    int GetClientLastBet() override { return cLastBet; }
    int GetClientLastWin() override { return cLastWin; }
    int GetClientMaxPossibleWin() override;
    int GetPossibleWinCredits(int number) override;
    int GetClientBetCredit() override { return onTable.Sum() != 0 ? onTable.Sum() : cSavedBetCredit; }
    int GetClientWinCredit() override { return cWinCredit; }
    int GetClientPlayCredit() override;
    int GetClientRestrictedPlayableCredit() override { return balance.Playable; }
    int GetClientNonRestrictedPlayableCredit() override { return 0; }
    int GetClientCashableCredit() override { return balance.Cashable; }
    int GetPlayerBalance() override { return balance.Sum(); }
    int GetPlayerPayoutBalance(bool rounding) override;
    int RoundCreditsForPayout(int credits) override { return credits; }
    int AbortPaidCreditsAndStartHandpay(int credits, int mcid) override;
    double CreditToMoney(long long credits) override { return ::CreditToMoney(rate, credits); }
    long long MoneyToCredit(double money) override { return ::MoneyToCredit(rate, money); }
    long long CreditToVirtualCredit(long long credits) override;
    long long VirtualCreditToCredit(long long virtualCredits) override;
    void SetVirtualCreditCoefficient(long coefficient) override;
    int GetVirtualCreditCoefficient() override {
        return VirtualCreditCoefficient ? VirtualCreditCoefficient : 1;
    }
    bool WasCreditCoefficientSet() override { return VirtualCreditCoefficient != 0; }

    bool IsPayinPossible() override;
    bool IsPayoutPossible() override;
    int StartUnattendedPayOUT(int credits) override;
    bool HasWholeCoin(int credits) override;
    bool LeavesCents(int credits) override;
    void StartHandpayPayout() override;
    bool CashOutAtHost(int credits) override;
    int PayOUT(int mcid, long credits, int creditType) override;
    int PayIN(int mcid, double money, int confirm, long* credits, bool exceptional) override;
    int GetLastMonConvID() override { return LastMonConvID; }
    int ConfirmPayIN(long moneyId, bool countIt) override;
    int WinCreditsPayin(std::string source, unsigned int credits, int gameId = 0) override;

    int PrepareForBets() override;
    bool AreBetsClosing() override;
    int SaveBets() override;
    int RecoverBets() override;
    int RestoreBetsCredit(bool keepBets) override;
    int PlaceBetsAgain() override;
    int CalculateWins(int number) override;
    int RegisterClient(long gameId) override;
    int UnregisterClient(long gameId) override;
    int GetLastValidGameId() override { return LastValidGameId; }

    int SetBettingChipValue(int virtualCredits) override;
    int GetBettingChipValue() override;
    int GetCurrentBetX() override { return currentBet.X; }
    int GetCurrentBetY() override { return currentBet.Y; }
    int SetCurrentBet(int x, int y) override;
    int GetBet(int x, int y) override;
    int ClrBet(int x, int y) override;
    int AddBet(int x, int y) override;
    int AddBet(int x, int y, int credits) override;
    int MoveBet(int x1, int y1, int x2, int y2) override;
    int BigSeries() override { return PlacePattern(PATTERN_BIG_SERIES); }
    int ZerroGame() override { return PlacePattern(PATTERN_ZERO_GAME); }
    int Orphans() override { return PlacePattern(PATTERN_ORPHANS); }
    int Serie58() override { return PlacePattern(PATTERN_SERIE_58); }
    int TrackBigSeries(bool cavals) override;
    int TrackZerroGame(bool cavals) override;
    int TrackOrphans(bool cavals) override;
    int TrackSerie58(bool cavals) override;
    int Lateral(int count, int type) override;
    int MaxBet() override;
    int ClrLastBet() override { return ClrBet(currentBet.X, currentBet.Y); }
    int ClrBets() override;
    int ButtonClear(bool all) override;
    int MemoryGame() override;
    int BetsUndo() override;
    int RedLeftTrack() override { return PlacePattern(PATTERN_RED_LEFT_TRACK); }
    int BlackLeftTrack() override { return PlacePattern(PATTERN_BLACK_LEFT_TRACK); }
    int RedRightTrack() override { return PlacePattern(PATTERN_RED_RIGHT_TRACK); }
    int BlackRightTrack() override { return PlacePattern(PATTERN_BLACK_RIGHT_TRACK); }
    int Finali() override;
    int RedSplit() override { return PlacePattern(PATTERN_RED_SPLIT); }
    int BlackSplit() override { return PlacePattern(PATTERN_BLACK_SPLIT); }
    int HotNumbers(int count) override;
    int ColdNumbers(int count) override;
    int RedSnake() override { return PlacePattern(PATTERN_RED_SNAKE); }
    int BlackSnake() override { return PlacePattern(PATTERN_BLACK_SNAKE); }
    int PrisonBets() override { return PlacePattern(PATTERN_PRISON_BETS); }
    int MagicRing() override;
    int RepeatBetsFromPreviousGame() override;
    int RepeatBetsFromGame(long gameId) override;
    int GetBetsValueFromGame(long gameId) override;
    int RepeatBets() override;
    bool IsPlayerPresent() override;
    bool IsPlayerDefinitelyGone120sec() override { return false; }
    void DenyBets() override;
    void AllowBets() override;
    bool AreBetsAllowed() override { return AreBetsOpen() && !IsPlayerLockedOut(); }
    bool AreBetsOpen() override { return BetsAllowed && !master->MayBallHaveFallen(); }
    void TakeChipsBack() override;
    bool CanTakeChipsBack() override;
    bool CanBet() override;
    bool HasPlayerLeft() override;
    void ToggleAutoPlay() override;
    void SetWideBet(int count) override;
    int CheckBetsBoardCompatibility() override;

    void PushGameEvent(std::string text, void* data, int number) override;
    int GetGameEvent(int index, std::string* text, void** data, int* number) override;
    int GetGameEvent(std::string* text, void** data, int* number) override;
    TGameEvent* GetGameEvent(int index) override;
    int PopGameEvent() override;
    int CountGameEvents() override { return static_cast<int>(gameEvents.size()); }

    void PauseCreditsPoll() override;
    void ResumeCreditsPoll() override;
    void DisableCreditsPoll() override;
    void EnableCreditsPoll() override;
    bool IsCreditPollEnabled() override { return CreditPollEnabled; }
    void fakeSetClientCashableCredit(long credits) override { balance.Cashable = static_cast<int>(credits); }
    int _getClientCredit() override;
    bool isPayinPending() override { return PendingMCID != 0; }
    int getPendingMCID() override { return PendingMCID; }

    // Adds to one cell what locks, credit and limits allow: every bet goes through here.
    virtual int _AddBet(int x, int y, int credits);

private:
    // --- The station's surroundings
    void ReadParameters();
    TBoardGraphics* Board();  // null until the player's screen stands
    void LockForTwin();
    int LockOutOfOrder();
    void OnRoundError();
    void OnRoundErrorEnd();
    void Raise(const char* action, intptr_t data = 0) const;
    int Refuse(const char* action, int result) const;
    void Event(const std::string& text, int number = 0);  // for the picture of the game
    void EndEvents() { Event(""); }
    std::string MoneyText(double money) const;  // with its currency
    std::string CreditText(long long credits) { return MoneyText(CreditToMoney(credits)); }
    std::string CreditWord();  // "credit", in the language of the station

    // --- Money
    // Both accounts as the database has them now; nothing when they can't be read.
    std::optional<TCredits> ReadAccounts();
    bool HasValueOfCreditChanged();
    bool IsEnoughToBet(int credits);
    void OfferChoice();
    struct TMoneyMove {
        int Result = 0;          // of the steps; below 0 nothing has moved
        long long Expected = 0;  // set by the steps: above 0 the balance must grow, below 0 shrink
        bool Moved = true;       // false: taken back, because the balance didn't follow
        int Before = 0;
        int After = 0;
    };
    TMoneyMove MoveMoney(const std::function<int(TMoneyMove&)>& steps);
    void SetPayin(bool enabled);
    void SetPayout(bool enabled);
    int FailPayin(long long credits, int result);
    int FailPayout(long credits, int result);
    void EndMoneyEvents(const char* what, const TMoneyMove& move);
    void PaymentAlarm(const char* verb, const char* subject, long long credits, double money);
    void RequestHandpay(int credits);  // 0: the whole balance
    void OnPlayerPaid();
    void TellThatPlayerLeft();
    bool HasPlayedLongAgo() const;
    bool HoppersPay();
    int TransferWin(const std::string& source, int credits, int account, int gameId);
    TJackpotClient* Jackpot() const;  // null: it isn't there yet, or no more
    void HandpayAboveCeiling(int balanceBefore, int credits);

    // --- Bets
    void SelectDefaultChip();
    void StartGroupBet();  // a chip, a way back, a sound
    int PlaceChips(const TCells& cells);
    int PlaceCells(const TCells& cells);
    int PlacePattern(EBetPattern pattern);
    int PlaceTouch(int x, int y, int credits);
    int PlaceOnEveryCell(const std::function<long long(const TBetField& field)>& credits);
    int _ClrBet(int x, int y);
    int _restoreSnap(const THistorySnap* snap);
    int RepeatSnap(const THistorySnap* snap);
    bool MayClearAll();
    void ClearTable();  // whatever the phase; what lay there is the player's again
    void TakeUndoSnap() { undoHistory->CreateSnap(0, false); }

    bool IsCurrentCellNumber();
    int CurrentNumber();
    int WrongNumber();
    // The player is to touch a number; -2.
    int WaitForNumber(bool& pending, int lastButton);
    int _Lateral(int distance, int credits);
    int _LateralCavalTrack(int distance, int credits);
    // On both sides of the current number, so many numbers away on the wheel.
    int PlaceBeside(int left, int right, TCell (TBetCells::*cellOf)(int number) const, int credits);
    void OnFunctionPendingClear();
    void OnLateralWidthReset();
    void RestartWidthReset(uint32_t interval);

    // --- The round
    bool WasCutOff();
    void RefuseBets(const char* action, int data = 0);
    // Other than 0: nothing was booked. Only when all steps were done and just the end failed, which
    // `isStored` tells, the database may have kept it.
    int BookBets(TClosingBets& bets, bool& isStored);
    std::string WhyTooLate(const TClosingBets& bets, bool isStored) const;
    void TellOfMissingCredits(int account, int credits, int result);
    // 0, 1 there are none, below 0 unknown. The board is empty but for them.
    int PutStoredBetsOnBoard(int64_t* creditsAtSave, int64_t* storedSum);
    int PlaceStoredBet(int x, int y, int credits);
    void TellOfLostBets();
    // Who plays, and what his chips are worth: all his credits, one of the screen's, the stake.
    using TMoneyInPlay = std::tuple<int, int, const TBetStake*>;
    TMoneyInPlay MoneyInPlay();
    void clearWinCreditsDelayed();
    void AutoPlay();

    // A lock keeps the player from betting, and not the bets that he has made before it.
    bool IsPlayerLockedOut() const { return ClientLock != LOCK_NONE && placer == EPlacer::PLAYER; }

    std::unique_ptr<TMasterLink> master;
    TBets* pBets = nullptr;
    TGameDBSrv* pGameDBSrv = nullptr;
    TCounterSystem* pCounterSystem = nullptr;
    TLangMessages* pLangMessages = nullptr;
    TMoneyAcceptor* pMoneyAcceptor = nullptr;
    TSystemDevices* pSystemDevices = nullptr;
    TBoardGraphics* pBoardGraphics = nullptr;

    // Owned by the task manager.
    brix2::TTimedTaskHandler* pAutoPlayTask = nullptr;
    brix2::TTimedTaskHandler* pCreditsPollTask = nullptr;
    brix2::TTimedTaskHandler* pPendingClearTask = nullptr;
    brix2::TTimedTaskHandler* pLateralResetTask = nullptr;

    std::unique_ptr<TBetHistory> undoHistory;
    std::unique_ptr<TBetHistory> gameHistory;
    std::deque<TGameEvent> gameEvents;

    int LastValidGameId = 0;
    bool CreditSelectRequest = true;  // the next registration offers the choice of the credit's value

    TCredits balance;         // the accounts, as last read
    TCredits onTable;         // the part of them that lies on the board
    int cSavedBetCredit = 0;  // what lay there when bets closed: by now it's the wheel's
    int cLastWin = 0;
    int cLastBet = 0;
    uint32_t lastPlayedAt = 0;  // or paid in
    int cWinCredit = 0;
    int StartPlayCredit = 0;       // 0 until the player has credit, and has been offered what to play with
    bool isLeaving = false;        // he has been paid, and waits for what his last bets win
    bool isStakeDeserted = false;  // they are his, whoever has paid in meanwhile
    bool isNobodyHere = true;      // nobody has paid in or bet since the last player left
    TCreditRate rate;
    int VirtualCreditCoefficient = 0;  // 0: not chosen
    bool CreditPollEnabled = true;

    int ClientLock = LOCK_NONE;
    uint32_t ClientLockTimestamp = 0;
    bool isLockWantedHere = false;  // lock 1, by the player or an attendant
    bool PlayboardLock = false;
    bool isRoundInError = false;

    bool PayinEnabled = true;
    bool PayoutEnabled = true;
    int PendingMCID = 0;  // id of the money record that waits for its confirmation, and no MCID
    struct {
        long MoneyId = 0;
        int64_t Credits = 0;
    } unansweredConfirm;  // sent to a database that was lost: it may have been booked
    int LastMonConvID = 0;
    bool isLockedForTwin = false;
    int creditsAtHost = 0;  // the accounting system pays them out: their booking is never refused

    bool BetsAllowed = false;
    uint32_t betsDeniedAt = 0;
    // Of the bets that an interruption or a refusal took off the table. Should their game be played again,
    // they are placed anew; the board remembers them as those of the last game.
    std::optional<TMoneyInPlay> moneyOfTakenBets;
    bool betsCloseUnknown = false;   // the database was lost while it saved the bets
    bool areLostBetsUntold = false;  // they weren't placed again, and a lock covers the player's screen
    unsigned connectionsAtBets = 0;  // the database's count when the bets on the board were surely its own
    TCell currentBet;
    int BettingChipValue = 0;  // credits
    int EmptyTapCount = 0;
    int WideBet = 0;
    bool FinaliPending = false;
    bool LateralPending = false;
    bool MaxBetPending = false;
    bool MagicRingPending = false;
    int LateralType = 0;
    int LateralCount = 1;
    int LateralWidth = 1;
    // Who bets: stored bets are put back as they are, the same ones again are paid for anew.
    enum class EPlacer { PLAYER, STORED_BETS, SAME_BETS_AGAIN } placer = EPlacer::PLAYER;

    // Parameters
    bool IsDoubleZero = false;
    bool MayPlayItself = false;
    int MaxCreditsBalance = 0;
    int PayInAlarm = 0;
    int PayOutAlarm = 0;
    std::optional<int> PayoutHandpayTreshold;
    int IgnoreMinimalBetIfNoBalance = 0;
    int BetCloseCheckTime = 3;
    int AllowAlwaysBoardTrackToggle = 1;
    int BetMinPB = 0;
    int DisableClearAllAfterBlow = 1;
};
