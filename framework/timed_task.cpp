#include "framework/timed_task.h"

#include <iostream>

#include "framework/my_utils.h"
#include "platform/clock.h"
#include "platform/main_loop_rest.h"

namespace brix2 {

TTimedTaskHandler::TTimedTaskHandler(uint32_t interval, TTaskType type, intptr_t userData, std::string name)
    : Name(std::move(name)),
      LastExecuted(platform::Ticks()),
      Interval(interval),
      TaskType(type),
      UserData(userData) {}

void TTimedTaskHandler::Enable() {
    LastExecuted = platform::Ticks();
    Enabled = true;
    platform::WakeMainLoop();
}

bool TTimedTaskHandler::ExecuteConditional() {
    if (!Enabled) return false;
    if (TaskType == EXECUTE_COUNT_NO_FREE && ExecutionCounter >= ExecutionsLimit) return false;
    const bool isDue = MyUtils::IsTime(LastExecuted, Interval, true) || Interval == 0;
    platform::NeedMainLoopAt(uint64_t{LastExecuted} + Interval + 1);
    if (!isDue) return false;
    try {
        execute(UserData);
    } catch (...) {
        std::cout << "ExecuteConditional unhandled exception." << std::endl;
    }
    ++ExecutionCounter;
    return TaskType == EXECUTE_ONCE || (TaskType == EXECUTE_COUNT && ExecutionCounter >= ExecutionsLimit);
}

}  // namespace brix2
