#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <string>

#include "framework/app_module.h"
#include "master/drivers/spin_record.h"

constexpr int SLOT_ANY = 255;  // at once, or no slot known

// The wheel's control board, module "CBDriver_ver3" or "CBDriver_VOID":
// pApp->FindModule<TVCBDriver>("CBDriver"). Any thread may call everything; nothing here ever waits for the
// board.
class TVCBDriver : public brix2::TAppModule {
public:
    enum TPowerStatus { POWER_OK = 0, POWER_FAILURE = 1, POWER_OK_EVENT = 2, POWER_FAILURE_EVENT = 3 };
    enum TDoor { DOOR_COVER = 0, DOOR_BIG = 1, DOOR_SMALL = 2, DOOR_LOGIC = 3 };

    // Commands are queued: 0, or -1 while the board can't be reached. A slot outside 0..37 means at once.
    virtual int OpenCover() = 0;
    virtual int CloseCover() = 0;
    virtual int StopCover() = 0;
    virtual int SetUniversalRelay() = 0;    // the stations' power on
    virtual int ResetUniversalRelay() = 0;  // and off
    // Takes the ball from the wheel back into the eject. The duration is in tenths of a second.
    virtual int RaiseDrum(int raiseAtSlot, int pwmValue, int pulseDuration) = 0;
    virtual int Blow(int startAtSlot, int blowForMs, int pwmValue) = 0;
    virtual int SetMotorSpeed(int changeAtSlot, int toSpeed) = 0;  // a speed code, see motor_speed.h
    virtual int SetMotorSpeedRaw(int changeAtSlot, int value) = 0;
    // The ball stays on the wheel until the drum is raised.
    virtual int StopWheelAtPosition(int stopWhenBallAtSlot, int stopDuration) = 0;
    virtual int CounterIncrement(int counter, int count) = 0;
    virtual int SetLights(int pattern) = 0;
    virtual int ErrorClear() = 0;

    // 8-bit parameters below index 256, 16-bit ones from there to 511; -1 beyond.
    virtual int SetDeviceParam(int index, int value) = 0;
    virtual int GetDeviceParam(int index) = 0;

    virtual bool IsCommunicationOK() = 0;
    // Where the board is connected, with what is wrong there; "" for one without a port.
    virtual std::string GetPort() { return ""; }

    // So many commands wait that the game's own would come late. People should try again.
    virtual bool IsBusy() { return false; }

    // The wheel as the board last reported it.
    virtual int GetErrorCode() = 0;   // 0 when there is no error
    virtual int GetWheelSpeed() = 0;  // slots a second
    virtual int GetCyclesInGame() = 0;
    virtual int GetMotorSpeed() = 0;  // index 0..7
    virtual int GetMotorSpeedRaw() = 0;
    virtual int GetCurrentSlot() = 0;
    virtual int GetWinSlot() = 0;  // where the ball was last read; SLOT_ANY before the first reading
    virtual int GetBallOnCircumferenceCounter() = 0;  // laps of the last spin
    virtual int GetLastBlowTime() = 0;                // ms
    virtual int GetWheelSpeedAtBlow() { return 0; }
    virtual int GetSerialNumber(uint16_t* serial) = 0;

    virtual bool IsDrumEnabled() = 0;
    virtual bool IsDrumCommandPending() = 0;
    virtual bool IsBlowEnabled() = 0;
    virtual bool IsUniversalRelayOn() = 0;
    virtual bool IsBallReady() = 0;  // in the eject
    virtual bool IsBallRotating() = 0;
    virtual bool IsBallOnWheel() = 0;
    virtual bool IsHurryUp() = 0;  // the ball is about to fall: time to close the bets
    virtual bool IsCoverOpen() = 0;
    virtual bool IsDoorOpen() = 0;
    virtual bool IsSlot() = 0;
    virtual bool IsZeroSlot() = 0;

    // Latches: true once for what was seen since the last call.
    virtual bool WasBallDetectedInEject() = 0;
    virtual bool WasBallDetectedOnWheel() = 0;
    // Each true answer uses up one reading of the winning number. Readings of different slots never wait
    // together, so what is counted here always agrees with GetWinNumber.
    virtual bool IsNewWinNumberReady() = 0;

    // The ball is about to be blown: what doors did until now doesn't concern it.
    virtual void BeginSpin() = 0;
    virtual void EndSpin() = 0;  // bets are about to open again
    virtual TSpinRecord GetSpinRecord() = 0;
    // Calls back once, as soon as the board tells that a hand may have touched the ball: on the thread that
    // hears it, for the main one may be waiting for something. At once when that is known already.
    virtual void WatchBall(bool wasReadBefore, std::function<void()> onTouched) = 0;
    virtual bool IsBallWatched() = 0;  // it hasn't called back
    // Calls back once, while the ball is watched, with the first report from that moment on that shows it
    // unfallen.
    virtual void WhenUnfallen(uint32_t since, std::function<void()> then) = 0;

    // True from the board's report until ErrorClear has reached the board.
    virtual bool IsBallLapsCountError() = 0;
    virtual bool IsBallSpeedError() = 0;
    virtual bool IsBallOutTimeoutError() = 0;
    virtual bool IsBallInCylinderAfterRaiseError() = 0;
    virtual bool IsBallOnWheelAndCircumferenceError() = 0;
    virtual bool IsTwoBallsError() = 0;
    virtual bool IsBallLostError() = 0;
    virtual bool IsWheelSpeedError() = 0;
    virtual bool IsWinBeforeHurryError() = 0;
    virtual bool IsBallWatchdogTimeoutError() = 0;
    virtual bool IsConfigurationCRCError() = 0;

    // An event value is returned once when it is reset.
    virtual int GetMainPowerStatus(bool resetEvent) = 0;
    bool IsMainPowerOK() { return GetMainPowerStatus(true) == POWER_OK; }

    // Bit 0 the door is open, bit 1 it has moved since the last reset.
    virtual int GetDoorStatus(int doorIndex, bool resetEvent) = 0;

    // Which wheel this is; the game module tells it once it has read its configuration.
    virtual void SetWheel(bool doubleZero, int zeroNumberOffset);

    // The number at a slot, 37 for "00", -1 for none. 255 takes the offset given to SetWheel and the slot
    // last read.
    int GetWinNumber(int zeroNumberOffset, int winSlot);

private:
    std::mutex wheelMutex;
    bool doubleZero = false;
    int zeroOffset = 0;
};
