#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <thread>

#include "framework/return_codes.h"
#include "platform/database_statement.h"
#include "tests/platform/trial_server.h"
#include "tests/station/data/cut_line.h"
#include "tests/station/data/trial_station.h"

namespace {

// What one money operation answers, and what it does to the station's credits and claims when it happens.
struct Operation {
    const char* name;
    int64_t change;
    std::function<bool(TrialStation&)> run;
};

const Operation OPERATIONS[] = {
    {"pay-in", 500,
     [](TrialStation& s) { return s.Db->ClientMoneyIN(s.Address, 1, CASHABLE_MONEY, 5, 1, nullptr) >= 0; }},
    {"pay-out", -100,
     [](TrialStation& s) { return s.Db->ClientMoneyOut(s.Address, 1, CASHABLE_MONEY, 100, 0) > 0; }},
    {"bet with its meters", -40,
     [](TrialStation& s) {
         return s.Db->InTransaction([&] {
             const int bet = s.Db->ClientCreditTransfer("Roulette", 1, s.Address, WHEEL, 40, CASHABLE);
             return bet == 0 ? s.Db->IncCounter(s.Address, 53, 40) : RET_GENERAL_ERROR;
         }) == 0;
     }},
    {"win", 70,
     [](TrialStation& s) {
         return s.Db->ClientCreditTransfer("Roulette", 1, WHEEL, s.Address, 70, CASHABLE) == 0;
     }},
    {"record of a bill in escrow", 500,
     [](TrialStation& s) { return s.Db->ClientMoneyIN(s.Address, 1, CASHABLE_MONEY, 5, 0, nullptr) >= 0; }},
};

struct Stored {
    int64_t credits, claims;
    int64_t Sum() const { return credits + claims; }
};

Stored Read(const platform::DatabaseAddress& database, const std::string& station) {
    platform::DatabaseConnection connection(database);
    platform::DatabaseTransaction transaction(connection);
    platform::DatabaseStatement select(transaction,
                                       "select sum(COUNTER_VALUE), (select coalesce(sum(MON_CREDIT_VALUE), "
                                       "0) from MONETARY where CONFIRMED = "
                                       "0) from DIGITAL_COUNTERS where CLIENT_IP = ? and COUNTER_INDEX = 11");
    select.Execute(station);
    select.Fetch();
    return {select.Integer(0), select.Integer(1)};
}

}  // namespace

// The line breaks after each single packet in turn, also between the commit and its answer. The operation
// must say what the database did, and the next one must work as soon as the line does.
TEST(LostConnection, EveryAnswerAboutMoneyIsTrue) {
    TrialServer server;
    auto direct = server.Address();
    direct.Path += ".wheel";
    database::CreateOrUpdate(direct);
    CutLine line(direct);
    TrialStation station(line.StationSide(), 7);
    ASSERT_EQ(station.LoadResult, 0);
    ASSERT_GE(station.Db->ClientMoneyIN(station.Address, 1, CASHABLE_MONEY, 1000, 1, nullptr), 0);

    for (const Operation& operation : OPERATIONS) {
        bool cut = true;
        for (int packets = 0; cut; ++packets) {
            const Stored before = Read(direct, station.Address);
            line.CutAfter(packets);
            std::atomic<bool> ended{false};
            std::thread repair([&] {
                while (!line.WasCut() && !ended) std::this_thread::sleep_for(std::chrono::milliseconds(1));
                std::this_thread::sleep_for(std::chrono::milliseconds(50));
                cut = line.WasCut();
                line.Heal();
            });
            const bool done = operation.run(station);
            ended = true;
            repair.join();
            const Stored after = Read(direct, station.Address);
            EXPECT_EQ(after.Sum() - before.Sum(), done ? operation.change : 0)
                << operation.name << ", line cut after packet " << packets;

            platform::TakeOverClock();
            platform::AdvanceClock(2000);  // it doesn't try to connect all the time
            platform::ReleaseClock();
            EXPECT_EQ(station.Credits(), after.credits) << operation.name << ", after packet " << packets;
        }
    }
    EXPECT_TRUE(database::CheckCredits(direct).empty());
}

// The server still believes in the station that lost its power, and keeps its accounts locked for it.
TEST(LostConnection, AStationThatComesBackFindsItsCreditsFree) {
    TrialServer server;
    auto wheel = server.Address();
    wheel.Path += ".wheel";
    database::CreateOrUpdate(wheel);

    TrialStation before(wheel, 7), neighbour(wheel, 8);
    ASSERT_GE(before.Db->ClientMoneyIN(before.Address, 1, CASHABLE_MONEY, 1, 1, nullptr), 0);
    before.Db->StartTransaction();
    ASSERT_EQ(before.Db->ClientCreditTransfer("Roulette", 1, before.Address, WHEEL, 40, CASHABLE), 0);

    TrialStation after(wheel, 7);
    EXPECT_EQ(after.Credits(), 100);
    EXPECT_EQ(after.Db->ClientCreditTransfer("Roulette", 1, after.Address, WHEEL, 30, CASHABLE), 0);
    EXPECT_EQ(after.Credits(), 70);
    EXPECT_NE(before.Db->CommitTransaction(), RET_OK);
    EXPECT_EQ(after.Credits(), 70);
    EXPECT_EQ(neighbour.Credits(), 0);
    EXPECT_TRUE(neighbour.Db->isConnected());
}
