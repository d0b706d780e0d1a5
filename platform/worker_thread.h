#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

namespace platform {

// A thread that works until it is told to quit, and whose waits end then at once. As the last member of its
// owner it has ended before the others go.
class WorkerThread {
public:
    using Moment = std::chrono::steady_clock::time_point;

    ~WorkerThread() { Stop(); }

    void Start(std::function<void()> body);               // ends the one before; throws std::system_error
    bool IsRunning() const { return thread.joinable(); }  // until Stop, also when its work has ended

    // Doesn't wait for it: the owner may have to wake it from other waits than these.
    void TellToQuit();
    void Stop();  // tells it to quit, and waits until it has

    bool IsQuitting() const { return quitting; }
    // Real time, whatever a test does with the program's clock. False when the thread is to quit.
    bool Wait(std::chrono::microseconds time) const {
        return WaitUntil(std::chrono::steady_clock::now() + time);
    }
    bool WaitUntil(Moment end) const;

private:
    std::atomic<bool> quitting{false};
    mutable std::mutex mutex;
    mutable std::condition_variable told;
    std::thread thread;
};

}  // namespace platform
