#pragma once

#include <deque>
#include <functional>
#include <mutex>

// The station is for the main thread only: other threads hand their calls over here, and it runs them in
// order.
class TCallbackGate {
public:
    void Post(std::function<void()> call);
    // Waits until it has run; false when it hasn't. Never from the main thread, nor with a mutex held.
    bool Call(const std::function<void()>& call);

    // --- Main thread

    void Open();
    void RunWaiting();
    void Close();  // refuses what waits and what comes

private:
    std::mutex mutex;
    std::deque<std::function<void()>> waiting;
    bool isOpen = false;
};
