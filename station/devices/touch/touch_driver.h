#pragma once

#include "link/guarded.h"
#include "station/devices/serial/driver_state.h"
#include "station/devices/serial/serial_driver.h"
#include "station/devices/touch/touch_protocols.h"

// What the serial touch screens share: the calibration, and the way from a report to a mouse button.
class TTouchDriver : public TSerialDriver, public TTouchScreen {
public:
    int CalibrateDevice() override;
    void SetCalibrationData(const TCalibration& calibration) override;  // also resets the controller
    TCalibration GetCalibrationData() override { return shared.Get().Calibration; }

protected:
    enum class State { Reset, Operation, Calibration, CommunicationError };

    struct TModel {
        const char* Prefix;
        platform::FlowControl Flow;
        TCalibration Defaults;
        std::optional<TTouchMessage> (*Decode)(TReceived&);
        TTouchPoint (*ToScreen)(TTouchPoint, const TCalibration&, const TTouchSetup&);
        TBytes SignOfLife;  // asked for while nobody touches; empty: the controller is never asked
        int SilentAfterMs;
        bool FarEdgesCount;  // x = width and y = height are on the screen
        TConsoleTexts Texts;
    };

    TTouchDriver(TModel model, const TTouchSetup& setup);

    virtual void StateReset() = 0;
    virtual bool AnswersAgain() { return CheckDevicePresent(); }
    virtual void EnterOperation() {}
    virtual void OnNoSignOfLife() {}
    virtual void TakeReport(const TTouchMessage& report);

    std::optional<std::string> Ask(const TBytes& command, int tries, int waitMs);  // the reply
    bool PostButton(bool down, TTouchPoint raw);                                   // false outside the screen
    bool IsPressed() const { return isPressed; }

    TDriverState<State> state{State::Reset};

private:
    struct TShared {
        TCalibration Calibration;
        bool ResetWanted = false;
        bool CalibrationWanted = false;
    };

    void Pass() override;
    void LetGo();
    void StateOperation();
    void StateCalibration();
    void StateCommunicationError();
    bool TakeRequest();
    void EndCalibration(std::optional<TCalibration> result);
    std::optional<TTouchMessage> NextMessage();

    const TModel model;
    const TTouchSetup setup;
    TGuarded<TShared> shared;
    bool isPressed = false;
    TStopwatch sinceLife;
    TStopwatch sinceAsked;
    TStopwatch sinceTarget;
    TTouchSamples samples;
    std::optional<TTouchPoint> firstPoint;
};
