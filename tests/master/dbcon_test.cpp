#include "master/dbcon.h"

#include <chrono>
#include <future>
#include <thread>

#include "platform/connection_name.h"
#include "tests/master/trial_game.h"
#include "tests/platform/trial_server.h"

namespace {

class Console : public TrialGame {
protected:
    void SetUp() override { Start(); }

    int Read(const char* name, int byDefault) {
        int32_t value = 0;
        dbcon::ReadOrAddParam(name, &value, nullptr, byDefault, std::to_string(byDefault), "Caption", "", 14);
        return value;
    }
    int64_t Stored(const std::string& name) {
        const auto row = Sql("select NUM_VALUE from CONFIGURATION where ATTR_NAME = '" + name + "'");
        return row.empty() ? -1 : row[0];
    }
};

// Missing parameters are added with their default; a value that can't be read now is never replaced by it.
TEST_F(Console, DefaultsNeverReplaceAnOperatorsValue) {
    EXPECT_EQ(Read("NEW_ONE", 5), 5);
    EXPECT_EQ(Stored("NEW_ONE"), 5);
    Set("NEW_ONE", 7);
    EXPECT_EQ(Read("NEW_ONE", 5), 7);
    dbcon::Disconnect();
    EXPECT_EQ(Read("NEW_ONE", 5), 5);
    EXPECT_EQ(dbcon::RepairConnection(), 0);
    EXPECT_EQ(Stored("NEW_ONE"), 7);
    EXPECT_EQ(Read("NEW_ONE", 5), 7);

    Sql("select RESULT from SET_PARAM('192.168.0.254', 'test', 'NO_TEXT', null, null, 14, 7, null)");
    std::string text;
    dbcon::ReadOrAddParam("NO_TEXT", nullptr, &text, 5, "five", "Caption", "", 14);
    EXPECT_EQ(text, "five");

    Set("HUGE", 2000000000);
    Sql("update CONFIGURATION set NUM_VALUE = 99999999999 where ATTR_NAME = 'HUGE'");
    EXPECT_EQ(Read("HUGE", 1), INT32_MAX);
    EXPECT_EQ(dbcon::GetParamInt(std::string(41, 'X'), nullptr, nullptr, nullptr, nullptr, 0), -2);
}

// Texts of stations and devices are stored as they are, cut to what fits and never to half a letter.
TEST_F(Console, LogTakesAnyText) {
    const std::string quote = "it's; drop table LOG --";
    EXPECT_EQ(dbcon::WriteLog(1, 4, quote), 0);
    EXPECT_EQ(Sql("select count(*) from LOG where LOG_MESSAGE = 'it''s; drop table LOG --'")[0], 1);
    EXPECT_EQ(dbcon::WriteLog(1, 4, std::string(149, 'a') + "\xC4\x8D"), 0);
    EXPECT_EQ(Sql("select count(*) from LOG where octet_length(LOG_MESSAGE) = 149")[0], 1);
}

// The row is changed by others at the same moment, as often as TRIES is below 10.
TEST_F(Console, AParameterIsStoredUnlessItMeetsOthersElevenTimes) {
    Stop();  // triggers change while nobody is connected
    Sql("create sequence TRIES");
    Sql("create trigger MEETS_OTHERS for CONFIGURATION before insert as begin "
        "if (new.ATTR_NAME not in ('AT_LAST', 'NEVER') or next value for TRIES > 10) then exit; "
        "in autonomous transaction do update SCHEMA_VERSION set VERSION = VERSION; "
        "update SCHEMA_VERSION set VERSION = VERSION; end");
    Start();
    EXPECT_EQ(dbcon::SetParamInt("test", "AT_LAST", 3, "3", "", "", 14), 0);
    EXPECT_EQ(Stored("AT_LAST"), 3);
    Sql("select gen_id(TRIES, -5 - gen_id(TRIES, 0)) from RDB$DATABASE");
    EXPECT_EQ(dbcon::SetParamInt("test", "NEVER", 3, "3", "", "", 14), -1);
    EXPECT_EQ(Stored("NEVER"), -1);
}

TEST_F(Console, AFaultThatLastsTellsItsReasonNowAndThen) {
    Stop();
    Sql(FAILING_GET_PARAM);
    SetUnreadable("FAULTY");
    Start();
    const auto reasonsAfter = [&](int minutes) {
        platform::AdvanceClock(minutes * 60000);
        Read("FAULTY", 5);
        application->TLogManager::Poll();
        int reasons = 0;
        for (std::string line; !(line = application->PopLogHistory()).empty();)
            reasons += line.find("Database: ") != line.npos;
        return reasons;
    };
    EXPECT_EQ(reasonsAfter(0), 1);
    EXPECT_EQ(reasonsAfter(5), 0);
    EXPECT_EQ(reasonsAfter(6), 1);
}

// A transaction whose connection broke lets the other threads in again.
TEST_F(Console, LostTransactionReleasesTheConsole) {
    ASSERT_EQ(dbcon::StartTransaction(), 0);
    dbcon::Disconnect();
    EXPECT_LT(dbcon::CommitTransaction(), 0);
    bool done = false;
    std::thread other([&] {
        dbcon::RepairConnection();
        done = true;
    });
    other.join();
    EXPECT_TRUE(done);
    EXPECT_EQ(dbcon::StartTransaction(), 0);
    EXPECT_EQ(dbcon::CommitTransaction(), 0);
}

// After a restart of the database server the console works again by itself. What was read amid the failure
// isn't taken for a setting.
TEST(ConsoleOnAServer, FindsItsServerAgain) {
    TrialServer server;
    database::CreateOrUpdate(server.Address());
    TTrialApplication application;
    application.SetParam("DBUser", server.Address().User);
    application.SetParam("DBPass", server.Address().Password);
    application.TLogManager::Init((TrialFolder::Path() / "faults.log").string(), false);
    ASSERT_EQ(dbcon::Init("192.168.0.254", server.Address().Server, server.Address().Path), 0);
    int32_t value = 0;
    const auto read = [&] { dbcon::ReadOrAddParam("IS_DOUBLE_ZERO", &value, nullptr, 7, "7", "", "", 14); };

    ASSERT_EQ(dbcon::StartTransaction(), 0);
    read();
    EXPECT_EQ(value, 1);
    server.Kill();
    server.Start();
    read();
    read();
    EXPECT_EQ(value, 7);
    EXPECT_LT(dbcon::CommitTransaction(), 0);
    application.TLogManager::Poll();
    const std::string reason = application.PopLogHistory();
    EXPECT_NE(reason.find("Database: "), reason.npos) << reason;

    EXPECT_EQ(dbcon::WriteLog(1, 4, "back"), 0);
    read();
    EXPECT_EQ(value, 1);
    dbcon::Destroy();
}

// A master whose cable was out has left a connection behind, and the server believes in it: it holds the
// game. A newer one isn't left behind, and one game is played at a time.
TEST(ConsoleOnAServer, FreesItsGameButTakesNobodyElses) {
    TrialServer server;
    const platform::DatabaseAddress address = server.Address();
    database::CreateOrUpdate(address);
    TTrialApplication application;
    application.SetParam("DBUser", address.User);
    application.SetParam("DBPass", address.Password);
    const auto start = [&] {
        EXPECT_EQ(dbcon::Init("192.168.0.254", address.Server, address.Path), 0);
        EXPECT_EQ(dbcon::TakeGames(), 0);
    };
    int32_t gameId = 0;
    start();
    ASSERT_EQ(dbcon::OpenGame(&gameId), 0);
    dbcon::Destroy();

    const auto hold = [&](platform::DatabaseTransaction& transaction) {
        transaction.Connection().Connect();
        EXPECT_TRUE(platform::ConnectionName().Take(transaction.Connection(), "wheelhost"));
        platform::DatabaseStatement(transaction, "update GAME_PHASE_DATA set LAST_STATE = 1").Execute();
    };
    platform::DatabaseConnection dead(address), other(address);
    platform::DatabaseTransaction held(dead), others(other);
    hold(held);
    start();
    EXPECT_EQ(dbcon::SaveGameState(gameId, 21, -1), 0);

    hold(others);
    for (int i = 0; i < 3; ++i) EXPECT_LT(dbcon::SaveGameState(gameId, 22, -1), 0);
    EXPECT_LT(dbcon::RepairConnection(), 0);
    EXPECT_NE(dbcon::SchemaAdvice(), "") << "the error on the screens tells why";
    others.Commit();
    other.Disconnect();
    EXPECT_EQ(dbcon::RepairConnection(), 0);
    EXPECT_EQ(dbcon::SaveGameState(gameId, 22, -1), 0);
    dbcon::Destroy();
}

// What stations ask never waits for the database.
TEST_F(Console, SlowDatabaseDelaysNoAnswerToStations) {
    ASSERT_TRUE(Reaches(22));
    ASSERT_EQ(dbcon::StartTransaction(), 0);  // as a statement that takes long
    std::thread mainLoop([&] { Pass(30000); });
    auto station = std::async(std::launch::async, [&] {
        for (int i = 0; i < 100; ++i) {
            uint32_t id = 0;
            game->SetBetCreditStatus(true, true);
            game->GetGameData(&id, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr);
            game->SetAfterGameFinishState(20);
            game->generateStationEvent(BIG_DOOR_OPEN, 1);
            game->GamePause();
            game->ResumeFromError();
        }
    });
    EXPECT_EQ(station.wait_for(std::chrono::seconds(10)), std::future_status::ready);
    dbcon::CommitTransaction();
    mainLoop.join();
}

}  // namespace
