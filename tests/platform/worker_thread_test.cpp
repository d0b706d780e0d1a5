#include "platform/worker_thread.h"

#include <gtest/gtest.h>

#include <future>

namespace {

TEST(WorkerThread, EndsItsLongestWaitAtOnceAndCanStartAgain) {
    platform::WorkerThread worker;
    for (const char* run : {"first", "second"}) {
        std::promise<bool> worked;
        worker.Start([&] {
            worked.set_value(worker.Wait(std::chrono::milliseconds(1)));
            worker.Wait(std::chrono::hours(1));
        });
        EXPECT_TRUE(worked.get_future().get()) << run;
        worker.Stop();
    }
}

}  // namespace
