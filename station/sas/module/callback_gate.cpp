#include "station/sas/module/callback_gate.h"

#include <future>
#include <memory>

#include "platform/main_loop_rest.h"

void TCallbackGate::Post(std::function<void()> call) {
    std::lock_guard<std::mutex> lock(mutex);
    if (isOpen) waiting.push_back(std::move(call));
    platform::WakeMainLoop();
}

bool TCallbackGate::Call(const std::function<void()>& call) {
    auto task = std::make_shared<std::packaged_task<void()>>(call);
    std::future<void> done = task->get_future();
    Post([task = std::move(task)] { (*task)(); });
    try {
        done.get();  // a task that is dropped breaks its promise
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

void TCallbackGate::Open() {
    std::lock_guard<std::mutex> lock(mutex);
    isOpen = true;
}

void TCallbackGate::RunWaiting() {
    std::deque<std::function<void()>> calls;
    {
        std::lock_guard<std::mutex> lock(mutex);
        calls.swap(waiting);
    }
    for (const auto& call : calls) call();
}

void TCallbackGate::Close() {
    std::lock_guard<std::mutex> lock(mutex);
    isOpen = false;
    waiting.clear();
}
