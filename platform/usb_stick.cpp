#include "platform/usb_stick.h"

#include <fstream>

#include "platform/child_process.h"
#include "platform/machine.h"

namespace platform {
namespace {

constexpr int LIMIT_MS = 30000;  // a worn stick takes its time

int StatusOf(const std::vector<std::string>& command) {
    const int exitCode = RunChild(command, LIMIT_MS).ExitCode;
    return exitCode < 0 ? -1 : exitCode << 8;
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

int UsbStick::Mount(const std::string& device, const std::string& mountPoint) {
    if (!IsInserted()) return -1;
    const auto mount = [&](const std::string& name) {
        return StatusOf({"mount", "-n", "-o", "ro", "--", name, mountPoint});
    };
    return mount(device) == 0 ? 0 : mount(device + "1");
}

bool UsbStick::Unmount(const std::string& mountPoint) {
    return StatusOf({"umount", "--", mountPoint}) == 0;
}

}  // namespace platform
