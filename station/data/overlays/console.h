#pragma once

#include <string>

#include "framework/app_gui_module.h"

struct console_information_td;

// A technician's window over the station's screen: the log while it is written, and a few commands. Module
// "GUIConsole1".
class TConsole : public brix2::TAppGuiModule {
public:
    int Load(void* data) override;  // -1: this station has no console
    int Unload() override;
    int Poll() override;  // draws on the screen
    int Ioctl(unsigned code, intptr_t data) override;
    void OnShow() override;
    void OnHide() override;
    int Write(const unsigned char* text, int length) override;  // a line of the log

    virtual void WriteToConsole(const std::string& text);
    // As if it had been typed.
    void ExecuteCommand(const std::string& command);

private:
    console_information_td* console = nullptr;
};

// "setparam NAME=VALUE" into its name and value, blanks included; -1 when nothing follows the command's word.
int ParseMessage(const std::string& line, std::string& name, std::string& value);

// Passwords, PINs and key codes are never shown.
bool IsSecretParameter(const std::string& name);
