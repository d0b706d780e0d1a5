#include "platform/main_loop_rest.h"

#include <chrono>
#include <functional>
#include <future>
#include <thread>

#include "tests/framework/test_application.h"

namespace {

using namespace std::chrono_literals;

struct Worker {
    void Work() {}
};

TEST(TheMainLoopsRest, LastsUntilAnotherThreadLeavesWork) {
    TestApplication application;
    Worker worker;
    const struct {
        const char* name;
        std::function<void()> leave;
    } cases[] = {
        {"a touch", [&] { application.PostSDLMouseButtonEvent(true, 1, 1); }},
        {"an action", [&] { application.GenerateAction("Anything"); }},
        {"a task", [&] { application.RunOnceAfter(0, &worker, &Worker::Work, ""); }},
        {"a value to store", [&] { application.SetParam("NAME", 1, true); }},
    };
    for (const auto& work : cases) {
        platform::RestMainLoop(0, -1);
        auto rest = std::async(std::launch::async, [] { platform::RestMainLoop(20000, -1); });
        EXPECT_EQ(rest.wait_for(30ms), std::future_status::timeout) << work.name;
        work.leave();
        EXPECT_EQ(rest.wait_for(10s), std::future_status::ready) << work.name;
    }
}

TEST(TheMainLoopsRest, EndsWhenTheFirstTaskIsDue) {
    const StoppedClock clock;
    platform::AdvanceClock(10);
    brix2::TTaskMan tasks;
    Worker worker;
    tasks.RunEvery(300, &worker, &Worker::Work, "");
    auto* frequent = tasks.RunEvery(40, &worker, &Worker::Work, "");
    const auto restAfter = [&](uint32_t milliseconds) {
        platform::AdvanceClock(milliseconds);
        tasks.ProcessTasks();
        return platform::TakeAllowedRest(100);
    };
    platform::TakeAllowedRest(0);
    EXPECT_EQ(restAfter(10), 31u);
    EXPECT_EQ(restAfter(31), 41u);
    frequent->Disable();
    EXPECT_EQ(restAfter(9), 100u);
    EXPECT_EQ(restAfter(200), 51u);
}

}  // namespace
