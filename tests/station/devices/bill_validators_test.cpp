#include "station/devices/bills/ict_validator.h"
#include "station/devices/bills/id003_validator.h"
#include "tests/station/devices/driver_test.h"
#include "tests/station/devices/simulated/simulated_ict.h"
#include "tests/station/devices/simulated/simulated_id003.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class BillValidators : public DriverTest {
protected:
    // As the money module does it.
    bool Announced(TBillValidator& driver, int code, int times) {
        const bool heard = Heard(code, times);
        driver.Escrow.NoteAnnounced();
        return heard;
    }
    bool Insert(TSimulatedBillAcceptor& device, int type) {
        return Eventually([&] { return device.InsertBill(type); });
    }
};

TEST_F(BillValidators, Id003FramesAreReadAndWrittenByteForByte) {
    const TBytes escrow = {0xFC, 0x06, 0x13, 0x63, 0xA2, 0xD8};
    EXPECT_THAT(ebadrv::EncodeRequest({0x11, {}}), ElementsAre(0xFC, 0x05, 0x11, 0x27, 0x56));

    TReceived received = {0xFC, 0x04, 0x8C, 0x93, 0xFC,
                          0x05, 0x50, 0xAA, 0x05};  // too short; a late acknowledge
    received.insert(received.end(), escrow.begin(), escrow.end());
    const auto status = ebadrv::DecodeAnswer(received, 0x11);
    ASSERT_TRUE(status);
    EXPECT_EQ(status->Command, 0x13);

    const std::pair<TBytes, int> types[] = {{status->Data, 3},  {{0x73}, 3}, {{0x69}, 9},
                                            {{0x6F, '1'}, 100}, {{0x6A}, 0}, {{}, 0}};
    for (const auto& [data, type] : types)
        EXPECT_EQ(ebadrv::EscrowType(data), type) << testing::PrintToString(data);
    EXPECT_LT(Torment([](TReceived& bytes) { return ebadrv::DecodeAnswer(bytes, 0x11); }, escrow), 30);
}

TEST_F(BillValidators, Id003IsFoundAndSetUpAndItsVersionIsOnlyText) {
    TPlugged<TSimulatedIct> other(Port("ttyUSB0"));
    TPlugged<TSimulatedId003> device(Port("ttyS2"));
    ebadrv::TInitData settings;
    settings.BillMask = 0x0F;
    settings.AcceptTickets = false;
    settings.OldGamesDir = folder.Path("games");
    const auto driver = StartDriver<ebadrv::TId003Validator>("AUTO", settings);
    ASSERT_TRUE(driver);
    ASSERT_TRUE(Eventually([&] { return device.IsTakingBills(); }));
    EXPECT_THAT(device.Settings(),
                ElementsAre(TBytes{0xC0, 1, 1}, TBytes{0xC0, 0xF0, 0}, TBytes{0xC1, 0, 0},
                            TBytes{0xC1, 0xF0, 1}, TBytes{0xC3, 0}, TBytes{0xC6, 1, 18}, TBytes{0xC7, 2}));
    EXPECT_EQ(TemporaryFolder::Content(folder.Path("games/VER/firmware_version_bill.txt")),
              std::string(TSimulatedId003::VERSION) + "\n");
}

TEST_F(BillValidators, Id003IsNotPesteredWhileItInitializes) {
    TPlugged<TSimulatedId003> device(Port());
    device.StayInitializing();
    const auto driver = StartDriver<ebadrv::TId003Validator>(Port(), ebadrv::TInitData{});
    ASSERT_TRUE(Eventually([&] { return device.Settings().size() == 7; }));
    const int before = device.StatusRequests();
    const TStopwatch watch;
    Linger(3000);
    EXPECT_LE(device.StatusRequests() - before, 1 + watch.Ms() / 50);
}

TEST_F(BillValidators, Id003ReturnsAnUndecidedBillAndALateOrderMissesTheNextOne) {
    constexpr int VERSION = 0x41C00, ESCROW = 0x41002, STACKED = 0x41004, RETURNED = 0x41080;
    TPlugged<TSimulatedId003> device(Port());
    ebadrv::TInitData settings;
    settings.EscrowTimeout = 8000;
    const auto driver = StartDriver<ebadrv::TId003Validator>(Port(), settings);
    ASSERT_TRUE(Insert(device, 3));
    ASSERT_TRUE(Insert(device, 1));
    ASSERT_TRUE(Heard(ESCROW, 2));
    driver->Escrow.NoteAnnounced();  // a station that stood still gets to the first bill only now
    EXPECT_FALSE(driver->Escrow.BillStack1());
    driver->Escrow.NoteAnnounced();
    device.At(EBillStep::Stacking, [&] { device.LoseAnswers(7); });
    EXPECT_TRUE(driver->Escrow.BillStack1());
    ASSERT_TRUE(Eventually([&] { return device.IsTakingBills(); }));
    EXPECT_THAT(events, ElementsAre(TEvent{VERSION}, TEvent{ESCROW, 2004}, TEvent{RETURNED, 2004},
                                    TEvent{RETURNED, 2004}, TEvent{ESCROW, 2000}, TEvent{STACKED, 2000}));
}

TEST_F(BillValidators, IctStacksNoBillThatNobodyDecided) {
    constexpr int BACK = 0x48000, LOST = 0x48001, ESCROW = 0x48002, STACKED = 0x48004;
    TPlugged<TSimulatedIct> device(Port());
    const auto driver = StartDriver<ictdrv::TIctValidator>(Port());
    ASSERT_TRUE(Heard(BACK));
    int bills = 0;
    for (const int type : {3, 9}) {  // one that waits too long, and one of no known type
        ASSERT_TRUE(Insert(device, type));
        ASSERT_TRUE(Heard(LOST, ++bills));
        ASSERT_TRUE(Heard(BACK, bills + 1));
        EXPECT_EQ(device.Returned(), bills);
    }
    EXPECT_THAT(device.StackedBills(), IsEmpty());
    ASSERT_TRUE(Announced(*driver, ESCROW, 1));
    EXPECT_FALSE(driver->Escrow.BillStack1());

    ASSERT_TRUE(Insert(device, 3));
    ASSERT_TRUE(Announced(*driver, ESCROW, 2));
    driver->DisableDevice();
    Linger(500);
    EXPECT_TRUE(driver->Escrow.BillStack1());
    ASSERT_TRUE(Heard(STACKED));
    EXPECT_EQ(events.back(), (TEvent{STACKED, 2004}));
    device.SendRaw({0x10});
    ASSERT_TRUE(Heard(STACKED, 2));
    EXPECT_EQ(events.back(), (TEvent{STACKED, -1})) << "a stray byte is no second bill";
}

TEST_F(BillValidators, IctHearsOnlyWhatItExpectsAfterItsStart) {
    TPlugged<TSimulatedIct> device(Port());
    const auto driver = StartDriver<ictdrv::TIctValidator>(Port());
    ASSERT_TRUE(Eventually([&] { return device.Received().size() >= 4; }));
    TBytes start = device.Received();
    start.resize(4);
    EXPECT_THAT(start, ElementsAre(0x30, 0x02, 0x3E, 0x0C));
    ASSERT_TRUE(Heard(0x48000));
    device.SetPower(false);
    device.SetPower(true);
    ASSERT_TRUE(Eventually([&] { return device.IsTakingBills(); }));
    EXPECT_THAT(device.Received(), testing::Not(testing::Contains(0x0F)));
}

TEST_F(BillValidators, IctWorksOnAfterNoise) {
    TPlugged<TSimulatedIct> device(Port());
    const auto driver = StartDriver<ictdrv::TIctValidator>(Port());
    std::mt19937 chance(3);
    for (int round = 0; round < 20; ++round) {
        TBytes noise(200);
        for (uint8_t& byte : noise) byte = static_cast<uint8_t>(chance());
        device.SendRaw(noise);
        Linger(100);
    }
    device.SendRaw({0x11});
    Linger(3000);
    const int announced = Count(0x48002);
    ASSERT_TRUE(Insert(device, 2));
    ASSERT_TRUE(Heard(0x48002, announced + 1));
    EXPECT_EQ(events.back(), (TEvent{0x48002, 2002}));
}

}  // namespace
