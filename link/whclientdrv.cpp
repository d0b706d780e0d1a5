#include "link/whclientdrv.h"

#include <flxmlrpc/XmlRpcException.h>

#include <system_error>

#include "link/whclient_data.h"

namespace whclientdrv {
namespace {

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

void Destroy(TMyData* handle) {
    delete handle;
}

// clang-format off
int16_t GamePhase(TMyData* handle)       { return Game<int16_t>(handle, &TGameStatus::GamePhase, -1); }
int16_t GamePhaseSubId(TMyData* handle)  { return Game<int16_t>(handle, &TGameStatus::GamePhaseSubId, -1); }
int16_t TimeLeft(TMyData* handle)        { return Game<int16_t>(handle, &TGameStatus::TimeLeft, -1); }
int16_t TimeLeftPercent(TMyData* handle) { return Game<int16_t>(handle, &TGameStatus::TimeLeftPercent, -1); }
uint32_t GameID(TMyData* handle)         { return Game<uint32_t>(handle, &TGameStatus::GameID, 0xFFFFFFFF); }
int16_t GameWinNumber(TMyData* handle)   { return Game<int16_t>(handle, &TGameStatus::WinNumber, -1); }
int FullGameTimeWas(TMyData* handle)     { return Game(handle, &TGameStatus::FullGameTimeWas, -1); }
int FullBetTimeWas(TMyData* handle)      { return Game(handle, &TGameStatus::FullBetTimeWas, -1); }
int LastBallLapsCount(TMyData* handle)   { return Game(handle, &TGameStatus::BallLapsCount, -1); }
int LastBlowTimeWas(TMyData* handle)     { return Game(handle, &TGameStatus::BlowTimeWas, -1); }
int IsWheelInPositionForScreenshot(TMyData* handle) { return Game(handle, &TGameStatus::IsWheelInPositionForScreenshot, -1); }
int LastWheelSpeedAtBlow(TMyData* handle)           { return IsWheelInPositionForScreenshot(handle); }
int JackpotLuckyNumber(TMyData* handle)             { return Game(handle, &TGameStatus::JackpotLuckyNumber, -1); }
int64_t JackpotPotValueCents(TMyData* handle)       { return Game<int64_t>(handle, &TGameStatus::JackpotPotValue, -1); }
int64_t JackpotReloadPotValueCents(TMyData* handle) { return Game<int64_t>(handle, &TGameStatus::JackpotReloadPotValue, -1); }
std::string JackpotStatus(TMyData* handle)          { return Game<std::string>(handle, &TGameStatus::JackpotStatus, "ERROR"); }
int IsJackpotGame(TMyData* handle)                  { return Game(handle, &TGameStatus::IsJackpotGame, 0); }
int IsBonusSpinGame(TMyData* handle)                { return Game(handle, &TGameStatus::IsBonusSpinGame, 0); }
int GetBonusSpinSuggestedMultiplicatorPercent(TMyData* handle) { return Game(handle, &TGameStatus::BonusSuggestedMultiplicatorPercent, 0); }
int IsFreeSpinInNextGame(TMyData* handle)               { return Game(handle, &TGameStatus::FreeSpinInNextGame, 0); }
int WasStartButtonPressedByOtherClient(TMyData* handle) { return Game(handle, &TGameStatus::StartButtonPressedByOtherClient, 0); }

int GetGameResponseSize(TMyData* handle)      { return handle ? handle->ExportedData.Get().GameStatusResponseSize : -1; }
bool IsServerCommunicationOK(TMyData* handle) { return handle ? handle->ExportedData.Get().ServerCommunicationOK : true; }

int IsBlowEnabled(TMyData* handle)  { return CylinderBit(handle, TCylinderStatus::BLOW_ENABLED); }
int IsBallReady(TMyData* handle)    { return CylinderBit(handle, TCylinderStatus::BALL_READY); }
int IsBallRotating(TMyData* handle) { return CylinderBit(handle, TCylinderStatus::BALL_ROTATING); }
int IsBallOnWheel(TMyData* handle)  { return CylinderBit(handle, TCylinderStatus::BALL_ON_WHEEL); }
int IsCoverOpen(TMyData* handle)    { return CylinderBit(handle, TCylinderStatus::COVER_OPEN); }
int IsDoorOpen(TMyData* handle)     { return CylinderBit(handle, TCylinderStatus::DOOR_OPEN); }
int IsSlot(TMyData* handle)         { return CylinderBit(handle, TCylinderStatus::SLOT); }
int IsZeroSlot(TMyData* handle)     { return CylinderBit(handle, TCylinderStatus::ZERO_SLOT); }

int CurrentWinNumber(TMyData* handle)   { return Cylinder(handle, &TCylinderStatus::WinNumber, -1); }
int WheelSpeed(TMyData* handle)         { return Cylinder(handle, &TCylinderStatus::WheelSpeed, -1); }
int MotorSpeedRegister(TMyData* handle) { return Cylinder(handle, &TCylinderStatus::MotorSpeedRegister, 255); }
int16_t CyclesInGame(TMyData* handle)   { return Cylinder<int16_t>(handle, &TCylinderStatus::CyclesInGame, -1); }
int ErrorCode(TMyData* handle)          { return Cylinder(handle, &TCylinderStatus::ErrorCode, 255); }
int CurrentSlot(TMyData* handle)        { return Cylinder(handle, &TCylinderStatus::CurrentSlot, -1); }
int MotorSpeedIndex(TMyData* handle)    { return Cylinder(handle, &TCylinderStatus::MotorSpeedIndex, 255); }
int SerialNumber(TMyData* handle)       { return Cylinder(handle, &TCylinderStatus::SerialNumber, 0xFFFF); }
// clang-format on

int SetGamePollTime(TMyData* handle, uint32_t milliseconds) {
    return Export(handle, &TExportedData::GamePollTime, milliseconds ? milliseconds : 1000u);
}

int SetCylinderPollTime(TMyData* handle, uint32_t milliseconds) {
    return Export(handle, &TExportedData::CylinderPollTime, milliseconds ? milliseconds : 1000u);
}

int SetBetFlag(TMyData* handle) {
    return Export(handle, &TExportedData::isBetPlaced, true);
}

int SetCreditOnTableFlag(TMyData* handle) {
    return Export(handle, &TExportedData::isCreditOnTable, true);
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
