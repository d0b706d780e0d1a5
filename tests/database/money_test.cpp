#include <csignal>
#include <cstdlib>
#include <thread>

#include "platform/child_process.h"
#include "tests/database/wheel_test.h"
#include "tests/platform/trial_server.h"

using namespace platform;

namespace {

constexpr TransactionMode STATION_MODE{Access::Write, Isolation::Snapshot, Locks::NoWait, 0};

// Everything that one game does with a station's money: money in, bets, win, money out. Each group is one
// transaction of the station.
std::vector<std::vector<std::string>> Game(const std::string& station) {
    const std::string in = "('" + station + "'", transfer = "select RESULT from C_CRE_TRANS('Roulette', 1, '";
    std::string grid =
        "insert into BETS_HISTORY(GAME_ID, CLIENT_IP, X0Y0) values (1, '" + station + "', 300)";
    return {
        {"select RESULT from C_MONEY_IN" + in + ", 1, 1002, 10, 1)",
         "execute procedure INC_DIGITAL_CNT" + in + ", 51, 1000)"},
        {"select RES_MONEY_ID from C_MONEY_IN" + in + ", 1, 1001, 5, 0)"},
        {"select RESULT from C_MONEY_CONFIRM((select max(MON_ID) from MONETARY where CLIENT_IP = '" +
         station + "'))"},
        {transfer + station + "', '192.168.0.0', 300, 11)", transfer + station + "', '192.168.0.0', 50, 10)",
         "execute procedure INC_DIGITAL_CNT" + in + ", -3, 350)", grid},
        {transfer + "192.168.0.0', '" + station + "', 10800, 11)",
         "execute procedure INC_DIGITAL_CNT" + in + ", -4, 10800)",
         "delete from BETS_HISTORY where CLIENT_IP = '" + station + "'"},
        {"select RES_MONEY_VALUE from C_MONEY_OUT_2" + in + ", 1, 1002, 11500, 0)",
         "select RES_MONEY_VALUE from C_MONEY_OUT_2" + in + ", 1, 1001, 450, 0)"},
    };
}

int StatementsOf(const std::vector<std::vector<std::string>>& game) {
    int count = 0;
    for (const auto& group : game) count += static_cast<int>(group.size()) + 1;  // and the commit
    return count;
}

// This program as a station that loses its power after some statements: the test below starts it so.
class KilledStation : public testing::Environment {
    void SetUp() override {
        const char* path = std::getenv("KILLED_STATION_DATABASE");
        if (path == nullptr) return;
        int remaining = std::atoi(std::getenv("KILLED_STATION_STATEMENTS"));
        const auto next = [&] {
            if (remaining-- == 0) raise(SIGKILL);
        };
        DatabaseConnection connection({"", path, "SYSDBA", ""});
        for (const auto& group : Game("192.168.0.7")) {
            DatabaseTransaction transaction(connection, STATION_MODE);
            for (const std::string& sql : group) {
                next();
                Ask(transaction, sql);
            }
            next();
            transaction.Commit();
        }
        next();
    }
};
const auto* const killedStation = testing::AddGlobalTestEnvironment(new KilledStation);

class Money : public WheelTest {
protected:
    std::string Accounts() {
        return Ask("select sum(COUNTER_VALUE) from DIGITAL_COUNTERS where COUNTER_INDEX between 10 and 15");
    }
    std::string CreditsOf(const std::string& station) {
        return Ask(
            "select coalesce(sum(COUNTER_VALUE), 0) from DIGITAL_COUNTERS where COUNTER_INDEX in (10, 11) "
            "and "
            "CLIENT_IP = '" +
            station + "'");
    }
    std::string MoneyInMinusOut() {
        return Ask(
            "select sum(iif(MON_OPERATION_TYPE = 'IN', MON_CREDIT_VALUE, -MON_CREDIT_VALUE)) from MONETARY "
            "where CONFIRMED = 1");
    }
};

}  // namespace

// A station may lose its power between any two statements: its credits, transfers, bets and meters still
// agree.
TEST_F(Money, SurvivesAStationThatDiesAnywhere) {
    std::string withThePlayer;
    for (int statements = 0; statements <= StatementsOf(Game("")); ++statements) {
        SCOPED_TRACE("killed after " + std::to_string(statements) + " statements");
        TrialWheel trial;
        const ChildResult child = RunChild({"/usr/bin/env", "KILLED_STATION_DATABASE=" + trial.Address().Path,
                                            "KILLED_STATION_STATEMENTS=" + std::to_string(statements),
                                            "/proc/" + std::to_string(getpid()) + "/exe"},
                                           60000);
        ASSERT_EQ(child.ExitCode, -1) << child.Output;

        connection.SetAddress(trial.Address());
        EXPECT_EQ(Ask("select * from CHECK_CREDITS"), "");
        EXPECT_EQ(Accounts(), MoneyInMinusOut());
        EXPECT_EQ(
            Ask("select coalesce(sum(CREDIT_VALUE), 0) from CREDIT_TRANSFERS where TO_IP = '192.168.0.0'"),
            Ask("select coalesce(sum(DAY_VALUE), 0) from DAY_COUNTERS where COUNTER_INDEX = -3"));
        withThePlayer += CreditsOf("192.168.0.7") + " ";
    }
    EXPECT_EQ(withThePlayer,
              "0 0 0 1000 1000 1000 1000 1500 1500 1500 1500 1500 1150 1150 1150 1150 11950 11950 11950 0 ");
}

// All stations bet and win in the same moment. None may wait for another, and no credit may get lost. They
// share a server as on a wheel: several engines in one file now and then meet a row that was deleted.
TEST_F(Money, StationsDontDisturbEachOther) {
    constexpr int STATIONS = 8, GAMES = 15;
    const TrialServer server;
    DatabaseAddress address = server.Address();
    address.Path = wheel.Address().Path;
    connection.SetAddress(address);
    std::vector<std::string> errors(STATIONS);
    std::vector<std::thread> stations;
    for (int number = 1; number <= STATIONS; ++number)
        stations.emplace_back([number, address, &error = errors[static_cast<size_t>(number - 1)]] {
            try {
                DatabaseConnection own(address);
                for (int game = 0; game < GAMES; ++game)
                    for (const auto& group : Game("192.168.0." + std::to_string(number))) {
                        DatabaseTransaction transaction(own, STATION_MODE);
                        for (const std::string& sql : group) ::Ask(transaction, sql);
                        transaction.Commit();
                    }
            } catch (const std::exception& fault) {
                error = fault.what();
            }
        });
    for (std::thread& station : stations) station.join();
    for (const std::string& error : errors) EXPECT_EQ(error, "");
    EXPECT_EQ(Ask("select * from CHECK_CREDITS"), "");
    EXPECT_EQ(Accounts(), MoneyInMinusOut());
    EXPECT_EQ(CreditsOf("192.168.0.1"), "0");
    EXPECT_EQ(Ask("select count(*) from CREDIT_TRANSFERS"), std::to_string(STATIONS * GAMES * 7));
}

// Money becomes whole credits: none is made by rounding, none lost by binary fractions.
TEST_F(Money, IsWorthWholeCredits) {
    const struct {
        const char* money;
        const char* answer;
    } cases[] = {
        {"19.99", "0|1999"}, {"0.29", "0|29"},  {"1.15", "0|115"}, {"0.025", "0|2"},
        {"0", "0|0"},        {"0.009", "-3|0"}, {"-1", "-2|0"},    {"1e12", "-2|0"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(
            Ask(std::string("select RESULT, RES_CREDIT_VALUE from C_MONEY_IN('192.168.0.7', 1, 1002, ") +
                c.money + ", 1)"),
            c.answer)
            << c.money;
}

// What can't be done is refused, and then nothing has moved.
TEST_F(Money, RefusesWhatCantBeBooked) {
    Ask("select RESULT from C_MONEY_IN('192.168.0.7', 1, 1002, 1, 1)");
    const struct {
        const char* sql;
        const char* answer;
    } refusals[] = {
        {"select RESULT from C_CRE_TRANS('Roulette', 1, '192.168.0.7', '192.168.0.0', 0, 11)", "-1"},
        {"select RESULT from C_CRE_TRANS('Roulette', 1, '192.168.0.7', '192.168.0.0', 1, 51)", "-2"},
        {"select RESULT from C_CRE_TRANS('Roulette', 1, '192.168.0.7', '192.168.0.7', 1, 11)", "-3"},
        {"select RESULT from C_CRE_TRANS('Roulette', 1, '192.168.0.7', '192.168.0.254', 1, 11)", "-3"},
        {"select RESULT from C_CRE_TRANS('Roulette', 1, '192.168.0.7', '192.168.0.0', 101, 11)", "-4"},
        {"select RESULT from C_CRE_TRANS('Roulette', 1, '192.168.0.7', '192.168.0.0', 1, 10)", "-4"},
        {"select RES_MONEY_VALUE from C_MONEY_OUT_2('192.168.0.7', 1, 1002, 101, 0)", "-1"},
        {"select RES_MONEY_VALUE from C_MONEY_OUT_2('192.168.0.7', 1, 4711, 100, 0)", "0"},
        {"select RESULT from C_MONEY_IN('192.168.0.7', 1, 4711, 1, 1)", "-1"},
        {"select RESULT from C_MONEY_IN('192.168.0.0', 1, 1002, 1, 1)", "-2"},
        {"select RESULT from C_MONEY_CONFIRM(1)", "-2"},
        {"select RESULT from C_MONEY_CONFIRM(99)", "-1"},
    };
    for (const auto& c : refusals) EXPECT_EQ(Ask(c.sql), c.answer) << c.sql;
    for (const char* sql : {"execute procedure INC_DIGITAL_CNT('192.168.0.7', 11, 1)",
                            "execute procedure DEC_DIGITAL_CNT('192.168.0.7', 11, 1, 1)",
                            "execute procedure DEC_DIGITAL_CNT('192.168.0.7', 53, 1, 0)",
                            "execute procedure RESET_DIGITAL_CNT(11, '192.168.0.7')",
                            "execute procedure RESET_DIGITAL_CNT(105)"})  // no station asks from here
        EXPECT_THROW(Ask(sql), DatabaseError) << sql;
    EXPECT_EQ(Ask("select CLIENT_IP, COUNTER_INDEX, COUNTER_VALUE from DIGITAL_COUNTERS"),
              "192.168.0.7|11|100");
    EXPECT_EQ(Ask("select count(*) from CREDIT_TRANSFERS"), "1");
}

// After a restart a station asks whether its win was paid: returned bets and prizes are no wins of the game.
TEST_F(Money, OnlyWinsCountAsPaidWins) {
    for (const char* text : {"Bet Restore", "Payout Abort", "Jackpot Win"})
        Ask(std::string("select RESULT from C_CRE_TRANS('") + text +
            "', 5, '192.168.0.0', '192.168.0.7', 7, 11)");
    const std::string paid = "select RES_WIN_CRE from C_GET_WIN_CRE('192.168.0.7', '192.168.0.0', 5)";
    EXPECT_EQ(Ask(paid), "0");
    Ask("select RESULT from C_CRE_TRANS('Roulette', 5, '192.168.0.0', '192.168.0.7', 3000000000, 11)");
    EXPECT_EQ(Ask(paid), "2147483647");
}

// The second rest is larger than what its payout has left, so the wheel gives it.
TEST_F(Money, WhatAMachineHasNotPaidFallsOffItsRecord) {
    Ask("select RESULT from C_MONEY_IN('192.168.0.7', 1, 1002, 10, 1)");
    Ask("select RES_MONEY_VALUE from C_MONEY_OUT_2('192.168.0.7', 1, 1006, 300, 0)");
    Ask("select RES_MONEY_VALUE from C_MONEY_OUT_2('192.168.0.7', 1, 1004, 200, 0)");
    for (const char* rest : {"240", "100"})
        EXPECT_EQ(
            Ask(std::string("select RESULT from C_MONEY_OUT_BACK('192.168.0.7', 1, 1006, ") + rest + ")"),
            "0");
    EXPECT_EQ(Ask("select MON_CREDIT_VALUE, MON_MONEY_VALUE from MONETARY where MON_C_ID = 1006"), "60|0.6");
    EXPECT_EQ(CreditsOf("192.168.0.7"), "840");
    EXPECT_EQ(Ask("select RESULT from C_MONEY_OUT_BACK('192.168.0.0', 1, 1006, 1)"), "-3");
    EXPECT_TRUE(database::CheckCredits(wheel.Address()).empty());
}

TEST_F(Money, ChecksFindAMissingCredit) {
    Ask("select RESULT from C_MONEY_IN('192.168.0.7', 1, 1002, 1, 1)");
    Ask("update DIGITAL_COUNTERS set COUNTER_VALUE = 99 where COUNTER_INDEX = 11");
    EXPECT_EQ(database::CheckCredits(wheel.Address()),
              std::vector<std::string>{"192.168.0.7, account 11: holds 99 credits, its transfers say 100"});
}
