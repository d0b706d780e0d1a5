#pragma once

#include "station/game/bets/bets.h"
#include "station/game/client/game_client.h"

// Modules that do nothing and answer 0, for tests of whoever needs only one or two of their operations.

class IdleBets : public TBets {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    int checkBet(int, int) override { return {}; }
    TBetField* GetBetField(int, int) override { return {}; }
    int getBet(int, int) override { return {}; }
    int getWin(int, int) override { return {}; }
    int getBetType(int, int) override { return {}; }
    int Count() override { return {}; }
    int CountChipsOnPlayboard() override { return {}; }
    int GetNumberXY(int, int*, int*) override { return {}; }
    int GetNumberFromXY(int, int) override { return {}; }
    int FindNumberIndex(int, int) override { return {}; }
    int GetNumberByIndex(int) override { return {}; }
    int numToColor(int) override { return {}; }
    int CheckMinimal(int, int, int) override { return {}; }
    int CheckLimit(int, int, int) override { return {}; }
    int GetMinimalLimit(int, int) override { return {}; }
    int GetValueToLimit(int, int) override { return {}; }
    int addBetXY(int, int, int) override { return {}; }
    int clrBetXY(int, int) override { return {}; }
    int BtnClearBets() override { return {}; }
    int clearBetsNewGame() override { return {}; }
    void clearWins() override {}
    int StoreInMemory() override { return {}; }
    int ClearMemory() override { return {}; }
    int Calculate(int) override { return {}; }
    int CalculatePossibleWinCredits(int) override { return {}; }
    int CalculateTableMaxWinCredits() override { return {}; }
    int IsNumberCovered(int) override { return {}; }
    int isPlainWin() override { return {}; }
    int CheckBetsBoardCompatibility() override { return {}; }
    int setStake(int) override { return {}; }
    int getNextStakeValueCredits(int) override { return {}; }
    int getPreviousStakeValueCredits(int) override { return {}; }
    int getMinimalStakeValueCredits() override { return {}; }
    int getMaximalStakeValueCredits() override { return {}; }
    bool isStakeConfigured(int) override { return {}; }
};

class IdleGameClient : public TGameClient {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }
    int LockClient(short) override { return {}; }
    int UnlockClient() override { return {}; }
    int GetClientLock() override { return {}; }
    int LockForHost() override { return {}; }
    int UnlockForHost() override { return {}; }
    bool IsLockedByHostAlone() override { return {}; }
    uint32_t GetClientLockTimestamp() override { return {}; }
    void LockPlayboard() override {}
    void UnlockPlayboard() override {}
    bool GetPlayboardLock() override { return {}; }
    int GetClientLastBet() override { return {}; }
    int GetClientLastWin() override { return {}; }
    int GetClientMaxPossibleWin() override { return {}; }
    int GetPossibleWinCredits(int) override { return {}; }
    int GetClientBetCredit() override { return {}; }
    int GetClientWinCredit() override { return {}; }
    int GetClientPlayCredit() override { return {}; }
    int GetClientRestrictedPlayableCredit() override { return {}; }
    int GetClientNonRestrictedPlayableCredit() override { return {}; }
    int GetClientCashableCredit() override { return {}; }
    int GetPlayerBalance() override { return {}; }
    int GetPlayerPayoutBalance(bool) override { return {}; }
    int RoundCreditsForPayout(int) override { return {}; }
    int AbortPaidCreditsAndStartHandpay(int, int) override { return {}; }
    double CreditToMoney(long long) override { return {}; }
    long long MoneyToCredit(double) override { return {}; }
    long long CreditToVirtualCredit(long long) override { return {}; }
    long long VirtualCreditToCredit(long long) override { return {}; }
    void SetVirtualCreditCoefficient(long) override {}
    int GetVirtualCreditCoefficient() override { return {}; }
    bool WasCreditCoefficientSet() override { return {}; }
    bool IsPayinPossible() override { return {}; }
    bool IsPayoutPossible() override { return {}; }
    int StartUnattendedPayOUT(int) override { return {}; }
    bool HasWholeCoin(int) override { return {}; }
    bool LeavesCents(int) override { return {}; }
    void StartHandpayPayout() override {}
    bool CashOutAtHost(int) override { return false; }
    int PayOUT(int, long, int) override { return {}; }
    int PayIN(int, double, int, long*, bool) override { return {}; }
    int GetLastMonConvID() override { return {}; }
    int ConfirmPayIN(long, bool) override { return {}; }
    int WinCreditsPayin(std::string, unsigned int, int) override { return {}; }
    int PrepareForBets() override { return {}; }
    bool AreBetsClosing() override { return {}; }
    int SaveBets() override { return {}; }
    int RecoverBets() override { return {}; }
    int RestoreBetsCredit(bool) override { return {}; }
    int PlaceBetsAgain() override { return {}; }
    int CalculateWins(int) override { return {}; }
    int RegisterClient(long) override { return {}; }
    int UnregisterClient(long) override { return {}; }
    int GetLastValidGameId() override { return {}; }
    int SetBettingChipValue(int) override { return {}; }
    int GetBettingChipValue() override { return {}; }
    int GetCurrentBetX() override { return {}; }
    int GetCurrentBetY() override { return {}; }
    int SetCurrentBet(int, int) override { return {}; }
    int GetBet(int, int) override { return {}; }
    int ClrBet(int, int) override { return {}; }
    int AddBet(int, int) override { return {}; }
    int AddBet(int, int, int) override { return {}; }
    int MoveBet(int, int, int, int) override { return {}; }
    int BigSeries() override { return {}; }
    int ZerroGame() override { return {}; }
    int Orphans() override { return {}; }
    int Serie58() override { return {}; }
    int TrackBigSeries(bool) override { return {}; }
    int TrackZerroGame(bool) override { return {}; }
    int TrackOrphans(bool) override { return {}; }
    int TrackSerie58(bool) override { return {}; }
    int Lateral(int, int) override { return {}; }
    int MaxBet() override { return {}; }
    int ClrLastBet() override { return {}; }
    int ClrBets() override { return {}; }
    int ButtonClear(bool) override { return {}; }
    int MemoryGame() override { return {}; }
    int BetsUndo() override { return {}; }
    int RedLeftTrack() override { return {}; }
    int BlackLeftTrack() override { return {}; }
    int RedRightTrack() override { return {}; }
    int BlackRightTrack() override { return {}; }
    int Finali() override { return {}; }
    int RedSplit() override { return {}; }
    int BlackSplit() override { return {}; }
    int HotNumbers(int) override { return {}; }
    int ColdNumbers(int) override { return {}; }
    int RedSnake() override { return {}; }
    int BlackSnake() override { return {}; }
    int PrisonBets() override { return {}; }
    int MagicRing() override { return {}; }
    int RepeatBetsFromPreviousGame() override { return {}; }
    int RepeatBetsFromGame(long) override { return {}; }
    int GetBetsValueFromGame(long) override { return {}; }
    int RepeatBets() override { return {}; }
    bool IsPlayerPresent() override { return {}; }
    bool IsPlayerDefinitelyGone120sec() override { return {}; }
    void DenyBets() override {}
    void AllowBets() override {}
    bool AreBetsAllowed() override { return {}; }
    bool AreBetsOpen() override { return {}; }
    void TakeChipsBack() override {}
    bool CanTakeChipsBack() override { return {}; }
    bool CanBet() override { return {}; }
    bool HasPlayerLeft() override { return {}; }
    void ToggleAutoPlay() override {}
    void SetWideBet(int) override {}
    int CheckBetsBoardCompatibility() override { return {}; }
    void PushGameEvent(std::string, void*, int) override {}
    int GetGameEvent(int, std::string*, void**, int*) override { return {}; }
    int GetGameEvent(std::string*, void**, int*) override { return {}; }
    TGameEvent* GetGameEvent(int) override { return {}; }
    int PopGameEvent() override { return {}; }
    int CountGameEvents() override { return {}; }
    void PauseCreditsPoll() override {}
    void ResumeCreditsPoll() override {}
    void DisableCreditsPoll() override {}
    void EnableCreditsPoll() override {}
    bool IsCreditPollEnabled() override { return {}; }
    void fakeSetClientCashableCredit(long) override {}
    int _getClientCredit() override { return {}; }
    bool isPayinPending() override { return {}; }
    int getPendingMCID() override { return {}; }
};
