#include "master/database_care.h"

#include <gtest/gtest.h>

#include <atomic>

#include "platform/database_statement.h"
#include "tests/database/trial_wheel.h"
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
