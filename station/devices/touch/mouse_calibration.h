#pragma once

#include <SDL.h>

#include <optional>

#include "framework/app_module.h"
#include "station/devices/touch/calibration_layout.h"

// "MOUSECALIBRATOR1": a touch screen that the kernel offers as a mouse. A finger comes as a leap to its place
// and then as small motions. Before every other listener this module turns them into a held button at that
// place.
class TMouseCalibration : public brix2::TAppModule, public TTouchScreen {
public:
    explicit TMouseCalibration(const TCalibrationLayout& layout) : layout(layout) {}

    int Load(void* data) override;
    int Unload() override { return 0; }
    int Ioctl(unsigned request, intptr_t data) override;

    int CalibrateDevice() override;
    void SetCalibrationData(const TCalibration& points) override;
    TCalibration GetCalibrationData() override { return calibration; }

private:
    enum class Phase { Idle, FirstPoint, Pause, SecondPoint };
    static constexpr TCalibration DEFAULTS{128, 672, 896, 96};

    void AddDelayedEventListner();
    void Place(SDL_Event& event) const;
    void Sample(bool isSteady, bool isLift);
    void Finish(TTouchPoint secondPoint);
    void Enter(Phase next, int eventCode);

    const TCalibrationLayout layout;
    TCalibration calibration = DEFAULTS;
    int64_t x = 10000, y = 10000;  // the sum of all motions
    Phase phase = Phase::Idle;
    std::optional<uint32_t> timeMark;  // of a point's first sample, or the pause's last event
    TTouchSamples samples;
    TTouchPoint firstPoint;
};
