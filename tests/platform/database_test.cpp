#include <gtest/gtest.h>

#include <csignal>
#include <thread>

#include "platform/database_statement.h"
#include "tests/platform/trial_database.h"

using namespace platform;

namespace {

class Database : public testing::Test {
protected:
    void Run(const std::string& script) { RunScript(connection, script); }
    std::string Answer(const std::string& sql) {
        DatabaseTransaction transaction(connection);
        DatabaseStatement statement(transaction, sql);
        statement.Execute();
        return statement.Fetch() ? statement.Text(0) : "no row";
    }

    TrialDatabase trial;
    DatabaseConnection connection{trial.Address()};
};

}  // namespace

TEST_F(Database, KeepsEveryKindOfValueUnchanged) {
    Run(R"(create table T (ID integer, BIG bigint, SMALL smallint, MONEY numeric(18,2), RATE double precision,
           NAME varchar(10000), FIXED char(5), DAY_ date, HOUR_ time, AT_ timestamp, NOTES blob sub_type text);)");
    const std::string longText(10000, 'x'), foreign = "Zwölf – 'quoted' \"100 %\" \xff\x01",
                                            huge(100000, 'y');
    const DatabaseTime moment{2017, 7, 31, 9, 5, 3, 123};

    DatabaseTransaction transaction(connection);
    DatabaseStatement insert(transaction, "insert into T values (?,?,?,?,?,?,?,?,?,?,?)");
    insert.Execute(1, 9223372036854775807LL, -32768, 19.99, 0.1, longText, "ab", moment, moment, moment,
                   huge);
    insert.Execute(2, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
                   nullptr);
    insert.Execute(3, 0, 0, -0.005, 1e300, foreign, "", moment, moment, moment, "");
    insert.Execute("4", "12", "-3", "97.3", "2.5", "blank ", "12345", "2020-02-29", "23:59:59",
                   "2020-02-29 1:2:3", "n");
    transaction.Commit();

    DatabaseStatement select(transaction, "select * from T order by ID");
    select.Execute();
    ASSERT_TRUE(select.Fetch());
    EXPECT_EQ(select.Integer(1), INT64_MAX);
    EXPECT_EQ(select.Integer(2), -32768);
    EXPECT_EQ(select.Double(3), 19.99);
    EXPECT_EQ(select.Text(3), "19.99");
    EXPECT_EQ(select.Double(4), 0.1);
    EXPECT_EQ(select.Text(5), longText);
    EXPECT_EQ(select.Text(6), "ab   ");
    EXPECT_EQ(select.Text(7), "2017-07-31");
    EXPECT_EQ(select.Text(8), "09:05:03");
    EXPECT_EQ(select.Text(9), "2017-07-31 09:05:03");
    EXPECT_EQ(std::get<DatabaseTime>(select.Value(9)).Millisecond, 123);
    EXPECT_EQ(select.Text(10), huge);
    ASSERT_TRUE(select.Fetch());
    for (int column = 1; column <= 10; ++column) EXPECT_TRUE(select.IsNull(column)) << column;
    EXPECT_EQ(select.Text(5) + select.Text(10), "");
    ASSERT_TRUE(select.Fetch());
    EXPECT_EQ(select.Text(5), foreign);
    EXPECT_EQ(select.Double(4), 1e300);
    EXPECT_EQ(select.Text(10), "");
    EXPECT_FALSE(select.IsNull(10));
    ASSERT_TRUE(select.Fetch());
    EXPECT_EQ(select.Integer(1), 12);
    EXPECT_EQ(select.Text(3), "97.30");
    EXPECT_EQ(select.Text(5), "blank ");
    EXPECT_EQ(select.Text(9), "2020-02-29 01:02:03");
    EXPECT_FALSE(select.Fetch());
    EXPECT_FALSE(select.Fetch());

    EXPECT_EQ(select.Columns()[3].Kind, ColumnKind::Numeric);
    EXPECT_EQ(select.Columns()[3].Scale, 2);
    EXPECT_EQ(select.ColumnIndex("NOTES"), 10);
    EXPECT_EQ(select.ColumnIndex("notes"), -1);
}

TEST_F(Database, RefusesWhatItCannotKeep) {
    Run("create table T (NAME varchar(5), N smallint, AT_ timestamp);");
    const struct {
        const char* what;
        DatabaseValue name, number, time;
    } cases[] = {
        {"text too long", std::string("sixsix"), int64_t{1}, DatabaseNull{}},
        {"text too long by a blank", std::string("five5 "), int64_t{1}, DatabaseNull{}},
        {"number too large", std::string("a"), int64_t{32768}, DatabaseNull{}},
        {"text that is no number", std::string("a"), std::string("1x"), DatabaseNull{}},
        {"day that never was", std::string("a"), int64_t{1}, DatabaseTime{2019, 2, 29, 0, 0, 0, 0}},
        {"empty time", std::string("a"), int64_t{1}, DatabaseTime{}},
    };
    DatabaseTransaction transaction(connection);
    DatabaseStatement insert(transaction, "insert into T values (?,?,?)");
    for (const auto& refused : cases)
        EXPECT_THROW(insert.ExecuteWith({refused.name, refused.number, refused.time}), DatabaseError)
            << refused.what;
    EXPECT_THROW(insert.Execute("a", 1), DatabaseError);
    insert.Execute("five5", 32767, nullptr);  // a refusal leaves the statement and its transaction usable
    transaction.Commit();
    EXPECT_EQ(Answer("select count(*) from T"), "1");
}

TEST_F(Database, ProceduresAnswerByCallAndBySelect) {
    Run(R"(-- a comment; with a semicolon
        create table LOG (TEXT varchar(20));
        commit;
        set term ^ ;
        create procedure ADD_LOG (TEXT varchar(20)) returns (LENGTH_ integer) as begin
            insert into LOG values (:TEXT); /* it's ; inside */
            LENGTH_ = char_length(TEXT);
            suspend;
        end^
        set term ; ^
        insert into LOG values (';''^');)");
    DatabaseTransaction transaction(connection);
    for (const char* sql : {"execute procedure ADD_LOG(?)", "select LENGTH_ from ADD_LOG(?)"}) {
        DatabaseStatement call(transaction, sql);
        for (const char* text : {"four", "seventy"}) {
            call.Execute(text);
            ASSERT_TRUE(call.Fetch()) << sql;
            EXPECT_EQ(call.Integer(0), static_cast<int64_t>(strlen(text))) << sql;
            EXPECT_FALSE(call.Fetch()) << sql;
        }
    }
    transaction.Commit();
    EXPECT_EQ(Answer("select count(*) from LOG"), "5");
}

TEST_F(Database, TellsWhichErrorItWas) {
    Run("create table T (ID integer primary key); commit; insert into T values (1);");
    DatabaseTransaction transaction(connection);
    const auto errorOf = [&](const char* sql) {
        try {
            DatabaseStatement(transaction, sql).Execute();
        } catch (const DatabaseError& error) {
            return error;
        }
        return DatabaseError("", 0, 0);
    };
    EXPECT_TRUE(errorOf("insert into T values (1)").IsDuplicateKey());
    const DatabaseError unknown = errorOf("select * from NOWHERE");
    EXPECT_EQ(unknown.SqlCode, -204);
    EXPECT_FALSE(DatabaseError("a bad handle", -901, 0).IsLockConflict()) << "would be repeated in vain";
    EXPECT_NE(std::string(unknown.what()).find("NOWHERE"), std::string::npos);

    DatabaseStatement neverRun(transaction, "select ID from T");
    EXPECT_THROW(neverRun.Fetch(), DatabaseError);
    EXPECT_THROW(DatabaseConnection({"", "/nowhere/at/all.fdb", "", ""}).Connect(), DatabaseError);
    EXPECT_THROW(CreateDatabase(trial.Address()), DatabaseError) << "it must not overwrite a database";
}

TEST_F(Database, TwoConnectionsConflictAtOnceOrAfterTheirTime) {
    Run("create table T (ID integer, N integer); commit; insert into T values (1, 0);");
    DatabaseConnection other(trial.Address());
    DatabaseTransaction mine(connection);
    DatabaseStatement(mine, "update T set N = 1").Execute();

    const TransactionMode modes[] = {{Access::Write, Isolation::Snapshot, Locks::NoWait},
                                     {Access::Write, Isolation::ReadCommitted, Locks::Wait, 1}};
    for (const TransactionMode& mode : modes) {
        DatabaseTransaction theirs(other, mode);
        try {
            DatabaseStatement(theirs, "update T set N = 2").Execute();
            ADD_FAILURE() << "no conflict";
        } catch (const DatabaseError& error) {
            EXPECT_TRUE(error.IsLockConflict()) << error.what();
        }
    }
    DatabaseTransaction reader(other, {Access::Read});
    EXPECT_THROW(DatabaseStatement(reader, "insert into T values (2, 2)").Execute(), DatabaseError);
    mine.Commit();
    EXPECT_EQ(Answer("select N from T"), "1");
}

TEST_F(Database, WhatIsNotCommittedNeverHappened) {
    Run("create table T (ID integer);");
    {
        DatabaseTransaction forgotten(connection);
        DatabaseStatement(forgotten, "insert into T values (1)").Execute();
    }
    DatabaseTransaction cut(connection);
    DatabaseStatement insert(cut, "insert into T values (?)");
    insert.Execute(2);
    connection.Disconnect();
    EXPECT_FALSE(cut.IsStarted());
    insert.Execute(3);  // connects and prepares anew
    cut.Commit();
    EXPECT_EQ(Answer("select list(ID) from T"), "3");
}

TEST_F(Database, ConnectsAnewAfterTheServerDroppedIt) {
    Run("create table T (ID integer);");
    DatabaseTransaction group(connection);
    DatabaseStatement insert(group, "insert into T values (?)");
    insert.Execute(1);

    DatabaseConnection administrator(trial.Address());
    DatabaseTransaction kill(administrator);
    DatabaseStatement(kill, "delete from MON$ATTACHMENTS where MON$ATTACHMENT_ID <> current_connection")
        .Execute();
    kill.Commit();

    EXPECT_THROW(
        {
            for (int i = 0; i < 100; ++i) {
                insert.Execute(2);
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
            }
        },
        DatabaseError);
    EXPECT_FALSE(connection.IsConnected());

    // Another transaction has the connection made anew. The broken group must not go on with its second half.
    DatabaseTransaction next(connection);
    DatabaseStatement(next, "insert into T values (10)").Execute();
    next.Commit();
    EXPECT_THROW(insert.Execute(3), DatabaseError);
    EXPECT_THROW(group.Commit(), DatabaseError);
    group.Rollback();
    insert.Execute(4);
    group.Commit();
    EXPECT_TRUE(connection.IsConnected());
    EXPECT_EQ(Answer("select list(ID) from (select ID from T order by ID)"), "4,10");
}

// The client library would take the signal for itself at its first use, and close all connections on it.
TEST(DatabaseSignals, ARequestToEndLeavesTheLastWordToTheProgram) {
    static volatile sig_atomic_t asked;
    for (const int ending : {SIGINT, SIGTERM}) signal(ending, [](int) { asked = asked + 1; });
    TrialDatabase trial;
    DatabaseConnection connection(trial.Address());
    DatabaseTransaction transaction(connection);
    DatabaseStatement select(transaction, "select count(*) from RDB$DATABASE");
    for (const int ending : {SIGINT, SIGTERM}) {
        select.Execute();
        raise(ending);
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        EXPECT_TRUE(select.Fetch()) << ending;
        signal(ending, SIG_DFL);
    }
    EXPECT_EQ(asked, 2);
}
