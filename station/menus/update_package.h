#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "platform/usb_stick.h"

// An update's way: from the stick into a folder of its own below /ClientHome/temp, which station and master
// share. There the master leaves its answer.

struct TFetchedPackage {
    enum { DONE_BY_STATION, NOT_MOUNTED, NO_SIGNED_PACKAGE, NO_PACKAGE, NOT_COPIED, COPIED } Outcome;
    bool IsSigned = false;
    int MountStatus = 0;
    std::string Folder{};  // its name
};

// The installation's own script has the first try. Takes its time, and touches nothing of the program.
TFetchedPackage FetchUpdatePackage(platform::UsbStick& stick, const std::string& device,
                                   const std::string& mountPoint, bool allowsUnsigned,
                                   const std::string& stationAddress);

// For the master: takes the package to where only it can write, checks and unpacks it there, runs its
// install.sh and tells how that ended. One package after the other, whichever station it comes from. `root`
// stands before every path. Nothing for an address that isn't one.
std::optional<std::string> InstallScript(const TFetchedPackage& package, const std::string& stationAddress,
                                         const std::string& root);

struct TInstallAnswer {
    const char* Word;  // the master's, also in the name of the file that has the dates of such ends
    bool IsInstalled;
    const char* Text;
    const char* Text2;
};

// What the station shared before it started anew. A package that the master hasn't taken by now is taken
// back, as its order may never have gone out; that is the answer then.
struct TPackageBefore {
    std::string Folder{};  // "": there is none
    uint32_t AgeMs = 0;    // up to an hour
};
TPackageBefore PackageBeforeStart(const std::string& stationAddress);

// Of the master, once it has come; then the package's folder is gone.
const TInstallAnswer* TakeInstallAnswer(const std::string& folder);
void DropPackage(const std::string& folder);
