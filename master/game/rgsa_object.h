#pragma once

#include <deque>
#include <functional>
#include <initializer_list>
#include <mutex>
#include <string>
#include <vector>

#include "framework/state_automat.h"
#include "master/drivers/vcb_driver.h"
#include "master/game/bet_time.h"
#include "master/game/game_config.h"
#include "master/game/game_exported_data.h"
#include "master/game/game_state.h"
#include "master/game/rgsa.h"
#include "master/game/spin.h"
#include "master/game/win_number.h"

constexpr int COVER_GUARD = 16;  // among the open doors

// Module "GameMan1": the wheel's game, one state after the other. Its states run on the main thread; what
// other threads ask for is answered from the published data at once and carried out at the next poll.
class TRGSAObject : public brix2::TStateAutomat, public TRGSA {
public:
    enum TPowerRequest { POWER_REQUEST_RESTART, POWER_REQUEST_OFF };

    int Load(void* data) override;  // -1 without a control board
    int Unload() override;
    int Poll() override;
    int Ioctl(unsigned command, intptr_t data) override;
    void* GetDerived_this() override { return this; }

    int GetGameData(uint32_t* gameId, int16_t* timeLeft, int32_t* fullGameTime, int32_t* fullBetTime,
                    int16_t* remainingTimePercent, int16_t* gamePhase, int16_t* winNumber,
                    int16_t* luckyNumber, int32_t* gamePhaseSubId) override;
    bool IsBallDeciding() override;
    int GamePause() override;
    int GameResume() override;
    int ResumeFromError() override;
    int ContinueByAttendant() override;
    int GameReset() override;
    int SAReset() override;
    int GameSetNextPhase(uint16_t phase) override;
    int SetAfterGameFinishState(uint16_t command) override;
    int generateStationEvent(int code, int data) override;
    int SetBetCreditStatus(bool betPlaced, bool creditOnTable) override;
    void StakeWaits() override;
    int ClientBettingFinished() override;

    // From here on for the states, on the main thread.

    // Makes the object for a state. Another build of the program puts its own states in place here.
    virtual TSAStateMyBase* NewState(TGamePhase state);
    int GoTo(TGamePhase state);
    int Force(TGamePhase state) { return ForceNext(NewState(UnlessStaffIsNeeded(state))); }
    int GoToAfterGame();     // the next game, or what was asked for meanwhile
    void ForgetOpenDoors();  // of the stations; those that are still open tell it again

    // 0; -1 when it isn't time to, -2 when the database can't be reached.
    virtual int ReadConfigData(bool force);
    virtual const std::vector<TGameParam>& ConfigParams() const { return GameParams(); }
    virtual const TGameTexts& Texts() const;
    int RefreshConfigData() { return ReadConfigData(true); }

    // Stops the game for what no phase can go on with; non-zero when it did.
    virtual int RouteCriticalDeviceError();
    // 1 cover, 2 big, 4 small, 8 logic door, or COVER_GUARD.
    int OpenDoors();

    void StartBetTime();
    void HoldBetTime();  // the closing can't begin yet
    void StopBetTime() { BetTimeRuns = false; }
    int BetTimeLeftMs() const;

    // The ball is blown now, and bets close that much later.
    void BeginSpin(int32_t closeInMs);
    void CloseBetsNow();
    void ForgetSpin();  // bets are about to open
    TVerdict JudgeSpin();
    void BallWasFair();
    void KeepNoteTrue();                                          // of the ball that decides
    bool HasFallenTooSoon() { return BallOutThatFitted() <= 0; }  // for any ball: the sensor is stuck
    bool IsBallInTwoPlaces() { return pCBDriver->IsBallReady() && pCBDriver->IsBallOnWheel(); }
    void ForgetEarlyBalls() { longestBallOutMs = BALL_OUT_MAX_MS; }

    void CountError(int state);  // an open door once for each ball
    // How often it has stopped the wheel in the last games, since an attendant let it go on.
    int ErrorsInGames(int state, int games) const;
    int32_t BallOutTimeMs() const;  // from the blow to the closing of the bets

    // One of the installation's scripts, when it has it.
    virtual void RunScript(const std::string& name, std::initializer_list<int> arguments);

    TVCBDriver* pCBDriver = nullptr;
    TConfigData ConfigData{};
    bool IsDoubleZero = false;

    int32_t GameID = 0;
    bool GameIsOpen = false;                  // in the database
    bool BetsWereOpen = false;                // in this game
    int16_t WinNumber = NO_NUMBER;            // of this game
    int16_t tmpWinNumber = NO_NUMBER;         // the last reading that settled
    int16_t WinNumberExported = NO_NUMBER;    // what the stations may pay
    int16_t LastWinNumber = NO_NUMBER;        // of the game before
    int16_t WinNumberInLastGame = NO_NUMBER;  // the same, when the ball still lies there as far as we know
    int16_t LuckyNumber = NO_NUMBER;
    int32_t GamePhaseSubId = 0;
    bool SAInitialized = false;
    bool IsPlaying = false;  // since the start; a game that was interrupted before has been taken up
    bool isEjectSensorWorking = false;
    int SearchesInARow = 0;   // for a ball that had been found
    uint32_t SearchedAt = 0;  // ticks
    TSpin Spin;
    std::optional<int32_t> UnreadBall;  // the game of the one that the master before this has left
    int16_t TimeUntilClosingBets = 0;   // seconds

    TGameExportedData Exported;
    std::function<bool()> IsCoverGuardFailed = [] { return false; };
    std::function<void(TPowerRequest)> OnPowerRequest = [](TPowerRequest) {};

protected:
    int BeforePoll() override;
    int BeforeStateChange() override;
    virtual bool IsMainPowerWatched() const { return ConfigData.DelayBeforeShutdownMS >= 1; }

private:
    // Asked at every poll, with the state and the command that waits for the game's end.
    bool HasMainPowerFailed(int id, int command);
    int TakeCommand();  // that waits for the game's end
    enum TRequest {
        REQUEST_PAUSE,
        REQUEST_CONTINUE,
        REQUEST_FORGET_ERRORS,
        REQUEST_GAME_RESET,
        REQUEST_SA_RESET
    };

    struct TAsked {
        TRequest Request;
        int Phase;  // that was shown then
    };

    bool Ask(TRequest request, int phase);  // false when the same waits already
    void CarryOutRequests();
    void CarryOut(const TAsked& asked);
    bool NeedsAttendant();
    bool WaitsForAttendant();
    void WantRefresh() { isRefreshWanted = true; }
    void RefreshWhenWanted();
    bool IsPhaseTooShort() const;
    bool ActsWithoutGame(const brix2::TSAState& state, int command) const;
    void Publish();
    void FollowSpin();
    void WatchStakes();
    void AskForStakes();
    void NoteBall();
    void LogNoteFailed() const;
    void GiveBallUp(TVerdict verdict);
    TGamePhase UnlessStaffIsNeeded(TGamePhase state) const;
    void BlowLater();
    int32_t BallOutThatFitted();  // the last ball's way to the wheel, without the stations' saving time
    void UpdateBetTime();         // a timed task
    void PublishBetTime();
    bool AllPlayersFinished(uint32_t startPresses);
    bool IsCommandHeldForNobody() const;
    TBetTimeRules Rules() const;

    std::mutex requestsMutex;
    std::deque<TAsked> requests;
    uint16_t commandPutOff = STARTING_GAME_STATE;  // until the mains are back
    bool isRefreshWanted = false;
    bool isConfigStale = false;  // the last reading failed

    static constexpr int32_t BALL_OUT_MAX_MS = 60000;
    int32_t longestBallOutMs = BALL_OUT_MAX_MS;  // less once a ball has fallen early

    struct TError {
        int State;
        int32_t GameID;
    };
    std::deque<TError> errors;

    uint32_t phaseSince = 0;  // ticks; when the stations could first see this phase
    bool BetTimeRuns = false;
    TBetTime BetTime;
    int gameTimeRandomMs = 0, betPlacedRandomMs = 0;  // drawn for each game
    uint32_t betTimeUpdated = 0;
    uint32_t countedPresses = 0;
    uint32_t withoutPlayerMs = 0;
};
