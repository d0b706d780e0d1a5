// The part of "HID1" that leads through the calibration of the touch screen.

#include "framework/application.h"
#include "station/data/device_codes.h"
#include "station/data/player_input.h"
#include "station/devices/human_input_devices_object.h"
#include "station/devices/touch/calibration_screen.h"
#include "station/game/client/game_client.h"

using namespace brix2;
using Self = THumanInputDevicesObject;

namespace {

constexpr intptr_t KEY_CLEAR = 218;

const std::pair<const char*, int TCalibration::*> PARAMETERS[] = {
    {"TOUCH_CALIB_1X", &TCalibration::X1},
    {"TOUCH_CALIB_1Y", &TCalibration::Y1},
    {"TOUCH_CALIB_2X", &TCalibration::X2},
    {"TOUCH_CALIB_2Y", &TCalibration::Y2},
};

const struct {
    int Code;
    const char* LogText;
    const char* ScreenText = nullptr;  // beside the targets
    bool EndsCalibration = false;
} TOUCH_NEWS[] = {
    {EVENT_TOUCH_OPERATING, "Operation mode..."},
    {EVENT_TOUCH_INITIALIZING, "Initializing..."},
    {EVENT_TOUCH_COMMAND_DONE, "Command Success."},
    {EVENT_TOUCH_COMMAND_FAILED, "Command Error."},
    {EVENT_TOUCH_FIRST_POINT, "Calibrating device. Touch first point.",
     "Please touch and hold Point 1 (or wait 10 seconds to abort)."},
    {EVENT_TOUCH_SECOND_POINT, "Calibrating device. Touch second point.", "Please touch and hold Point 2"},
    {EVENT_TOUCH_CALIBRATED, "Calibration successful."},
    {EVENT_TOUCH_CALIBRATION_ERROR, "Calibration error.", "Calibration ERROR!", true},
    {EVENT_TOUCH_LOST, "Communication error.", "Touchscreen Communication error", true},
};

}  // namespace

int Self::StartTouchCalibration() {
    if (!screen) return -1;
    // The help would lie unseen below, and take the driver's news and every touch first.
    if (auto* help = pApplication->FindModule<TAppGuiModule>("Help1")) help->Hide();
    Show();
    screen->ShowTargets("Starting Calibration... (please connect your touchscreen device on " + touchPort +
                        " or wait 10 seconds to abort)");
    Redrawn = true;
    pInactivityTask->Enable();
    pErrorTask->Disable();  // that of the try before
    calibrationDone = false;
    if (!pTouch) return -1;
    pTouch->CalibrateDevice();
    return 0;
}

int Self::SaveCalibration() {
    if (!Visible || !pTouch) return 0;
    storedCalibration = pTouch->GetCalibrationData();
    for (const auto& [name, value] : PARAMETERS) pApplication->SetParam(name, storedCalibration.*value, true);
    pInactivityTask->Disable();
    Hide();
    return 0;
}

int Self::CancelCalibration() {
    for (TTimedTaskHandler* task : {pInactivityTask, pErrorTask})
        if (task) task->Disable();
    if (!Visible) return 0;
    RestoreCalibration();
    Hide();
    return 0;
}

void Self::RestoreCalibration() {
    for (const auto& [name, value] : PARAMETERS) {
        const TAppParam* parameter = pApplication->GetParam(name);
        if (parameter->IsAnswered()) storedCalibration.*value = static_cast<int>(parameter->AsInteger());
    }
    if (pTouch) pTouch->SetCalibrationData(storedCalibration);
}

int Self::Ioctl(unsigned request, intptr_t data) {
    const auto* event = reinterpret_cast<const SDL_Event*>(data);
    if (request != AIOCTL_HANDLE_SDL_EVENT || !event || !screen) return 0;
    if (event->type == SDL_USEREVENT && TakeTouchNews(event->user.code)) return 1;
    if (!Visible || !IsPlayersInput(*event)) return 0;
    TakeCalibrationInput(*event);
    return 1;
}

bool Self::TakeTouchNews(int code) {
    for (const auto& news : TOUCH_NEWS) {
        if (!HasAllBits(code, news.Code)) continue;
        pApplication->WriteLog(LS_DRIVER, pGameClient->RegGameId, "TOUCH: %s", news.LogText);
        if (!Visible) return true;
        if (news.ScreenText) screen->ShowTargets(news.ScreenText);
        if (news.EndsCalibration) pErrorTask->Enable();
        if (news.Code == EVENT_TOUCH_SECOND_POINT) pInactivityTask->Enable();  // somebody is there
        if (news.Code == EVENT_TOUCH_CALIBRATED) {
            screen->ShowTest();
            calibrationDone = true;
            pInactivityTask->Enable();
        }
        Redrawn = true;
        return true;
    }
    return false;
}

void Self::TakeCalibrationInput(const SDL_Event& event) {
    if (event.type == SDL_USEREVENT) {
        void* const clear = reinterpret_cast<void*>(KEY_CLEAR);
        if (IsKeyPress(event) && event.user.data1 == clear && event.user.data2 == clear) CancelCalibration();
        return;
    }
    const bool isMotion = event.type == SDL_MOUSEMOTION;
    const TScreenArea place{isMotion ? event.motion.x : event.button.x,
                            isMotion ? event.motion.y : event.button.y, 1, 1};
    screen->MarkTouch(place.x, place.y, event.type == SDL_MOUSEBUTTONUP);
    Redrawn = true;
    if (event.type == SDL_MOUSEBUTTONDOWN) pInactivityTask->Enable();
    if (event.type != SDL_MOUSEBUTTONUP) return;
    if (layout.Save.Contains(place) && calibrationDone) SaveCalibration();
    if (layout.Discard.Contains(place)) CancelCalibration();
}
