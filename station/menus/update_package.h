#pragma once

#include <optional>
#include <string>

#include "platform/usb_stick.h"

// An update's way: from the stick into the station's /tmp, which the master knows as /ClientHome/temp.

struct TFetchedPackage {
    enum { DONE_BY_STATION, NOT_MOUNTED, NO_SIGNED_PACKAGE, NO_PACKAGE, NOT_COPIED, COPIED } Outcome;
    bool IsSigned = false;
    int MountStatus = 0;
};

// The installation's own script has the first try. Takes its time, and touches nothing of the program.
TFetchedPackage FetchUpdatePackage(platform::UsbStick& stick, const std::string& device,
                                   const std::string& mountPoint, bool allowsUnsigned);

// For the master: checks and unpacks the package, runs its install.sh, and leaves a marker of how that ended.
// `root` stands before every path. Nothing for an address that isn't one.
std::optional<std::string> InstallScript(bool isSigned, const std::string& stationAddress,
                                         const std::string& root);
