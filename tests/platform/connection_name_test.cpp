#include "platform/connection_name.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "platform/clock.h"
#include "platform/database_statement.h"
#include "platform/database_transaction.h"
#include "tests/platform/trial_database.h"

namespace {

using namespace platform;

// The earlier one comes back as soon as it is thrown out, while the later one still takes the name.
TEST(ConnectionNameTest, TheLaterOfTwoProgramsGetsTheName) {
    const TrialDatabase database;
    for (int round = 0; round < 12; ++round) {
        DatabaseConnection early(database.Address()), late(database.Address());
        ConnectionName earlyName, lateName;
        early.Connect();
        ASSERT_TRUE(earlyName.Take(early, "station"));
        std::atomic<bool> isOver = false;
        std::thread earlier([&] {
            while (!isOver) {
                try {
                    DatabaseTransaction look(early);
                    // Firebird crashes when it ends a connection that just prepares a statement.
                    DatabaseStatement one(look, "select 1 from RDB$DATABASE");
                    while (!isOver) one.Execute();
                } catch (const DatabaseError&) {
                    early.Disconnect();
                    SleepMs(3 * round);
                    try {
                        early.Connect();
                        if (!earlyName.Take(early, "station")) break;
                    } catch (const DatabaseError&) {
                    }
                }
            }
            early.Disconnect();
        });
        late.Connect();
        EXPECT_TRUE(lateName.Take(late, "station")) << round;
        isOver = true;
        earlier.join();
    }
}

}  // namespace
