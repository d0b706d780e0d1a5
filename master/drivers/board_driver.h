#pragma once

#include <functional>
#include <mutex>

#include "master/drivers/cylinder_state.h"
#include "master/drivers/vcb_driver.h"
#include "platform/easyserial.h"

// What every board has in common: commands leave as messages of the board's protocol, readings come from the
// last report.
class TBoardDriver : public TVCBDriver {
public:
    int OpenCover() override;
    int CloseCover() override;
    int StopCover() override;
    int SetUniversalRelay() override;
    int ResetUniversalRelay() override;
    int RaiseDrum(int raiseAtSlot, int pwmValue, int pulseDuration) override;
    int Blow(int startAtSlot, int blowForMs, int pwmValue) override;
    int SetMotorSpeed(int changeAtSlot, int toSpeed) override;
    int SetMotorSpeedRaw(int changeAtSlot, int value) override;
    int StopWheelAtPosition(int stopWhenBallAtSlot, int stopDuration) override;
    int CounterIncrement(int counter, int count) override;
    int SetLights(int pattern) override;
    int ErrorClear() override;

    int SetDeviceParam(int index, int value) override;
    int GetDeviceParam(int index) override;

    bool IsCommunicationOK() override;
    int GetErrorCode() override;
    int GetWheelSpeed() override;
    int GetCyclesInGame() override;
    int GetMotorSpeed() override;
    int GetMotorSpeedRaw() override;
    int GetCurrentSlot() override;
    int GetWinSlot() override;
    int GetBallOnCircumferenceCounter() override;
    int GetLastBlowTime() override;
    int GetWheelSpeedAtBlow() override;
    int GetSerialNumber(uint16_t* serial) override;

    bool IsDrumEnabled() override;
    bool IsDrumCommandPending() override { return IsDrumEnabled(); }
    bool IsBlowEnabled() override;
    bool IsUniversalRelayOn() override;
    bool IsBallReady() override;
    bool IsBallRotating() override;
    bool IsBallOnWheel() override;
    bool IsHurryUp() override;
    bool IsCoverOpen() override;
    bool IsDoorOpen() override;
    bool IsSlot() override;
    bool IsZeroSlot() override;

    bool WasBallDetectedInEject() override;
    bool WasBallDetectedOnWheel() override;
    bool IsNewWinNumberReady() override;
    void BeginSpin() override;
    void EndSpin() override;
    TSpinRecord GetSpinRecord() override;
    void WatchBall(bool wasReadBefore, std::function<void()> onTouched) override;
    void WhenUnfallen(uint32_t since, std::function<void()> then) override;
    bool IsBallWatched() override;

    bool IsBallLapsCountError() override;
    bool IsBallSpeedError() override;
    bool IsBallOutTimeoutError() override;
    bool IsBallInCylinderAfterRaiseError() override;
    bool IsBallOnWheelAndCircumferenceError() override;
    bool IsTwoBallsError() override;
    bool IsBallLostError() override;
    bool IsWheelSpeedError() override;
    bool IsWinBeforeHurryError() override;
    bool IsBallWatchdogTimeoutError() override;
    bool IsConfigurationCRCError() override;

    int GetMainPowerStatus(bool resetEvent) override;
    int GetDoorStatus(int doorIndex, bool resetEvent) override;

protected:
    bool MayBallDecide();
    void TellOfBall();  // after all that the board has told, without the lock

    // 0, or -1 when the board can't be reached. Called without the lock.
    virtual int Send(easyserial::TMessage message) = 0;
    // Before each reading, under the lock: a board that isn't polled brings its report up to date here.
    virtual void Refresh(TCylinderState&) {}

    // Runs with the state as it is now; nothing slow belongs in there.
    template <class Use>
    auto WithState(Use use) {
        std::lock_guard<std::mutex> lock(stateMutex);
        Refresh(state);
        return use(state);
    }

private:
    template <class Value>
    Value Reading(Value TBoardStatus::*value) {
        return WithState([value](TCylinderState& now) { return now.Last.*value; });
    }
    bool HasError(TBoardError error);

    std::mutex stateMutex;
    TCylinderState state;
    bool wasBallReadBefore = false;
    uint32_t unfallenSince = 0;
    std::function<void()> onBallTouched, onBallUnfallen;
    uint8_t counterMark = 0;
};
