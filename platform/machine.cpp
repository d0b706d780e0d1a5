#include "platform/machine.h"

#include <sys/reboot.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <iterator>
#include <sstream>

#include "platform/child_process.h"

namespace platform {
namespace {

constexpr int TOOL_MS = 10000;

void PrintNotice(const std::string& text) {
    std::printf("%s\n", text.c_str());
}

// The environment can't be searched safely in a signal's handler.
const bool STARTED_IN_CABINET = IsCabinet();

bool OnlyNoted(const std::string& request) {
    if (IsCabinet()) return false;
    MachineNotice("Not in a cabinet, left out: " + request);
    return true;
}

void StoreClock() {
    RunChild({"hwclock", "--utc", "--systohc"}, TOOL_MS);
}

}  // namespace

void (*MachineNotice)(const std::string& text) = PrintNotice;
void (*EndProgram)(int exitCode) = _exit;

bool IsCabinet() {
    const char* value = std::getenv("CABINET");
    return value != nullptr && std::strcmp(value, "1") == 0;
}

std::string InstalledPath(const std::string& absolutePath) {
    const char* root = std::getenv("INSTALL_ROOT");
    return root == nullptr ? absolutePath : root + absolutePath;
}

bool SetSystemClock(time_t time) {
    if (OnlyNoted("set the clock to " + std::to_string(time))) return true;
    const timespec moment{time, 0};
    if (clock_settime(CLOCK_REALTIME, &moment) != 0) {
        MachineNotice(std::string("The clock can't be set: ") + std::strerror(errno));
        return false;
    }
    StoreClock();
    return true;
}

void SetClockFromServer(const std::string& timeServer) {
    if (OnlyNoted("set the clock from " + timeServer)) return;
    const ChildResult result = RunChild({"rdate", "-s", timeServer}, TOOL_MS);
    if (result.ExitCode == -1 && !result.TimedOut) {
        MachineNotice("The clock is not set: rdate can't be started to ask " + timeServer);
        return;
    }
    if (result.ExitCode != 0) {
        MachineNotice("No time from the server " + timeServer);
        return;
    }
    StoreClock();
}

void RestartMachine() {
    if (OnlyNoted("restart")) return EndProgram(EXIT_RESTART_REQUESTED);
    sync();
    reboot(RB_AUTOBOOT);
    MachineNotice(std::string("The machine can't be restarted: ") + std::strerror(errno));
}

void PowerOffMachine() {
    if (OnlyNoted("power off")) return EndProgram(EXIT_POWER_OFF_REQUESTED);
    sync();
    reboot(RB_POWER_OFF);
    MachineNotice(std::string("The machine can't be switched off: ") + std::strerror(errno));
}

bool StartPowerScript(const std::string& name) {
    if (!IsCabinet() && InstalledPath("").empty()) return false;
    const std::string folders = "/usr/local/sbin:/usr/local/bin:/usr/sbin:/usr/bin:/sbin:/bin";
    std::istringstream list(folders);
    for (std::string folder; std::getline(list, folder, ':');) {
        const std::string script = InstalledPath(folder + "/" + name);
        if (access(script.c_str(), X_OK) == 0)
            return StartDetached({"/usr/bin/env", "PATH=" + folders, script});
    }
    return false;
}

void RestartMachineAfterCrash() noexcept {
    if (!STARTED_IN_CABINET) return;
    sync();
    reboot(RB_AUTOBOOT);
}

void SetMixerVolume(const std::string& control, int percent) {
    const std::string volume = std::to_string(std::clamp(percent, 0, 100)) + "%";
    if (OnlyNoted("volume of " + control + " " + volume)) return;
    for (const std::string card : {"0", "1"})
        RunChild({"amixer", "--card", card, "--device", "hw:" + card, "sset", control, volume, "unmute"},
                 TOOL_MS);
}

std::string MemoryReport() {
    std::ifstream file("/proc/meminfo");
    return {std::istreambuf_iterator<char>(file), {}};
}

}  // namespace platform
