#include "variants/master-legacy/legacy_cb3driver.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>

#include "tests/master/drivers/simulated_board.h"

namespace {

template <class Condition>
bool Comes(Condition condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (std::chrono::steady_clock::now() < end) {
        if (condition()) return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return false;
}

// A board that is silent, at the start or later, is waited for. When it answers, nothing happens at the wheel
// that was asked for long ago, but the meters get their counts.
template <class Driver>
class SilentBoard : public testing::Test {};
using Drivers = testing::Types<TCB3Driver, TLegacyCB3Driver>;
TYPED_TEST_SUITE(SilentBoard, Drivers);

TYPED_TEST(SilentBoard, DoesNothingOldWhenItAnswers) {
    TSimulatedBoard board;
    board.Line.Silent = true;
    TypeParam driver;
    driver.Times = {10, 20, 200, 400};
    std::string port = board.Port();
    ASSERT_EQ(driver.Load(port.data()), 0);
    const auto isUntouched = [&] {
        return board.WithWheel([](TWheelBoard& wheel) { return wheel.Ball() == TWheelBoard::BALL_IN_EJECT; });
    };
    const auto counted = [&] {
        return board.WithWheel([](TWheelBoard& wheel) { return wheel.CounterValue(4); });
    };
    for (const uint32_t time : {1u, 2u}) {
        driver.Blow(SLOT_ANY, 2000, 0);
        ASSERT_EQ(driver.CounterIncrement(4, 7), 0);
        std::this_thread::sleep_for(std::chrono::milliseconds(1000));
        EXPECT_FALSE(driver.IsCommunicationOK());
        board.Line.Silent = false;
        ASSERT_TRUE(Comes([&] { return driver.IsCommunicationOK() && counted() == 7 * time; })) << time;
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        EXPECT_TRUE(isUntouched());
        board.Line.Silent = true;
    }
}

}  // namespace
