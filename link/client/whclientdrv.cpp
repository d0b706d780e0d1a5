#include "link/client/whclientdrv.h"

#include <flxmlrpc/XmlRpcException.h>

#include <chrono>
#include <system_error>
#include <thread>

#include "link/client/whclient_data.h"
#include "platform/clock.h"

namespace whclientdrv {
namespace {

constexpr std::chrono::milliseconds PROOF_WAIT{900};

// One value of the last answer, or what a caller without a handle gets.
template <class Result, class Value>
Result Game(TMyData* handle, Value TGameStatus::*field, Result withoutHandle) {
    if (handle == nullptr) return withoutHandle;
    return handle->GameStatus.With(
        [field](const TGameStatus& status) { return static_cast<Result>(status.*field); });
}

template <class Result>
Result Cylinder(TMyData* handle, int TCylinderStatus::*field, Result withoutHandle) {
    if (handle == nullptr) return withoutHandle;
    return static_cast<Result>(handle->CylinderStatus.Get().*field);
}

int CylinderBit(TMyData* handle, TCylinderStatus::TStatusBit bit) {
    return (Cylinder(handle, &TCylinderStatus::StatusByte, 0xFF) & bit) != 0 ? 1 : 0;
}

template <class Value>
int Export(TMyData* handle, Value TExportedData::*field, Value value) {
    if (handle == nullptr) return RET_WRONG_INPUT_PARAMS;
    handle->ExportedData.With([&](TExportedData& data) { data.*field = value; });
    return RET_SUCCESS;
}

}  // namespace

TMyData* Init(const char* RpcSrvIP, int Port, bool LoadGuardThread) {
    if (RpcSrvIP == nullptr || Port <= 1023 || Port > 65535) return nullptr;
    try {
        return new TMyData(RpcSrvIP, Port, LoadGuardThread);
    } catch (const std::system_error&) {
        std::printf("whclient_drv: Error creating thread.\n");
        return nullptr;
    }
}

bool MayBallHaveFallen(TMyData* handle) {
    constexpr uint32_t SHORTEST_SPIN_MS = 3000;
    if (handle == nullptr) return false;
    // The time first: an answer that comes in between is only newer than it is taken for.
    const uint32_t askedAt = handle->ExportedData.Get().GameAskedAt;
    const int phase = GamePhase(handle);
    if (!AreBetsOpen(phase)) return true;
    return platform::Ticks() - askedAt > (phase == BALL_OUT_STATE ? LAST_BETS_TRUSTED_MS : SHORTEST_SPIN_MS);
}

void Destroy(TMyData* handle) {
    delete handle;
}

TGameStatus GameState(TMyData* handle) {
    return handle ? handle->GameStatus.Get() : TGameStatus();
}

using S = TGameStatus;
using C = TCylinderStatus;

// clang-format off
int16_t GamePhase(TMyData* h) { return Game<int16_t>(h, &S::GamePhase, -1); }
int16_t GamePhaseSubId(TMyData* h) { return Game<int16_t>(h, &S::GamePhaseSubId, -1); }
int16_t TimeLeft(TMyData* h) { return Game<int16_t>(h, &S::TimeLeft, -1); }
int16_t TimeLeftPercent(TMyData* h) { return Game<int16_t>(h, &S::TimeLeftPercent, -1); }
uint32_t GameID(TMyData* h) { return Game<uint32_t>(h, &S::GameID, 0xFFFFFFFF); }
int16_t GameWinNumber(TMyData* h) { return Game<int16_t>(h, &S::WinNumber, -1); }
int FullGameTimeWas(TMyData* h) { return Game(h, &S::FullGameTimeWas, -1); }
int FullBetTimeWas(TMyData* h) { return Game(h, &S::FullBetTimeWas, -1); }
int LastBallLapsCount(TMyData* h) { return Game(h, &S::BallLapsCount, -1); }
int LastBlowTimeWas(TMyData* h) { return Game(h, &S::BlowTimeWas, -1); }
int IsWheelInPositionForScreenshot(TMyData* h) { return Game(h, &S::IsWheelInPositionForScreenshot, -1); }
int LastWheelSpeedAtBlow(TMyData* h) { return IsWheelInPositionForScreenshot(h); }
int JackpotLuckyNumber(TMyData* h) { return Game(h, &S::JackpotLuckyNumber, -1); }
int64_t JackpotPotValueCents(TMyData* h) { return Game<int64_t>(h, &S::JackpotPotValue, -1); }
int64_t JackpotReloadPotValueCents(TMyData* h) { return Game<int64_t>(h, &S::JackpotReloadPotValue, -1); }
std::string JackpotStatus(TMyData* h) { return Game<std::string>(h, &S::JackpotStatus, "ERROR"); }
int IsJackpotGame(TMyData* h) { return Game(h, &S::IsJackpotGame, 0); }
int IsBonusSpinGame(TMyData* h) { return Game(h, &S::IsBonusSpinGame, 0); }
int GetBonusSpinSuggestedMultiplicatorPercent(TMyData* h) { return Game(h, &S::BonusSuggestedMultiplicatorPercent, 0); }
int IsFreeSpinInNextGame(TMyData* h) { return Game(h, &S::FreeSpinInNextGame, 0); }
int WasStartButtonPressedByOtherClient(TMyData* h) { return Game(h, &S::StartButtonPressedByOtherClient, 0); }

int GetGameResponseSize(TMyData* h)      { return h ? h->ExportedData.Get().GameStatusResponseSize : -1; }
bool IsServerCommunicationOK(TMyData* h) { return h ? h->ExportedData.Get().ServerCommunicationOK : true; }

int IsBlowEnabled(TMyData* h)  { return CylinderBit(h, C::BLOW_ENABLED); }
int IsBallReady(TMyData* h)    { return CylinderBit(h, C::BALL_READY); }
int IsBallRotating(TMyData* h) { return CylinderBit(h, C::BALL_ROTATING); }
int IsBallOnWheel(TMyData* h)  { return CylinderBit(h, C::BALL_ON_WHEEL); }
int IsCoverOpen(TMyData* h)    { return CylinderBit(h, C::COVER_OPEN); }
int IsDoorOpen(TMyData* h)     { return CylinderBit(h, C::DOOR_OPEN); }
int IsSlot(TMyData* h)         { return CylinderBit(h, C::SLOT); }
int IsZeroSlot(TMyData* h)     { return CylinderBit(h, C::ZERO_SLOT); }

int CurrentWinNumber(TMyData* h)   { return Cylinder(h, &C::WinNumber, -1); }
int WheelSpeed(TMyData* h)         { return Cylinder(h, &C::WheelSpeed, -1); }
int MotorSpeedRegister(TMyData* h) { return Cylinder(h, &C::MotorSpeedRegister, 255); }
int16_t CyclesInGame(TMyData* h)   { return Cylinder<int16_t>(h, &C::CyclesInGame, -1); }
int ErrorCode(TMyData* h)          { return Cylinder(h, &C::ErrorCode, 255); }
int CurrentSlot(TMyData* h)        { return Cylinder(h, &C::CurrentSlot, -1); }
int MotorSpeedIndex(TMyData* h)    { return Cylinder(h, &C::MotorSpeedIndex, 255); }
int SerialNumber(TMyData* h)       { return Cylinder(h, &C::SerialNumber, 0xFFFF); }
// clang-format on

int SetGamePollTime(TMyData* handle, uint32_t milliseconds) {
    return Export(handle, &TExportedData::GamePollTime, milliseconds ? milliseconds : 1000u);
}

int SetCylinderPollTime(TMyData* handle, uint32_t milliseconds) {
    return Export(handle, &TExportedData::CylinderPollTime, milliseconds ? milliseconds : 1000u);
}

int SetTrialTime(TMyData* handle, uint32_t milliseconds) {
    return Export(handle, &TExportedData::TrialTime, milliseconds);
}

int SetBetFlag(TMyData* handle) {
    return Export(handle, &TExportedData::isBetPlaced, true);
}

int SetCreditOnTableFlag(TMyData* handle) {
    return Export(handle, &TExportedData::isCreditOnTable, true);
}

int SetStakeWaits(TMyData* handle, bool isToBeSaved) {
    return Export(handle, &TExportedData::doesStakeWait, isToBeSaved);
}

bool DoesMasterAnswer(TMyData* handle) {
    using namespace std::chrono;
    if (handle == nullptr || !IsServerCommunicationOK(handle)) return false;
    const uint32_t now = platform::Ticks();
    handle->IsAnswerAwaited = true;
    const auto end = steady_clock::now() + PROOF_WAIT * handle->Patience.load();
    while (static_cast<int32_t>(handle->ExportedData.Get().GameAskedAt - now) < 0) {
        if (steady_clock::now() >= end) return false;
        std::this_thread::sleep_for(milliseconds(5));
    }
    return true;
}

int AskTimestamp(const std::string& host, int port, double timeoutSeconds) {
    try {
        TMasterClient client(host, port);
        XmlRpc::XmlRpcValue answer;
        if (!client.Call("GetTimestamp", {}, answer, timeoutSeconds)) return 0;
        return int(answer[0]);
    } catch (const XmlRpc::XmlRpcException&) {
    } catch (const std::system_error&) {
    }
    return 0;
}

}  // namespace whclientdrv
