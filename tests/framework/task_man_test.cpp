#include "framework/task_man.h"

#include <future>
#include <stdexcept>
#include <thread>

#include "tests/framework/test_application.h"

namespace {

using brix2::TTaskMan;
using brix2::TTimedTaskHandler;

struct Worker {
    int Work() { return ++runs; }
    void Fail() {
        ++runs;
        throw std::runtime_error("failed");
    }
    int runs = 0;
};

using Task = brix2::TtthMember<Worker, int>;

// Twenty passes, 10 ms apart.
void RunPasses(TTaskMan& tasks) {
    for (int pass = 0; pass < 20; ++pass) {
        platform::AdvanceClock(10);
        tasks.ProcessTasks();
    }
}

TEST(TimedTasks, RunAsOftenAsTheirTypeSays) {
    const struct {
        const char* name;
        TTimedTaskHandler::TTaskType type;
        uint32_t interval;
        int runs;
        bool listedAfterwards;
    } cases[] = {
        {"once", TTimedTaskHandler::EXECUTE_ONCE, 50, 1, false},
        {"once at the next pass", TTimedTaskHandler::EXECUTE_ONCE, 0, 1, false},
        {"once, not due yet", TTimedTaskHandler::EXECUTE_ONCE, 200, 0, true},
        {"three times", TTimedTaskHandler::EXECUTE_COUNT, 10, 3, false},
        {"three times, stays listed", TTimedTaskHandler::EXECUTE_COUNT_NO_FREE, 10, 3, true},
        {"without end, each 60 ms when more than 50 must have passed", TTimedTaskHandler::ENDLESS, 50, 3,
         true},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.name);
        StoppedClock clock;
        TTaskMan tasks;
        Worker worker;
        auto* task = tasks.AddTimedTask(
            new Task(&worker, &Worker::Work, expected.interval, expected.type, expected.name));
        task->ExecutionsLimit = 3;
        RunPasses(tasks);
        EXPECT_EQ(worker.runs, expected.runs);
        EXPECT_EQ(tasks.IsTimedTaskValid(task), expected.listedAfterwards);
    }
}

TEST(TimedTasks, ThatThrowHaveRun) {
    StoppedClock clock;
    TTaskMan tasks;
    Worker failing, next;
    const auto* once = tasks.RunOnceAfter(5, &failing, &Worker::Fail, "fails");
    tasks.RunEvery(5, &next, &Worker::Work, "works");
    RunPasses(tasks);
    EXPECT_EQ(failing.runs, 1);
    EXPECT_FALSE(tasks.IsTimedTaskValid(once));
    EXPECT_EQ(next.runs, 20);
}

TEST(TimedTasks, StartTheirIntervalAnewWhenEnabled) {
    StoppedClock clock;
    TTaskMan tasks;
    Worker worker;
    auto* task = tasks.RunEvery(100, &worker, &Worker::Work, "works");
    task->Disable();
    RunPasses(tasks);
    task->Enable();
    platform::AdvanceClock(100);
    tasks.ProcessTasks();
    EXPECT_EQ(worker.runs, 0);
    platform::AdvanceClock(1);
    tasks.ProcessTasks();
    EXPECT_EQ(worker.runs, 1);
}

// The game does all this: a task ends itself, shows a dialog that runs the main loop, or waits for a driver's
// thread that is just handing over a task of its own.
TEST(TimedTasks, MayRemoveThemselvesRunThePassAndWaitForThreadsThatAddTasks) {
    struct Busy {
        void Work() {
            ++runs;
            platform::AdvanceClock(100);
            tasks.ProcessTasks();
            auto adding =
                std::async(std::launch::async, [this] { tasks.RunEvery(1, &other, &Worker::Work, "new"); });
            added = adding.wait_for(std::chrono::seconds(10)) == std::future_status::ready;
            tasks.RemoveTimedTasks(this);
        }
        TTaskMan& tasks;
        Worker other{};
        int runs = 0;
        bool added = false;
    };
    StoppedClock clock;
    TTaskMan tasks;
    Busy busy{tasks};
    auto* task = tasks.RunEvery(1, &busy, &Busy::Work, "busy");
    RunPasses(tasks);
    EXPECT_EQ(busy.runs, 1);
    EXPECT_TRUE(busy.added);
    EXPECT_FALSE(tasks.IsTimedTaskValid(task));
    EXPECT_EQ(busy.other.runs, 19);
}

}  // namespace
