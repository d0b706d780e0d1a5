#include <gtest/gtest.h>

#include "platform/database_statement.h"
#include "station/data/db_data_set.h"
#include "station/data/db_param.h"
#include "station/data/db_pilot.h"
#include "tests/station/data/trial_station.h"

namespace {

class DBPilotTest : public testing::Test {
protected:
    DBPilotTest() : station(wheel.Address(), 7), pilot(*new TDBPilot) {
        pilot.Init(&station, "DBPilot1", brix2::LOAD_NOW);
        data.Pilot = &pilot;
    }

    TrialWheel wheel;
    TrialStation station;
    TDBPilot& pilot;
    TDBDataSet data;
};

// A procedure runs, and meets the held row, only when its answer is fetched.
TEST_F(DBPilotTest, AParameterThatWasHeldForAMomentIsWritten) {
    pilot.dbDisconnect();  // triggers change while nobody else is connected
    ASSERT_TRUE(station.Db->SQLExecute("create sequence TRIES"));
    ASSERT_TRUE(station.Db->SQLExecute(
        "create trigger FIRST_TRY_MEETS_ANOTHER for CONFIGURATION before insert as begin "
        "if (next value for TRIES > 1) then exit; "
        "in autonomous transaction do update SCHEMA_VERSION set VERSION = VERSION; "
        "update SCHEMA_VERSION set VERSION = VERSION; end"));
    pilot.dbConnect();
    TDBParam param("X", &pilot);
    param.Read(WHEEL, 11);
    param.setNumValue("3");
    EXPECT_EQ(param.Write(), 0);
    EXPECT_EQ(station.Db->GetParamIntForIP(WHEEL, "X"), 3);
}

TEST_F(DBPilotTest, NothingIsStoredBeforeTheCommit) {
    const auto stored = [&] { return station.Db->GetParamIntForIP(WHEEL, "X"); };
    const std::string insert =
        "insert into CONFIGURATION(CLIENT_IP, ATTR_NAME, NUM_VALUE) values (?, 'X', ?)";
    EXPECT_EQ(pilot.dbConnect(), 0);
    EXPECT_EQ(pilot.dbCommitTR(), 0) << "nothing to commit";
    EXPECT_EQ(pilot.dbExecuteSQL(insert, {WHEEL, int64_t{5}}), 0);
    EXPECT_EQ(stored(), 0);
    EXPECT_EQ(pilot.dbCommitTR(), 0);
    EXPECT_EQ(stored(), 5);

    // A statement that failed must not leave a transaction behind: others would wait for its owner to commit.
    EXPECT_EQ(pilot.dbExecuteSQL("nonsense"), -1);
    EXPECT_EQ(pilot.isTransactionStarted(), 0);
    EXPECT_EQ(pilot.dbDisconnect(), 0);
    EXPECT_EQ(pilot.dbDisconnect(), -1);
    EXPECT_EQ(pilot.dbExecuteSQL(insert, {WHEEL, int64_t{6}}), -1);
}

// Both connections belong to the main thread: if one waited for the other, the station would stand still for
// ever.
TEST_F(DBPilotTest, ARowHeldByTheOtherConnectionIsAFailureAndNoWait) {
    TDBParam parameter("BILL_CURRENCY", &pilot);
    parameter.Read(WHEEL, 11);
    station.Db->StartTransaction();
    ASSERT_EQ(
        station.Db->_SetParam(WHEEL, "Playboard 7", "BILL_CURRENCY", {}, "USD", nullptr, nullptr, 11, true),
        0);
    parameter.setStringValue("GBP");
    EXPECT_EQ(parameter.Write(), -1);
    EXPECT_EQ(parameter.Modified(), 1) << "not stored, so still to be stored";
    station.Db->CommitTransaction();
    EXPECT_EQ(parameter.Write(), 0);
    EXPECT_EQ(parameter.Modified(), 0);
    EXPECT_EQ(station.Db->GetParamStrForIP(WHEEL, "BILL_CURRENCY"), "GBP");
}

TEST_F(DBPilotTest, AParameterIsEditedAndStored) {
    const struct {
        int kind;
        const char *number, *text;  // as edited
        int64_t storedNumber;
        const char* storedText;
    } cases[] = {
        {3, "0012 units", "it's new", 12, "it's new"},
        {0, "99999999999", "ignored", 99999999999, "99999999999"},
        {1, "77", "15 minutes", 15, "15 minutes"},
        {1, "77", "-3", 0, "-3"},
    };
    for (const auto& one : cases) {
        TDBParam parameter("SOMETHING", &pilot);
        parameter.ValueKind = one.kind;
        parameter.Read(station.Address, 11);
        parameter.setNumValue(one.number);
        parameter.setStringValue(one.text);
        EXPECT_EQ(parameter.Write(), 0);
        EXPECT_EQ(station.Db->GetParamIntForIP(station.Address, "SOMETHING"), one.storedNumber);
        EXPECT_EQ(station.Db->GetParamStrForIP(station.Address, "SOMETHING"), one.storedText);

        TDBParam again("SOMETHING", &pilot);
        EXPECT_EQ(again.Read(station.Address, 11), 0);
        EXPECT_EQ(again.NumValue, std::to_string(one.storedNumber));
        EXPECT_EQ(again.Read(WHEEL, 11), 0) << "stays with its first address";
        EXPECT_EQ(again.StrValue, one.storedText);
        EXPECT_EQ(again.Delete(""), 0);
    }
    EXPECT_EQ(pilot.isTransactionStarted(), 0);
}

TEST_F(DBPilotTest, WhatCouldNotBeReadIsNotOverwritten) {
    ASSERT_EQ(station.Db->_SetParam(WHEEL, "Playboard 7", "LIMIT", 500, "old", nullptr, nullptr, 11, true),
              0);
    TDBParam parameter("LIMIT", &pilot);
    parameter.Address = WHEEL;
    pilot.dbDisconnect();
    parameter.Read("", 11);
    pilot.dbConnect();
    EXPECT_EQ(parameter.Modified(), 0);
    parameter.setStringValue("new");
    EXPECT_EQ(parameter.Write(), 0);
    EXPECT_EQ(station.Db->GetParamIntForIP(WHEEL, "LIMIT"), 500);
    EXPECT_EQ(station.Db->GetParamStrForIP(WHEEL, "LIMIT"), "new");
}

TEST_F(DBPilotTest, ValuesAreShownAsTheirColumnsSay) {
    const struct {
        const char *expression, *text, *money;
    } cases[] = {
        {"cast(12.5 as numeric(18,2))", "12.5", "12.50"},
        {"cast(-7 as integer)", "-7", "-7"},
        {"iif(1 = 1, 'OK', 'FAILED')", "OK", "OK"},
        {"cast('OK ' as varchar(9))", "OK ", "OK "},
        {"timestamp '2017-07-31 09:05:03'", "2017:07:31 09:05:03", "2017:07:31 09:05:03"},
        {"date '2017-07-31'", "2017:07:31", "2017:07:31"},
        {"time '09:05:03'", " 09:05:03", " 09:05:03"},
        {"cast(null as integer)", "", ""},
    };
    for (const auto& one : cases) {
        data.SQL = std::string("select ") + one.expression + " as SHOWN from RDB$DATABASE";
        ASSERT_EQ(data.Open(), 0) << one.expression;
        const TDBField* field = data.GetFieldByName("SHOWN");
        ASSERT_NE(field, nullptr) << one.expression;
        EXPECT_EQ(field->asString(), one.text) << one.expression;
        EXPECT_EQ(field->asString(true), one.money) << one.expression;
    }
    EXPECT_EQ(AsInteger(data.GetFieldByName("SHOWN")), -1);
    EXPECT_EQ(AsInteger(data.GetFieldByName("missing")), -1);
}

TEST_F(DBPilotTest, AResultSetIsWalkedAndLimited) {
    const std::string count =
        "with recursive N as (select 1 as A from RDB$DATABASE union all select A + 1 from N "
        "where A < 120) select first ";
    const std::string rows = " X.A as COUNTED, '0' || X.A as DIGITS from N X cross join N Y";
    data.SQL = count + "3" + rows;
    ASSERT_EQ(data.Open(), 0);
    EXPECT_EQ(data.Count(), 3);
    EXPECT_EQ(data.Prev(), 0);
    EXPECT_EQ(data.Next(), 1);
    EXPECT_EQ(data.Next(), 1);
    EXPECT_EQ(data.Next(), 0);
    EXPECT_EQ(AsInteger(data.GetFieldByName("DIGITS")), AsInteger(data.GetFieldByName("COUNTED")));
    data.SQL = "nonsense";
    EXPECT_EQ(data.Open(), -1);
    EXPECT_EQ(data.Count(), 3) << "the old rows stay";
    EXPECT_EQ(pilot.isTransactionStarted(), 0);

    data.SQL = count + "12000" + rows;
    data.Open();
    EXPECT_EQ(data.Count(), 10000);
    data.MaxRows = 50;
    data.Open();
    EXPECT_EQ(data.Count(), 50);
}

}  // namespace
