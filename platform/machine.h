#pragma once

#include <ctime>
#include <string>

namespace platform {

// True only in an installed cabinet (CABINET=1). Anywhere else the requests below are one log line each, a
// restart or power-off just ends the program, and long waits before them are left out.
bool IsCabinet();

// "/Wheelhost/..." and the like, below INSTALL_ROOT when that is set.
std::string InstalledPath(const std::string& absolutePath);

bool SetSystemClock(time_t time);                        // system and hardware clock
void SetClockFromServer(const std::string& timeServer);  // for the master
void RestartMachine();                                   // writes the disks first
void PowerOffMachine();                                  // a cabinet's failure to do either is a notice
// The installation's "restart.sh" or "shutdown.sh", from the folders of the machine's programs; outside a
// cabinet only from below INSTALL_ROOT. False when there is none to start.
bool StartPowerScript(const std::string& name);
// For the handler of a fatal signal: only calls that are safe there. Returns outside a cabinet.
void RestartMachineAfterCrash() noexcept;
void SetMixerVolume(const std::string& control, int percent);
std::string MemoryReport();  // the kernel's, a figure to a line

// The program's way to say what was asked of a machine that isn't there. Set by the log manager.
extern void (*MachineNotice)(const std::string& text);
// How a requested restart or power-off ends the program outside a cabinet; by default _exit. The exit code
// tells whoever started the program whether to start it again.
constexpr int EXIT_RESTART_REQUESTED = 75;
constexpr int EXIT_POWER_OFF_REQUESTED = 76;
extern void (*EndProgram)(int exitCode);

}  // namespace platform
