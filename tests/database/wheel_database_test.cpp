#include <atomic>
#include <filesystem>
#include <fstream>
#include <thread>

#include "platform/child_process.h"
#include "tests/database/wheel_test.h"
#include "tests/platform/trial_server.h"

using namespace platform;
using database::CreateOrUpdate;
using database::Outcome;
namespace fs = std::filesystem;

namespace {

// The programs' own command, with settings as "NAME=value".
ChildResult WheelDb(const std::vector<std::string>& arguments, const std::vector<std::string>& settings = {},
                    int milliseconds = 60000) {
    std::vector<std::string> line = {"/usr/bin/env", "-u", "eSRV_DB_PATH", "-u", "eSRV_DB_SERVER_IP"};
    line.insert(line.end(), settings.begin(), settings.end());
    line.push_back(BUILD_DIR "/wheeldb");
    line.insert(line.end(), arguments.begin(), arguments.end());
    return RunChild(line, milliseconds);
}

class WheelDatabase : public WheelTest {
protected:
    ~WheelDatabase() override { fs::remove_all(folder); }

    const fs::path folder = [] {
        const fs::path path = TrialFolder::Path() / "new";
        fs::create_directory(path);
        return path;
    }();
    const std::string path = folder / "wheel.fdb";
};

}  // namespace

// What an older release lacks is added and its rows are moved once; every other row stays as it is.
TEST_F(WheelDatabase, UpdatesAnOlderOneWithItsRows) {
    Ask("select RESULT from C_MONEY_IN('192.168.0.7', 1, 1002, 19.99, 1)");
    Ask("select RESULT from SET_PARAM('192.168.0.0', 'Playboard 7', 'DEF_LANGUAGE', null, null, 11, 14, "
        "'14')");
    Ask("update LANG_MESSAGES set LANG_MESSAGE = 'Zu wenig' where LANG_MSG_ID = 206");
    Ask("drop procedure LOG_CRE_ROULETTE");
    Ask("drop table MINIGAME_HISTORY");
    Ask("drop index IX_MONETARY_CLIENT");
    Ask("delete from LANG_MESSAGES where LANG_MSG_ID = 204");
    connection.Disconnect();

    database::Schema newer = database::BuiltInSchema();
    newer.Definitions.push_back({"names", "create table MONETARY (NOTE varchar(9) default 'old' not null);"});
    newer.Upgrades.push_back({"games", "update MONETARY set GAME_ID = GAME_ID + 1;"});
    for (const char* version : {"next", "second next"}) {
        newer.Versions.push_back(version);
        newer.Seeds.push_back({version, "delete from LANG_MESSAGES where LANG_MSG_ID = 0;"});
        EXPECT_EQ(CreateOrUpdate(wheel.Address(), newer), Outcome::Updated);
    }
    EXPECT_EQ(CreateOrUpdate(wheel.Address(), newer), Outcome::UpToDate);

    EXPECT_EQ(Ask("select MON_CREDIT_VALUE, NOTE, GAME_ID from MONETARY"), "1999|old|2");
    EXPECT_EQ(Ask("select COUNTER_VALUE from DIGITAL_COUNTERS"), "1999");
    EXPECT_EQ(Ask("select RES_NUM_VALUE from GET_PARAM('192.168.0.7', 'DEF_LANGUAGE', 11)"), "14");
    EXPECT_EQ(Ask("select LANG_MESSAGE from LANG_MESSAGES where LANG_MSG_ID in (204, 206) order by 1"),
              "You win / Zu wenig");
    EXPECT_EQ(Ask("select count(*) from LOG_CRE_ROULETTE(3)"), "3");
    EXPECT_EQ(Ask("select count(*) from MINIGAME_HISTORY"), "0");
    EXPECT_EQ(Ask("select count(*) from RDB$INDICES where RDB$INDEX_NAME = 'IX_MONETARY_CLIENT'"), "1");

    connection.Disconnect();
    EXPECT_THROW(CreateOrUpdate(wheel.Address()), database::SetupError) << "these programs are too old now";
}

namespace {

// The station has won 12.34, and was paid as often as it says.
void WinJackpot(platform::DatabaseTransaction& transaction, int station, int payments) {
    const std::string number = std::to_string(station);
    Ask(transaction,
        "update or insert into JACKPOT_PHASE_DATA(JACKPOT_ID, STATUS, SHARE_CENTS) values ('GOLD 1', 'WIN', "
        "1234)");
    Ask(transaction,
        "insert into JACKPOT_CLIENTS(JACKPOT_ID, CLIENT_IP, STATUS) values ('GOLD 1', 'R1.Station" + number +
            "', 'PAID')");
    for (int i = 0; i < payments; ++i)
        Ask(transaction, "select * from C_CRE_TRANS('Jackpot Win', 1, '192.168.0.0', '192.168.0." + number +
                             "', 1234, 11)");
}

}  // namespace

// The first schema kept a prize that was owed as a parameter, which anybody could set.
TEST_F(WheelDatabase, UpdateKeepsThePrizesThatWereWon) {
    platform::DatabaseTransaction old(connection);
    for (const char* sql : {"drop procedure CHECK_PRIZES", "drop procedure J_SET_OWED",
                            "drop table JACKPOT_OWED", "drop table SCHEMA_UPGRADES"})
        ::Ask(old, sql);
    old.Commit();
    const struct {
        int station, payments;  // -1: it never won
        const char* value;
    } stations[] = {{1, 0, "1234, '1'"},       {2, 1, "1234, '1'"}, {3, 0, "500000, '1'"},
                    {4, -1, "null, '500000'"}, {5, -1, "-1, '2'"},  {6, -1, "700, '0'"},
                    {11, -1, "1234, '1'"}};
    // Station 6 plays for the jackpot of another server.
    ::Ask(old, "select * from SET_PARAM('192.168.0.6', 'x', 'JACKPOT_AVAILABLE', null, null, 11, 1, '1')");
    for (const auto& one : stations) {
        if (one.payments >= 0) WinJackpot(old, one.station, one.payments);
        ::Ask(old, "select * from SET_PARAM('192.168.0." + std::to_string(one.station) +
                       "', 'x', 'JACKPOT_OWED_CENTS', null, null, 11, " + one.value + ")");
    }
    for (const auto& [message, words] :
         {std::pair{"780", "Error"}, {"88", "Ball error"}, {"84", "Kugel klemmt"}})
        ::Ask(old, "update LANG_MESSAGES set LANG_MESSAGE = '" + std::string(words) +
                       "' where LANG_MSG_ID = " + message);
    // The casino has added a word of its own to one of them.
    for (const char* ending : {"', 14", " Ne!', 11"})
        ::Ask(old,
              "select * from SET_PARAM('192.168.0.0', 'x', 'BILL_CCTALK_ALLOW_FAST_ACCEPTANCE', null, 'Ali "
              "dovolimo hitri sprejem bankovcev za ccTalk bill acceptor. 1 true, 0 false. Use STR value." +
                  std::string(ending) + ", 1, '1')");
    ::Ask(old, "update SCHEMA_VERSION set VERSION = 1");
    old.Commit();
    connection.Disconnect();
    EXPECT_EQ(CreateOrUpdate(wheel.Address()), Outcome::Updated);

    EXPECT_EQ(Ask("select CLIENT_IP, OWED_CENTS, FORCED from JACKPOT_OWED order by 1"),
              "192.168.0.1|1234|1 / 192.168.0.5|-1|2 / 192.168.0.6|700|0");
    EXPECT_EQ(Ask("select count(*) from CONFIGURATION where ATTR_NAME = 'JACKPOT_OWED_CENTS'"), "0");
    EXPECT_EQ(Ask("select LANG_MESSAGE from LANG_MESSAGES where LANG_MSG_ID in (84, 88, 780) order by "
                  "LANG_MSG_ID"),
              "Kugel klemmt / The ball is lost / The game is interrupted");
    EXPECT_EQ(Ask("select left(DESCRIPTION, 23) from CONFIGURATION_TEXT where ATTR_NAME = "
                  "'BILL_CCTALK_ALLOW_FAST_ACCEPTANCE' order by LANG_ID"),
              "Ali dovolimo hitri spre / Does a bill give credit");
    EXPECT_EQ(database::CheckCredits(wheel.Address()), std::vector<std::string>{});
}

TEST_F(WheelDatabase, CheckFindsAPrizeFromNowhere) {
    platform::DatabaseTransaction books(connection);
    WinJackpot(books, 1, 1);
    WinJackpot(books, 2, 2);
    WinJackpot(books, 3, 0);
    WinJackpot(books, 4, 0);
    for (const char* owed : {"3', 1234, 1, 0", "4', 500000, 1, 0", "5', 1234, 1, 0", "6', 700, 1, 1"})
        ::Ask(books, std::string("execute procedure J_SET_OWED('192.168.0.") + owed + ")");
    books.Commit();
    std::string stations;
    for (const std::string& fault : database::CheckCredits(wheel.Address())) stations += fault.substr(10, 1);
    EXPECT_EQ(stations, "245");
}

// Neither rows nor procedures: the programs of before can go on.
TEST_F(WheelDatabase, FailedUpdateChangesNothing) {
    connection.Disconnect();
    database::Schema newer = database::BuiltInSchema();
    newer.Versions.push_back("next");
    newer.Definitions.push_back(
        {"broken", "create or alter function MASTER_ADDRESS returns varchar(24) as begin return ''; end"});
    newer.Upgrades.push_back(
        {"broken", "update LANGUAGES set LANG_CAPTION = 'Lost'; drop table NO_SUCH_TABLE;"});
    EXPECT_THROW(CreateOrUpdate(wheel.Address(), newer), database::SetupError);
    EXPECT_EQ(Ask("select LANG_CAPTION, MASTER_ADDRESS() from LANGUAGES"), "English|192.168.0.254");
    EXPECT_EQ(CreateOrUpdate(wheel.Address()), Outcome::UpToDate);
}

// Master and stations may all begin by asking for the database.
TEST_F(WheelDatabase, IsCreatedOnceByManyAtTheSameTime) {
    std::vector<std::thread> programs;
    std::vector<ChildResult> results(4);
    for (ChildResult& result : results) programs.emplace_back([&] { result = WheelDb({"create", path}); });
    for (std::thread& program : programs) program.join();
    int created = 0;
    for (const ChildResult& result : results) {
        EXPECT_EQ(result.ExitCode, 0) << result.Output;
        created += result.Output == "Created the database " + path + ".\n";
    }
    EXPECT_EQ(created, 1);
    EXPECT_EQ(WheelDb({"check", path}).Output, "Every credit is accounted for.\n");
}

// Wherever its creation is cut off there is no database, and then the next try succeeds.
TEST_F(WheelDatabase, IsNeverHalfMade) {
    for (int milliseconds : {100, 400}) {
        const ChildResult cutOff = WheelDb({"create", path}, {}, milliseconds);
        const bool isThere = fs::exists(path);  // also when only the program's end was cut off
        EXPECT_TRUE(isThere || cutOff.TimedOut) << cutOff.Output;
        const ChildResult next = WheelDb({"update", path});
        EXPECT_EQ(next.ExitCode, 0);
        EXPECT_EQ(next.Output, isThere ? "The database " + path + " is up to date.\n"
                                       : "Created the database " + path + ".\n")
            << "after " << milliseconds << " ms";
        EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1);
        fs::remove(path);
    }
}

// Every failure is one line that says what to do, and leaves no file behind.
TEST_F(WheelDatabase, SaysWhatIsWrong) {
    const std::string text = folder / "text.fdb", foreign = folder / "foreign.fdb",
                      newer = wheel.Address().Path;
    std::ofstream(text) << std::string(20000, 'x');
    const std::string empty = folder / "empty.fdb";
    std::ofstream(empty).flush();
    CreateDatabase({"", foreign, "SYSDBA", ""});
    DatabaseConnection other({"", foreign, "SYSDBA", ""});
    RunScript(other, "create table CUSTOMERS (ID integer);");
    other.Disconnect();
    Ask("update SCHEMA_VERSION set VERSION = 99");
    connection.Disconnect();
    const TrialWheel older;
    DatabaseConnection old(older.Address());
    RunScript(old, "drop procedure CHECK_PRIZES;");
    old.Disconnect();
    const TrialWheel lastVersion;
    DatabaseConnection last(lastVersion.Address());
    RunScript(last, "update SCHEMA_VERSION set DIGEST = 'last year';");
    last.Disconnect();
    const auto before = std::distance(fs::directory_iterator(folder), {});

    const struct {
        std::vector<std::string> arguments, settings;
        const char* says;
    } cases[] = {
        {{"create"}, {}, "Please set eSRV_DB_PATH"},
        {{"create"}, {"eSRV_DB_PATH=" + path}, "Please set eSRV_DB_SERVER_IP"},
        {{"create", folder / "missing" / "wheel.fdb"}, {}, "There is no folder"},
        {{"check", path}, {}, "create the database with"},
        {{"update", text}, {}, "is no sound Firebird 3 database"},
        {{"check", empty}, {}, "restore a backup there. The database reports: I/O error"},
        {{"update", foreign}, {}, "is the database of another system"},
        {{"check", foreign}, {}, "is the database of another system"},
        {{"update", newer}, {}, "install the newer programs"},
        {{"check", older.Address().Path}, {}, "bring it up to date with \"wheeldb update\""},
        {{"check", lastVersion.Address().Path}, {}, "bring it up to date with \"wheeldb update\""},
        {{"create", path, "127.0.0.1/1"}, {}, "No database server answers at 127.0.0.1/1"},
    };
    for (const auto& c : cases) {
        const ChildResult result = WheelDb(c.arguments, c.settings);
        EXPECT_GT(result.ExitCode, 0) << c.says;
        EXPECT_NE(result.Output.find(c.says), std::string::npos) << result.Output;
        EXPECT_EQ(std::count(result.Output.begin(), result.Output.end(), '\n'), 1) << result.Output;
    }

    const ChildResult full = RunChild({"/bin/sh", "-c", "trap '' XFSZ; ulimit -f 3000; exec \"$@\"", "sh",
                                       BUILD_DIR "/wheeldb", "create", path},
                                      60000);
    EXPECT_GT(full.ExitCode, 0);
    EXPECT_NE(full.Output.find("The disk is full"), std::string::npos) << full.Output;
    EXPECT_EQ(full.Output.find("Sanitizer"), std::string::npos) << full.Output;
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), before);
}

TEST_F(WheelDatabase, IsNotSoundWhenItsBackupWasCutShort) {
    TrialServer server;
    DatabaseAddress address = server.Address();
    address.Path += ".wheel";
    CreateOrUpdate(address);
    const std::string backup = address.Path + ".fbk";
    const auto copy = [&](const char* how, const std::string& from, const std::string& to) {
        RunChild({"gbak", how, "-se", address.Server + ":service_mgr", "-user", address.User, "-pass",
                  address.Password, from, to},
                 120000);
    };
    copy("-b", address.Path, backup);
    copy("-rep", backup, address.Path);
    EXPECT_TRUE(database::CheckCredits(address).empty());

    fs::resize_file(backup, fs::file_size(backup) * 95 / 100);
    copy("-rep", backup, address.Path);
    EXPECT_THROW(database::CheckCredits(address), database::SetupError);
    EXPECT_THROW(CreateOrUpdate(address), database::SetupError);
}

// Whoever comes in the moment of its creation may fail, but leaves the database to the one who makes it.
TEST_F(WheelDatabase, IsMadeOnceByManyAtTheSameTimeOnAServerToo) {
    TrialServer server;
    for (int pause : {0, 50, 100, 200}) {
        DatabaseAddress address = server.Address();
        address.Path += "." + std::to_string(pause);
        std::atomic<int> created = 0;
        std::vector<std::thread> programs;
        for (int i = 0; i < 3; ++i) {
            programs.emplace_back([&] {
                try {
                    created += CreateOrUpdate(address) == Outcome::Created;
                } catch (const database::SetupError&) {
                }
            });
            std::this_thread::sleep_for(std::chrono::milliseconds(pause));
        }
        for (std::thread& program : programs) program.join();
        EXPECT_EQ(created, 1) << pause;
        EXPECT_EQ(CreateOrUpdate(address), Outcome::UpToDate) << pause;
    }
}

TEST_F(WheelDatabase, LivesOnAServerToo) {
    TrialServer server;
    DatabaseAddress address = server.Address();
    address.Path += ".wheel";
    DatabaseAddress intruder = address, homeless = address;
    intruder.Password = "wrong";
    homeless.Path = folder / "missing" / "wheel.fdb";
    for (const auto& [wrong, says] : {std::pair{intruder, std::string("refuses user SYSDBA")},
                                      {homeless, "There is no folder " + (folder / "missing").string()}}) {
        try {
            CreateOrUpdate(wrong);
            ADD_FAILURE() << "created, although: " << says;
        } catch (const database::SetupError& error) {
            EXPECT_NE(std::string(error.what()).find(says), std::string::npos) << error.what();
        }
    }
    database::Schema broken = database::BuiltInSchema();
    broken.Seeds.push_back({"broken", "insert into NO_SUCH_TABLE values (1);"});
    EXPECT_THROW(CreateOrUpdate(address, broken), database::SetupError);
    EXPECT_EQ(CreateOrUpdate(address), Outcome::Created);
    EXPECT_EQ(CreateOrUpdate(address), Outcome::UpToDate);
    connection.SetAddress(address);
    EXPECT_EQ(Ask("select RESULT, RES_CREDIT_VALUE from C_MONEY_IN('192.168.0.7', 1, 1002, 19.99, 1)"),
              "0|1999");
    // No more than a row each: over the network the connection fetches ahead.
    EXPECT_EQ(Ask("select RESULT from C_CRE_TRANS('Roulette', 1, '192.168.0.7', '192.168.0.0', 999, 11)"),
              "0");
    EXPECT_EQ(Ask("select RES_COUNTER_VALUE from GET_DIGITAL_CNT('192.168.0.7', 11)"), "1000");
    EXPECT_TRUE(database::CheckCredits(address).empty());
    connection.Disconnect();
}
