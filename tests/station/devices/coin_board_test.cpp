#include "station/devices/coins/coin_board.h"

#include <numeric>

#include "tests/station/devices/driver_test.h"
#include "tests/station/devices/simulated/simulated_coin_board.h"

using namespace coinsdrv;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr int BACK = 0x81000;

class CoinBoard : public DriverTest {
protected:
    std::unique_ptr<TCoinBoard> Start(const std::string& port) {
        return StartDriver<TCoinBoard>(port,
                                       TCoinDrvConfig{folder.Path("image.hex"), folder.Path("games"), {}});
    }
};

TEST_F(CoinBoard, OnlyTheAnswerToThisRequestCounts) {
    EXPECT_THAT(Encode({CMD_STATUS_RQ, {}}, 1), ElementsAre(0xFC, 0x06, 0x01, 0x11, 0x11, 0xCD));
    EXPECT_THAT(Encode({CMD_H1_PAY, WordBytes(300)}, 7),
                ElementsAre(0xFC, 0x08, 0x07, 0x18, 0x2C, 0x01, 0xA9, 0x8E));
    EXPECT_EQ(Encode({CMD_INIT, TBytes(249)}, 1).size(), 255u);
    EXPECT_TRUE(Encode({CMD_INIT, TBytes(250)}, 1).empty());

    const struct {
        const char* Name;
        TReceived Bytes;
        bool Counts;
    } cases[] = {
        {"behind noise", {0x00, 0xFC, 0xFC, 0x06, 0x07, 0x50, 0xD2, 0x5D}, true},
        {"to the request before", {0xFC, 0x06, 0x06, 0x50, 0xD3, 0xCD}, false},
        {"number 0", {0xFC, 0x06, 0x00, 0x50, 0xD0, 0x6D}, true},
        {"number 0, summed with this request's", {0xFC, 0x06, 0x00, 0x50, 0xD2, 0x5D}, true},
        {"number 0, summed with the one before", {0xFC, 0x06, 0x00, 0x50, 0xD3, 0xCD}, false},
        {"damaged", {0xFC, 0x06, 0x07, 0x51, 0xD2, 0x5D}, false},
        {"without a code", {0xFC, 0x05, 0x07, 0x82, 0xA2}, false},
    };
    for (auto row : cases) EXPECT_EQ(DecodeAnswer(row.Bytes, 7).has_value(), row.Counts) << row.Name;
    EXPECT_LT(
        Torment([](TReceived& bytes) { return DecodeAnswer(bytes, 7); }, Encode({CMD_OK, TBytes(30)}, 7)),
        30);
}

TEST_F(CoinBoard, TheConfigurationNamesCoinsByTheBoardsCodes) {
    TCoinsConfig config;
    config.CoinWay = {5, 200, 255, 0, 7};
    config.CoinEnable = {1, 1, 1, 1, 1, 0, 1, 1};
    config.BillEnable = {1, 0, 1, 0, 0, 0, 0, 1};
    config.HoperCapacity = {1000, 300};
    config.HoperWay = {2, 100};
    config.BillRecycleChannel = 3;
    config.BillEscrow = true;
    EXPECT_EQ(ConfigurationMessage(config).Data,
              (TBytes{12, 2,  255, 250, 250, 0xE8, 3,  2,  0x2C, 1, 100,  10, 208,
                      12, 11, 9,   6,   5,   0,    30, 31, 3,    1, 0x85, 0}));
}

// Each answer follows the one above it.
TEST_F(CoinBoard, AStatusBecomesEventsOnItsEdges) {
    const struct {
        const char* Name;
        size_t Length;
        std::map<int, uint8_t> Bytes;
        std::vector<TEvent> Events;
    } answers[] = {
        {"the first paid count", 30, {{12, 0x05}, {13, 40}, {18, 0x02}}, {{0x81800, 1}}},
        {"three coins", 17, {{12, 0x05}, {13, 43}}, {{0x81040, 1, 2}, {0x81040, 1, 1}, {0x81040, 1, 0}}},
        {"a short answer", 12, {{0, 0x01}, {2, 8}}, {{0x81002, 3014, 1}}},
        {"no such channel or key", 12, {{0, 0x03}, {2, 9}, {3, 8}}, {}},
        {"a key", 12, {{0, 0x02}, {3, 0x85}}, {{0x800040, 0x20052}}},
        {"stopped", 19, {{0, 0x20}, {13, 43}}, {{0x81010, 2, 1}, {0x81004, 1}, {0x81080}, {0x81801, 1}}},
        {"still stopped", 30, {{0, 0x20}, {23, 0x04}, {26, 2}}, {{0x81040, 3}}},
        {"the recycler gives up", 30, {{26, 2}, {27, 1}}, {{0x81010, 3}}},
    };
    TCoinsBoardState state;
    for (const auto& answer : answers) {
        TBytes data(answer.Length);
        for (const auto& [at, value] : answer.Bytes) data[at] = value;
        std::vector<TEvent> told;
        for (const auto& event : TakeStatus(state, data).Events)
            told.push_back({event.Code, event.Data1, event.Code == EVENT_SWITCH_EDGE ? 0 : event.Data2});
        EXPECT_EQ(told, answer.Events) << answer.Name;
    }

    std::mt19937 chance(5);
    for (int round = 0; round < 3000; ++round) {
        TBytes data(12 + chance() % 30);
        for (uint8_t& byte : data) byte = static_cast<uint8_t>(chance());
        ASSERT_LT(TakeStatus(state, data).Events.size(), 600u);
    }
}

// A hand pay for the rest takes off what was paid since these two were read.
TEST_F(CoinBoard, WhatIsPaidAndWhatIsStillToPayAreOfOneMomentAlsoAsTheBoardStartsAnew) {
    constexpr uint8_t STARTS_ANEW = 1 << 4;
    TCoinsBoardState state;
    for (const uint8_t flags : {uint8_t{0}, STARTS_ANEW}) {
        const uint8_t paid = flags == 0 ? 1 : 2, left = 3 - paid;
        TBytes data(30);
        data[4] = data[25] = left;
        data[13] = data[26] = paid;
        data[12] = flags;
        TakeStatus(state, data);
        for (const int payer : {1, PAYER_RECYCLER}) {
            EXPECT_EQ(state.StillToPay(payer), left);
            EXPECT_EQ(state.PaidByBoard(payer), paid);
        }
    }
}

TEST_F(CoinBoard, IsFoundAndKeepsItsMemoryOnABadLine) {
    TPlugged<TSimulatedCoinBoard> device(Port("ttyS1"));
    const auto driver = Start("AUTO");
    ASSERT_TRUE(driver);
    ASSERT_TRUE(Heard(BACK));
    device.SetFaults({10, 10, 10});
    TBytes block(246), read(255);
    std::iota(block.begin(), block.end(), 9);
    EXPECT_EQ(driver->ExternalEEPROMFetchData(0x0102, 247), -1);
    EXPECT_EQ(driver->ExternalEEPROMWrite(0x0102, block.data(), 246), 0);
    device.OnCommand(CMD_EXT_EEPROM_READ, [] { return CMD_EXT_EEPROM_READ; });  // an answer without its data
    driver->ExternalEEPROMFetchData(0x0102, 246);
    driver->ExternalEEPROMFetchData(0x0102, 246);
    ASSERT_TRUE(Heard(0x81100));
    read.resize(driver->ExternalEEPROMRead(read.data(), 255));
    EXPECT_EQ(read, block);
    EXPECT_EQ(TemporaryFolder::Content(folder.Path("games/VER/firmware_version_plov_coins.txt")),
              "ver.: 12 proto 7\n");

    const std::string log = Log();
    EXPECT_EQ(log.find("Empty event"), log.rfind("Empty event"));
    EXPECT_EQ(log.find("Master inhibit"), log.rfind("Master inhibit"));
}

TEST_F(CoinBoard, IsFoundWhenItComesAfterTheStart) {
    const auto driver = Start("AUTO");
    ASSERT_TRUE(driver);
    ASSERT_TRUE(Eventually([&] { return !driver->State().CommunicationOK; }));
    TPlugged<TSimulatedCoinBoard> device(Port("ttyS1"));
    std::this_thread::sleep_for(TDeviceClock::Real(11000));
    EXPECT_TRUE(device.LastData(0xE0).empty()) << "other devices may still be about to open that port";
    driver->SearchOn();
    EXPECT_TRUE(Heard(BACK));
}

TEST_F(CoinBoard, ComesBackFromALossOfPowerAlsoIfItAnswersNothingBeforeItIsConfigured) {
    TPlugged<TSimulatedCoinBoard> device(Port());
    device.AnswerOnlyWhenConfigured();
    const auto driver = Start(Port());
    ASSERT_TRUE(Heard(BACK));
    device.OnCommand(CMD_STATUS_RQ, [&] { return device.SetPower(false), 0; });
    ASSERT_TRUE(Heard(DEVICE_COIN_BOARD | EVENT_COIN_BOARD_LOST));
    device.SetPower(true);
    EXPECT_TRUE(Heard(BACK, 2));
}

// The numbers of its requests begin anew with each program, and the board repeats its answer to a known one.
TEST_F(CoinBoard, ACoinThatTheProgramBeforeWasToldOfIsNotToldAgain) {
    TPlugged<TSimulatedCoinBoard> device(Port());
    TCoinsConfig config;
    config.CoinEnable.fill(true);
    {
        const auto before = Start(Port());
        before->UpdateDeviceConfig(config);
        before->EnableMoneyAcceptor();
        ASSERT_TRUE(Heard(BACK) && Eventually([&] { return !before->State().AcceptanceDisabled; }));
    }
    ASSERT_TRUE(device.InsertCoin(3));
    {
        platform::SerialPort port;
        ASSERT_TRUE(port.Open(Port(), {}));
        const std::vector<uint8_t> request = Encode({CMD_STATUS_RQ, {}}, 1);
        ASSERT_TRUE(port.Write(request.data(), request.size()));
        uint8_t answer[255];
        ASSERT_GT(port.Read(answer, sizeof answer, 2000), 0);
        Linger(500);
    }
    const auto driver = Start(Port());
    ASSERT_TRUE(Heard(BACK, 2));
    Linger(1000);
    EXPECT_EQ(Count(DEVICE_COIN_BOARD | EVENT_COIN_ACCEPTED), 0);
}

// The line is back only when the driver has given up the status that told of the coin.
TEST_F(CoinBoard, TellsACoinAlsoUnderItsConfiguration) {
    constexpr int TRIES = 20;
    TPlugged<TSimulatedCoinBoard> device(Port());
    const auto driver = Start(Port());
    TCoinsConfig config;
    config.CoinEnable.fill(true);
    driver->UpdateDeviceConfig(config);
    driver->EnableMoneyAcceptor();
    ASSERT_TRUE(Heard(BACK) && Eventually([&] { return !driver->State().AcceptanceDisabled; }));
    device.OnCommand(CMD_STATUS_RQ, [&] {
        EXPECT_TRUE(device.InsertCoin(3));
        device.LoseAnswers(2 * TRIES);
        return 0;
    });
    ASSERT_TRUE(Heard(BACK, 2));
    EXPECT_TRUE(Heard(DEVICE_COIN_BOARD | EVENT_COIN_ACCEPTED));
}

// Else the money module takes the hopper for idle, and later hands over a rest that no credit has paid for.
TEST_F(CoinBoard, TheLastStatusSaysNothingOfAPayCommandWithoutAnAnswer) {
    TPlugged<TSimulatedCoinBoard> device(Port());
    const auto driver = Start(Port());
    ASSERT_TRUE(Eventually([&] { return driver->State().IsCurrent; }));
    device.OnCommand(CMD_H1_PAY, [&] {
        device.OnCommand(CMD_STATUS_RQ, [&] { return device.SetSilent(true), 0; });
        return CMD_VERSION_INFO;  // neither yes nor no
    });
    ASSERT_EQ(driver->HopperPayOut(1, 3), 0);
    ASSERT_TRUE(Heard(DEVICE_COIN_BOARD | EVENT_PAYOUT_UNANSWERED));
    EXPECT_FALSE(driver->State().IsCurrent);
}

// Else the next player gets the money of a ticket that its owner still has in his hand.
TEST_F(CoinBoard, NoTicketIsAnnouncedUnderTheNumberOfOneThatWasThrownOut) {
    TPlugged<TSimulatedCoinBoard> device(Port());
    const auto driver = Start(Port());
    ASSERT_TRUE(Heard(BACK));
    driver->EnableMoneyAcceptor();
    device.ThrowOutTicket("111111111111111111");
    ASSERT_TRUE(Eventually([&] { return Log().find("Invalid bill(due to transport") != std::string::npos; }));
    Linger(500);
    ASSERT_TRUE(Eventually([&] { return device.InsertTicket("222222222222222222"); }));
    ASSERT_TRUE(Heard(DEVICE_COIN_BOARD | EVENT_TICKET_IN_ESCROW));
    EXPECT_EQ(driver->Escrow.GetLastTicketData(), "222222222222222222");
}

constexpr char DATA_RECORD[] = ":0B0010006164647265737320676170A7\r\n", LAST_RECORD[] = ":00000001ff\r\n";

TEST_F(CoinBoard, GetsANewFirmwareOnce) {
    std::string image;
    for (int i = 0; i < 300; ++i) image += DATA_RECORD;
    image += LAST_RECORD;
    TPlugged<TSimulatedCoinBoard> device(Port());
    std::ofstream(folder.Path("image.hex")) << image;
    {
        device.SetSilent(true);
        const auto waiting = Start(Port());
        Linger(9000);
    }
    EXPECT_THAT(Log(), HasSubstr("no ZUVB received"));
    device.SetSilent(false);
    const auto driver = Start(Port());
    ASSERT_TRUE(Heard(BACK));
    EXPECT_EQ(device.Firmware(), image);
    EXPECT_FALSE(std::filesystem::exists(folder.Path("image.hex")));
}

TEST_F(CoinBoard, KeepsItsFirmwareWhenTheNewOneIsNotWhole) {
    const std::string data = DATA_RECORD, last = LAST_RECORD;
    std::string wrongDigit = data;
    wrongDigit[12] = '0';
    int starts = 0;
    for (const std::string& image :
         {std::string(), last, data, data + data.substr(0, 20), data + data.substr(0, 20) + last,
          data + wrongDigit + last, data + "<html>\n" + last, data + "\n:\n" + last, data + last + data}) {
        std::ofstream(folder.Path("image.hex")) << image;
        TPlugged<TSimulatedCoinBoard> device(Port());
        const auto driver = Start(Port());
        ASSERT_TRUE(Heard(BACK, ++starts));
        EXPECT_EQ(device.Firmware(), "") << image;
        EXPECT_TRUE(std::filesystem::exists(folder.Path("image.hex"))) << image;
    }
    EXPECT_THAT(Log(), HasSubstr("image.hex is not whole"));
}

}  // namespace
