#include <gmock/gmock.h>

#include "tests/system/sas/sas_cabinet.h"

using namespace host;

namespace {

TEST(SasInTrouble, ASilentHostAStoppedDatabaseAndAPowerCutLoseNeitherMoneyNorEvents) {
    TrialCasino casino(BUILD_DIR "/kv7", BUILD_DIR "/wheelhost", "", 600);
    SasCabinet cabinet(casino, 0);
    TrialHost& host = cabinet.Host;
    Program& station = casino.AddStation();
    const auto transferIn = [&] {
        return host.Until([&] { return host.Move({0x00, 700}).HasMoved(); }, 120);
    };
    ASSERT_TRUE(cabinet.ComesUp() && transferIn());

    host.IsAttentive = false;
    host.Events.clear();
    cabinet.CashOut();
    ASSERT_TRUE(host.Hears(0x52)) << "paid by hand";
    EXPECT_EQ(host.Meter(0x03), 700);
    EXPECT_EQ(cabinet.Balance(), 0);
    host.IsAttentive = true;
    ASSERT_TRUE(transferIn());

    casino.server.Kill();
    EXPECT_THAT(host.Move({0x00, 100}).Status, testing::AnyOf(0x9F, 0x87));
    EXPECT_EQ(host.Meter(0x0C), 700);
    casino.server.Start();
    ASSERT_TRUE(transferIn());
    EXPECT_EQ(cabinet.Balance(), 1400);

    host.Events.clear();
    host.Ask("73 01 80");
    const auto isStored = [&] {
        std::string text;
        std::ifstream(cabinet.Home / "SAS_exceptions.db") >> text;
        return text.find("6e#") != text.npos;
    };
    ASSERT_TRUE(casino.WaitFor(isStored, 60));
    station.Kill();
    casino.StartStation(0);
    ASSERT_TRUE(host.Connect() && host.Hears(0x17));
    EXPECT_THAT(Digits(host.Events), testing::ContainsRegex("6E.*1817"));
    EXPECT_EQ(host.Meter(0x0C), 1400);
    EXPECT_THAT(database::CheckCredits(casino.address), testing::IsEmpty());
}

}  // namespace
