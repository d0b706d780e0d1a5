#pragma once

#include <cstdint>
#include <future>
#include <string>

#include "link/game_phases.h"

struct TGameStatus;

// The client side of the link to the master: a thread of its own polls the master and sends it what the
// callers queue. Nothing here waits for the network but the synchronous calls. Any thread may call
// everything.
namespace whclientdrv {

struct TMyData;

constexpr int RET_SUCCESS = 0;
constexpr int RET_WRONG_INPUT_PARAMS = -1;
constexpr int RET_DEVICE_BUSY = -2;  // 100 commands wait already
constexpr int RET_MASTER_AWAY = -3;
constexpr int RET_MASTER_REFUSES = -4;
constexpr int RET_WHEEL_IS_ELSEWHERE = -5;  // the master only shows another one's games

constexpr int NOW = 255;  // a slot or number that means at once
constexpr int NO_GAME_WIN_NUMBER = -1;

// Null for no address, a port up to 1023 or when no thread can be started.
TMyData* Init(const char* RpcSrvIP, int Port, bool LoadGuardThread);
void Destroy(TMyData* handle);

// Bets are closed by the master's last answer, or that is too old to tell that they aren't.
bool MayBallHaveFallen(TMyData* handle);

// The master's last answer to "GetGameState", whole: its values belong together.
TGameStatus GameState(TMyData* handle);
// The same value by value. Without a handle -1, or 0 for the counts and flags.
int16_t GamePhase(TMyData* handle);  // 71 whenever there is no valid game state
int16_t GamePhaseSubId(TMyData* handle);
int16_t TimeLeft(TMyData* handle);  // seconds until bets close
int16_t TimeLeftPercent(TMyData* handle);
uint32_t GameID(TMyData* handle);
int16_t GameWinNumber(TMyData* handle);  // 37 is "00"
int FullGameTimeWas(TMyData* handle);    // ms
int FullBetTimeWas(TMyData* handle);     // ms
int LastBallLapsCount(TMyData* handle);
int LastBlowTimeWas(TMyData* handle);  // ms
// One value with two meanings: a current master tells whether the wheel is at rest, a legacy master the
// wheel's speed at the last blow.
int IsWheelInPositionForScreenshot(TMyData* handle);
int LastWheelSpeedAtBlow(TMyData* handle);
int JackpotLuckyNumber(TMyData* handle);
int64_t JackpotPotValueCents(TMyData* handle);
int64_t JackpotReloadPotValueCents(TMyData* handle);
std::string JackpotStatus(TMyData* handle);
int IsJackpotGame(TMyData* handle);
int IsBonusSpinGame(TMyData* handle);
int GetBonusSpinSuggestedMultiplicatorPercent(TMyData* handle);
int IsFreeSpinInNextGame(TMyData* handle);
int WasStartButtonPressedByOtherClient(TMyData* handle);  // start presses of all stations in this game
int GetGameResponseSize(TMyData* handle);
// The verdict on the link: false after 5 s of silence, true again after eleven good answers in a row.
bool IsServerCommunicationOK(TMyData* handle);
// Sooner than that: asks the master now, and waits for his answer for less than a second.
bool DoesMasterAnswer(TMyData* handle);

// The master's last answer to "GetCylinderState", polled once SetCylinderPollTime was called.
int IsBlowEnabled(TMyData* handle);
int IsBallReady(TMyData* handle);
int IsBallRotating(TMyData* handle);
int IsBallOnWheel(TMyData* handle);
int IsCoverOpen(TMyData* handle);
int IsDoorOpen(TMyData* handle);
int IsSlot(TMyData* handle);
int IsZeroSlot(TMyData* handle);
int CurrentWinNumber(TMyData* handle);
int WheelSpeed(TMyData* handle);
int MotorSpeedRegister(TMyData* handle);
int16_t CyclesInGame(TMyData* handle);
int ErrorCode(TMyData* handle);
int CurrentSlot(TMyData* handle);
int MotorSpeedIndex(TMyData* handle);
int SerialNumber(TMyData* handle);

// 0, or -1 without a handle. An interval of 0 is taken as 1000 ms.
int SetGamePollTime(TMyData* handle, uint32_t milliseconds);
int SetCylinderPollTime(TMyData* handle, uint32_t milliseconds);
// How soon a master that is gone is tried again; 5 s when not set.
int SetTrialTime(TMyData* handle, uint32_t milliseconds);
// Carried to the master by the next poll, once.
int SetBetFlag(TMyData* handle);
int SetCreditOnTableFlag(TMyData* handle);
// Carried by every poll until it is taken back or bets open anew, also while the caller waits for the
// database.
int SetStakeWaits(TMyData* handle, bool isToBeSaved);

// Orders: 0 when queued, -1 without a handle, -2 when the queue is full. Nobody learns the answer. A master
// that doesn't answer gets none, now or later: -3.
int GameStart(TMyData* handle);
int PauseGame(TMyData* handle);
int ResumeGame(TMyData* handle);
int RestartGame(TMyData* handle);
int ResetGame(TMyData* handle);
int OpenCylinderCover(TMyData* handle);
int CloseCylinderCover(TMyData* handle);
int StopCylinderCover(TMyData* handle);
int RaiseDrum(TMyData* handle);
int SetMotorSpeed(TMyData* handle, uint16_t ToSpeed, int16_t StartAtWinNumber);
int SetMotorSpeedRegister(TMyData* handle, uint8_t SpeedRegisterValue, int16_t StartAtWinNumber);
int Blow(TMyData* handle, unsigned BlowForMs, int16_t StartAtWinNumber);
int SetNextPhase(TMyData* handle, int PhaseNumber);
int SetTime(TMyData* handle, int minute, int hour, int day, int month,
            int year);  // month 0..11, years since 1900

// News of the station: queued like orders, but they wait for a master that is away.
int GenerateStationEvent(TMyData* handle, TStationEvent Code, unsigned EventData);
int TellByScript(TMyData* handle, const std::string& Script);
int SendSMS(TMyData* handle, const std::string& Message);
int SendSMSInfo(TMyData* handle, const std::string& Message);
int SendSMSWarnig(TMyData* handle, const std::string& Message);
int SendSMSError(TMyData* handle, const std::string& Message);
// At most 1023 characters of the formatted text.
int SendSMS(TMyData* handle, const char* format, ...) __attribute__((format(printf, 2, 3)));
int SendSMSInfo(TMyData* handle, const char* format, ...) __attribute__((format(printf, 2, 3)));
int SendSMSWarnig(TMyData* handle, const char* format, ...) __attribute__((format(printf, 2, 3)));
int SendSMSError(TMyData* handle, const char* format, ...) __attribute__((format(printf, 2, 3)));

// Synchronous calls: they wait for the answer up to the stated time.
int ContinueGame(TMyData* handle);  // 0 when the master takes it; -4 when he needs his access code for it
int SetAfterGameFinishState(TMyData* handle, int PhaseIndex);             // 0 when the master takes it
int ExecuteBashScriptDetach(TMyData* handle, const std::string& Script);  // 0 when the master starts it
int CurrentTimestamp(TMyData* handle);  // the master's wall clock read as UTC; 0 when it can't be had in 3 s
// 0 when queued or nothing to count; with WaitForResponse the count that the board took, within 3 s.
// -3 when the master or his board is away, -4 no answer, -5 an answer that can't be read.
int IncrementGlobalMecanicalCounter(TMyData* handle, int CounterIndex, int Counts, bool WaitForResponse);
// These answer "!timeout!", "!Error1!", "!Error2!" (queue full) or "!Error3!" (unreadable) when they fail.
std::string PopLogHistory(TMyData* handle, uint32_t TimeoutMS);
std::string ExecuteBashScript(TMyData* handle, const std::string& Script,
                              uint32_t TimeoutMS);  // or "!NoData!"
// The same past the queue, where each command takes a tenth of a second or two: for many in a row.
std::string ReadByScript(TMyData* handle, const std::string& Script, uint32_t TimeoutMS);
// The exit code of a script that may take a minute, or -3 when the master didn't tell it, -4 when it refuses.
// The game is followed meanwhile, and the client may end.
std::future<int> RunScriptAside(TMyData* handle, const std::string& Script);
// Configuration files on the master; see file_param_script.h for what the arguments mean.
std::string GetFileParam(TMyData* handle, const std::string& FileName, const std::string& ParamName,
                         bool IsString, const std::string& ParseFields);
int SetFileParam(TMyData* handle, const std::string& FileName, const std::string& ParamName,
                 const std::string& NewValue, bool IsString, const std::string& PrependString,
                 const std::string& AppendString);

// For a program that has no client yet: asks once and waits at most that long. 0 when the master didn't
// answer.
int AskTimestamp(const std::string& host, int port, double timeoutSeconds);

}  // namespace whclientdrv
