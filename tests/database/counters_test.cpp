#include "tests/database/wheel_test.h"
#include "tests/same_day.h"

namespace {

class Counters : public WheelTest {
protected:
    void Count(const std::string& station, int counter, const std::string& amount) {
        Ask("execute procedure INC_DIGITAL_CNT('" + station + "', " + std::to_string(counter) + ", " +
            amount + ")");
    }
    std::string Value(const std::string& address, int counter) {
        return Ask("select RES_COUNTER_VALUE from GET_DIGITAL_CNT('" + address + "', " +
                   std::to_string(counter) + ")");
    }
};

}  // namespace

// Five yearly slots come round again: neither a count nor a report may see what is five years old.
TEST_F(Counters, OldYearsDontComeBack) {
    const int year =
        std::stoi(Ask("select extract(year from dateadd(10 minute to current_timestamp)) from RDB$DATABASE"));
    const int slot = year % 5 * 1000 + 1000;
    const std::string report =
        "select RES_CLIENT_CAPTION, RES_TOTAL_BETS from LOG_TOTALS_ALL(" + std::to_string(slot) + ")";
    Count("192.168.0.7", slot + 53, "100");
    EXPECT_EQ(Ask(report), "PB 7|1.00 / TOTAL|1.00");

    Ask("update DIGITAL_COUNTERS set COUNTER_YEAR = COUNTER_YEAR - 5");
    EXPECT_EQ(Value("192.168.0.7", slot + 53), "0");
    EXPECT_EQ(Ask(report), "PB 7|0.00 / TOTAL|0.00");
    Count("192.168.0.7", slot + 53, "5");
    EXPECT_EQ(Value("192.168.0.7", slot + 53), "5");
    EXPECT_EQ(Value("192.168.0.0", slot + 53), "5");
}

// The same slot is of another year then, and comes back with the right clock.
TEST_F(Counters, AClockThatIsYearsOffErasesNoTotal) {
    const int slot =
        std::stoi(Ask(
            "select mod(extract(year from dateadd(10 minute to current_timestamp)), 5) from RDB$DATABASE")) *
            1000 +
        1000;
    Count("192.168.0.7", slot + 53, "100");
    const struct {
        int YearsAhead;
        const char* Total;
    } cases[] = {{-5, "105"}, {-10, "110"}, {5, "110"}};
    for (const auto& clock : cases) {
        const std::string years = std::to_string(clock.YearsAhead);
        Ask("update DIGITAL_COUNTERS set COUNTER_YEAR = COUNTER_YEAR - (" + years + ")");
        Count("192.168.0.7", slot + 53, "5");
        Ask("update DIGITAL_COUNTERS set COUNTER_YEAR = COUNTER_YEAR + (" + years + ")");
        EXPECT_EQ(Value("192.168.0.7", slot + 53), clock.Total) << years;
        EXPECT_EQ(Value("192.168.0.0", slot + 53), clock.Total) << years;
    }
    EXPECT_EQ(Ask("select RES_TOTAL_BETS from LOG_TOTALS_ALL(" + std::to_string(slot) + ")"), "1.10 / 1.10");
}

TEST_F(Counters, WrapLikeTheStationsDo) {
    Count("192.168.0.7", 53, "9999999999999990");
    Count("192.168.0.7", 53, "9");
    EXPECT_EQ(Value("192.168.0.7", 53), "9999999999999999");
    Count("192.168.0.7", 53, "12");
    EXPECT_EQ(Value("192.168.0.7", 53), "12");
}

// Under the wheel's address stand all stations together; other addresses are not of the game. Reading creates
// nothing: a machine without lifetime counters is one whose memory was cleared.
TEST_F(Counters, WheelIsTheSumOfItsStations) {
    Count("192.168.0.7", 53, "10");
    Count("192.168.0.12", 53, "5");
    Count("192.168.0.254", 53, "1000");
    EXPECT_EQ(Value("192.168.0.0", 53), "15");
    EXPECT_EQ(Ask("select * from GET_DIGITAL_CNT('192.168.0.9', 11)"), "0|-");
    EXPECT_EQ(Ask("select count(*) from DIGITAL_COUNTERS"), "3");
    Ask("execute procedure RESET_DIGITAL_CNT(53, '192.168.0.7')");
    EXPECT_EQ(Value("192.168.0.0", 53), "5");
}

// The daily reports count what was taken back, list days without play, and show money as it is written.
TEST_F(Counters, FillTheDailyReports) {
    StayWithinOneDay();
    Count("192.168.0.7", -3, "1000");
    Count("192.168.0.12", -3, "500");
    Count("192.168.0.7", -4, "900");
    Ask("execute procedure DEC_DIGITAL_CNT('192.168.0.7', -3, 200, 1)");
    Ask("update DAY_COUNTERS set OP_DATE = OP_DATE - 2 where CLIENT_IP = '192.168.0.12'");
    const std::string daily =
        "select RES_BET, RES_WIN, RES_PROFIT, RES_PAYBACK_PERCENT from LOG_TOTALS_ALL_DAILY2('";
    EXPECT_EQ(Ask(daily + "192.168.0.%', 3, 0)"),
              "8.00|9.00|-1.00|112.50 / 0.00|0.00|0.00|0.00 / 5.00|0.00|5.00|0.00");
    EXPECT_EQ(Ask(daily + "192.168.0.12', 1, 0)"), "0.00|0.00|0.00|0.00");
    EXPECT_EQ(Ask("select RES_BET_CRE, RES_WIN_CRE from LOG_CRE_ROULETTE(3)"), "800|900 / 0|0 / 500|0");
    EXPECT_EQ(Ask("select RES_PROFIT_CRE from SRV_PROFIT('192.168.0.254', 1)"), "-100");
}
