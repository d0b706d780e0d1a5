#pragma once

#include "station/devices/human_input_devices.h"

// A station without touch screen, button keyboard and key reader: mouse and keyboard reach the game by
// themselves.
class THumanInputDevicesObject : public THumanInputDevices {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }

    int GetKeyboardType() override { return 0; }
    int GetTouchType() override { return 0; }
    int StartTouchCalibration() override { return -1; }
    int CancelCalibration() override { return 0; }
    int GetKeyCode(int*, unsigned char*) override { return -1; }
    int Beep(int) override { return -1; }
    int OpenSmallDoor() override { return -1; }
    int OpenBigDoor() override { return -1; }
};
