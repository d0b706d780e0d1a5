#include <thread>

#include "tests/database/wheel_test.h"

using namespace platform;

namespace {

class Jackpot : public WheelTest {
protected:
    std::string Bet(const std::string& client, int cents = 10000) {
        return Ask("select RES_RESULT from J_BET('GOLD', '" + client + "', " + std::to_string(cents) + ")");
    }
    // Result and won cents. Forced: 1 hits, 2 does not, 0 is left to chance.
    std::string Gamble(const std::string& client, int forced) {
        return Ask("select RES_RESULT, RES_WIN_CENTS from J_GAMBLE('GOLD', '" + client + "', " +
                   std::to_string(forced) + ", 1)");
    }
    std::string Reset() { return Ask("select RES_RESULT from J_RESET('GOLD')"); }
    std::string Pots() {
        return Ask(
            "select RES_POT_VALUE_CENTS, RES_RELOAD_POT_VALUE_CENTS, RES_JACKPOT_STATUS from "
            "J_STATUS('GOLD')");
    }
};

}  // namespace

// A game with two winners and a loser: the share is fixed once all have drawn, paid once, and the rest stays
// in the next pot.
TEST_F(Jackpot, IsSharedByItsWinners) {
    for (const char* client : {"R1.Station1", "R1.Station2", "R1.Station3"}) EXPECT_EQ(Bet(client), "0");
    EXPECT_EQ(Pots(), "150|60|ACTIVE");
    Ask("select RES_RESULT from J_ADD_TO_POT('GOLD', 1, 0)");

    EXPECT_EQ(Gamble("R1.Station1", 1), "1|0");
    EXPECT_EQ(Gamble("R1.Station2", 1), "1|0");
    EXPECT_EQ(Bet("R1.Station4"), "-3");
    EXPECT_EQ(Gamble("R1.Station3", 2), "0|0");
    EXPECT_EQ(Gamble("R1.Station1", 2), "2|75");
    EXPECT_EQ(Reset(), "-2");
    EXPECT_EQ(Gamble("R1.Station2", 2), "2|75");
    EXPECT_EQ(Gamble("R1.Station2", 1), "-2|0");
    EXPECT_EQ(Pots(), "150|61|WIN");

    EXPECT_EQ(Reset(), "0");
    EXPECT_EQ(Pots(), "61|0|ACTIVE");
    EXPECT_EQ(Ask("select JACKPOT_ID, POT_VALUE_MONEY, DESCRIPTION from JACKPOT_PHASE_DATA where JACKPOT_ID "
                  "like 'GOLD %'"),
              "GOLD 1|1.500000|2 player(s) won 0.75 each");
    EXPECT_EQ(Ask("select CLIENT_IP, STATUS from JACKPOT_CLIENTS where JACKPOT_ID = 'GOLD 1' order by 1"),
              "R1.Station1|PAID / R1.Station2|PAID / R1.Station3|OUT");
}

// A station that never draws delays the winner by ten seconds, also when summer ends meanwhile, and its late
// hit wins nothing.
TEST_F(Jackpot, DoesntWaitForADeadStation) {
    Bet("R1.Station1");
    Bet("R1.Station2");
    EXPECT_EQ(Gamble("R1.Station1", 1), "1|0");
    Ask("update JACKPOT_PHASE_DATA set WIN_TIME = dateadd(1 hour to WIN_TIME) where JACKPOT_ID = 'GOLD'");
    EXPECT_EQ(Gamble("R1.Station1", 2), "1|0");
    Ask("update JACKPOT_PHASE_DATA set WIN_TIME = dateadd(-11 second to WIN_TIME) where JACKPOT_ID = 'GOLD'");
    EXPECT_EQ(Gamble("R1.Station1", 2), "2|100");
    EXPECT_EQ(Gamble("R1.Station2", 1), "0|0");
    EXPECT_EQ(Ask("select STATUS from JACKPOT_CLIENTS where CLIENT_IP = 'R1.Station2'"), "TIMEOUT");
}

// His station had lost its power while another one had still to draw.
TEST_F(Jackpot, KeepsTheShareOfAWinnerWhoMissesTheReset) {
    Bet("R1.Station1");
    Bet("R1.Station2");
    EXPECT_EQ(Gamble("R1.Station1", 1), "1|0");
    Ask("update JACKPOT_PHASE_DATA set WIN_TIME = dateadd(-61 second to WIN_TIME) where JACKPOT_ID = 'GOLD'");
    EXPECT_EQ(Reset(), "0");
    Bet("R1.Station2");
    EXPECT_EQ(Gamble("R1.Station1", 2), "2|100");
    EXPECT_EQ(Gamble("R1.Station1", 1), "-2|0");
}

TEST_F(Jackpot, ObeysItsSettings) {
    const auto set = [&](const char* name, int value) {
        Ask(std::string("select RESULT from SET_PARAM('192.168.0.0', 'test', 'J_GOLD_") + name +
            "', null, null, 11, " + std::to_string(value) + ", null)");
    };
    set("FREQUENCY", 1);
    set("MIN_POT", 1);
    EXPECT_EQ(Bet("R1.Station1", 1000), "0");
    Pots();
    EXPECT_EQ(Gamble("R1.Station1", 0), "0|0");  // the pot is too small
    set("MAX_POT", 2);
    EXPECT_EQ(Bet("R1.Station1", 100000), "0");
    EXPECT_EQ(Pots(),
              "200|507|ACTIVE");  // 5.05 for the pot, of which 3.05 is too much, and 2.02 for the next one
    EXPECT_EQ(Gamble("R1.Station1", 0), "2|200");
    EXPECT_EQ(Reset(), "0");
    EXPECT_EQ(Pots(), "200|307|ACTIVE");

    EXPECT_EQ(Ask("select RES_RESULT from J_ON_OFF('SILVER', 0)"), "0");
    EXPECT_EQ(Ask("select RES_RESULT from J_BET('SILVER', 'R1.Station1', 100)"), "-2");
    EXPECT_EQ(Ask("select RES_JACKPOT_STATUS from J_STATUS('SILVER')"), "OFF");
    EXPECT_EQ(Ask("select RES_RESULT from J_ADD_TO_POT('SILVER', 5, -1)"), "-1");
    EXPECT_EQ(Ask("select RES_RESULT from J_BET('BRONZE', 'R1.Station1', 100)"), "-1");
}

// All stations bet while the master asks for the pot again and again: nobody waits, and every part of a cent
// counts.
TEST_F(Jackpot, CountsEveryBetOfManyStations) {
    constexpr int STATIONS = 8, BETS = 20;
    std::vector<std::string> errors(STATIONS + 1);
    std::vector<std::thread> threads;
    const auto start = [&](int number, const std::string& sql) {
        threads.emplace_back([&, number, sql] {
            try {
                DatabaseConnection own(wheel.Address());
                for (int i = 0; i < BETS; ++i) {
                    DatabaseTransaction transaction(own,
                                                    {Access::Write, Isolation::Snapshot, Locks::NoWait, 0});
                    ::Ask(transaction, sql);
                    transaction.Commit();
                }
            } catch (const std::exception& fault) {
                errors[static_cast<size_t>(number)] = fault.what();
            }
        });
    };
    start(0, "select * from J_STATUS('GOLD')");
    for (int number = 1; number <= STATIONS; ++number)
        start(number, "select * from J_BET('GOLD', 'R1.Station" + std::to_string(number) + "', 333)");
    for (std::thread& thread : threads) thread.join();
    for (const std::string& error : errors) EXPECT_EQ(error, "");
    Pots();
    EXPECT_EQ(Ask("select POT_VALUE_MONEY from JACKPOT_PHASE_DATA where JACKPOT_ID = 'GOLD'"), "2.664000");
}
