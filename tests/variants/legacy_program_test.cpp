#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "link/client/whclientdrv.h"
#include "tests/database/trial_wheel.h"
#include "tests/master/drivers/simulated_board.h"
#include "tests/master/unreadable_parameter.h"
#include "tests/system/trial_casino.h"

namespace {

// The real programs, with an environment that both accept, on a wheel's new database.
class Programs : public testing::Test {
protected:
    template <class WhileItRuns>
    std::string Run(bool isLegacy, const Program::Environment& environment, WhileItRuns whileItRuns) {
        const std::filesystem::path output = folder / (isLegacy ? "legacy.out" : "current.out");
        std::filesystem::remove(output);
        Program master(isLegacy ? BUILD_DIR "/wheelhost-legacy" : BUILD_DIR "/wheelhost", output);
        master.Start(environment);
        const auto isStarted = [&] {
            return master.Count("wheelhost: Initialized!") + master.Count("wheelhost: Instance ") > 0;
        };
        EXPECT_TRUE(TrialCasino::WaitFor([&] { return isStarted() || !master.IsRunning(); }, 30));
        if (isStarted()) whileItRuns();
        master.Signal(SIGINT);
        EXPECT_TRUE(master.Wait(std::chrono::seconds(30)));
        return master.Output();
    }

    Program::Environment Usual(const TrialWheel& wheel) const {
        return {{"eSRV_DB_SERVER_IP", ""},
                {"eSRV_DB_PATH", wheel.Address().Path},
                {"eSRV_MASTER_IP", "192.168.0.253"},
                {"eSRV_LOG_FILE_PATH", folder / "master.log"},
                {"eSRV_RPC_PORT", std::to_string(port)},
                {"eSRV_LISTEN_IP_ADDRESS", "127.0.0.1"},
                {"INSTALL_ROOT", folder},
                {"SDL_VIDEODRIVER", "dummy"}};
    }

    // The first number of the answer.
    static int64_t Ask(const TrialWheel& wheel, const std::string& sql) {
        platform::DatabaseConnection connection(wheel.Address());
        platform::DatabaseTransaction transaction(connection);
        platform::DatabaseStatement statement(transaction, sql);
        statement.Execute();
        const int64_t answer = !statement.Columns().empty() && statement.Fetch() ? statement.Integer(0) : -1;
        transaction.Commit();
        return answer;
    }

    const std::filesystem::path folder = TrialFolder::Path();
    const int port = TrialServer::FreePort();
};

TEST_F(Programs, DifferInTheirEnvironment) {
    const struct {
        const char* Variable;
        const char* Value;  // null: not set
        const char* Current;
        const char* Legacy;  // what they say
    } cases[] = {
        {"eSRV_DB_UNAME", "SYSDBA", "wheelhost: Instance ", "wheelhost: Initialized!\n"},
        {"eSRV_DB_UNAME", "SYSDBA", "Master 192.168.0.254, RouletteName: NEW_ROULETTE",
         "\nRouletteName: NEW_ROULETTE"},
        {"eSRV_MASTER_IP", nullptr, "wheelhost: Instance ",
         "PARAMS ERROR: Please set 'eSRV_MASTER_IP' environment variable\n"},
        {"eSRV_ENABLE_RPC", "1", "wheelhost: RPCServer module initialized!",
         "wheelhost: RPCServer module is disabled by the eSRV_ENABLE_RPC"},
        {"eSRV_RPC_PORT", "abc", "wheelhost: RPCServer module initialized!",
         "wheelhost: Can not init RPCServer module.  You must specify eSRV_RPC_PORT environment variable,\n"},
        {"eSRV_LISTEN_IP_ADDRESS", "no address", "Can not bind and listen", "Can not bind and listen"},
        {"LOG_FILENAME", "/nowhere/kv7.log", "master.log closed.", "master.log closed."},
        {"eSRV_DB_PATH", "/nowhere/wheel.fdb", "wheelhost: eSRV_DB_PATH=", "wheelhost: eSRV_ROULETTE_IP="},
    };
    for (const auto& test : cases) {
        for (const bool isLegacy : {false, true}) {
            const TrialWheel wheel;
            Program::Environment environment = Usual(wheel);
            environment.erase(test.Variable);
            if (test.Value) environment[test.Variable] = test.Value;
            EXPECT_THAT(Run(isLegacy, environment, [] {}),
                        testing::HasSubstr(isLegacy ? test.Legacy : test.Current));
        }
    }
}

// A master that runs already, in a terminal perhaps, goes on as if there had been no other. The other one
// tells what is in its way, and that it has failed.
TEST_F(Programs, ASecondMasterLeavesTheWheelAlone) {
    for (const bool isLegacy : {false, true}) {
        SCOPED_TRACE(isLegacy ? "legacy" : "current");
        const TrialWheel wheel, copy;
        TSimulatedBoard board;
        for (const TrialWheel* one : {&wheel, &copy})
            Ask(*one,
                "select RESULT from SET_PARAM('192.168.0.0', 'test', "
                "'CB_PORT', null, null, 14, 0, '" +
                    board.Port() + "')");
        const std::string name = isLegacy ? "wheelhost-legacy" : "wheelhost", file = BUILD_DIR "/" + name;
        Program first(file, folder / (name + "1.out")), second(file, folder / (name + "2.out"));
        first.Start(Usual(wheel));
        ASSERT_TRUE(TrialCasino::WaitFor([&] { return first.Count("Phase 21: ") > 0; }, 60))
            << first.Output();

        const std::string otherPort = std::to_string(TrialServer::FreePort());
        const struct {
            const char* Port;
            const TrialWheel& Wheel;
            const char* Tells;
            bool IsDatabaseAsked;
        } cases[] = {
            {nullptr, wheel, "another program has it. End that one", false},
            {otherPort.c_str(), wheel, "plays with the database", true},
            {otherPort.c_str(), copy, "drives the control board", true},
        };
        for (const auto& test : cases) {
            Program::Environment environment = Usual(test.Wheel);
            if (test.Port) environment["eSRV_RPC_PORT"] = test.Port;
            const int before = second.Count("Connecting to database");
            second.Start(environment);
            const auto ending = second.Wait(std::chrono::seconds(30));
            ASSERT_TRUE(ending) << second.Output();
            EXPECT_EQ(WEXITSTATUS(*ending), 255);
            EXPECT_EQ(second.Count(test.Tells), 1) << second.Output();
            EXPECT_EQ(second.Count("Connecting to database") > before, test.IsDatabaseAsked) << test.Tells;
        }
        EXPECT_EQ(second.Count("Phase "), 0);
        EXPECT_TRUE(first.IsRunning());
        EXPECT_EQ(
            Ask(wheel, "select count(*) from GAME_PHASE_DATA where FINISH_STRING = 'Game was not finished.'"),
            0);

        // A restart: the old one is still at its end when the new one begins.
        first.Signal(SIGINT);
        second.Start(Usual(wheel));
        EXPECT_TRUE(TrialCasino::WaitFor([&] { return second.Count("goes on.") > 0; }, 60))
            << second.Output();
    }
}

TEST_F(Programs, TellWhatToDoAboutTheDatabaseAndTheBoard) {
    const struct {
        const char *Change, *Says;
    } cases[] = {
        {"drop procedure SRV_BET_SAVING_TIME",
         "Error 52: The database is older than this program: bring it up to date "
         "with \"wheeldb update\"."},
        {"update SCHEMA_VERSION set DIGEST = 'last year'",
         "CRITICAL: The database is older than this program: bring it up to date with \"wheeldb update\"."},
        {"select RESULT from SET_PARAM('192.168.0.0', 'test', 'CB_PORT', null, null, 14, 0, '/dev/no-board')",
         "Error 71: No communication with the control board at /dev/no-board (No such file or directory)"},
    };
    for (const auto& test : cases) {
        const TrialWheel wheel;
        Ask(wheel, test.Change);
        const std::string told = Run(false, Usual(wheel), [&] {
            const Program seen("", folder / "current.out");
            TrialCasino::WaitFor([&] { return seen.Count(test.Says) > 0; }, 60);
        });
        EXPECT_THAT(told, testing::HasSubstr(test.Says));
    }
}

// A master whose log can't be written plays, and the database has its log.
TEST_F(Programs, PlayWithoutALogFile) {
    for (const bool isLegacy : {false, true}) {
        const TrialWheel wheel;
        Ask(wheel, "select RESULT from SET_PARAM('192.168.0.0', 'test', 'CB_TYPE', null, null, 14, 0, '0')");
        Program::Environment environment = Usual(wheel);
        environment["eSRV_LOG_FILE_PATH"] = folder / "missing" / "master.log";
        const std::string told = Run(isLegacy, environment, [&] {
            EXPECT_TRUE(TrialCasino::WaitFor(
                [&] {
                    return Ask(wheel, "select count(*) from LOG where LOG_MESSAGE like 'The log goes%'") > 0;
                },
                60));
        });
        EXPECT_THAT(told, testing::HasSubstr("The log goes only to the database: can not open"));
    }
}

// A default would play without the cover's guard, say, until the next start.
TEST_F(Programs, DoNotStartOnASettingThatCanNotBeRead) {
    for (const std::string name : {"CB_TYPE", "COUPOLA_GUARD_TYPE", "REPETITOR_MODE", "BONUSSPIN_CHANCE"}) {
        const TrialWheel wheel;
        platform::DatabaseConnection connection(wheel.Address());
        for (const std::string& text :
             {std::string(FAILING_GET_PARAM),
              "execute procedure SET_PARAM('192.168.0.0', 'test', 'UNREADABLE', null, null, 14, 0, '" + name +
                  "')"}) {
            platform::DatabaseTransaction transaction(connection);
            platform::DatabaseStatement(transaction, text).Execute();
            transaction.Commit();
        }
        for (const bool isLegacy : {false, true})
            EXPECT_THAT(Run(isLegacy, Usual(wheel), [] {}), testing::HasSubstr("Can not read the settings"))
                << name;
    }
}

TEST_F(Programs, DifferInWhatTheyAnswerAndStore) {
    for (const bool isLegacy : {false, true}) {
        SCOPED_TRACE(isLegacy ? "legacy" : "current");
        const TrialWheel wheel;
        int elements = 0;
        const std::string first = Run(isLegacy, Usual(wheel), [&] {
            whclientdrv::TMyData* station = whclientdrv::Init("127.0.0.1", port, false);
            TrialCasino::WaitFor([&] { return (elements = whclientdrv::GetGameResponseSize(station)) > 0; },
                                 10);
            whclientdrv::Destroy(station);
        });
        const std::string second = Run(isLegacy, Usual(wheel), [] {});
        EXPECT_EQ(elements, isLegacy ? 24 : 32);
        const char warning[] = "Can not find parameters for RPC configuration in database.";
        EXPECT_EQ(first.find(warning) != std::string::npos, isLegacy);
        EXPECT_EQ(second.find(warning), std::string::npos) << "it was added at the first start";

        platform::DatabaseConnection connection(wheel.Address());
        const auto count = [&](const std::string& rows) {
            platform::DatabaseTransaction transaction(connection);
            platform::DatabaseStatement statement(transaction, "select count(*) from " + rows);
            statement.Execute();
            statement.Fetch();
            return statement.Integer(0);
        };
        const std::string parameter = "CONFIGURATION where ATTR_NAME = ";
        const std::string address = isLegacy ? "192.168.0.253" : "192.168.0.254";
        EXPECT_EQ(count(parameter + "'DB_ACCESS_MODE' and CLIENT_IP = '" + address + "'"), 1);
        EXPECT_EQ(count(parameter + "'RPC_ENABLE'"), isLegacy);
        EXPECT_EQ(count(parameter + "'SOFTWARE_VERSION' and STR_VALUE = '5.0.2 build on Jul 25 2017'"),
                  isLegacy);
        EXPECT_EQ(count("INSTANCES"), !isLegacy);
    }
}

// Twenty games on a wheel at the end of a cable, followed by a station whose player bets on half the numbers.
TEST(LegacyMaster, PlaysTwentyGamesWithAStation) {
    constexpr int GAMES = 20;
    TSimulatedBoard board;
    board.WithWheel([](TSimulatedWheel& wheel) {
        wheel.Habits.Slots = 38;
        wheel.Habits.CirclesAfter = 500;
        wheel.Habits.LapTime = 200;
        wheel.Habits.FallsAfter = 6000;  // well after the last bet can be saved
        wheel.Habits.SettlesAfter = 300;
        wheel.Habits.ReadEvery = 100;
        wheel.Habits.ReturnsAfter = 100;
    });
    TrialCasino casino(BUILD_DIR "/played-station", BUILD_DIR "/wheelhost-legacy", board.Port(), 4);
    casino.HoldPlayers();
    Program& station = casino.AddStation();
    ASSERT_TRUE(casino.LetPlayersBegin());
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("@ClientAfterBet") == GAMES; }, 900));
    casino.HoldPlayers();
    const int left = station.Count("@SAUnregister");
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("@SAUnregister") >= left + 2; }, 60));

    const auto games = casino.Games(0);
    std::set<int64_t> numbers;
    int64_t balance = TrialCasino::PAID_IN;
    for (const auto& game : games) {
        EXPECT_EQ(game.Staked - game.Returned, TrialCasino::STAKE) << "game " << game.Id;
        EXPECT_EQ(game.Won, TrialCasino::WinOf(0, game.Number)) << "game " << game.Id;
        balance += game.Won - TrialCasino::STAKE;
        numbers.insert(game.Number);
    }
    EXPECT_GT(numbers.size(), 5u);
    EXPECT_EQ(numbers.count(-1), 0u);
    EXPECT_EQ(casino.Counter(0, 11), balance);
    EXPECT_EQ(database::CheckCredits(casino.address), std::vector<std::string>{});
    ASSERT_GE(games.size(), static_cast<size_t>(GAMES)) << GAME_LOST;
    EXPECT_EQ(games.size(), static_cast<size_t>(GAMES));
}

}  // namespace
