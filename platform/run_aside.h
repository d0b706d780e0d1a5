#pragma once

#include <chrono>
#include <cstdint>
#include <future>
#include <thread>
#include <utility>

#include "platform/clock.h"

namespace platform {

// For what may hang, like every call to a folder whose server is away. Nobody waits for its thread, not even
// the program's end, so it may touch nothing but its own values.
template <class Work>
auto RunAside(Work work) {
    std::packaged_task<decltype(work())()> task(std::move(work));
    auto answer = task.get_future();
    std::thread(std::move(task)).detach();
    return answer;
}

template <class Answer>
bool HasAnswered(const std::future<Answer>& answer, uint32_t waitMs = 0) {
    const uint32_t start = Ticks();
    while (answer.wait_for(std::chrono::milliseconds(waitMs > 0)) != std::future_status::ready)
        if (Ticks() - start >= waitMs) return false;
    return true;
}

template <class Work>
auto AnswerWithin(uint32_t waitMs, Work work, decltype(work()) otherwise) {
    auto answer = RunAside(std::move(work));
    return HasAnswered(answer, waitMs) ? answer.get() : otherwise;
}

}  // namespace platform
