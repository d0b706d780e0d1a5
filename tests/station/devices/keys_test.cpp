#include "station/devices/keyboards/elbet_driver.h"
#include "station/devices/keyboards/keyboard_driver.h"
#include "station/devices/readers/acorn_reader.h"
#include "station/devices/readers/ds2401_reader.h"
#include "tests/station/devices/driver_test.h"
#include "tests/station/devices/simulated/simulated_keyboard.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Keys : public DriverTest {
protected:
    Keys() : DriverTest(2) {}

    static TBytes CodeIn(TKeyReader& reader) {
        TBytes code(8, 0xEE);
        return reader.GetKeyCode(nullptr, code.data()) == 0 ? code : TBytes{};
    }
    // In and out, in and unplugged, and back with the key still in.
    void ExpectKeyFollowed(TSimulatedDevice& device, TKeyReader& reader, int type, const std::string& key,
                           const TBytes& code) {
        EXPECT_EQ(reader.GetKeyCode(nullptr, nullptr), -1);
        device.Order("in " + key);
        ASSERT_TRUE(Heard(type | 2));
        for (const auto& [leave, back] : {std::pair<std::string, std::string>{"out", "in " + key},
                                          {"unplug", "plug"},
                                          {"silent", "talk"}}) {
            SCOPED_TRACE(leave);
            ASSERT_TRUE(Eventually([&] { return CodeIn(reader) == code; }));
            events.clear();
            device.Order(leave);
            ASSERT_TRUE(Heard(type | 4));
            EXPECT_EQ(CodeIn(reader), TBytes{});
            events.clear();
            device.Order(back);
            ASSERT_TRUE(Heard(type | 2));
        }
    }
};

TEST_F(Keys, AcornCardsAreReadAsTheyWereProgrammed) {
    TDeviceClock::SetSpeed(10);
    TPlugged<TSimulatedAcorn> device(Port());
    const TBytes code = {0x12, 0x11, 0x64, 4, 5, 6, 7, 8};
    const auto reader = StartDriver<RFID_drv::TDriver>(Port(), std::vector<TBytes>{TBytes(8), code, code});
    ExpectKeyFollowed(device, *reader, 0x104000, "18 26 244 4 5 6 7 8", code);
    EXPECT_EQ(events.back(), (TEvent{0x104002, 2}));
    EXPECT_FALSE(StartDriver<RFID_drv::TDriver>("AUTO"));

    events.clear();
    for (const char* trouble : {"miss 2", "misread 2"}) {
        device.Order(trouble);
        Linger(2000);
        EXPECT_THAT(events, IsEmpty()) << "it lies there still: " << trouble;
    }
    device.Order("in 1 2 3 4 5 6 7 8");
    ASSERT_TRUE(Heard(0x104002));
    EXPECT_THAT(events, ElementsAre(TEvent{0x104004, 2}, TEvent{0x104002, 0}))
        << "no rights of the last card";
    EXPECT_EQ(CodeIn(*reader), (TBytes{1, 2, 3, 4, 5, 6, 7, 8}));

    const std::string answer =
        "\x02"
        "1A1 34567890123456";
    TReceived received(answer.begin(), answer.end());
    EXPECT_THAT(RFID_drv::DecodeAnswer(received)->Code,
                ElementsAre(0x11, 0, 0x54, 0x76, 0x98, 0x10, 0x32, 0x54));
    received.assign(40, '1');
    EXPECT_FALSE(RFID_drv::DecodeAnswer(received));
    Torment(RFID_drv::DecodeAnswer, TBytes(answer.begin(), answer.end()));
}

TEST_F(Keys, ADs2401CountsOnlyWithItsCrc) {
    EXPECT_EQ(ds2401drv::KeyCodeOf({0x02, 0x1C, 0xB8, 0x01, 0, 0, 0, 0xA2}),
              (TBytes{0, 0, 0, 0x01, 0xB8, 0x1C, 0x02}));
    EXPECT_FALSE(ds2401drv::KeyCodeOf({0x02, 0x1C, 0xB8, 0x01, 0, 0, 0, 0xA3}));
    EXPECT_FALSE(ds2401drv::KeyCodeOf({}));
    EXPECT_FALSE(StartDriver<ds2401drv::TDriver>(Port()));

    TPlugged<TSimulatedOneWire> device(Port());
    const auto reader = StartDriver<ds2401drv::TDriver>(Port());
    ExpectKeyFollowed(device, *reader, 0x101000, "1 17 34 51 68 85 102",
                      {0x66, 0x55, 0x44, 0x33, 0x22, 0x11, 0x01, 0xEE});
}

TEST_F(Keys, AKeyboardReadsKeysToo) {
    TPlugged<TSimulatedKeyboard> device(Port());
    const auto keyboard = StartDriver<keyboard_drv::TDriver>(Port(), DEVICE_AGT, AGTPlusKeyCodes());
    ExpectKeyFollowed(device, *keyboard, 0x102000, "1 2 3 4 5 6 7", {7, 6, 5, 4, 3, 2, 1, 0xEE});
}

TEST_F(Keys, AKeyboardLosesNoPressToALateAnswerAndTakesNoneFromAShortOne) {
    TDeviceClock::SetSpeed(1);
    TPlugged<TSimulatedKeyboard> device(Port());
    const auto keyboard = StartDriver<keyboard_drv::TDriver>(Port(), DEVICE_TKP1, TKP1KeyCodes());
    keyboard->Beep(2);
    std::vector<TBytes> commands;
    ASSERT_TRUE(Eventually([&] {
        commands = device.Commands();
        // One whose answer takes more than 50 ms is sent again.
        commands.erase(std::unique(commands.begin(), commands.end()), commands.end());
        return commands.size() >= 3;
    }));
    EXPECT_THAT(commands,
                ElementsAre(TBytes{0xFC, 0x05, 0xC0, 0xC3, 0x30},
                            TBytes{0xFC, 0x08, 0xA0, 0x50, 0x05, 0x00, 0xD4, 0xBC}, SyncFrame(0xB0, {2})));
    EXPECT_THAT(events, ElementsAre(TEvent{0x21001, 0, 0}));

    events.clear();
    for (const uint8_t key : {100, 239})  // the 17 and REPEAT, held down
        for (const uint8_t flags : {1, 1, 1, 2})
            device.SendRaw(SyncFrame(0x12, {flags, key, 0, 0, 0, 0, 0, 0, 0}));
    ASSERT_TRUE(Heard(0x21002, 2));
    EXPECT_THAT(events,
                ElementsAre(TEvent{0x21001, 12, 3}, TEvent{0x21005, 12, 3}, TEvent{0x21005, 12, 3},
                            TEvent{0x21002, 12, 3}, TEvent{0x21001, 220, 220}, TEvent{0x21002, 220, 220}));

    events.clear();
    device.SendRaw(SyncFrame(0x12, {0x05, 17}));
    device.SendRaw({0xFC, 0x02, 0xFC, 0xFF, 0xFC, 0x00});
    device.SetFaults({0, 0, 4, 90});
    std::vector<TEvent> expected;
    for (int row = 0; row <= 6; ++row) {
        device.Order("press " + std::to_string(9 + row));
        expected.insert(expected.end(), {{0x21001, 1, row}, {0x21002, 1, row}});
    }
    ASSERT_TRUE(Heard(0x21002, 7));
    EXPECT_EQ(events, expected);
}

TEST_F(Keys, AKeyThatRepeatsSlowlyIsHeldAllTheSame) {
    TPlugged<TSimulatedKeyboard> device(Port());
    const auto keyboard = StartDriver<keyboard_drv::TDriver>(Port(), DEVICE_TKP1, TKP1KeyCodes(),
                                                             keyboard_drv::TTiming{0, 255});
    device.Order("press 9");
    ASSERT_TRUE(Heard(0x21002));
    events.clear();
    for (const uint8_t flags : {1, 1, 2}) {
        device.SendRaw(SyncFrame(0x12, {flags, 100, 0, 0, 0, 0, 0, 0, 0}));
        Linger(700);
    }
    EXPECT_THAT(events, ElementsAre(TEvent{0x21001, 12, 3}, TEvent{0x21005, 12, 3}, TEvent{0x21002, 12, 3}));
}

TEST_F(Keys, EveryMapHasAButtonForEachNumber) {
    const struct {
        TKeyMap Map;
        std::vector<std::array<int, 3>> Samples;
    } models[] = {
        {TKP1KeyCodes(), {{9, 1, 0}, {207, 25, 6}, {221, 218, 218}, {16, 0, 0}}},
        {AGTPlusKeyCodes(), {{0, 1, 1}, {197, 25, 6}, {174, 25, 5}, {31, 218, 218}}},
        {AIKKeyCodes(), {{8, 1, 1}, {197, 24, 6}, {166, 20, 8}, {207, 118, 118}}},
        {AIKV2KeyCodes(), {{206, 111, 111}, {207, 222, 222}}},
        {ElbetKeyCodes(), {{66, 16, 6}, {156, 218, 218}, {184, 22, 6}, {199, 24, 5}, {248, 25, 6}}},
    };
    for (const auto& model : models) {
        for (const auto& [key, column, row] : model.Samples)
            EXPECT_EQ((std::pair<int, int>(model.Map[key].Column, model.Map[key].Row)),
                      std::pair(column, row))
                << key;
        for (int number = 0; number <= 36; ++number) {
            const int column = (number + 2) / 3 * 2, row = number ? 5 - (number - 1) % 3 * 2 : 3;
            EXPECT_TRUE(std::any_of(model.Map.begin(), model.Map.end(), [&](TKeyMeaning key) {
                return key.Column == column && key.Row == row;
            })) << number;
        }
    }
}

TEST_F(Keys, AnElbetGetsItsFramesAndItsLampsAgainWhenItIsBack) {
    TPlugged<TSimulatedElbet> device(Port());
    const auto keyboard = StartDriver<key_elbet_drv::TDriver>(Port());
    TBytes dark(34), firstChip(34);
    dark[0] = dark[33] = firstChip[0] = 0x0F;
    firstChip[31] = 0x18;
    firstChip[33] = 0x27;
    TBytes expected;
    const auto expectNext = [&](const TBytes& bytes) {
        for (const uint8_t byte : bytes) expected.push_back(byte);
        Eventually([&] { return device.Heard().size() >= expected.size(); });
        EXPECT_EQ(device.Heard(), expected);
    };
    EXPECT_EQ(keyboard->ProgressBarUpdate(101), -1);
    EXPECT_EQ(keyboard->SetSelectedChip(4), -1);
    keyboard->ProgressBarUpdate(50);
    keyboard->Motor1Command();
    keyboard->Motor2Command();
    keyboard->Led1Command();
    keyboard->SetLed(60, 1, 1, 1);
    keyboard->SetSelectedChip(0);
    for (const uint8_t byte : dark) expected.push_back(byte);
    for (const uint8_t byte :
         {0x8F, 0xA8, 0xB7, 0x8F, 0x94, 0xA3, 0x4F, 0x49, 0x58, 0x4F, 0x4A, 0x59, 0x4F, 0x4C})
        expected.push_back(byte);
    expectNext(firstChip);

    device.Unplug();
    device.Plug();
    expectNext(firstChip);
    device.Order("press 156");
    ASSERT_TRUE(Heard(0x20801));
    EXPECT_THAT(events, ElementsAre(TEvent{0x20801, 218, 218}));
}

}  // namespace
