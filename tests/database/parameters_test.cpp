#include "tests/database/wheel_test.h"

using namespace platform;

namespace {

class Parameters : public WheelTest {
protected:
    // "null" or a value as it stands in SQL.
    std::string Set(const std::string& address, const std::string& writer, const std::string& name,
                    const std::string& number, const std::string& text) {
        return Ask("select RESULT from SET_PARAM('" + address + "', '" + writer + "', '" + name +
                   "', null, null, 11, " + number + ", " + text + ")");
    }
    std::string Get(const std::string& address, const std::string& name) {
        return Ask("select RESULT, RES_NUM_VALUE, RES_STR_VALUE from GET_PARAM('" + address + "', '" + name +
                   "', 0)");
    }
};

}  // namespace

TEST_F(Parameters, AreFoundUnderTheOwnAddressThenTheWheels) {
    Set("192.168.0.0", "Playboard 1", "GAME_TIME", "20", "'20'");
    Set("192.168.0.7", "Playboard 1", "GAME_TIME", "25", "'25'");
    EXPECT_EQ(Get("192.168.0.7", "GAME_TIME"), "0|25|25");
    EXPECT_EQ(Get("192.168.0.8", "GAME_TIME"), "0|20|20");
    EXPECT_EQ(Get("192.168.0.254", "GAME_TIME"), "0|20|20");
    EXPECT_EQ(Get("192.168.0.7", "NO_SUCH"), "-1|-|-");
}

// Some writers store texts only and others numbers only: none may take away what the other one wrote, and a
// default never replaces what somebody chose.
TEST_F(Parameters, KeepWhatAWriterLeavesOut) {
    const struct {
        const char *writer, *number, *text, *stored;
    } steps[] = {
        {"DEFAULT", "null", "'30'", "0|30|30"},
        {"DEFAULT", "60", "'60'", "0|30|30"},
        {"Playboard 7", "1000000", "null", "0|1000000|30"},
        {"Playboard 7", "null", "''", "0|1000000|"},
        {"Playboard 7", "12345678901", "'1.5'", "0|12345678901|1.5"},
    };
    for (const auto& step : steps) {
        EXPECT_EQ(Set("192.168.0.0", step.writer, "HOLD", step.number, step.text), "0");
        EXPECT_EQ(Get("192.168.0.7", "HOLD"), step.stored)
            << step.writer << " " << step.number << " " << step.text;
    }
}

TEST_F(Parameters, AreStoredUnchangedOrRefused) {
    const std::string name(40, 'N'), odd = "50 % of O'Neill's \"Größe\" \\ \xc3";
    DatabaseTransaction transaction(connection);
    DatabaseStatement set(transaction,
                          "select RESULT from SET_PARAM(?, 'Playboard 7', ?, null, null, 11, null, ?)");
    const auto result = [&](const std::string& address, const std::string& key, const std::string& value) {
        set.Execute(address, key, value);
        return set.Fetch() ? set.Integer(0) : -99;
    };
    EXPECT_EQ(result("192.168.0.0", name, odd), 0);
    EXPECT_EQ(result("192.168.0.0", "LONG", std::string(1000, 'x')), 0);
    EXPECT_EQ(result("192.168.0.0", "LONG", std::string(1001, 'y')), -1);
    EXPECT_EQ(result("192.168.0.0", name + "N", "1"), -1);
    EXPECT_EQ(result("192.168.0.0", "", "1"), -1);
    EXPECT_EQ(result("", "NAME", "1"), -1);
    EXPECT_THROW(result("192.168.0.0", "LONG", std::string(10000, 'z')), DatabaseError);
    transaction.Commit();
    EXPECT_EQ(Get("192.168.0.7", name), "0|-|" + odd);
    EXPECT_EQ(Get("192.168.0.7", "LONG"), "0|-|" + std::string(1000, 'x'));
}

// The log tells who changed what, newest first, and keeps keys and passwords to itself.
TEST_F(Parameters, LogTheirChanges) {
    Ask("delete from CONFIGURATION_LOG");
    Set("192.168.0.7", "Playboard 7", "GAME_TIME", "20", "'20'");
    Set("192.168.0.7", "Playboard 7", "GAME_TIME", "20", "'20'");
    Set("192.168.0.7", "NOCHANGELOG", "LAST_GAME", "1", "null");
    Set("192.168.0.7", "Playboard 7", "GAME_TIME", "25", "'25'");
    Set("192.168.0.0", "Playboard 7", "KEY_1_CODE", "null", "'secret'");
    Set("192.168.0.0", "Playboard 7", "EMAIL_PASSWORD", "null", "'secret'");
    Ask("delete from CONFIGURATION where ATTR_NAME like 'KEY%'");
    EXPECT_EQ(Ask("select RES_CLIENT_IP, RES_MESSAGE from LOG_PARAM_C(10)"),
              "192.168.0.0|Deleted: KEY_1_CODE, was *** / 192.168.0.0|Playboard 7 EMAIL_PASSWORD: *** / "
              "192.168.0.0|Playboard 7 KEY_1_CODE: *** / 192.168.0.7|Playboard 7 GAME_TIME: 20 -> 25 / "
              "192.168.0.7|Playboard 7 GAME_TIME: 20");
}

// Two stations start at once and bring the same default. The second can't see the row of the first.
TEST_F(Parameters, DefaultsMayArriveTwice) {
    DatabaseConnection other(wheel.Address());
    DatabaseTransaction late(other, {Access::Write, Isolation::Snapshot, Locks::NoWait, 0});
    const std::string set =
        "select RESULT from SET_PARAM('192.168.0.0', 'DEFAULT', 'NEW', 'Caption', null, 14, ";
    ::Ask(late, "select 1 from RDB$DATABASE");
    Ask(set + "1, '1')");
    EXPECT_EQ(::Ask(late, set + "1, '1')"), "0");
    late.Commit();
    EXPECT_EQ(Ask("select RES_STR_VALUE, RES_PARAM_CAPTION from GET_PARAM('192.168.0.7', 'NEW', 0)"),
              "1|Caption");
}

// A log line that is too long, cut inside a letter or written without a game is still a log line.
TEST_F(Parameters, LogTakesEverything) {
    DatabaseTransaction transaction(connection);
    DatabaseStatement write(transaction, "execute procedure WRITE_LOG(?, ?, ?, ?)");
    write.Execute("192.168.0.7", 18446744073709551615u, 4294967295u, std::string(3000, 'x') + "\xc3");
    write.Execute("192.168.0.7", 5, 1, "\xcb\x87 Gr\xc3");
    transaction.Commit();
    EXPECT_EQ(Ask("select GAME_ID, LOG_TYPE_ID, octet_length(LOG_MESSAGE) from LOG order by LOG_ID"),
              "-1|0|250 / 5|1|6");
}
