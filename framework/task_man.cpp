#include "framework/task_man.h"

#include <algorithm>

#include "platform/main_loop_rest.h"

namespace brix2 {

TTimedTaskHandler* TTaskMan::AddTimedTask(TTimedTaskHandler* task) {
    if (!task) return nullptr;
    std::lock_guard<std::mutex> lock(tasksMutex);
    tasks.emplace_back(task);
    platform::WakeMainLoop();
    return task;
}

bool TTaskMan::IsTimedTaskValid(const TTimedTaskHandler* task) {
    if (!task) return false;
    std::lock_guard<std::mutex> lock(tasksMutex);
    return std::any_of(tasks.begin(), tasks.end(),
                       [task](const auto& listed) { return listed.get() == task; });
}

void TTaskMan::RemoveTimedTask(TTimedTaskHandler* task, bool free) {
    if (!task) return;
    RemoveIf([task](const TTimedTaskHandler& listed) { return &listed == task; }, free);
}

void TTaskMan::RemoveTimedTasks(void* relatedObject) {
    if (!relatedObject) return;
    RemoveIf(
        [relatedObject](TTimedTaskHandler& listed) { return listed.GetRelatedObject() == relatedObject; },
        true);
}

void TTaskMan::RemoveIf(const std::function<bool(TTimedTaskHandler&)>& matches, bool free) {
    TaskList freed;
    std::lock_guard<std::mutex> lock(tasksMutex);
    for (auto& task : tasks) {
        if (!task || !matches(*task)) continue;
        if (free) {
            removed.push_back(std::move(task));
        } else {
            task.release();
        }
    }
    if (passes == 0) freed = Sweep();
}

// Removed tasks leave holes while a pass runs: one of them may be the task that removes itself. The caller
// frees what it gets after it has let go of the mutex.
TTaskMan::TaskList TTaskMan::Sweep() {
    tasks.erase(std::remove(tasks.begin(), tasks.end(), nullptr), tasks.end());
    return std::move(removed);
}

// The mutex is free while a task runs, so a task may wait for a thread that is just adding one.
void TTaskMan::ProcessTasks() {
    TaskList freed;
    std::unique_lock<std::mutex> lock(tasksMutex);
    ++passes;
    const size_t count = tasks.size();
    for (size_t i = 0; i < count; ++i) {
        TTimedTaskHandler* task = tasks[i].get();
        // A task that runs the main loop itself doesn't run a second time within it.
        if (!task || std::find(running.begin(), running.end(), task) != running.end()) continue;

        running.push_back(task);
        lock.unlock();
        const bool finished = task->ExecuteConditional();
        lock.lock();
        running.pop_back();
        if (finished && tasks[i].get() == task) removed.push_back(std::move(tasks[i]));
    }
    if (--passes == 0) freed = Sweep();
    lock.unlock();
}

}  // namespace brix2
