#pragma once

#include "framework/app_gui_module.h"

// "HID1": touch screen, button keyboard and key reader. Its layer shows the touch calibration.
class THumanInputDevices : public brix2::TAppGuiModule {
public:
    virtual int GetKeyboardType() = 0;  // 0: none
    virtual int GetTouchType() = 0;     // 0: none
    virtual int StartTouchCalibration() = 0;
    virtual int CancelCalibration() = 0;
    // The key in the reader: 0 with its index and bytes (at most 20), 1 when there is none, -1 without a
    // reader.
    virtual int GetKeyCode(int* index, unsigned char* buffer) = 0;
    virtual int Beep(int type) = 0;
    virtual int OpenSmallDoor() = 0;
    virtual int OpenBigDoor() = 0;
};
