#include "platform/child_process.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>

#include "tests/platform/trial_database.h"

using namespace platform;

TEST(ChildProcess, GetsItsArgumentsAndInputAsTheyAre) {
    const std::string wild = "$(id) `id`; 'a' \"b\" * \n%s";
    const ChildResult echoed = RunChild({"printf", "%s", wild}, 5000);
    EXPECT_EQ(echoed.ExitCode, 0);
    EXPECT_EQ(echoed.Output, wild);

    // More than a pipe holds, both ways.
    const std::string large(300000, 'x');
    EXPECT_EQ(RunChild({"cat"}, 5000, large).Output, large);
    EXPECT_EQ(RunChild({"true"}, 5000, large).ExitCode, 0);
}

TEST(ChildProcess, TellsHowItEnded) {
    EXPECT_EQ(RunChild({"sh", "-c", "echo out; echo err >&2; exit 7"}, 5000).Output, "out\nerr\n");
    EXPECT_EQ(RunChild({"sh", "-c", "exit 7"}, 5000).ExitCode, 7);
    EXPECT_EQ(RunChild({"sh", "-c", "kill -9 $$"}, 5000).ExitCode, -1);
    EXPECT_EQ(RunChild({"no-such-program-here"}, 5000).ExitCode, -1);
    EXPECT_EQ(RunChild({}, 5000).ExitCode, -1);
}

TEST(ChildProcess, KeepsItsTimeLimit) {
    const struct {
        const char* script;
        bool timedOut;
    } cases[] = {
        {"echo begun; sleep 30", true},
        {"echo begun; exec >&- 2>&-; sleep 30", true},  // closed its output
        {"echo begun; sleep 30 & wait", true},          // with a child of its own, which must go as well
        {"echo begun; sleep 15 & exit 0", false},       // left its output to somebody else
    };
    for (const auto& slow : cases) {
        const auto start = std::chrono::steady_clock::now();
        const ChildResult result = RunChild({"sh", "-c", slow.script}, 3000);
        EXPECT_EQ(result.TimedOut, slow.timedOut) << slow.script;
        EXPECT_EQ(result.ExitCode, slow.timedOut ? -1 : 0) << slow.script;
        EXPECT_EQ(result.Output, "begun\n") << slow.script;
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10)) << slow.script;
    }
}

TEST(ChildProcess, DetachedRunsOnAndLeavesNoZombie) {
    const auto file = TrialFolder::Path() / "pid";
    EXPECT_FALSE(StartDetached({"no-such-program-here"}));
    ASSERT_TRUE(StartDetached(
        {"sh", "-c", "read line; echo $$ > \"$0.new\"; mv \"$0.new\" \"$0\"", file.string()}, "go\n"));
    const auto waitFor = [](const auto& condition) {
        for (int i = 0; i < 500 && !condition(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        return condition();
    };
    ASSERT_TRUE(waitFor([&] { return std::filesystem::exists(file); }));
    std::string pid;
    std::ifstream(file) >> pid;
    EXPECT_TRUE(waitFor([&] { return !std::filesystem::exists("/proc/" + pid); }));
}
