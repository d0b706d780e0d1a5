#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "framework/timed_task.h"

namespace brix2 {

// The timed tasks of the main thread. Tasks may be added from any thread and from within a running task.
class TTaskMan {
public:
    virtual ~TTaskMan() = default;

    // The list owns the task from here on; null in, null out.
    TTimedTaskHandler* AddTimedTask(TTimedTaskHandler* task);

    // The usual cases in one line.
    template <class T, class Base, class Result>
    TTimedTaskHandler* RunEvery(uint32_t interval, T* object, Result (Base::*member)(), const char* name) {
        return AddTimedTask(
            new TtthMember<Base, Result>(object, member, interval, TTimedTaskHandler::ENDLESS, name));
    }
    template <class T, class Base, class Result>
    TTimedTaskHandler* RunOnceAfter(uint32_t delay, T* object, Result (Base::*member)(), const char* name) {
        return AddTimedTask(
            new TtthMember<Base, Result>(object, member, delay, TTimedTaskHandler::EXECUTE_ONCE, name));
    }

    // False for a task that was freed after its last run.
    bool IsTimedTaskValid(const TTimedTaskHandler* task);
    void RemoveTimedTask(TTimedTaskHandler* task, bool free);
    // For an object that ends before the program does.
    void RemoveTimedTasks(void* relatedObject);

    void ProcessTasks();

private:
    using TaskList = std::vector<std::unique_ptr<TTimedTaskHandler>>;

    void RemoveIf(const std::function<bool(TTimedTaskHandler&)>& matches, bool free);
    TaskList Sweep();

    std::mutex tasksMutex;
    TaskList tasks;
    TaskList removed;                         // freed when no pass runs any more
    std::vector<TTimedTaskHandler*> running;  // more than one when a task runs the main loop itself
    int passes = 0;
};

}  // namespace brix2
