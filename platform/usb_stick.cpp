#include "platform/usb_stick.h"

#include <fstream>

#include "platform/child_process.h"
#include "platform/machine.h"

namespace platform {
namespace {

constexpr int LIMIT_MS = 30000;  // a worn stick takes its time

bool Succeeds(const std::vector<std::string>& command) {
    return RunChild(command, LIMIT_MS).ExitCode == 0;
}

}  // namespace

bool UsbStick::IsInserted() {
    if (!IsCabinet()) return false;
    std::ifstream disks("/proc/diskstats");
    for (std::string line; std::getline(disks, line);) {
        if (line.find("sda") != std::string::npos || line.find("sdb") != std::string::npos) return true;
    }
    return false;
}

bool UsbStick::Mount(const std::string& device, const std::string& mountPoint) {
    return Succeeds({"mount", "-n", "-o", "ro", device, mountPoint}) ||
           Succeeds({"mount", "-n", "-o", "ro", device + "1", mountPoint});
}

bool UsbStick::Unmount(const std::string& mountPoint) {
    return Succeeds({"umount", mountPoint});
}

}  // namespace platform
