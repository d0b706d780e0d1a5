#include <gtest/gtest.h>

#include "tests/system/trial_casino.h"

TEST(StationLog, ReachesTheDatabaseWhenItsFileCanNotBeOpened) {
    TrialCasino casino(BUILD_DIR "/kv7");
    casino.stationSettings["LOG_FILENAME"] = casino.folder / "missing" / "kv7.log";
    casino.AddStation();
    const auto isLogged = [&](const std::string& text) {
        return !casino.Sql("select 1 from LOG where LOG_MESSAGE containing '" + text + "'").empty();
    };
    EXPECT_TRUE(TrialCasino::WaitFor([&] { return isLogged("Payin OK"); }, 120));
    EXPECT_TRUE(isLogged("The log goes only to the database"));
}
