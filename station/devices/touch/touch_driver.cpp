#include "station/devices/touch/touch_driver.h"

#include "framework/application.h"
#include "station/data/device_codes.h"

namespace {

constexpr int LOOK_FOR_REQUESTS_MS = 200;
constexpr int ASK_WHEN_QUIET_MS = 1000;
constexpr int TARGET_WITHIN_MS = 60000;
constexpr int OFF_THE_SCREEN = INT16_MAX;

TDeviceLine TouchLine(const char* prefix, platform::FlowControl flow, const TConsoleTexts& texts) {
    TDeviceLine line{prefix, {9600}};
    line.Texts = texts;
    line.Settings.TheFlowControl = flow;
    line.SearchOrder = {"/dev/ttyS0",   "/dev/ttyS1", "/dev/ttyS2", "/dev/ttyUSB0", "/dev/ttyUSB1",
                        "/dev/ttyUSB2", "/dev/ttyS3", "/dev/ttyS4", "/dev/ttyUSB3", "/dev/ttyUSB4"};
    return line;
}

}  // namespace

TTouchDriver::TTouchDriver(TModel model, const TTouchSetup& setup)
    : TSerialDriver(TouchLine(model.Prefix, model.Flow, model.Texts)),
      model(model),
      setup(setup),
      shared({model.Defaults}) {}

int TTouchDriver::CalibrateDevice() {
    return shared.With([](TShared& now) { return std::exchange(now.CalibrationWanted, true) ? -2 : 0; });
}

void TTouchDriver::SetCalibrationData(const TCalibration& calibration) {
    shared.With([&](TShared& now) { now = {calibration.Or(model.Defaults), true, false}; });
}

std::optional<std::string> TTouchDriver::Ask(const TBytes& command, int tries, int waitMs) {
    const auto reply = [this](TReceived& received) -> std::optional<std::string> {
        while (const auto message = model.Decode(received)) {
            if (message->Kind == TTouchMessage::REPLY) return message->Reply;
        }
        return std::nullopt;
    };
    return Exchange(command, reply, tries, waitMs);
}

std::optional<TTouchMessage> TTouchDriver::NextMessage() {
    auto message = Receive(model.Decode, LOOK_FOR_REQUESTS_MS);
    if (message && setup.ExchangeAxes) std::swap(message->Raw.X, message->Raw.Y);
    return message;
}

void TTouchDriver::TakeReport(const TTouchMessage& report) {
    PostButton(report.Kind == TTouchMessage::TOUCH, report.Raw);
}

bool TTouchDriver::PostButton(bool down, TTouchPoint raw) {
    auto [x, y] = model.ToScreen(raw, GetCalibrationData(), setup);
    if (setup.Rotate180) {
        x = setup.ScreenWidth - x;
        y = setup.ScreenHeight - y;
    }
    const int margin = model.FarEdgesCount ? 0 : 1;
    if (x < 1 || y < 1 || x > setup.ScreenWidth - margin || y > setup.ScreenHeight - margin) {
        if (!down) LetGo();
        return false;
    }
    brix2::pApp->PostSDLMouseButtonEvent(down, x, y);
    isPressed = down;
    return true;
}

// Else the next touch would go on with what this one had in hand.
void TTouchDriver::LetGo() {
    if (std::exchange(isPressed, false))
        brix2::pApp->PostSDLMouseButtonEvent(false, OFF_THE_SCREEN, OFF_THE_SCREEN);
}

void TTouchDriver::Pass() {
    switch (state.Current()) {
        case State::Reset:
            KeepOpen();
            StateReset();
            // This reset will do for those that were asked for meanwhile.
            shared.With([](TShared& now) { now.ResetWanted = false; });
            return;
        case State::Operation:
            StateOperation();
            if (state.Current() != State::Operation) LetGo();
            return;
        case State::Calibration:
            return StateCalibration();
        case State::CommunicationError:
            return StateCommunicationError();
    }
}

// Whether the state has changed.
bool TTouchDriver::TakeRequest() {
    const auto next = shared.With([](TShared& now) -> std::optional<State> {
        if (std::exchange(now.ResetWanted, false)) return State::Reset;
        if (std::exchange(now.CalibrationWanted, false)) return State::Calibration;
        return std::nullopt;
    });
    if (next || !Port.IsOpen()) state.Go(next.value_or(State::CommunicationError));
    return next || !Port.IsOpen();
}

void TTouchDriver::StateOperation() {
    if (TakeRequest()) return;
    if (state.Entering()) {
        DropInput();  // a touch that had to wait would bet on what the player no longer sees
        EnterOperation();
        sinceLife.Restart();
        Post(EVENT_TOUCH_OPERATING);
    }
    if (const auto message = NextMessage()) {
        sinceLife.Restart();
        if (message->Kind == TTouchMessage::TOUCH || message->Kind == TTouchMessage::LIFT)
            TakeReport(*message);
    }
    if (model.SignOfLife.empty()) return;
    // The reply is read like a report, so that no touch is lost while we wait for it.
    if (std::min(sinceLife.Ms(), sinceAsked.Ms()) > ASK_WHEN_QUIET_MS) {
        if (sinceLife.Ms() > 2 * ASK_WHEN_QUIET_MS) OnNoSignOfLife();
        sinceAsked.Restart();
        Send(model.SignOfLife);
    }
    if (sinceLife.Ms() > model.SilentAfterMs) state.Go(State::CommunicationError);
}

void TTouchDriver::StateCalibration() {
    if (TakeRequest()) return;
    if (state.Entering()) {
        DropInput();
        EnterOperation();  // it may come right after a reset
        samples = {};
        firstPoint.reset();
        sinceTarget.Restart();
        Post(EVENT_TOUCH_FIRST_POINT);
    }
    if (sinceTarget.Ms() > TARGET_WITHIN_MS) return EndCalibration(std::nullopt);
    const auto message = NextMessage();
    if (!message || (message->Kind != TTouchMessage::TOUCH && message->Kind != TTouchMessage::LIFT)) return;
    samples.Add(message->Raw.X, message->Raw.Y);
    if (message->Kind != TTouchMessage::LIFT) return;

    TTouchPoint point = std::exchange(samples, {}).Average();
    if (!firstPoint) {
        firstPoint = point;
        sinceTarget.Restart();
        return Post(EVENT_TOUCH_SECOND_POINT);
    }
    // On a turned picture each target stands in the other one's place.
    if (setup.Rotate180) std::swap(point, *firstPoint);
    const TCalibration result{firstPoint->X, firstPoint->Y, point.X, point.Y};
    EndCalibration(result.HasSpan() ? std::optional(result) : std::nullopt);
}

void TTouchDriver::EndCalibration(std::optional<TCalibration> result) {
    const bool cancelled = shared.With([&](TShared& now) {
        if (result && !now.ResetWanted) now.Calibration = *result;
        return now.ResetWanted;
    });
    if (!cancelled) Post(result ? EVENT_TOUCH_CALIBRATED : EVENT_TOUCH_CALIBRATION_ERROR);
    state.Go(State::Operation);
    Wait(1000);
}

void TTouchDriver::StateCommunicationError() {
    if (state.Entering()) Post(EVENT_TOUCH_LOST);
    if (KeepOpen() && AnswersAgain()) return state.Go(State::Reset);
    Wait(500);
}
