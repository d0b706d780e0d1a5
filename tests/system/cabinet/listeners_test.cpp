#include <gtest/gtest.h>

#include <sstream>

#include "station/data/device_codes.h"
#include "tests/system/trial_casino.h"

// A name that isn't in the list of actions is a typing error, and its listener waits for ever, in silence.
TEST(Listeners, OfAWholeStationWaitForListedActions) {
    constexpr int SAS = 0x201000;
    TrialCasino casino(BUILD_DIR "/watched-station");
    casino.Set(casino.Ip(0), "COIN_SYS_TYPE", DEVICE_COIN_BOARD);
    casino.Set(casino.Ip(0), "ONLINE_SYSTEM_TYPE", SAS);
    for (const char* port : {"COIN_SYS_PORT", "ONLINE_SYSTEM_PORT"})
        casino.Set(casino.Ip(0), port, 0, casino.folder / port);  // nothing is there
    const Program& station = casino.AddStation();
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("@listeners told") > 0; }, 120));

    std::ostringstream listed;
    listed << std::ifstream(SOURCE_DIR "/framework/action_names.h").rdbuf();
    std::istringstream lines(station.Output());
    int listeners = 0;
    for (std::string line; std::getline(lines, line);) {
        if (line.rfind("@listens ", 0) != 0) continue;
        ++listeners;
        EXPECT_TRUE(listed.str().find("NAME(" + line.substr(9) + ")") != std::string::npos) << line;
    }
    EXPECT_GT(listeners, 100);
}
