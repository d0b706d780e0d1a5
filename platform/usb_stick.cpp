#include "platform/usb_stick.h"

#include <filesystem>
#include <fstream>
#include <set>

#include "platform/child_process.h"
#include "platform/machine.h"

namespace fs = std::filesystem;

namespace platform {
namespace {

constexpr int LIMIT_MS = 30000;  // a worn stick takes its time

int StatusOf(const std::vector<std::string>& command) {
    const int exitCode = RunChild(command, LIMIT_MS).ExitCode;
    return exitCode < 0 ? -1 : exitCode << 8;
}

std::string DiskOf(const std::string& device, const std::string& mountPoint) {
    std::error_code error;
    if (device.empty()) return RemovableDisk(mountPoint);
    return fs::exists(device, error) ? device : "";
}

long NumberIn(const fs::path& file) {
    long number = 0;
    std::ifstream(file) >> number;
    return number;
}

bool IsMountedElsewhere(const std::string& disk, const std::string& mountPoint, const std::string& mounts) {
    std::error_code error;
    const fs::path own = fs::weakly_canonical(mountPoint, error);
    std::ifstream list(mounts);
    std::string device, place, rest;
    while (list >> device >> place && std::getline(list, rest))
        if (device.compare(0, disk.size(), disk) == 0 && place != own) return true;
    return false;
}

}  // namespace

bool UsbStick::IsInserted(const std::string& device, const std::string& mountPoint) {
    return IsCabinet() && !DiskOf(device, mountPoint).empty();
}

int UsbStick::Mount(const std::string& device, const std::string& mountPoint) {
    return IsInserted(device, mountPoint) ? MountDisk(DiskOf(device, mountPoint), mountPoint) : -1;
}

bool UsbStick::Unmount(const std::string& mountPoint) {
    return StatusOf({"umount", "--", mountPoint}) == 0;
}

std::string RemovableDisk(const std::string& mountPoint, const std::string& disks,
                          const std::string& mounts) {
    std::set<std::string> found;
    std::error_code error;
    for (fs::directory_iterator disk(disks, error), end; !error && disk != end; disk.increment(error)) {
        const std::string name = disk->path().filename(), device = "/dev/" + name;
        const bool hasMedium = NumberIn(disk->path() / "size") > 0;  // an empty card reader has none
        if (name.compare(0, 2, "sd") == 0 && hasMedium && NumberIn(disk->path() / "removable") == 1 &&
            !IsMountedElsewhere(device, mountPoint, mounts))
            found.insert(device);
    }
    return found.empty() ? "" : *found.begin();
}

int MountDisk(const std::string& device, const std::string& mountPoint) {
    std::error_code error;
    fs::create_directories(mountPoint, error);
    StatusOf({"umount", "--", mountPoint});  // what a program left there that ended meanwhile
    const auto mount = [&](const std::string& name) {
        return StatusOf({"mount", "-n", "-o", "ro", "--", name, mountPoint});
    };
    return mount(device) == 0 ? 0 : mount(device + "1");
}

}  // namespace platform
