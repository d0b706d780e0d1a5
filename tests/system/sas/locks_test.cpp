#include <gmock/gmock.h>

#include "tests/station/devices/simulated/simulated_touch_screen.h"
#include "tests/system/sas/sas_cabinet.h"

using namespace host;

namespace {

// What a host sends every few minutes opens no board that its player has locked, and locks no player out.
TEST(SasLocks, TheHostsRoutineLeavesThePlayerAlone) {
    constexpr char LOCK_KEY[] = "touch 548 288", STARTUP[] = "02", CANCEL[] = "74 80 00 0000";
    TrialCasino casino(BUILD_DIR "/kv7", BUILD_DIR "/wheelhost", "", 600);
    SasCabinet cabinet(casino, 0);
    TPlugged<TSimulatedGalax> glass(cabinet.Home.string() + "-glass");
    cabinet.Set("TOUCH_TYPE", DEVICE_EGALAX);
    cabinet.Set("TOUCH_PORT", glass.Port());
    for (const auto& [corner, value] : {std::pair{"1X", 256}, {"1Y", 256}, {"2X", 1791}, {"2Y", 1791}})
        cabinet.Set(std::string("TOUCH_CALIB_") + corner, value);
    casino.AddStation();
    TrialHost& host = cabinet.Host;
    ASSERT_TRUE(cabinet.ComesUp());
    ASSERT_TRUE(host.Until([&] { return host.Move({0x00, 700}).HasMoved(); }, 120));

    for (const uint64_t cents : {0, 250}) EXPECT_EQ(host.Move({0x80, cents}).Status, 0x86);
    cabinet.Linger(2);
    EXPECT_EQ(host.Heard(0x51), 0) << "nobody has asked for a hand pay";
    EXPECT_TRUE(cabinet.Validator.IsTakingBills());

    for (int touch = 0; touch < 2; ++touch) {
        glass.Order(LOCK_KEY);
        cabinet.Linger(1);
    }
    ASSERT_TRUE(host.Until([&] { return !cabinet.Validator.IsTakingBills(); }));
    for (const char* poll : {STARTUP, CANCEL, "01", STARTUP}) host.Ask(poll);
    cabinet.Linger(3);
    EXPECT_FALSE(cabinet.Validator.IsTakingBills()) << "the board is open";
    EXPECT_EQ(cabinet.Balance(), 700);
}

}  // namespace
