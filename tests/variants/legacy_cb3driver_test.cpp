#include "variants/master-legacy/legacy_cb3driver.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <functional>

#include "master/drivers/cb3_protocol.h"
#include "tests/framework/test_application.h"
#include "tests/master/drivers/simulated_board.h"
#include "tests/waiting.h"

namespace {

template <class Condition>
bool Comes(Condition condition) {
    return HoldsWithin(60, condition, Sleeping(std::chrono::milliseconds(1)));
}

// A driver notes the board's version in the installation.
class LegacyDriver : public testing::Test {
protected:
    LegacyDriver() { setenv("INSTALL_ROOT", root.Path("").c_str(), 1); }
    ~LegacyDriver() override { unsetenv("INSTALL_ROOT"); }
    TemporaryFolder root;
};

// A board that is silent, at the start or later, is waited for. When it answers, nothing happens at the wheel
// that was asked for long ago, but the meters get their counts.
template <class Driver>
class SilentBoard : public LegacyDriver {};
using Drivers = testing::Types<TCB3Driver, TLegacyCB3Driver>;
TYPED_TEST_SUITE(SilentBoard, Drivers);

TYPED_TEST(SilentBoard, DoesNothingOldWhenItAnswers) {
    TSimulatedBoard board;
    board.Line.Silent = true;
    TypeParam driver;
    driver.Times = {10, 20, 200, 2500};
    std::string port = board.Port();
    ASSERT_EQ(driver.Load(port.data()), 0);
    const auto isUntouched = [&] {
        return board.WithWheel(
            [](TSimulatedWheel& wheel) { return wheel.Ball() == TSimulatedWheel::BALL_IN_EJECT; });
    };
    const auto counted = [&] {
        return board.WithWheel([](TSimulatedWheel& wheel) { return wheel.CounterValue(4); });
    };
    for (const uint32_t time : {1u, 2u}) {
        driver.Blow(SLOT_ANY, 2000, 0);
        ASSERT_EQ(driver.CounterIncrement(4, 7), 0);
        std::this_thread::sleep_for(std::chrono::milliseconds(driver.Times.TimeOut + 1500));
        EXPECT_TRUE(Comes([&] { return !driver.IsCommunicationOK(); }));
        board.Line.Silent = false;
        ASSERT_TRUE(Comes([&] { return driver.IsCommunicationOK() && counted() == 7 * time; })) << time;
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        EXPECT_TRUE(isUntouched());
        board.Line.Silent = true;
    }
}

// Commands that never end, from everybody on the network, don't hide the ball that decides, and the game's
// own still get through.
TYPED_TEST(SilentBoard, TellsOfTheBallAmidAFloodOfOrders) {
    TSimulatedBoard board;
    TypeParam driver;
    std::string port = board.Port();
    ASSERT_EQ(driver.Load(port.data()), 0);
    ASSERT_TRUE(Comes([&] { return driver.IsBallReady(); }));
    int accepted = 0;
    const auto flood = [&] {
        for (int i = 0; i < 10; ++i) {
            if (!driver.IsBusy()) driver.SetDeviceParam(i, ++accepted);
            driver.CounterIncrement(i, 1);
            driver.CounterIncrement(4, 1000);
        }
    };
    for (int i = 0; i < 20; ++i) flood();
    driver.BeginSpin();
    EXPECT_EQ(driver.Blow(SLOT_ANY, 2000, 0), 0);
    const auto start = std::chrono::steady_clock::now();
    const auto seconds = [&] { return (std::chrono::steady_clock::now() - start) / std::chrono::seconds(1); };
    EXPECT_TRUE(Comes([&] { return flood(), driver.IsBallRotating(); }));
    EXPECT_LT(seconds(), 10) << "2 of them the ball takes";
    board.WithWheel([](TSimulatedWheel& wheel) { wheel.PutBall(TSimulatedWheel::BALL_ON_WHEEL); });
    EXPECT_TRUE(Comes([&] { return flood(), driver.IsBallOnWheel(); }));
    EXPECT_LT(seconds(), 12);
}

template <class Driver>
struct TOpenDriver : Driver {
    using Driver::Send;
    ~TOpenDriver() override { this->Unload(); }
    void stateStatusRequest() override {
        Driver::stateStatusRequest();
        if (AfterPass) AfterPass();
    }
    std::function<void()> AfterPass;  // on the driver's thread, so that nothing happens meanwhile
};

// What each driver does with the same board: commands sent before its next report, the log lines of a refused
// command and of one without an answer, and whether a command is taken while the board has never answered.
template <class Driver>
void LookAt(int* commandsFirst, std::string* refusal, std::string* failure, int* resultOfSilence) {
    const TemporaryFolder folder;
    TestApplication application;
    application.TLogManager::Init(folder.Path("log"), false);
    TSimulatedBoard board;
    std::string port = board.Port();
    {
        bool isOrdered = false;
        std::atomic<int> counted{-1};
        TOpenDriver<Driver> driver;
        driver.Times.PollEvery = 10;
        driver.AfterPass = [&] {
            if (!driver.IsCommunicationOK()) return;
            if (!std::exchange(isOrdered, true)) {
                driver.Send({cb3::SET_MOTOR_SPEED, {SLOT_ANY, 200}});
                for (uint8_t mark = 1; mark <= 40; ++mark)
                    driver.Send({cb3::COUNTER_INCREMENT, {1, 1, 0, 0, 0, mark}});
                board.Order("big door open");
            } else if (counted < 0 && driver.IsDoorOpen()) {
                counted = board.WithWheel([](TSimulatedWheel& wheel) { return wheel.CounterValue(1); });
            }
        };
        ASSERT_EQ(driver.Load(port.data()), 0);
        ASSERT_TRUE(Comes([&] { return counted >= 0; }));
        *commandsFirst = counted;
        board.Line.Silent = true;
        driver.SetLights(1);
        const auto isLogged = [&] {
            application.Poll();
            for (std::string line; !(line = application.PopLogHistory()).empty();) {
                if (line.find("error sending") != std::string::npos)
                    *refusal = line.substr(line.find("CB3DRV"));
                if (line.find("SendRecive") != std::string::npos) *failure = line.substr(line.find("error"));
            }
            return !failure->empty();
        };
        EXPECT_TRUE(Comes(isLogged));
    }
    TOpenDriver<Driver> driver;
    driver.Times.TimeOut = 300;
    board.Line.Silent = true;
    ASSERT_EQ(driver.Load(port.data()), 0);
    // Fewer than fill its queue.
    *resultOfSilence = 0;
    for (int command = 0; command < 16 && *resultOfSilence == 0; ++command) {
        std::this_thread::sleep_for(std::chrono::milliseconds(250));
        *resultOfSilence = driver.SetLights(1);
    }
}

TEST_F(LegacyDriver, DiffersInCommandsAndSilence) {
    int commandsFirst = 0, resultOfSilence = 1;
    std::string refusal, failure, legacyFailure;
    LookAt<TCB3Driver>(&commandsFirst, &refusal, &failure, &resultOfSilence);
    EXPECT_LT(commandsFirst, 20);
    EXPECT_EQ(refusal.substr(0, 55), "CB3DRV: error sending command(cmd=0x 3, response=0x55, ");
    EXPECT_EQ(resultOfSilence, -1);
    EXPECT_EQ(failure, "error(cbresponse: 0x 0) will try again later!\n");
    LookAt<TLegacyCB3Driver>(&commandsFirst, &refusal, &legacyFailure, &resultOfSilence);
    EXPECT_EQ(legacyFailure, "error(cbresponse: 0) will try again later!\n");
    EXPECT_EQ(commandsFirst, 40);
    EXPECT_EQ(refusal, "CB3DRV: error sending command(cmd= 3)\n");
    EXPECT_EQ(resultOfSilence, 0);
}

}  // namespace
