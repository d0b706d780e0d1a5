#include "station/devices/touch/mouse_calibration.h"

#include <cstdlib>

#include "framework/application.h"
#include "platform/clock.h"
#include "station/data/device_codes.h"

using namespace brix2;

namespace {

constexpr int LONGEST_STEP = 126;  // more is a leap to where the finger came down
constexpr int LONGEST_STEADY_STEP = 29;
constexpr int ENOUGH_SAMPLES = 6;
constexpr uint32_t HOLD_MS = 500;
constexpr uint32_t PAUSE_MS = 700;

void LogPoints(const char* when, const TCalibration& c) {
    pApp->WriteLog(LS_HID | LT_INFO, 0, "%s CALIBRATION: CalibPoint1(%d,%d) CalibPoint2(%d,%d)\n", when, c.X1,
                   c.Y1, c.X2, c.Y2);
}

}  // namespace

int TMouseCalibration::Load(void*) {
    pApplication->RunOnceAfter(1000, this, &TMouseCalibration::AddDelayedEventListner,
                               "TMouseCalibration::AddDelayedEventListner,1000");
    return 0;
}

void TMouseCalibration::AddDelayedEventListner() {
    pApplication->AddEventListener(this, true);
}

int TMouseCalibration::CalibrateDevice() {
    Enter(Phase::FirstPoint, EVENT_TOUCH_FIRST_POINT);
    return 0;
}

void TMouseCalibration::SetCalibrationData(const TCalibration& points) {
    calibration = points.Or(DEFAULTS);
    phase = Phase::Idle;
}

void TMouseCalibration::Enter(Phase next, int eventCode) {
    phase = next;
    samples = {};
    timeMark = next == Phase::Pause ? std::optional(platform::Ticks()) : std::nullopt;
    if (eventCode) pApplication->PostSDLUserEvent(eventCode, nullptr, nullptr);
}

int TMouseCalibration::Ioctl(unsigned request, intptr_t data) {
    auto* event = reinterpret_cast<SDL_Event*>(data);
    if (request != AIOCTL_HANDLE_SDL_EVENT || !event) return 0;
    if (event->type == SDL_MOUSEBUTTONDOWN) return 1;
    const bool isLift = event->type == SDL_MOUSEBUTTONUP;
    if (!isLift && event->type != SDL_MOUSEMOTION) return 0;

    int step = 0;
    if (!isLift) {
        x += event->motion.xrel;
        y += event->motion.yrel;
        step = std::max(std::abs(event->motion.xrel), std::abs(event->motion.yrel));
        if (step <= LONGEST_STEP)
            event->button = {SDL_MOUSEBUTTONDOWN, 0, SDL_BUTTON_LEFT, SDL_PRESSED, 0, 0};
    }
    if (phase == Phase::Idle) {
        Place(*event);
        return 0;
    }
    if (phase != Phase::Pause)
        Sample(!isLift && step <= LONGEST_STEADY_STEP, isLift);
    else if (platform::Ticks() - *timeMark > PAUSE_MS)
        Enter(Phase::SecondPoint, 0);
    else
        timeMark = platform::Ticks();
    return 1;
}

void TMouseCalibration::Place(SDL_Event& event) const {
    // What lies outside must not wrap round onto the table.
    const auto map = [](int64_t raw, int first, int second, int from, int to) {
        const int64_t pixel = from + PartOfWay(raw, first, second, to - from);
        return static_cast<Uint16>(pixel < 0 || pixel > INT16_MAX ? INT16_MAX : pixel);
    };
    const bool isMotion = event.type == SDL_MOUSEMOTION;
    (isMotion ? event.motion.x : event.button.x) =
        map(x, calibration.X1, calibration.X2, layout.FirstTarget.X, layout.SecondTarget.X);
    (isMotion ? event.motion.y : event.button.y) =
        map(y, calibration.Y1, calibration.Y2, layout.FirstTarget.Y, layout.SecondTarget.Y);
}

void TMouseCalibration::Sample(bool isSteady, bool isLift) {
    if (isSteady) {
        samples.Add(x, y);
        if (!timeMark) timeMark = platform::Ticks();
    }
    if (samples.Count() < ENOUGH_SAMPLES && !isLift) return;
    if (!timeMark) return Enter(Phase::Idle, EVENT_TOUCH_CALIBRATION_ERROR);
    if (platform::Ticks() - *timeMark <= HOLD_MS) return;
    if (phase == Phase::SecondPoint) return Finish(samples.Average());
    firstPoint = samples.Average();
    Enter(Phase::Pause, EVENT_TOUCH_SECOND_POINT);
}

void TMouseCalibration::Finish(TTouchPoint secondPoint) {
    const TCalibration result{firstPoint.X, firstPoint.Y, secondPoint.X, secondPoint.Y};
    if (!result.HasSpan()) return Enter(Phase::Idle, EVENT_TOUCH_CALIBRATION_ERROR);
    LogPoints("BEFORE", calibration);
    calibration = result;
    LogPoints("AFTER", calibration);
    Enter(Phase::Idle, EVENT_TOUCH_CALIBRATED);
}
