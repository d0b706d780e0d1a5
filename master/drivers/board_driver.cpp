#include "master/drivers/board_driver.h"

#include <algorithm>
#include <utility>

#include "master/drivers/cb3_protocol.h"
#include "master/drivers/motor_speed.h"
#include "master/drivers/random_below.h"
#include "platform/clock.h"

namespace {

constexpr int LAST_SLOT = 37;
constexpr int BYTE_PARAM_END = 256;

uint8_t ToSlot(int slot) {
    return slot >= 0 && slot <= LAST_SLOT ? slot : SLOT_ANY;
}
uint8_t ToByte(int value) {
    return std::clamp(value, 0, 255);
}

}  // namespace

int TBoardDriver::OpenCover() {
    return Send({cb3::COVER_OPEN, {}});
}
int TBoardDriver::CloseCover() {
    return Send({cb3::COVER_CLOSE, {}});
}
int TBoardDriver::StopCover() {
    return Send({cb3::COVER_STOP, {}});
}
int TBoardDriver::SetUniversalRelay() {
    return Send({cb3::RELAY_ON, {}});
}
int TBoardDriver::ResetUniversalRelay() {
    return Send({cb3::RELAY_OFF, {}});
}

int TBoardDriver::RaiseDrum(int raiseAtSlot, int pwmValue, int pulseDuration) {
    return Send({cb3::RAISE_DRUM, {ToSlot(raiseAtSlot), ToByte(pwmValue), ToByte(pulseDuration)}});
}

int TBoardDriver::Blow(int startAtSlot, int blowForMs, int pwmValue) {
    const int result = Send({cb3::BLOW, {ToSlot(startAtSlot), ToByte(blowForMs / 100), ToByte(pwmValue)}});
    if (result == 0) {
        WithState([blowForMs](TCylinderState& now) {
            now.LastBlowTime = blowForMs;
            now.WheelSpeedAtBlow = now.Last.WheelSpeed;
        });
    }
    return result;
}

int TBoardDriver::SetMotorSpeed(int changeAtSlot, int toSpeed) {
    const int speed = ResolveMotorSpeed(toSpeed, GetMotorSpeed(), RandomBelow);
    if (speed == SPEED_UNCHANGED) return IsCommunicationOK() ? 0 : -1;
    return Send({cb3::SET_MOTOR_SPEED, {ToSlot(changeAtSlot), ToByte(speed)}});
}

int TBoardDriver::SetMotorSpeedRaw(int changeAtSlot, int value) {
    return Send({cb3::SET_MOTOR_SPEED_RAW, {ToSlot(changeAtSlot), cb3::Low(value)}});
}

int TBoardDriver::StopWheelAtPosition(int stopWhenBallAtSlot, int stopDuration) {
    return Send({cb3::STOP_WHEEL, {ToSlot(stopWhenBallAtSlot), ToByte(stopDuration)}});
}

int TBoardDriver::CounterIncrement(int counter, int count) {
    if (counter < 0 || counter > 255 || count < 0) return -1;
    const uint8_t mark = WithState([this](TCylinderState&) { return ++counterMark; });
    return Send({cb3::COUNTER_INCREMENT,
                 {ToByte(counter), cb3::Low(count), cb3::High(count), cb3::Low(count >> 16),
                  cb3::High(count >> 16), mark}});
}

int TBoardDriver::SetLights(int pattern) {
    return Send({cb3::LIGHTS, {cb3::Low(pattern)}});
}
int TBoardDriver::ErrorClear() {
    return Send({cb3::ERROR_CLEAR, {}});
}

int TBoardDriver::SetDeviceParam(int index, int value) {
    if (index < 0 || index >= DEVICE_PARAMS) return -1;
    const bool isByte = index < BYTE_PARAM_END;
    const uint16_t stored = isByte ? cb3::Low(value) : value;
    const int result =
        isByte ? Send({cb3::SET_PARAM_BYTE, {cb3::Low(index), cb3::Low(stored)}})
               : Send({cb3::SET_PARAM_WORD, {cb3::Low(index), cb3::Low(stored), cb3::High(stored)}});
    if (result == 0) WithState([=](TCylinderState& now) { now.DeviceConfiguration[index] = stored; });
    return result;
}

int TBoardDriver::GetDeviceParam(int index) {
    if (index < 0 || index >= DEVICE_PARAMS) return -1;
    return WithState(
        [index](TCylinderState& now) { return static_cast<int>(now.DeviceConfiguration[index]); });
}

bool TBoardDriver::IsCommunicationOK() {
    return WithState([](TCylinderState& now) { return now.CommunicationOK; });
}

int TBoardDriver::GetErrorCode() {
    const uint16_t errors = WithState([](TCylinderState& now) { return now.Errors; });
    for (int error = 0; error < BOARD_ERRORS; ++error) {
        if (errors >> error & 1) return error + 1;
    }
    return 0;
}

int TBoardDriver::GetWheelSpeed() {
    return Reading(&TBoardStatus::WheelSpeed);
}
int TBoardDriver::GetCyclesInGame() {
    return Reading(&TBoardStatus::CyclesInGame);
}
int TBoardDriver::GetMotorSpeed() {
    return Reading(&TBoardStatus::MotorSpeedIndex);
}
int TBoardDriver::GetMotorSpeedRaw() {
    return Reading(&TBoardStatus::MotorSpeedRegister);
}
int TBoardDriver::GetCurrentSlot() {
    return Reading(&TBoardStatus::CurrentSlot);
}
int TBoardDriver::GetWinSlot() {
    return Reading(&TBoardStatus::WinSlot);
}
int TBoardDriver::GetBallOnCircumferenceCounter() {
    return Reading(&TBoardStatus::BallLaps);
}

int TBoardDriver::GetLastBlowTime() {
    return WithState([](TCylinderState& now) { return now.LastBlowTime; });
}

int TBoardDriver::GetWheelSpeedAtBlow() {
    return WithState([](TCylinderState& now) { return now.WheelSpeedAtBlow; });
}

int TBoardDriver::GetSerialNumber(uint16_t* serial) {
    if (!serial) return -1;
    *serial = WithState([](TCylinderState& now) { return now.SerialNumber; });
    return 0;
}

bool TBoardDriver::IsDrumEnabled() {
    return Reading(&TBoardStatus::DrumEnabled);
}
bool TBoardDriver::IsBlowEnabled() {
    return Reading(&TBoardStatus::BlowEnabled);
}
bool TBoardDriver::IsUniversalRelayOn() {
    return Reading(&TBoardStatus::RelayOn);
}
bool TBoardDriver::IsBallReady() {
    return Reading(&TBoardStatus::BallReady);
}
bool TBoardDriver::IsBallRotating() {
    return Reading(&TBoardStatus::BallRotating);
}
bool TBoardDriver::IsBallOnWheel() {
    return Reading(&TBoardStatus::BallOnWheel);
}
bool TBoardDriver::IsHurryUp() {
    return Reading(&TBoardStatus::HurryUp);
}
bool TBoardDriver::IsSlot() {
    return Reading(&TBoardStatus::Slot);
}
bool TBoardDriver::IsZeroSlot() {
    return Reading(&TBoardStatus::ZeroSlot);
}

bool TBoardDriver::IsCoverOpen() {
    return WithState([](TCylinderState& now) { return now.Last.DoorOpen[DOOR_COVER]; });
}

bool TBoardDriver::IsDoorOpen() {
    return WithState(
        [](TCylinderState& now) { return now.Last.DoorOpen[DOOR_BIG] || now.Last.DoorOpen[DOOR_SMALL]; });
}

bool TBoardDriver::WasBallDetectedInEject() {
    return WithState([](TCylinderState& now) { return std::exchange(now.BallSeenInEject, false); });
}

bool TBoardDriver::WasBallDetectedOnWheel() {
    return WithState([](TCylinderState& now) { return std::exchange(now.BallSeenOnWheel, false); });
}

bool TBoardDriver::IsNewWinNumberReady() {
    return WithState([](TCylinderState& now) { return now.TakeWinNumber(); });
}

void TBoardDriver::BeginSpin() {
    WithState([](TCylinderState& now) { now.Spin.Begin(platform::Ticks()); });
}

void TBoardDriver::EndSpin() {
    WithState([this](TCylinderState& now) {
        now.Spin.End();
        onBallTouched = onBallUnfallen = nullptr;
    });
}

void TBoardDriver::WatchBall(bool wasReadBefore, std::function<void()> onTouched) {
    WithState([&](TCylinderState&) {
        wasBallReadBefore = wasReadBefore;
        onBallTouched = std::move(onTouched);
    });
    TellOfBall();
}

void TBoardDriver::WhenUnfallen(uint32_t since, std::function<void()> then) {
    WithState([&](TCylinderState&) {
        unfallenSince = since;
        onBallUnfallen = std::move(then);
    });
    TellOfBall();
}

bool TBoardDriver::IsBallWatched() {
    return WithState([this](TCylinderState&) { return onBallTouched != nullptr; });
}

void TBoardDriver::TellOfBall() {
    const auto tell = WithState([this](TCylinderState& now) -> std::function<void()> {
        const TSpinRecord& record = now.Spin.Record();
        if (record.MayBeTouched(wasBallReadBefore)) return std::exchange(onBallTouched, nullptr);
        // The game itself comes back to a ball that nobody watches any more.
        const bool isUnfallen = onBallTouched && IsAtOrAfter(record.UnfallenAt, unfallenSince);
        return isUnfallen ? std::exchange(onBallUnfallen, nullptr) : nullptr;
    });
    if (tell) tell();
}

bool TBoardDriver::MayBallDecide() {
    return WithState([](TCylinderState& now) { return now.MayBallDecide(); });
}

TSpinRecord TBoardDriver::GetSpinRecord() {
    return WithState([](TCylinderState& now) { return now.Spin.Record(); });
}

bool TBoardDriver::HasError(TBoardError error) {
    return WithState([error](TCylinderState& now) { return (now.Errors >> error & 1) != 0; });
}

bool TBoardDriver::IsBallLapsCountError() {
    return HasError(BOARD_ERROR_BALL_LAPS_COUNT);
}
bool TBoardDriver::IsBallSpeedError() {
    return HasError(BOARD_ERROR_BALL_SPEED);
}
bool TBoardDriver::IsBallOutTimeoutError() {
    return HasError(BOARD_ERROR_BALL_OUT_TIMEOUT);
}
bool TBoardDriver::IsBallInCylinderAfterRaiseError() {
    return HasError(BOARD_ERROR_BALL_IN_CYLINDER_AFTER_RAISE);
}
bool TBoardDriver::IsBallOnWheelAndCircumferenceError() {
    return HasError(BOARD_ERROR_BALL_ON_WHEEL_AND_CIRCUMFERENCE);
}
bool TBoardDriver::IsTwoBallsError() {
    return HasError(BOARD_ERROR_TWO_BALLS);
}
bool TBoardDriver::IsBallLostError() {
    return HasError(BOARD_ERROR_BALL_LOST);
}
bool TBoardDriver::IsWheelSpeedError() {
    return HasError(BOARD_ERROR_WHEEL_SPEED);
}
bool TBoardDriver::IsWinBeforeHurryError() {
    return HasError(BOARD_ERROR_WIN_BEFORE_HURRY);
}
bool TBoardDriver::IsBallWatchdogTimeoutError() {
    return HasError(BOARD_ERROR_BALL_WATCHDOG_TIMEOUT);
}
bool TBoardDriver::IsConfigurationCRCError() {
    return HasError(BOARD_ERROR_CONFIGURATION_CRC);
}

int TBoardDriver::GetMainPowerStatus(bool resetEvent) {
    return WithState([resetEvent](TCylinderState& now) { return now.TakePowerStatus(resetEvent); });
}

int TBoardDriver::GetDoorStatus(int doorIndex, bool resetEvent) {
    return WithState([=](TCylinderState& now) { return now.TakeDoorStatus(doorIndex, resetEvent); });
}
