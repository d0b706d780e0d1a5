#pragma once

#include <string>

namespace platform {

// The memory stick in the station's USB port. Outside a cabinet there never is one.
class UsbStick {
public:
    virtual ~UsbStick() = default;

    virtual bool IsInserted();
    // Only for reading: the device itself, else its first partition.
    virtual bool Mount(const std::string& device, const std::string& mountPoint);
    virtual bool Unmount(const std::string& mountPoint);
};

}  // namespace platform
