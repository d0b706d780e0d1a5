#include "master/drivers/void_cb_driver.h"

#include <gtest/gtest.h>

#include <set>

#include "platform/clock.h"

namespace {

class VoidBoard : public testing::Test {
protected:
    VoidBoard() {
        platform::TakeOverClock();
        board.Load(nullptr);
    }
    ~VoidBoard() override { platform::ReleaseClock(); }

    // Looks at the board every 200 ms, as the game does.
    template <class Condition>
    bool Within(int milliseconds, Condition condition) {
        for (int time = 0; time <= milliseconds; time += 200) {
            if (condition()) return true;
            platform::AdvanceClock(200);
        }
        return false;
    }

    TVoidCBDriver board;
};

// The null board plays any number of games by itself, on both wheels, and reads each number as one and the
// same until the ball is taken back.
TEST_F(VoidBoard, PlaysAnEvening) {
    for (const bool doubleZero : {false, true}) {
        board.SetWheel(doubleZero, 0);
        std::set<int> numbers;
        for (int game = 0; game < 1000; ++game) {
            ASSERT_TRUE(Within(3000, [&] { return board.IsBallReady(); })) << "game " << game;
            while (board.IsNewWinNumberReady()) {
            }
            board.SetMotorSpeed(SLOT_ANY, 4);
            board.Blow(SLOT_ANY, 2000, 0);
            platform::AdvanceClock(2200);
            ASSERT_TRUE(board.IsBallRotating() && !board.IsBallReady() && !board.IsBallOnWheel());
            ASSERT_TRUE(Within(10000, [&] { return board.IsNewWinNumberReady(); })) << "game " << game;

            const int number = board.GetWinNumber(SLOT_ANY, SLOT_ANY);
            numbers.insert(number);
            for (int reading = 0; reading < 3; ++reading) {
                ASSERT_TRUE(Within(1000, [&] { return board.IsNewWinNumberReady(); }));
                ASSERT_EQ(board.GetWinNumber(SLOT_ANY, SLOT_ANY), number);
            }
            ASSERT_GT(board.GetBallOnCircumferenceCounter(), 2);
            ASSERT_EQ(board.GetErrorCode(), 0);
            board.RaiseDrum(SLOT_ANY, 0, 10);
            ASSERT_TRUE(board.IsDrumCommandPending());
        }
        EXPECT_EQ(numbers.size(), doubleZero ? 38u : 37u);
        EXPECT_EQ(*numbers.begin(), 0);
    }
}

// A wheel that stands reads nothing, and goes on reading the same number once it turns again.
TEST_F(VoidBoard, ReadsOnlyWhileTheWheelTurns) {
    board.Blow(SLOT_ANY, 2000, 0);
    ASSERT_TRUE(Within(11000, [&] { return board.IsNewWinNumberReady(); }));
    const int slot = board.GetWinSlot();
    board.StopWheelAtPosition(SLOT_ANY, SLOT_ANY);
    while (board.IsNewWinNumberReady()) {
    }
    EXPECT_EQ(board.GetWheelSpeed(), 0);
    EXPECT_FALSE(Within(30000, [&] { return board.IsNewWinNumberReady(); }));
    board.SetMotorSpeed(SLOT_ANY, 4);
    EXPECT_TRUE(Within(1000, [&] { return board.IsNewWinNumberReady(); }));
    EXPECT_EQ(board.GetWinSlot(), slot);
}

}  // namespace
