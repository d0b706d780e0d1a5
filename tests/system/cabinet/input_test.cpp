#include <gtest/gtest.h>

#include <future>

#include "station/data/commands/command_file.h"
#include "tests/station/devices/simulated/simulated_coin_board.h"
#include "tests/station/devices/simulated/simulated_id003.h"
#include "tests/station/devices/simulated/simulated_io_board.h"
#include "tests/station/devices/simulated/simulated_keyboard.h"
#include "tests/station/devices/simulated/simulated_printer.h"
#include "tests/station/devices/simulated/simulated_touch_screen.h"
#include "tests/station/gui/trial_display.h"
#include "tests/system/cabinet/fitted_station.h"
#include "tests/system/trial_pointer.h"

namespace {

constexpr int COLUMN_OF_17 = 12, ROW_OF_17 = 3;
constexpr char OPERATING[] = "TOUCH: Operation mode...";

class CabinetInput : public testing::Test {
protected:
    FittedStation& NewStation() { return stations.emplace_back(casino, stations.size()); }

    void SideBySide(const std::function<void(FittedStation&, size_t)>& play) {
        std::vector<std::future<void>> plays;
        for (size_t i = 0; i < stations.size(); ++i) {
            plays.push_back(std::async(std::launch::async, [&, i] {
                SCOPED_TRACE(stations[i].Ip());
                play(stations[i], i);
            }));
        }
        for (auto& one : plays) one.get();
    }

    template <class Step>
    static void ExpectBetOn17(FittedStation& station, Step bet) {
        const auto [onCell, staked] = station.Bet(bet, COLUMN_OF_17, ROW_OF_17);
        ASSERT_GT(staked, 0) << GAME_LOST;
        EXPECT_EQ(onCell, staked);
    }

    // Up to the page on which it is tried out.
    static bool Calibrate(FittedStation& station, TSimulatedDevice& glass) {
        if (!station.Logs("Touch first point.")) return false;
        const int resumed = station.Count(OPERATING);
        return station.LogsAfter([&] { glass.Order("touch 160 896"); }, "Touch second point.") &&
               station.LogsAfter([&] { glass.Order("touch 1120 128"); }, "Calibration successful.") &&
               station.Logs(OPERATING, resumed + 1);
    }
    bool IsCalibrationStored(const FittedStation& station) {
        return casino.Sql("select count(*) from CONFIGURATION where CLIENT_IP = '" + station.Ip() +
                          "' and ATTR_NAME starting with 'TOUCH_CALIB_'")[0][0] == 4;
    }

    TrialCasino casino{BUILD_DIR "/kv7", BUILD_DIR "/wheelhost", "", 12};
    std::deque<FittedStation> stations;
};

TEST_F(CabinetInput, EachTouchScreenIsCalibratedAskewAndTurnedAndBetsAfterARestart) {
    NewStation().Fit<TSimulatedMicroTouch>("TOUCH", DEVICE_MICROTOUCH, "ttyS0");
    NewStation().Fit<TSimulatedElo>("TOUCH", DEVICE_ELO, "ttyS0");
    NewStation().Fit<TSimulatedGalax>("TOUCH", DEVICE_EGALAX, "ttyS0", 14);
    for (FittedStation& station : stations) {
        for (const char* way : {"askew", "turned", "crossed"}) station.Devices[0]->Order(way);
        for (const char* turn : {"SCREEN_ROTATE", "TOUCH_ROTATE_180", "TOUCH_ROTATE_90"})
            station.Set(turn, 1);
        station.Start();
    }
    SideBySide([&](FittedStation& station, size_t) {
        TSimulatedDevice& glass = *station.Devices[0];
        ASSERT_TRUE(Calibrate(station, glass));
        glass.Order("touch 595 580");  // tried out on the 17, which lies below
        glass.Order("touch 346 835");
        ASSERT_TRUE(casino.WaitFor([&] { return IsCalibrationStored(station); }, 60));
        EXPECT_TRUE(station.Stop());
    });
    for (size_t i = 0; i < stations.size(); ++i) {
        EXPECT_EQ(casino.Counter(i, 53), 0);
    }
    std::vector<int> resumed;
    for (FittedStation& station : stations) {
        resumed.push_back(station.Count(OPERATING));
        station.Start();
    }
    SideBySide([&](FittedStation& station, size_t i) {
        ASSERT_TRUE(station.Logs(OPERATING, resumed[i] + 1));
        ExpectBetOn17(station, [&] { station.Devices[0]->Order("touch 595 580"); });
        EXPECT_EQ(station.Count("Touch first point."), 1);
    });
}

TEST_F(CabinetInput, TheAccountingSystemDoesNotTakeTheTouchScreensPort) {
    FittedStation& station = NewStation();
    station.Fit<TSimulatedGalax>("TOUCH", DEVICE_EGALAX, "ttyS0");
    station.Set("ONLINE_SYSTEM_TYPE", 0x201000);
    station.SetText("ONLINE_SYSTEM_PORT", station.Devices[0]->Port());
    station.Start();
    EXPECT_TRUE(Calibrate(station, *station.Devices[0]));
    EXPECT_EQ(station.Count("is also TOUCH_PORT"), 1);
}

TEST_F(CabinetInput, ACalibrationThatIsNotSavedIsUndone) {
    UseTrialDisplay();
    for (int i = 0; i < 3; ++i) NewStation().Fit<TSimulatedGalax>("TOUCH", DEVICE_EGALAX, "ttyS0");
    auto& keyboard = stations[2].Fit<TSimulatedKeyboard>("KEYBOARD", DEVICE_TKP1, "ttyS1");
    stations[0].Start({{"SDL_VIDEODRIVER", "x11"}});
    stations[1].Start();
    stations[2].Start();
    SideBySide([&](FittedStation& station, size_t i) {
        TSimulatedDevice& glass = *station.Devices[0];
        ASSERT_TRUE(station.Logs("Touch first point."));
        const int resets = station.Count("TOUCH: Initializing...");
        // Far from both targets.
        ASSERT_TRUE(station.LogsAfter([&] { glass.Order("touch 400 700"); }, "Touch second point."));
        if (i == 2) keyboard.Order("press 221");
        if (i != 2) {
            ASSERT_TRUE(station.LogsAfter([&] { glass.Order("touch 800 300"); }, OPERATING));
        }
        if (i == 0) {
            pointer::Photograph("calibration-test-page");
            pointer::Touch({935, 835});
        }
        ASSERT_TRUE(station.Logs("TOUCH: Initializing...", resets + 1));
        ASSERT_TRUE(casino.WaitFor([&] { return station.Count(OPERATING) > resets + (i != 2); }, 60));
        ExpectBetOn17(station, [&] { glass.Order("touch 595 580"); });
        EXPECT_FALSE(IsCalibrationStored(station));
    });

    // What is left of a failed try doesn't end the next one.
    FittedStation& station = stations[0];
    const auto begin = [&] {
        return station.LogsAfter([] { pointer::PressKey("F7"); }, "Touch first point.");
    };
    const auto touch = [&](const char* point, const char* line) {
        return station.LogsAfter([&] { station.Devices[0]->Order(point); }, line);
    };
    ASSERT_TRUE(begin() && touch("touch 160 896", "Touch second point.") &&
                touch("touch 160 896", "Calibration error.") && begin());
    std::this_thread::sleep_for(std::chrono::seconds(2));
    ASSERT_TRUE(touch("touch 160 896", "Touch second point."));
    EXPECT_TRUE(touch("touch 1120 128", "Calibration successful."));
}

TEST_F(CabinetInput, ACalibrationFromAnotherStationGoesBeforeTheHelpAndTheScreenSaver) {
    for (const char* money : {"100", "0"}) {
        FittedStation& station = NewStation();
        station.Fit<TSimulatedGalax>("TOUCH", DEVICE_EGALAX, "ttyS0");
        for (const auto& [name, value] : {std::pair{"1X", 256}, {"1Y", 256}, {"2X", 1791}, {"2Y", 1791}})
            station.Set(std::string("TOUCH_CALIB_") + name, value);
        station.Set("SCREEN_SAVER", 1);
        station.Start({{"TRIAL_MONEY", money}});
    }
    SideBySide([&](FittedStation& station, size_t i) {
        TSimulatedDevice& glass = *station.Devices[0];
        ASSERT_TRUE(station.Logs("Bets are allowed.", 2));
        if (i == 0) {
            ASSERT_TRUE(station.LogsAfter([&] { glass.Order("touch 40 35"); }, "Showing Help"));
        }
        ASSERT_TRUE(
            SendCommandFile(casino.folder / ("station" + std::to_string(i + 1)) / "CMD", "TOUCH_CALIB"));
        EXPECT_TRUE(Calibrate(station, glass));
    });
}

TEST_F(CabinetInput, TheTouchScreenThatIsAMouseIsCalibratedTurnedAndBetsAfterARestart) {
    UseTrialDisplay();
    FittedStation& station = NewStation();
    station.Set("TOUCH_TYPE", DEVICE_MOUSE_TOUCH);
    station.Set("SCREEN_ROTATE", 1);
    // For whoever opens the device, the kernel's pointer begins in the middle.
    const auto start = [&] {
        pointer::Shell("xdotool mousemove 640 512");
        station.Start({{"SDL_VIDEODRIVER", "x11"}});
    };
    start();
    // The glass covers only the middle of the pointer's field. A finger leaps to its place and trembles
    // there.
    const auto tremble = [](int x, int y) {
        std::string moves = "xdotool";
        for (int i = 0; i < 4; ++i)
            moves += " mousemove " + std::to_string(1160 - x * 3 / 4 + i % 2) + " " +
                     std::to_string(828 - y * 3 / 4) + " sleep 0.06";
        pointer::Shell(moves);
    };
    const auto lift = [] { pointer::Shell("xdotool mousedown 1 mouseup 1"); };
    const auto finger = [&](int x, int y) { tremble(x, y), lift(); };
    // The station times a hold, and the pause after it, from when it gets round to the events.
    const auto holdUntil = [&](int x, int y, const char* line) {
        const bool isTaken = HoldsWithin(
            10, [&] { return station.Count(line) > 0; }, [&] { tremble(x, y); });
        lift();
        return isTaken;
    };
    ASSERT_TRUE(station.Logs("Touch first point."));
    ASSERT_TRUE(holdUntil(160, 896, "Touch second point."));
    std::this_thread::sleep_for(std::chrono::seconds(2));
    ASSERT_TRUE(holdUntil(1120, 128, "Calibration successful."));
    finger(346, 835);
    ASSERT_TRUE(casino.WaitFor([&] { return IsCalibrationStored(station); }, 60));
    ASSERT_TRUE(station.Stop());
    start();
    ExpectBetOn17(station, [&] { finger(595, 580); });
}

TEST_F(CabinetInput, EachKeyboardPlacesABet) {
    const std::pair<int, int> typesAndKeys[] = {{DEVICE_TKP1, 100},
                                                {DEVICE_AGT, 90},
                                                {DEVICE_AIK, 98},
                                                {DEVICE_AIK_V2 | 0x10, 98},
                                                {DEVICE_ELBET, 124}};
    for (const auto& [type, key] : typesAndKeys) {
        FittedStation& station = NewStation();
        if (type == DEVICE_ELBET)
            station.Fit<TSimulatedElbet>("KEYBOARD", type, "ttyS0");
        else
            station.Fit<TSimulatedKeyboard>("KEYBOARD", type, "ttyS0");
        station.Start();
    }
    SideBySide([&](FittedStation& station, size_t i) {
        ExpectBetOn17(station,
                      [&] { station.Devices[0]->Order("press " + std::to_string(typesAndKeys[i].second)); });
    });

    // A TKP1 beeps at each key from the start and again with the pay-in; an ELBET's bar shows the time
    // running out.
    const auto commands = dynamic_cast<TSimulatedKeyboard&>(*stations.front().Devices[0]).Commands();
    EXPECT_GE(std::count(commands.begin(), commands.end(), SyncFrame(0xE0, {})), 2);
    // The keys' timing comes after the last reset, which would clear it.
    const auto timed = dynamic_cast<TSimulatedKeyboard&>(*stations[2].Devices[0]).Commands();
    ASSERT_FALSE(timed.empty());
    EXPECT_EQ(timed.back(), SyncFrame(0xA0, {80, 5, 4}));
    const auto heard = dynamic_cast<TSimulatedElbet&>(*stations.back().Devices[0]).Heard();
    EXPECT_NE(std::adjacent_find(
                  heard.begin(), heard.end(),
                  [](int first, int steps) { return first == 0x8F && steps > 0x80 && steps < 0x8F; }),
              heard.end());
}

TEST_F(CabinetInput, EachReadersKeyOpensTheRightsUntilTheReaderIsUnplugged) {
    NewStation().Fit<TSimulatedAcorn>("ADMIN_KEY", DEVICE_ACORN, "ttyS0");
    NewStation().Fit<TSimulatedOneWire>("ADMIN_KEY", DEVICE_DS2401, "ttyS0");
    NewStation().Fit<TSimulatedJorvRFID>("ADMIN_KEY", DEVICE_JORVRFID, "ttyS0");
    NewStation().Fit<TSimulatedKeyboard>("KEYBOARD", DEVICE_AIK, "ttyS0");
    stations.back().Set("ADMIN_KEY_TYPE", DEVICE_KEYBOARD_READER);
    const char* const codes[] = {"1-2-3-4-5-6-7", "7-6-5-4-3-2-1", "0-7-6-1-3-2-1", "7-6-5-4-3-2-1"};
    for (size_t i = 0; i < stations.size(); ++i) {
        stations[i].SetText("KEY_3_CODE", codes[i]);
        stations[i].Set("KEY_3_PRIORITY", 1);
        stations[i].Start();
    }
    SideBySide([&](FittedStation& station, size_t) {
        const auto order = [&](const char* what, const char* line) {
            return station.LogsAfter([&] { station.Devices[0]->Order(what); }, line);
        };
        ASSERT_TRUE(station.Logs("Bets are allowed."));
        ASSERT_TRUE(order("in 9 9 9", "Unknown key inserted") && order("out", "Unknown key removed"));
        ASSERT_TRUE(order("in 1 2 3 4 5 6 7", "Key 3 ("));
        ASSERT_TRUE(order("unplug", "Key 3("));
        EXPECT_TRUE(order("plug", "Key 3 ("));
    });
}

// Its devices' threads still run then.
TEST_F(CabinetInput, StationsWhoseDisplayIsGoneEndAtOnce) {
    FILE* const display = popen("echo $$; exec Xvfb -displayfd 1 -nolisten tcp -noreset 2>/dev/null", "r");
    int process = 0, number = 0;
    ASSERT_EQ(std::fscanf(display, "%d %d", &process, &number), 2);
    for (int i = 0; i < 4; ++i) {
        NewStation().Fit<TSimulatedAcorn>("ADMIN_KEY", DEVICE_ACORN, "ttyS0");
        stations.back().Start({{"SDL_VIDEODRIVER", "x11"}, {"DISPLAY", ":" + std::to_string(number)}});
    }
    for (const FittedStation& station : stations) EXPECT_TRUE(station.Logs("Bets are allowed."));
    kill(process, SIGTERM);
    for (FittedStation& station : stations)
        EXPECT_EQ(WEXITSTATUS(station.Process().Wait(std::chrono::seconds(30)).value_or(0)), 1);
    pclose(display);
}

TEST_F(CabinetInput, AutoFindsEachDeviceOnShuffledPorts) {
    NewStation().Fit<TSimulatedMicroTouch>("TOUCH", DEVICE_MICROTOUCH, "ttyUSB4");
    stations[0].Fit<TSimulatedOneWire>("ADMIN_KEY", DEVICE_DS2401, "ttyS1");
    stations[0].Fit<TSimulatedIOBoard>("IOBOARD", DEVICE_IO_BOARD, "ttyUSB0");
    NewStation().Fit<TSimulatedElo>("TOUCH", DEVICE_ELO, "ttyS4");
    stations[1].Fit<TSimulatedJorvRFID>("ADMIN_KEY", DEVICE_JORVRFID, "ttyUSB1");
    stations[1].Fit<TSimulatedIOBoard>("IOBOARD", DEVICE_IO_BOARD, "ttyS0");
    NewStation().Fit<TSimulatedGalax>("TOUCH", DEVICE_EGALAX, "ttyUSB3");
    stations[2].Fit<TSimulatedOneWire>("ADMIN_KEY", DEVICE_DS2401, "ttyS0");
    stations[2].Fit<TSimulatedIOBoard>("IOBOARD", DEVICE_IO_BOARD, "ttyUSB2");
    stations[0].Fit<TSimulatedGen2>("TICKET", DEVICE_GEN2, "ttyS3");
    stations[1].Fit<TSimulatedIthaca>("TICKET", DEVICE_ITHACA950, "ttyUSB3");
    stations[2].Fit<TSimulatedGen2>("TICKET", DEVICE_GEN2, "ttyS4");
    const char* const moneyPorts[][2] = {{"ttyS0", "ttyUSB2"}, {"ttyUSB0", "ttyS2"}, {"ttyS3", "ttyS1"}};
    for (size_t i = 0; i < stations.size(); ++i) {
        FittedStation& station = stations[i];
        station.Fit<TSimulatedCoinBoard>("COIN_SYS", DEVICE_COIN_BOARD, moneyPorts[i][0]);
        station.Fit<TSimulatedId003>("BILL_ACC", DEVICE_ID003, moneyPorts[i][1]);
        for (const char* port : {"TOUCH_PORT", "ADMIN_KEY_PORT", "IOBOARD_PORT", "TICKET_PORT",
                                 "COIN_SYS_PORT", "BILL_ACC_PORT"})
            station.SetText(port, "AUTO");
        station.Start();
    }
    SideBySide([&](FittedStation& station, size_t) {
        ASSERT_TRUE(station.Logs(OPERATING) && station.Logs("cntswbat: Communication OK"));
        for (const auto& device : station.Devices)
            EXPECT_EQ(station.Process().Count(device->Port() + " - FOUND"), 1) << device->Port();
        const std::string versions =
            "'version: 2015-03-24', 'version: 12, proto: 7', '" + std::string(TSimulatedId003::VERSION) + "'";
        EXPECT_TRUE(casino.WaitFor(
            [&] {
                return casino.Sql("select count(*) from CONFIGURATION where CLIENT_IP = '" + station.Ip() +
                                  "' and STR_VALUE in (" + versions + ")")[0][0] == 3;
            },
            60));
    });
}

TEST_F(CabinetInput, AfterAPowerCutOnlyATicketThatCameOutIsConfirmed) {
    const std::string number = "00-1234-5678-9012-3456";
    for (int i = 0; i < 4; ++i) {
        FittedStation& station = NewStation();
        const bool isGen2 = i < 2, comesOut = i % 2 == 0;
        TSimulatedPrinter& printer =
            isGen2
                ? static_cast<TSimulatedPrinter&>(station.Fit<TSimulatedGen2>("TICKET", DEVICE_GEN2, "ttyS0"))
                : station.Fit<TSimulatedIthaca>("TICKET", DEVICE_ITHACA950, "ttyS0");
        // What a station leaves behind that is cut off as it prints.
        station.SetText("TICKET_PRINT_TRY", number);
        if (!comesOut) printer.Order("hold");
        std::ofstream port(printer.Port());  // open until the printer has read it
        port << (isGen2 ? "^P|9|1|ticket|^" : "\x1DO\x01ticket\f") << std::flush;
        ASSERT_TRUE(
            casino.WaitFor([&] { return comesOut ? !printer.Tickets().empty() : printer.IsPrinting(); }, 60));
        port.close();
        if (!comesOut) printer.Order("chassis");
        station.Start();
    }
    SideBySide([&](FittedStation& station, size_t i) {
        ASSERT_TRUE(station.Logs(i % 2 == 0 ? "Seems that ticket ************3456 was printed OK."
                                            : "No uncomfirmed tickets"));
        ASSERT_TRUE(station.Stop());
        EXPECT_EQ(station.Count(number), 0);
    });
    for (size_t i = 0; i < stations.size(); ++i) {
        EXPECT_EQ(
            casino.Sql(
                "select count(*) from CONFIGURATION where ATTR_NAME = 'TICKET_PRINT_DONE' and STR_VALUE = '" +
                number + "' and CLIENT_IP = '" + stations[i].Ip() + "'")[0][0],
            i % 2 == 0)
            << i;
    }
}

TEST_F(CabinetInput, AStationPlaysOnWithUnknownTypesAndMissingPortsAndUsesWhatComesLater) {
    for (const char* type : {"TOUCH_TYPE", "KEYBOARD_TYPE", "ADMIN_KEY_TYPE", "IOBOARD_TYPE"})
        casino.Set(TrialCasino::Ip(0), type, 7);
    NewStation().Start();
    FittedStation& late = NewStation();
    late.Fit<TSimulatedKeyboard>("KEYBOARD", DEVICE_TKP1, "ttyS0");
    late.Fit<TSimulatedAcorn>("ADMIN_KEY", DEVICE_ACORN, "ttyS1");
    late.Fit<TSimulatedIOBoard>("IOBOARD", DEVICE_IO_BOARD, "ttyS2");
    for (const auto& device : late.Devices) device->Unplug();
    late.Start();

    ASSERT_TRUE(stations[0].Logs("Bets are allowed."));
    for (const char* what : {"Touchscreen driver", "Keyboard driver", "UserID driver", "I/O Board"})
        EXPECT_EQ(stations[0].Count(std::string("NOT LOADING ") + what + ". Type=7"), 1) << what;
    ASSERT_TRUE(late.Logs("cntswbat: Communication ERROR"));
    for (const auto& device : late.Devices) {
        EXPECT_EQ(late.Count(device->Port() + ": No such file"), 1);
        device->Plug();
    }
    ASSERT_TRUE(late.Logs("cntswbat: Communication OK") && late.Logs("keyboard1: Communication OK!"));
    ExpectBetOn17(late, [&] { late.Devices[0]->Order("press 100"); });
}

}  // namespace
