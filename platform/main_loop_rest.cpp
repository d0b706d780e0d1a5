#include "platform/main_loop_rest.h"

#include <poll.h>
#include <sys/eventfd.h>

#include <algorithm>
#include <atomic>
#include <utility>

#include "platform/clock.h"

namespace platform {
namespace {

const int bell = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
std::atomic<bool> hasRung{false};  // spares all but the first caller the system call
thread_local uint64_t neededAt = UINT64_MAX;

}  // namespace

void WakeMainLoop() {
    if (!hasRung && !hasRung.exchange(true)) eventfd_write(bell, 1);
}

void NeedMainLoopAt(uint64_t ticks) {
    neededAt = std::min(neededAt, ticks);
}

uint32_t TakeAllowedRest(uint32_t atMost) {
    const uint64_t now = Ticks();
    return static_cast<uint32_t>(std::clamp(std::exchange(neededAt, UINT64_MAX), now, now + atMost) - now);
}

void RestMainLoop(uint32_t milliseconds, int input) {
    pollfd sources[] = {{bell, POLLIN, 0}, {input, POLLIN, 0}};
    if (poll(sources, 2, static_cast<int>(milliseconds)) <= 0 || sources[0].revents == 0) return;
    // In this order: the work of a caller in between is there before the loop looks for it.
    eventfd_t rings = 0;
    eventfd_read(bell, &rings);
    hasRung = false;
}

}  // namespace platform
