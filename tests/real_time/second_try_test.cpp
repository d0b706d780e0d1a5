#include <gmock/gmock.h>

#include <climits>

#include "platform/child_process.h"
#include "tests/platform/trial_database.h"
#include "tests/real_time/game_lost.h"
#include "tests/system/program.h"

namespace {

namespace fs = std::filesystem;

const std::string SELF = fs::read_symlink("/proc/self/exe");

// Suffers the MISHAPS at its first try, and at the second one too if they are "always" there.
TEST(Planted, DISABLED_Mishaps) {
    const std::string mishaps = std::getenv("MISHAPS");
    const auto has = [&](const char* word) { return mishaps.find(word) != std::string::npos; };
    if (fs::exists(std::getenv("TRIED")) && !has("always")) return;
    std::ofstream(std::getenv("TRIED")).close();

    if (has("stall"))
        platform::RunChild({"sh", "-c", "kill -STOP $PPID; sleep 1.5; kill -CONT $PPID"}, 60000);
    EXPECT_FALSE(has("lost")) << GAME_LOST;
    EXPECT_FALSE(has("credit"));
    if (has("child")) {
        Program child(SELF, TrialFolder::Path() / "child.out");
        child.Start({{"GTEST_FILTER", "Planted.*"},
                     {"GTEST_ALSO_RUN_DISABLED_TESTS", "1"},
                     {"MISHAPS", "always " + mishaps.substr(mishaps.find("child") + 5)}});
        child.Wait(std::chrono::seconds(60));
        return;
    }
    volatile int large = INT_MAX;
    if (has("overflow")) large = large + 1;
    if (has("leak")) std::thread([] { [[maybe_unused]] char* volatile kept = new char[100]; }).join();
}

TEST(SecondTry, IsOnlyForAGameThatWasLostToAStall) {
    const struct {
        std::vector<const char*> Tests;  // the mishaps of each
        bool Passes, IsTriedAgain;
    } cases[] = {
        {{"none"}, true, false},
        {{"stall lost", "none"}, true, true},
        {{"stall lost always"}, false, true},
        {{"lost"}, false, false},
        {{"stall credit"}, false, false},
        {{"stall lost credit"}, false, false},
        {{"stall lost", "credit"}, false, false},
#ifdef __SANITIZE_ADDRESS__
        {{"child overflow"}, false, false},
        {{"stall lost child leak"}, false, false},
        {{"stall lost leak"}, false, false},
#endif
    };
    for (const auto& it : cases) {
        const fs::path folder = TrialFolder::Path() / std::to_string(&it - cases);
        fs::create_directory(folder);
        std::ofstream list(folder / "CTestTestfile.cmake");
        for (const char* mishaps : it.Tests) {
            const std::string name = mishaps;
            list << "add_test([[" << name << "]] env [[MISHAPS=" << name << "]] [[TRIED=" << name << "]] [["
                 << SELF << "]] --gtest_filter=Planted.* --gtest_also_run_disabled_tests)\n";
        }
        list.close();

        // In memory, since a disk may stall by itself.
        const auto run =
            platform::RunChild({"env", "TMPDIR=/dev/shm", SOURCE_DIR "/tests/run", folder}, 120000);
        const std::string named = "needed a second try:\n  " + std::string(it.Tests[0]) + ": ";
        EXPECT_EQ(run.ExitCode == 0, it.Passes) << run.Output;
        EXPECT_EQ(run.Output.find(named) != std::string::npos, it.IsTriedAgain) << run.Output;
    }
}

}  // namespace
