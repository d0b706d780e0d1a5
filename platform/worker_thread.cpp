#include "platform/worker_thread.h"

namespace platform {

void WorkerThread::Start(std::function<void()> body) {
    Stop();
    quitting = false;
    thread = std::thread(std::move(body));
}

void WorkerThread::TellToQuit() {
    {
        std::lock_guard lock(mutex);
        quitting = true;
    }
    told.notify_all();
}

void WorkerThread::Stop() {
    TellToQuit();
    if (thread.joinable()) thread.join();
}

bool WorkerThread::WaitUntil(Moment end) const {
    std::unique_lock lock(mutex);
    return !told.wait_until(lock, end, [this] { return quitting.load(); });
}

}  // namespace platform
