#pragma once

#include <fcntl.h>
#include <sched.h>
#include <sys/mount.h>
#include <unistd.h>

#include <string>

// A folder that answers nobody, as one of a server that is away: a file system whose daemon never speaks.
// Seen by this thread and by the programs that it starts afterwards.
class FrozenFolder {
public:
    // As others of this machine shall not see it, before the programs start.
    static bool IsPossible() {
        return access("/dev/fuse", R_OK | W_OK) == 0 && unshare(CLONE_NEWNS) == 0 &&
               mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0;
    }

    explicit FrozenFolder(std::string folder)
        : place(std::move(folder)), daemon(open("/dev/fuse", O_RDWR | O_CLOEXEC)) {
        const std::string options = "fd=" + std::to_string(daemon) + ",rootmode=40000,user_id=0,group_id=0";
        isFrozen = mount("frozen", place.c_str(), "fuse", 0, options.c_str()) == 0;
    }
    ~FrozenFolder() {
        close(daemon);  // ends all calls that hang
        umount2(place.c_str(), MNT_DETACH);
    }
    FrozenFolder(const FrozenFolder&) = delete;
    FrozenFolder& operator=(const FrozenFolder&) = delete;

    bool isFrozen = false;

private:
    const std::string place;
    const int daemon;
};
