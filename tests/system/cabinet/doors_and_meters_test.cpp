#include <gtest/gtest.h>

#include "tests/station/devices/simulated/simulated_coin_board.h"
#include "tests/station/devices/simulated/simulated_io_board.h"
#include "tests/station/devices/simulated/simulated_keyboard.h"
#include "tests/system/cabinet/fitted_station.h"

namespace {

class DoorsAndMeters : public testing::Test {
protected:
    TrialCasino casino{BUILD_DIR "/kv7"};
    FittedStation station{casino, 0};
    TSimulatedIOBoard& board = station.Fit<TSimulatedIOBoard>("IOBOARD", DEVICE_IO_BOARD, "ttyS0");
};

TEST_F(DoorsAndMeters, DoorsLockSoundAndReachTheMaster) {
    // The alarm is the only sound that this station has, and it plays into a file.
    const auto home = casino.folder / "alarm";
    std::filesystem::create_directories(home / "AUDIO");
    std::filesystem::create_symlink(BUILD_DIR "/artwork/OEM_SKIN2", home / "OEM_SKIN2");
    std::filesystem::create_symlink(BUILD_DIR "/artwork/AUDIO/correct.wav", home / "AUDIO/correct.wav");
    const auto soundsAgain = [&] {
        const auto heard = std::filesystem::file_size(home / "played");
        return casino.WaitFor(
            [&] {
                std::ifstream played(home / "played", std::ios::binary);
                played.seekg(static_cast<std::streamoff>(heard));
                const std::string samples{std::istreambuf_iterator<char>(played), {}};
                const size_t silence = samples.find(std::string(2000, '\0'));
                return silence != std::string::npos &&
                       samples.find_first_not_of('\0', silence) != std::string::npos;
            },
            30);
    };
    for (const char* door : {"LOGIC", "SMALL"}) station.Set(std::string("LOCK_IF_") + door + "_DOOR_OPEN", 1);
    // At the disk driver's own pace an alarm lasts so long that the next may follow without a silence.
    station.Start({{"WORKING_DIR", home},
                   {"SDL_AUDIODRIVER", "disk"},
                   {"SDL_DISKAUDIOFILE", home / "played"},
                   {"SDL_DISKAUDIODELAY", "5"}});
    ASSERT_TRUE(station.Logs("cntswbat: Communication OK") && station.Logs("Bets are allowed."));

    ASSERT_TRUE(station.LogsAfter([&] { board.Order("open 1"); }, "SD: DEPOSIT BOX DOOR open at "));
    ASSERT_TRUE(station.LogsAfter([&] { board.Order("close 1"); }, "SD: DEPOSIT BOX close at "));
    EXPECT_EQ(station.Count("SD: "), 2);
    EXPECT_EQ(station.Count("LockClient request"), 0);

    for (const auto& [input, door] :
         {std::pair<std::string, std::string>{"0", "Big"}, {"2", "Logic"}, {"3", "Small"}}) {
        const auto masterHears = [&](const std::string& news) {
            return casino.WaitFor(
                [&] { return casino.master.Count("StationEvent: " + news + " on terminal 1.") == 1; }, 60);
        };
        EXPECT_TRUE(station.LogsAfter([&, order = "open " + input] { board.Order(order); },
                                      "LockClient request with code=6"))
            << door;
        EXPECT_TRUE(masterHears(door + "Door was opened")) << door;
        for (int alarm = 0; alarm < 2; ++alarm) EXPECT_TRUE(soundsAgain()) << door;
        board.Order("close " + input);
        EXPECT_TRUE(masterHears(door + "Door was closed")) << door;
    }
    EXPECT_EQ(casino.master.Count("DepositBoxDoor"), 0);
    EXPECT_TRUE(casino.WaitFor([&] { return board.Meters()[7] == 4; }, 60)) << "the meter of the doors";
}

TEST_F(DoorsAndMeters, MetersEqualTheDatabaseAfterDuplicatesAPulledCableAndARestart) {
    auto& keyboard = station.Fit<TSimulatedKeyboard>("KEYBOARD", DEVICE_TKP1, "ttyS1");
    const auto play = [&] { return station.Bet([&] { keyboard.Order("press 100"); }, 12, 3).first > 0; };
    // In, out, bet, win and games, as they are wired.
    std::vector<int64_t> shown, booked;
    const auto agree = [&] {
        const auto meters = board.Meters();
        shown = {meters[0], meters[1], meters[2], meters[5], meters[3]};
        booked = {casino.Counter(0, 51), casino.Counter(0, 52), casino.Counter(0, 53), casino.Counter(0, 54),
                  casino.Counter(0, 5)};
        return shown == booked;
    };
    board.SetFaults({10, 10, 10, 200});
    station.Start();
    ASSERT_TRUE(play()) << GAME_LOST;
    ASSERT_TRUE(casino.WaitFor([&] { return board.Meters()[0] > 0; }, 60));

    board.CutAfterNextIncrement();
    ASSERT_TRUE(play()) << GAME_LOST;
    const int gamesOver = station.Count("Unregister OK.");
    ASSERT_TRUE(station.Logs("cntswbat: Communication ERROR"));
    ASSERT_TRUE(station.LogsAfter([&] { board.SetSilent(false); }, "cntswbat: Communication OK"));

    // Pulses that go down with the cable are lost at the restart, so none may be on their way.
    ASSERT_TRUE(station.Logs("Unregister OK.", gamesOver + 1));
    ASSERT_TRUE(casino.WaitFor(agree, 120));
    ASSERT_TRUE(station.LogsAfter([&] { board.Unplug(); }, "cntswbat: Communication ERROR"));
    ASSERT_TRUE(play()) << GAME_LOST;
    ASSERT_TRUE(station.Stop());
    board.Plug();
    station.Start();

    casino.WaitFor([&] { return agree() && booked[4] >= 3; }, 120);
    EXPECT_EQ(shown, booked);
    EXPECT_EQ(booked[0], TrialCasino::PAID_IN);
    EXPECT_GT(board.Duplicates(), 0);
}

TEST_F(DoorsAndMeters, PulsesThatWaitForTheBoardOutliveAPowerCut) {
    constexpr int64_t OWED = 100 * 65535;  // a hundred commands
    station.SetText("MCNT_6_CTG", std::to_string(OWED));
    const auto shown = [&] { return board.Meters()[4]; };
    const auto stored = [&] {
        return casino.Sql(
            "select cast(STR_VALUE as bigint) from CONFIGURATION where ATTR_NAME = 'MCNT_6_CTG'")[0][0];
    };
    station.Start();
    ASSERT_TRUE(casino.WaitFor([&] { return shown() > OWED / 10; }, 150));
    board.CutAfterNextIncrement();
    ASSERT_TRUE(casino.WaitFor([&] { return board.IsSilent() && shown() + stored() == OWED; }, 150));
    EXPECT_GT(stored(), 0);
    station.Process().Kill();
    board.SetSilent(false);
    station.Start();
    EXPECT_TRUE(casino.WaitFor([&] { return stored() == 0 && shown() == OWED; }, 150)) << shown();
}

TEST_F(DoorsAndMeters, MetersThatAreCutOffLockTheStationAndTurnItsLightRed) {
    station.Set("LOCK_IF_MECHANICAL_COUNTERS_ERROR", 1);
    station.Set("MCNT_SENSE_CONNECT", 1);
    auto& coins = station.Fit<TSimulatedCoinBoard>("COIN_SYS", DEVICE_COIN_BOARD, "ttyS1");
    const auto towerShows = [&](uint8_t redGreenBlue) {
        return casino.WaitFor(
            [&] {
                return coins.LastData(0xC3) == TSimulatedDevice::TFrame{7, redGreenBlue, 0, 0, 0};
            },
            60);
    };
    station.Start();
    ASSERT_TRUE(station.Logs("cntswbat: Communication OK"));
    // First, for a station that is still drawing its first picture drops the key as too old.
    EXPECT_TRUE(towerShows(0b110));
    ASSERT_TRUE(station.LogsAfter([&] { board.Order("press 4"); }, "SD: Key CLEAR press at "));
    EXPECT_EQ(station.Count("LockClient request"), 0);
    EXPECT_TRUE(station.LogsAfter([&] { board.Order("wires 0"); }, "LockClient request with code=9"));
    EXPECT_TRUE(towerShows(0b100));
    EXPECT_TRUE(station.LogsAfter([&] { board.Order("wires 1"); }, "cntswbat: Counters Connected"));
}

}  // namespace
