#include "platform/machine_lock.h"

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstddef>

#include "platform/clock.h"

namespace platform {
namespace {

constexpr uint32_t TRY_EVERY_MS = 100;

}  // namespace

// The address of a local socket that has no file: nothing is left of it when its owner is killed.
bool MachineLock::Take(const std::string& name, uint32_t waitMs) {
    Release();
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    // Names of files differ at their ends.
    const size_t length = std::min(name.size(), sizeof address.sun_path - 1);
    std::copy(name.end() - static_cast<ptrdiff_t>(length), name.end(), address.sun_path + 1);
    const auto size = static_cast<socklen_t>(offsetof(sockaddr_un, sun_path) + 1 + length);

    const uint32_t start = Ticks();
    socket = ::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    while (bind(socket, reinterpret_cast<const sockaddr*>(&address), size) != 0) {
        if (errno != EADDRINUSE || Ticks() - start >= waitMs) {
            Release();
            return false;
        }
        SleepMs(TRY_EVERY_MS);
    }
    return true;
}

void MachineLock::Release() {
    if (socket >= 0) close(socket);
    socket = -1;
}

}  // namespace platform
