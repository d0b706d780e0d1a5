#pragma once

#include <mutex>
#include <string>

namespace platform {

// The memory stick in the station's USB port. Outside a cabinet there never is one.
class UsbStick {
public:
    virtual ~UsbStick() = default;

    // `device` names the stick's disk; empty: whichever removable one is in and mounted nowhere else.
    virtual bool IsInserted(const std::string& device, const std::string& mountPoint);
    // As MountDisk; -1 without a stick.
    virtual int Mount(const std::string& device, const std::string& mountPoint);
    virtual bool Unmount(const std::string& mountPoint);

    inline static std::mutex InUse;  // held from Mount to Unmount
};

// The first removable disk that has a medium, or "". An internal one may have any letter, and may call itself
// removable too; but then it is mounted, and not at the stick's place.
std::string RemovableDisk(const std::string& mountPoint, const std::string& disks = "/sys/block",
                          const std::string& mounts = "/proc/self/mounts");
// Only for reading: the device itself, else its first partition. 0, or the status that mount ended with as
// wait() gives it.
int MountDisk(const std::string& device, const std::string& mountPoint);

}  // namespace platform
