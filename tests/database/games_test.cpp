#include "tests/database/wheel_test.h"

namespace {

class Games : public WheelTest {
protected:
    std::string Open() { return Ask("select RES_GAME_ID from SRV_OPEN_GAME('192.168.0.254')"); }
    std::string Save(const std::string& game, int state, int number = -1) {
        return Ask("select RESULT from SRV_SAVE_STATE('192.168.0.254', " + game + ", " +
                   std::to_string(state) + ", " + std::to_string(number) + ", null)");
    }
    std::string Close(const std::string& game) {
        return Ask("select RESULT from SRV_CLOSE_GAME('192.168.0.254', " + game + ")");
    }
    std::string Number(const std::string& game) {
        return Ask("select RES_WIN_NUM from C_GET_WIN_NUM(" + game + ")");
    }
    std::string LastGame() {
        return Ask(
            "select RES_GAME_ID, RES_STATE, RES_PHASE, RES_WIN_NUM from SRV_LAST_GAME('192.168.0.254')");
    }
    std::string Register(const std::string& station, const std::string& game) {
        return Ask("select RESULT from C_REG('" + station + "', " + game + ", 500, 11)");
    }
};

}  // namespace

// Stations pay the number that they read: it appears with phase 40 and stays for good.
TEST_F(Games, WinningNumberIsFinal) {
    EXPECT_EQ(LastGame(), "-|-|-|-");
    const std::string game = Open();
    for (int phase : {21, 22, 23, 24, 30}) EXPECT_EQ(Save(game, phase), "0") << phase;
    EXPECT_EQ(Save(game, 31, 17), "0");
    EXPECT_EQ(Number(game), "-1");
    EXPECT_EQ(Save(game, 40, 38), "-3");
    EXPECT_EQ(Save(game, 40, 37), "0");
    EXPECT_EQ(Save(game, 40, 17), "-3");
    EXPECT_EQ(Save(game, 22), "-3");
    EXPECT_EQ(Save(game, 81), "0");
    EXPECT_EQ(LastGame(), game + "|81|40|37");
    EXPECT_EQ(Close(game), "0");
    EXPECT_EQ(Close(game), "0");
    EXPECT_EQ(Save(game, 40, 37), "-2");
    EXPECT_EQ(Number(game), "37");
    EXPECT_EQ(Close("99"), "-1");
    EXPECT_EQ(Save("99", 21), "-1");
}

// Bets are late some seconds after phase 30 began, and in time again when the game is played again after an
// error.
TEST_F(Games, BetsAreLateOnlyAfterTheBallIsOut) {
    const std::string game = Open();
    const std::string late =
        "select iif(coalesce(GAME_P30_START, '1.1.2999') < current_timestamp - 3.0000 / 86400, 1, 0) "
        "from GAME_PHASE_DATA where GAME_ID = " +
        game;
    Save(game, 24);
    EXPECT_EQ(Ask(late), "0");
    Save(game, 30);
    Ask("update GAME_PHASE_DATA set GAME_P30_START = dateadd(-5 second to GAME_P30_START)");
    EXPECT_EQ(Ask(late), "1");
    Save(game, 66);
    Save(game, 21);
    EXPECT_EQ(Ask(late), "0");
    EXPECT_EQ(LastGame(), game + "|21|21|-1");
}

// A game that the master never finished ends without a number, so that its stations give the bets back.
TEST_F(Games, UnfinishedGamesEndWithTheNextOne) {
    const std::string decided = Open();
    Save(decided, 40, 5);
    Close(decided);
    const std::string broken = Open(), next = Open();
    EXPECT_EQ(Ask("select RES_GAME_ID, iif(RES_GAME_FINISHED is null, 0, 1), RES_GAME_WIN_NUMBER, "
                  "RES_GAME_FINISH_STRING "
                  "from LOG_GAMES(10)"),
              next + "|0|-|- / " + broken + "|1|-|Game was not finished. / " + decided + "|1|5|-");
    EXPECT_EQ(Ask("select * from C_WIN_NUM_HIST(10)"), "5|" + decided);
}

TEST_F(Games, StationTakesPartInOneGame) {
    const std::string closed = Open(), open = Open();
    const std::string registered = "select RESULT from C_IS_REG('192.168.0.7')";
    EXPECT_EQ(Ask(registered), "0");
    EXPECT_EQ(Register("192.168.0.7", closed), "-2");
    EXPECT_EQ(Register("192.168.0.7", open), "0");
    EXPECT_EQ(Register("192.168.0.7", open), "0");
    EXPECT_EQ(Register("192.168.0.7", "99"), "-1");
    EXPECT_EQ(Register("192.168.0.7", "-1"), "-3");
    EXPECT_EQ(Register("192.168.0.8", "99"), "0");  // a test without a master
    EXPECT_EQ(Ask(registered), open);

    const std::string count = "select * from SRV_C_C_IN_GAME('192.168.0.254', " + open + ")";
    EXPECT_EQ(Ask(count), "1|0");
    Ask("select RESULT from C_MONEY_IN('192.168.0.7', 1, 1001, 1, 1)");
    EXPECT_EQ(Ask(count), "1|1");
    EXPECT_EQ(Ask("select RESULT from C_UNREG('192.168.0.7', 99)"), "-2");
    EXPECT_EQ(Ask("select RESULT from C_UNREG('192.168.0.7', " + open + ")"), "0");
    EXPECT_EQ(Ask(count), "0|0");
}

TEST_F(Games, NewBetsReplaceTheOldOnes) {
    for (const char* credits : {"5", "9"})
        Ask(std::string("insert into BETS_HISTORY(GAME_ID, CLIENT_IP, X3Y4) values (1, '192.168.0.7', ") +
            credits + ")");
    EXPECT_EQ(Ask("select X3Y4 from BETS_HISTORY"), "9");
}

// The care of the database deletes log lines that 400 later days with entries have made old, and nothing
// about games and money. Nor does a clock that was years off for an evening cost more than a day.
TEST_F(Games, SurviveTheDatabaseService) {
    Open();
    Ask("select RESULT from C_MONEY_IN('192.168.0.7', 1, 1002, 1, 1)");
    Ask("execute procedure WRITE_LOG('DB', 1, 1, 'old')");
    Ask("update LOG set LOG_TIME = dateadd(-400 day to LOG_TIME)");
    Ask("update GAME_PHASE_DATA set GAME_P20_START = dateadd(-400 day to GAME_P20_START)");
    Ask("execute block as declare day_ago integer = 400; begin while (day_ago > 0) do begin "
        "day_ago = day_ago - 1; "
        "insert into LOG(LOG_ID, LOG_TIME, LOG_MESSAGE) "
        "values (next value for LOG_ID, dateadd(-:day_ago day to current_timestamp), :day_ago); end end");
    const std::string kept = "select max(LOG_MESSAGE), count(*) from LOG where LOG_MESSAGE ";
    Ask("execute procedure DB_SERVICE");
    EXPECT_EQ(Ask(kept + "<> ''"), "99|400") << "without 'old'";
    for (const char* clock : {"dateadd(2 year to current_timestamp)", "'1.1.2000'"}) {
        Ask("execute procedure WRITE_LOG('DB', 1, 1, 'wrong clock')");
        Ask(std::string("update LOG set LOG_TIME = ") + clock +
            " where LOG_ID = (select max(LOG_ID) from LOG)");
        Ask("execute procedure DB_SERVICE");
    }
    EXPECT_EQ(Ask(kept + "= 'wrong clock'"), "wrong clock|2");
    EXPECT_EQ(Ask(kept + "<> 'wrong clock'"), "99|399");
    EXPECT_EQ(Ask("select (select count(*) from GAME_PHASE_DATA), (select count(*) from MONETARY) from "
                  "RDB$DATABASE"),
              "1|1");
}

// Stations wait for it, and after years there is more to count than they have patience for.
TEST_F(Games, WaitForTheDatabaseServiceNoLongerThanItMayTake) {
    const std::string statistics = "select sum(RDB$STATISTICS) from RDB$INDICES where RDB$SYSTEM_FLAG = 0";
    Open();
    const std::string before = Ask(statistics);
    Ask("execute procedure DB_SERVICE(0)");
    EXPECT_EQ(Ask(statistics), before);
    Ask("execute procedure DB_SERVICE(60000)");
    EXPECT_NE(Ask(statistics), before);
}
