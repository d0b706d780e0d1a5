#include "master/drivers/cb3driver.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "master/drivers/cb3_protocol.h"
#include "platform/clock.h"
#include "tests/master/drivers/simulated_board.h"
#include "tests/waiting.h"

namespace {

namespace fs = std::filesystem;

class BoardOnACable : public testing::Test {
protected:
    BoardOnACable() : folder(fs::temp_directory_path() / ("board" + std::to_string(getpid()))) {
        fs::create_directories(folder);
        setenv("INSTALL_ROOT", folder.c_str(), 1);
        board = std::make_unique<TSimulatedBoard>(folder / "port");
        driver.Times.RetryEvery = 20;
    }
    ~BoardOnACable() override {
        driver.Unload();
        platform::ReleaseClock();
        unsetenv("INSTALL_ROOT");
        fs::remove_all(folder);
    }

    void Load() {
        std::string port = board->Port();
        ASSERT_EQ(driver.Load(port.data()), 0);
    }
    void Connect() {
        Load();
        ASSERT_TRUE(Comes([&] { return driver.IsCommunicationOK(); }));
    }

    // From here on time passes as fast as the driver can talk to the board: its thread moves the clock.
    void LetTimeFly() { platform::TakeOverClock(); }

    template <class Condition>
    static bool Comes(Condition condition, int seconds = 60) {
        return HoldsWithin(seconds, condition, Sleeping(std::chrono::microseconds(200)));
    }

    // One spin, from the ball in the eject to a number that was read three times, and the ball back again.
    void PlayGame(int game) {
        ASSERT_TRUE(Comes([&] { return driver.IsBallReady(); })) << "game " << game;
        while (driver.IsNewWinNumberReady()) {
        }
        ASSERT_EQ(driver.SetMotorSpeed(SLOT_ANY, 4), 0);
        ASSERT_EQ(driver.Blow(SLOT_ANY, 2000, 0), 0);
        for (int reading = 0; reading < 3; ++reading) {
            ASSERT_TRUE(Comes([&] { return driver.IsNewWinNumberReady(); })) << "game " << game;
            ASSERT_EQ(driver.GetWinSlot(),
                      board->WithWheel([](TSimulatedWheel& wheel) { return wheel.WinSlot(); }));
        }
        ASSERT_EQ(driver.GetErrorCode(), 0) << "game " << game;
        ASSERT_EQ(driver.RaiseDrum(SLOT_ANY, 0, 10), 0);
        ASSERT_TRUE(Comes([&] { return !driver.IsDrumCommandPending(); })) << "game " << game;
    }

    const fs::path folder;
    std::unique_ptr<TSimulatedBoard> board;
    TCB3Driver driver;
};

TEST_F(BoardOnACable, ReadsTheSlotWhereTheBallFell) {
    Connect();
    LetTimeFly();
    for (int game = 0; game < 50 && !HasFatalFailure(); ++game) PlayGame(game);
    board->Order("bad line");
    PlayGame(50);
}

// Each trouble with the ball is told by its own error, and forgotten by ErrorClear.
TEST_F(BoardOnACable, TellsWhatIsWrongWithTheBall) {
    Connect();
    LetTimeFly();
    const struct {
        const char* trouble;
        bool (TVCBDriver::*isError)();
        bool raise;
    } cases[] = {
        {"ball sticks", &TVCBDriver::IsBallOutTimeoutError, false},
        {"ball falls early", &TVCBDriver::IsBallLapsCountError, false},
        {"ball on wheel", &TVCBDriver::IsWinBeforeHurryError, false},
        {"drum fails", &TVCBDriver::IsBallInCylinderAfterRaiseError, true},
        {"ball vanishes", &TVCBDriver::IsBallWatchdogTimeoutError, true},
        {"ball vanishes", &TVCBDriver::IsBallLostError, false},
        {"configuration damaged", &TVCBDriver::IsConfigurationCRCError, false},
    };
    for (const auto& row : cases) {
        board->Order("all well");
        board->Order("ball in eject");
        driver.SetMotorSpeed(SLOT_ANY, 4);
        driver.ErrorClear();
        ASSERT_TRUE(Comes([&] { return driver.GetErrorCode() == 0; })) << row.trouble;
        if (row.raise) board->Order("ball on wheel");
        board->Order(row.trouble);
        row.raise ? driver.RaiseDrum(SLOT_ANY, 0, 10) : driver.Blow(SLOT_ANY, 2000, 0);
        EXPECT_TRUE(Comes([&] { return (driver.*row.isError)(); })) << row.trouble;
        EXPECT_TRUE((driver.*row.isError)()) << row.trouble << ": asking must not clear it";
    }
}

TEST_F(BoardOnACable, DoorsAndMainsAreToldOnce) {
    Connect();
    EXPECT_EQ(driver.GetMainPowerStatus(true), TVCBDriver::POWER_OK);
    board->Order("mains fail");
    board->Order("big door open");
    ASSERT_TRUE(Comes([&] { return driver.IsDoorOpen(); }));
    EXPECT_EQ(driver.GetMainPowerStatus(false), TVCBDriver::POWER_FAILURE_EVENT);
    EXPECT_EQ(driver.GetMainPowerStatus(true), TVCBDriver::POWER_FAILURE_EVENT);
    EXPECT_EQ(driver.GetMainPowerStatus(true), TVCBDriver::POWER_FAILURE);
    EXPECT_EQ(driver.GetDoorStatus(TVCBDriver::DOOR_BIG, true), 3);
    EXPECT_EQ(driver.GetDoorStatus(TVCBDriver::DOOR_BIG, true), 1);
    EXPECT_EQ(driver.GetDoorStatus(TVCBDriver::DOOR_LOGIC, true), 0);
    board->Order("mains return");
    ASSERT_TRUE(Comes([&] { return driver.GetMainPowerStatus(false) == TVCBDriver::POWER_OK_EVENT; }));
}

// The cable is pulled out and put back: orders are refused meanwhile, nothing that was asked for before
// happens afterwards, the meters miss nothing, and the stations get their power.
TEST_F(BoardOnACable, ComesBackAfterALostLink) {
    driver.Times.TimeOut = 3000;
    Connect();
    ASSERT_EQ(driver.ResetUniversalRelay(), 0);
    ASSERT_TRUE(Comes([&] { return !driver.IsUniversalRelayOn(); }));

    board->PullCable();
    EXPECT_EQ(driver.CounterIncrement(4, 3000000), 0);
    EXPECT_EQ(driver.Blow(SLOT_ANY, 2000, 0), 0);
    ASSERT_TRUE(Comes([&] { return !driver.IsCommunicationOK(); }));
    EXPECT_EQ(driver.Blow(SLOT_ANY, 2000, 0), -1);
    EXPECT_EQ(driver.SetUniversalRelay(), -1);
    for (int count = 0; count < 200; ++count) ASSERT_EQ(driver.CounterIncrement(4, 1), 0);

    board->PlugCable();
    ASSERT_TRUE(Comes([&] { return driver.IsCommunicationOK() && driver.IsUniversalRelayOn(); }));
    const auto counted = [&] {
        return board->WithWheel([](TSimulatedWheel& wheel) { return wheel.CounterValue(4); });
    };
    EXPECT_TRUE(Comes([&] { return counted() == 3000200; }));
    EXPECT_TRUE(driver.IsBallReady());
}

// A counter command whose answer was lost is sent again and counted once.
TEST_F(BoardOnACable, CountersCountOnceOnABadLine) {
    Connect();
    board->Line.Lost = 30;
    for (int count = 0; count < 40; ++count) ASSERT_EQ(driver.CounterIncrement(1, 1), 0);
    const auto counted = [&] {
        return board->WithWheel([](TSimulatedWheel& wheel) { return wheel.CounterValue(1); });
    };
    EXPECT_TRUE(Comes([&] { return counted() == 40; }));
    board->Line.Lost = 0;
    ASSERT_TRUE(Comes([&] { return driver.SetLights(1) == 0; }));
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    EXPECT_EQ(counted(), 40u);
}

// The board has told of the cover, but the answers got lost.
TEST_F(BoardOnACable, AsksAgainForWhatWasToldIntoADeadLine) {
    Connect();
    driver.BeginSpin();
    board->Line.Lost = 100;
    board->WithWheel([](TSimulatedWheel& wheel) { wheel.SetDoor(0, true), wheel.SetDoor(0, false); });
    ASSERT_TRUE(
        Comes([&] { return !board->WithWheel([](TSimulatedWheel& wheel) { return wheel.HasEvent(); }); }));
    EXPECT_FALSE(driver.GetSpinRecord().DoorWasOpen);
    board->Line.Lost = 0;
    EXPECT_TRUE(Comes([&] { return driver.GetSpinRecord().DoorWasOpen; }));
}

TEST_F(BoardOnACable, BoardThatLostItsPowerIsSetUpAgain) {
    Connect();
    driver.SetMotorSpeed(SLOT_ANY, 5);
    driver.ResetUniversalRelay();
    ASSERT_TRUE(Comes([&] { return !driver.IsUniversalRelayOn() && driver.GetMotorSpeed() == 5; }));
    ASSERT_TRUE(
        board->WithWheel([](TSimulatedWheel& wheel) { return wheel.LosePower(), wheel.IsRelayOn(); }));
    EXPECT_TRUE(
        Comes([&] { return !board->WithWheel([](TSimulatedWheel& wheel) { return wheel.IsRelayOn(); }); }));
    EXPECT_TRUE(Comes([&] { return driver.GetMotorSpeed() == 5; }));
}

TEST_F(BoardOnACable, ARaiseThatARestartOfTheBoardCutsOffIsMadeAgain) {
    Connect();
    const auto ballIs = [&](auto place) {
        return board->WithWheel([=](TSimulatedWheel& wheel) { return wheel.Ball() == place; });
    };
    LetTimeFly();
    ASSERT_EQ(driver.Blow(SLOT_ANY, 2000, 0), 0);
    ASSERT_TRUE(Comes([&] { return ballIs(TSimulatedWheel::BALL_ON_WHEEL); }));
    platform::ReleaseClock();
    ASSERT_EQ(driver.RaiseDrum(SLOT_ANY, 0, 30), 0);
    ASSERT_TRUE(Comes([&] { return driver.IsDrumEnabled(); }));
    board->Order("board restarts");
    EXPECT_TRUE(Comes([&] { return driver.IsBallReady(); }));
}

// Parameters of both sizes reach the board, and are read from it by the next run of the program.
TEST_F(BoardOnACable, KeepsItsParameters) {
    Connect();
    EXPECT_EQ(driver.SetDeviceParam(81, 200), 0);
    EXPECT_EQ(driver.SetDeviceParam(257, 40000), 0);
    EXPECT_EQ(driver.SetDeviceParam(512, 1), -1);
    EXPECT_EQ(driver.GetDeviceParam(512), -1);
    EXPECT_EQ(driver.GetDeviceParam(257), 40000);
    const auto stored = [&](uint8_t code, uint8_t index) {
        return board->WithWheel([=](TSimulatedWheel& wheel) { return wheel.Answer({code, {index}}).Data; });
    };
    ASSERT_TRUE(Comes([&] { return stored(cb3::GET_PARAM_WORD, 1) == std::vector<uint8_t>{1, 0x40, 0x9C}; }));
    driver.Unload();
    TCB3Driver nextRun;
    std::string port = board->Port();
    ASSERT_EQ(nextRun.Load(port.data()), 0);
    EXPECT_TRUE(
        Comes([&] { return nextRun.GetDeviceParam(81) == 200 && nextRun.GetDeviceParam(257) == 40000; }));
}

// A new firmware is loaded once, whole, and the version file tells what runs.
TEST_F(BoardOnACable, LoadsNewFirmware) {
    std::vector<uint8_t> image(1000);
    for (size_t i = 0; i < image.size(); ++i) image[i] = static_cast<uint8_t>(i * 7);
    const fs::path file = folder / "Wheelhost/FIRMWARE/control_board.bin";
    fs::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary).write(reinterpret_cast<const char*>(image.data()), image.size());
    board->Order("bad line");

    Load();
    EXPECT_TRUE(Comes([&] { return !fs::exists(file); }));
    board->Order("good line");  // the version is asked for five times only
    ASSERT_TRUE(Comes([&] { return driver.IsCommunicationOK(); }));
    EXPECT_EQ(board->WithWheel([](TSimulatedWheel& wheel) { return wheel.Firmware(); }), image);
    EXPECT_EQ(std::distance(fs::directory_iterator(file.parent_path()), {}), 1);
    std::string version;
    std::getline(std::ifstream(folder / "Wheelhost/VER/firmware_version_control_board.txt"), version);
    EXPECT_EQ(version, "ver.: 3.01");
}

}  // namespace
