#include "platform/machine.h"

#include <gtest/gtest.h>

#include <thread>

#include "platform/clock.h"

using namespace platform;

// Tests run on somebody's own machine: every request must end as a line, and a restart as an exit code.
TEST(Machine, OutsideACabinetNothingTouchesIt) {
    ASSERT_FALSE(IsCabinet());
    static std::vector<std::string> lines;
    static int exitCode;
    const auto notice = MachineNotice;
    const auto end = EndProgram;
    MachineNotice = [](const std::string& text) { lines.push_back(text); };
    EndProgram = [](int code) { exitCode = code; };

    const time_t before = time(nullptr);
    SetSystemClock(1000000000);
    SetClockFromServer("127.0.0.1");
    SetMixerVolume("Master", 50);
    RestartMachineAfterCrash();
    EXPECT_EQ(lines.size(), 3u);
    EXPECT_NEAR(time(nullptr), before, 10);
    RestartMachine();
    EXPECT_EQ(exitCode, EXIT_RESTART_REQUESTED);
    PowerOffMachine();
    EXPECT_EQ(exitCode, EXIT_POWER_OFF_REQUESTED);
    EXPECT_EQ(lines.size(), 5u);

    MachineNotice = notice;
    EndProgram = end;
}

TEST(Machine, InstalledPathsMoveBelowTheRoot) {
    unsetenv("INSTALL_ROOT");
    EXPECT_EQ(InstalledPath("/Wheelhost/VER"), "/Wheelhost/VER");
    setenv("INSTALL_ROOT", "/tmp/trial", 1);
    EXPECT_EQ(InstalledPath("/Wheelhost/VER"), "/tmp/trial/Wheelhost/VER");
    unsetenv("INSTALL_ROOT");
}

TEST(Clock, StandsStillForATestAndNeverRunsBackwards) {
    const uint32_t before = Ticks();
    TakeOverClock();
    const uint32_t standing = Ticks();
    EXPECT_LT(standing - before, 60000u);
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_EQ(Ticks(), standing);
    AdvanceClock(3600000);
    SleepMs(1000);
    EXPECT_EQ(Ticks(), standing + 3601000);
    ReleaseClock();
    EXPECT_GE(Ticks(), standing + 3601000);
    const uint32_t running = Ticks();
    SleepMs(20);
    EXPECT_GE(Ticks(), running + 19);
}
