#include "station/data/device_codes.h"
#include "station/devices/cabinet/cabinet_settings.h"
#include "station/devices/cabinet/io_board_driver.h"
#include "station/devices/cabinet/mechanical_counters.h"
#include "station/devices/system_devices.h"
#include "tests/station/data/trial_station.h"
#include "tests/station/devices/driver_test.h"
#include "tests/station/devices/simulated/simulated_io_board.h"

using namespace cntswserial;
using testing::ElementsAre;

namespace {

constexpr int EDGE = 0x801040;

TBytes Text(const std::string& text) {
    return {text.begin(), text.end()};
}

class IOBoard : public DriverTest {
protected:
    void Start() {
        const int backs = Count(EVENT_IO_BOARD_BACK);
        driver =
            StartDriver<cntswbatdrv::TDriver>(Port(), cntswbatdrv::TSettings{true, 14, folder.Path("data")});
        ASSERT_TRUE(Heard(EVENT_IO_BOARD_BACK, backs + 1));
    }
    std::vector<intptr_t> Edges() const {
        std::vector<intptr_t> edges;
        for (const TEvent& event : events) {
            if (event.Code == EDGE) edges.push_back(event.Data1);
        }
        return edges;
    }
    intptr_t AgeOfLastEdge() const {
        return time(nullptr) - std::find_if(events.rbegin(), events.rend(), [](const TEvent& e) {
                                   return e.Code == EDGE;
                               })->Data2;
    }
    bool MetersShow(std::array<int64_t, 8> steps) {
        const bool reached = Eventually([&] { return board.Meters() == steps; }, 60);
        Linger(1500);
        return reached && board.Meters() == steps;
    }
    std::string Pending(int counter) {
        return application.GetParam("MCNT_" + std::to_string(counter) + "_CTG")->AsString();
    }

    TPlugged<TSimulatedIOBoard> board{Port()};
    std::unique_ptr<cntswbatdrv::TDriver> driver;
};

TEST_F(IOBoard, FramesAreHexadecimalText) {
    EXPECT_EQ(EncodeRequest({CMD_GET_ID}, 0), Text("0501006520\r"));
    const TBytes levels = Text("060F00F15BE7\r");
    const struct {
        const char* Why;
        TBytes Line;
        bool Taken;
    } cases[] = {
        {"whole", levels, true},
        {"behind the beginning of a long one", Text("7f0060f00f15be7"), true},
        {"damaged", Text("060F00F05BE7\r"), false},
        {"too short for its command", Text("050F0075BA\r"), false},
        {"shorter than any", Text("0000\r020F\r"), false},
        {"longer than any", Text("FF" + std::string(508, '0') + "\r"), false},
    };
    for (const auto& [why, line, taken] : cases) {
        TReceived received(line.begin(), line.end());
        const auto answer = DecodeAnswer(received);
        ASSERT_EQ(answer.has_value(), taken) << why;
        if (taken) {
            EXPECT_THAT(answer->Data, ElementsAre(0x00, 0xF1));
        }
        EXPECT_LE(received.size(), 1u) << why;
    }
    EXPECT_EQ(Torment(DecodeAnswer, TBytes(levels.begin(), levels.end() - 2)), 0);
}

TEST_F(IOBoard, ReportsEachEdgeOnceOnABadLine) {
    Start();
    EXPECT_EQ(driver->GetSwitchStatus(), 0xF0);
    ASSERT_TRUE(Eventually([&] { return board.Configuration() == TBytes{1, 14}; }));
    EXPECT_EQ(TemporaryFolder::Content(folder.Path("data/VER/firmware_version_wnj_counters.txt")),
              "version: 2015-03-24\n");
    Linger(1500);
    board.SetFaults({5, 5, 5, 150});
    std::vector<intptr_t> expected;
    for (int input = 0; input < 8; ++input) {
        board.Order((input < 4 ? "open " : "press ") + std::to_string(input));
        board.Order((input < 4 ? "close " : "release ") + std::to_string(input));
        expected.insert(expected.end(), {0x20009 + 8 * input, 0x2000A + 8 * input});
    }
    board.Order("open 3");
    expected.push_back(0x20021);
    ASSERT_TRUE(Eventually([&] { return board.WaitingEvents() == 0; }));
    Linger(500);
    EXPECT_EQ(Edges(), expected);
    EXPECT_EQ(driver->GetSwitchStatus(), 0xF0 | DOOR_SMALL);
}

TEST_F(IOBoard, TrustsTheBoardsClockOnlyForWhatHappenedMeanwhile) {
    Start();
    ASSERT_TRUE(Eventually([&] { return !board.Configuration().empty(); }));
    board.Order("drift -3600");
    board.Order("press 4");
    ASSERT_TRUE(Heard(EDGE));
    EXPECT_LT(AgeOfLastEdge(), 600);

    board.Unplug();
    ASSERT_TRUE(Heard(EVENT_IO_BOARD_LOST));
    board.Order("press 5");
    board.Plug();
    ASSERT_TRUE(Heard(EDGE, 2));
    EXPECT_GE(AgeOfLastEdge(), 3600);
}

TEST_F(IOBoard, OneThatNeverAnsweredCountsAsTwoOpenDoors) {
    board.SetSilent(true);
    driver = StartDriver<cntswbatdrv::TDriver>(Port(), cntswbatdrv::TSettings{});
    EXPECT_EQ(driver->GetSwitchStatus() & 0x0F, 0);
    ASSERT_TRUE(Heard(EVENT_IO_BOARD_LOST));
    EXPECT_EQ(driver->GetSwitchStatus() & 0x0F, DOOR_LOGIC | DOOR_SMALL);
    board.SetSilent(false);
    EXPECT_TRUE(Eventually([&] { return driver->GetSwitchStatus() == 0xF0; }));
    EXPECT_THAT(Edges(), ElementsAre());
}

TEST_F(IOBoard, MetersCountEachPulseOnceWhateverTheCableDoes) {
    Start();
    board.SetFaults({4, 4, 4, 150});
    for (int round = 0; round < 2; ++round) {
        for (int counter = 0; counter < 8; ++counter)
            ASSERT_EQ(driver->CounterIncrement(counter, 1 + counter), 0);
    }
    ASSERT_TRUE(MetersShow({2, 4, 6, 10, 14, 8, 16, 12}));
    EXPECT_GT(board.Duplicates(), 0);

    board.SetFaults({});
    board.CutAfterNextIncrement();
    ASSERT_TRUE(Eventually([&] { return driver->CounterIncrement(0, 40000) == 0; }));
    ASSERT_TRUE(Eventually([&] { return driver->EnableCounters() == -2; }));
    board.SetSilent(false);
    ASSERT_TRUE(Eventually([&] { return driver->CounterIncrement(1, 1) == 0; }));
    EXPECT_TRUE(MetersShow({40002, 5, 6, 10, 14, 8, 16, 12}));
}

TEST_F(IOBoard, ACommandThatIsAlwaysRefusedHoldsUpNoOther) {
    Start();
    board.Order("refuse 13");
    driver->CounterIncrement(0, 1);
    driver->CounterIncrement(1, 2);
    EXPECT_TRUE(MetersShow({0, 2}));
}

TEST_F(IOBoard, AnIncrementWithoutAnAnswerHidesNoDoorAndIsCountedOnce) {
    Start();
    TDeviceClock::SetSpeed(
        1);  // a short wait can't be shortened, and the driver would take the board for lost
    for (const char* fault : {"mute ", "deaf "}) {
        SCOPED_TRACE(fault);
        board.Order(std::string(fault) + "1");
        driver->CounterIncrement(0, 10);
        driver->CounterIncrement(1, 1);
        ASSERT_TRUE(Eventually([&] { return driver->WaitingPulses(0) == 0; }));
        const int edges = Count(EDGE);
        board.Order("open 3");
        EXPECT_TRUE(Heard(EDGE, edges + 1));
        board.Order("close 3");
        EXPECT_TRUE(Heard(EDGE, edges + 2));
        board.Order(std::string(fault) + "0");
    }
    EXPECT_TRUE(MetersShow({20, 2}));
    EXPECT_EQ(Count(EVENT_IO_BOARD_LOST), 0);
}

TEST_F(IOBoard, PulsesWaitInTheParametersUntilTheBoardTakesThem) {
    application.SetParam("MCNT_4_CTG", "70000");
    bool databaseAnswers = true;
    TMechanicalCounters counters([&](const std::string& name, int64_t pulses) {
        if (databaseAnswers) application.SetParam(name, pulses);
        return databaseAnswers;
    });
    counters.SetDivisor(100, 0x03);
    counters.AddStored();
    counters.Add(0, 4000000000);
    counters.Add(0, 4000000000);
    counters.Send(0, nullptr);
    EXPECT_EQ(Pending(0), "8000000000");

    Start();
    counters.Add(1, 250);
    EXPECT_EQ(counters.Send(1, driver.get()), -1);
    EXPECT_EQ(counters.Send(4, driver.get()), 0);
    EXPECT_TRUE(MetersShow({0, 2, 0, 70000}));
    databaseAnswers = false;
    counters.Store(driver.get());
    databaseAnswers = true;
    EXPECT_TRUE(Eventually([&] { return counters.Store(driver.get()), Pending(4) == "0"; }));
    EXPECT_EQ(Pending(1), "50");

    // More than the queue holds, and the board goes away meanwhile.
    EXPECT_EQ(counters.Send(0, driver.get()), -3);
    ASSERT_TRUE(Eventually([&] { return board.Meters()[0] > 0; }));
    board.CutAfterNextIncrement();
    ASSERT_TRUE(Eventually([&] { return driver->EnableCounters() == -2; }));
    counters.Store(driver.get());
    EXPECT_EQ(std::stoll(Pending(0)) + 100 * board.Meters()[0], 8000000000);
}

TEST_F(IOBoard, TellsOfWiresThatWereMendedWhileItWasAway) {
    Start();
    board.Order("wires 0");
    ASSERT_TRUE(Heard(0x801028));
    board.SetPower(false);
    ASSERT_TRUE(Heard(EVENT_IO_BOARD_LOST));
    board.Order("wires 1");
    board.SetPower(true);
    EXPECT_TRUE(Heard(0x801030));
}

TEST(SerialPorts, BelongToTheDevicesThatOpenThem) {
    TrialWheel wheel;
    TrialStation station(wheel.Address(), 7);
    const struct {
        const char* device;
        int type;
        bool isOpened;
    } cases[] = {{"TOUCH", DEVICE_EGALAX, true},
                 {"TOUCH", DEVICE_MOUSE_TOUCH, false},
                 {"ADMIN_KEY", DEVICE_DS2401, true},
                 {"ADMIN_KEY", DEVICE_KEYBOARD_READER, false},
                 {"TICKET", 0, false}};
    for (const auto& [device, type, isOpened] : cases) {
        const auto set = [&, name = std::string(device)](int number, const char* port) {
            station.Db->_SetParam(station.Address, "", name + "_TYPE", number, "", "", "", 14, false);
            station.Db->_SetParam(station.Address, "", name + "_PORT", 0, port, "", "", 14, false);
        };
        set(type, "/dev/ttyS0");
        EXPECT_EQ(PortTakenBy(*station.Db, station.Address, "/dev/ttyS0"),
                  isOpened ? std::string(device) + "_PORT" : "")
            << device << " " << type;
        set(0, "");
    }
}

}  // namespace
