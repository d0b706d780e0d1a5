#pragma once

#include <memory>
#include <optional>

#include "framework/timed_task.h"
#include "station/devices/human_input_devices.h"
#include "station/devices/touch/calibration_layout.h"

class TCalibrationScreen;
class TGameClient;
class TGameDBSrv;
class TKeyReader;
class TMouseCalibration;
namespace keyboard_drv {
class TDriver;
struct TTiming;
}  // namespace keyboard_drv
namespace key_elbet_drv {
class TDriver;
}

// The drivers post their input themselves. This module starts and stops them, and leads through the
// calibration (human_input_calibration.cpp).
class THumanInputDevicesObject : public THumanInputDevices {
public:
    explicit THumanInputDevicesObject(const TCalibrationLayout& layout);
    ~THumanInputDevicesObject() override;

    int Load(void* data) override;
    int Unload() override;
    int Ioctl(unsigned request, intptr_t data) override;

    int GetKeyboardType() override { return keyboardType; }
    int GetTouchType() override { return touchType; }
    int GetKeyCode(int* index, unsigned char* buffer) override;

    int StartTouchCalibration() override;
    int SaveCalibration();
    int CancelCalibration() override;

    // With a TKP1 keyboard, else -1
    int Beep(int type) override;
    int SetAutoBeep(bool on);
    // With an ELBET keyboard, else -1
    int OpenSmallDoor() override;
    int OpenBigDoor() override;
    int ThirdChannelKeyboard();

private:
    void LoadTouchScreen();
    void LoadKeyboard();
    void LoadKeyReader();
    keyboard_drv::TTiming ReadKeyTiming();
    int ReadNumber(const char* name, int defaultValue, const char* caption, const char* description);
    void LogLoad(const std::string& text);
    void LogLoaded(bool started) { LogLoad(started ? "load OK" : "load ERROR"); }

    void OnPayin() { SetAutoBeep(true); }
    void OnAllCreditPayout() { SetAutoBeep(false); }
    void OnAdminKeyIn() { SetAutoBeep(true); }
    void OnAdminKeyOut();
    void OnBettingChipValueChange(const std::string& action, intptr_t chipValue, intptr_t userData);
    void KeyboardLedsUpdate();

    void RestoreCalibration();
    bool TakeTouchNews(int code);
    void TakeCalibrationInput(const SDL_Event& event);

    const TCalibrationLayout layout;
    TGameDBSrv* pDatabase = nullptr;
    TGameClient* pGameClient = nullptr;
    std::string address;

    int touchType = 0;
    std::string touchPort = "NOT_SET";
    std::unique_ptr<TTouchScreen> serialTouch;
    TMouseCalibration* pMouseTouch = nullptr;
    TTouchScreen* pTouch = nullptr;  // one of those two

    int keyboardType = 0;
    std::unique_ptr<keyboard_drv::TDriver> keyboard;
    bool keyboardBeeps = false;
    std::unique_ptr<key_elbet_drv::TDriver> elbet;

    std::unique_ptr<TKeyReader> ownReader;
    TKeyReader* pReader = nullptr;  // that, or the keyboard

    std::unique_ptr<TCalibrationScreen> screen;
    TCalibration storedCalibration;
    bool calibrationDone = false;
    brix2::TTimedTaskHandler* pInactivityTask = nullptr;
    brix2::TTimedTaskHandler* pErrorTask = nullptr;
};
