// Of the tests that run the real programs. They fail on what a sanitizer found in one of those, and tell
// tests/run when a stall is all that went wrong.
#include <gtest/gtest.h>

#include <atomic>
#include <cstring>

#include "tests/real_time/game_lost.h"
#include "tests/real_time/stall_watch.h"
#include "tests/system/program.h"

namespace {

constexpr StallWatch::Seconds STALL{1};  // as long as a station waits for the master

class Failures : public testing::EmptyTestEventListener {
public:
    std::atomic<int> LostGames{0}, Others{0};

private:
    void OnTestPartResult(const testing::TestPartResult& result) override {
        if (result.failed()) ++(std::strstr(result.message(), GAME_LOST) ? LostGames : Others);
    }
};

class SoundPrograms : public testing::Environment {
    void TearDown() override {
        EXPECT_EQ(Program::Faulty, 0) << "programs crashed, or a sanitizer has reported on them";
    }
};

}  // namespace

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    auto* failures = new Failures;
    testing::UnitTest::GetInstance()->listeners().Append(failures);
    testing::AddGlobalTestEnvironment(new SoundPrograms);

    StallWatch watch;
    const int result = RUN_ALL_TESTS();
    const StallWatch::Seconds stall = watch.Stop();
    if (result != 0) {
        const bool isExcused = failures->LostGames > 0 && failures->Others == 0 && stall >= STALL;
        std::printf("%s of %.1f s\n",
                    isExcused ? "A game was lost to a stall" : "Final, with a longest stall", stall.count());
        std::fflush(stdout);  // before the leak check has its say
    }
    return result;
}
