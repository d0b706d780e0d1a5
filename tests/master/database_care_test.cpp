#include "master/database_care.h"

#include <gtest/gtest.h>

#include <atomic>

#include "master/database_guard.h"
#include "master/drivers/void_cb_driver.h"
#include "platform/clock.h"
#include "platform/database_statement.h"
#include "tests/database/trial_wheel.h"
#include "tests/master/trial_game.h"
#include "tests/platform/trial_server.h"
#include "tests/waiting.h"

// And does a little at a time.
TEST(DatabaseCare, WaitsForAQuietMoment) {
    const TrialWheel wheel;
    const auto ask = [&](const char* sql) {
        platform::DatabaseConnection connection(wheel.Address());
        platform::DatabaseTransaction transaction(connection);
        platform::DatabaseStatement statement(transaction, sql);
        statement.Execute();
        const int64_t answer = statement.Columns().empty() || !statement.Fetch() ? 0 : statement.Integer(0);
        transaction.Commit();
        return answer;
    };
    ask("create or alter procedure DB_SERVICE as declare id integer; begin id = next value for GAME_ID; end");
    const auto services = [&] { return ask("select gen_id(GAME_ID, 0) from RDB$DATABASE"); };

    std::atomic<int> looks{0};
    std::atomic<bool> isQuiet{false};
    TDatabaseCare care;
    care.Start(
        wheel.Address(), [&] { return ++looks, isQuiet.load(); }, std::chrono::milliseconds(1));
    ASSERT_TRUE(HoldsWithin(
        20, [&] { return looks > 5; }, Sleeping(std::chrono::milliseconds(1))));
    EXPECT_EQ(services(), 0);
    isQuiet = true;
    EXPECT_TRUE(HoldsWithin(
        20, [&] { return services() == 1; }, Sleeping(std::chrono::milliseconds(5))));
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_EQ(services(), 1);
    care.Stop();
}

struct TMains : TVoidCBDriver {
    int GetMainPowerStatus(bool) override { return ++Looks, Status.load(); }
    std::atomic<int> Looks{0}, Status{POWER_OK};
};

// On the battery a database that writes at its leisure may lose games. The server may be away just then.
TEST(DatabaseGuard, TriesUntilTheDatabaseWritesAsItShould) {
    TrialServer server;
    TTrialApplication application;
    auto* const board = new TMains;
    board->Init(&application, "CBDriver", nullptr);
    platform::TakeOverClock();
    const auto writesAtOnce = [&] {
        platform::DatabaseConnection connection(server.Address());
        platform::DatabaseTransaction transaction(connection);
        platform::DatabaseStatement statement(transaction, "select MON$FORCED_WRITES from MON$DATABASE");
        statement.Execute();
        return statement.Fetch() && statement.Integer(0) == 1;
    };
    const auto pass = [] {
        platform::AdvanceClock(1000);
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    };

    testing::internal::CaptureStdout();
    TDatabaseGuard guard;
    guard.Start(server.Address(), 1);
    EXPECT_TRUE(HoldsWithin(
        60, [&] { return !writesAtOnce(); }, pass));
    server.Kill();
    board->Status = TVCBDriver::POWER_FAILURE;
    const int looks = board->Looks;
    EXPECT_TRUE(HoldsWithin(
        60, [&] { return board->Looks > looks + 20; }, pass));
    server.Start();
    EXPECT_TRUE(HoldsWithin(60, writesAtOnce, pass));
    guard.Stop();
    platform::ReleaseClock();
    board->Destroy();

    const std::string told = testing::internal::GetCapturedStdout(), failure = "can not change";
    EXPECT_NE(told.find(failure), std::string::npos);
    EXPECT_EQ(told.find(failure), told.rfind(failure)) << told;
}
