#include <thread>

#include "tests/database/wheel_test.h"

using namespace platform;

namespace {

class Jackpot : public WheelTest {
protected:
    // Without numbers it is a bet of an older station, or one that plays for a random jackpot.
    std::string Bet(const std::string& client, int cents = 10000, const std::string& more = "") {
        return Ask("select RES_RESULT from J_BET('GOLD', '" + client + "', " + std::to_string(cents) + more +
                   ")");
    }
    std::string BetOn(const std::string& client, const std::string& numbers, int game = 1) {
        return Bet(client, 10000, ", " + std::to_string(game) + ", ' " + numbers + " ', 5");
    }
    // Result and won cents. Forced: 1 hits, 2 does not, 0 is left to chance.
    std::string Gamble(const std::string& client, int forced, const std::string& lucky = "null") {
        return Ask("select RES_RESULT, RES_WIN_CENTS from J_GAMBLE('GOLD', '" + client + "', " +
                   std::to_string(forced) + ", 1, " + lucky + ")");
    }
    std::string Reset() { return Ask("select RES_RESULT from J_RESET('GOLD')"); }
    std::string Pots() {
        return Ask(
            "select RES_POT_VALUE_CENTS, RES_RELOAD_POT_VALUE_CENTS, RES_JACKPOT_STATUS from "
            "J_STATUS('GOLD')");
    }
    void PlayAtRandom(int frequency) {
        for (const std::string& setting :
             {std::string("GROUP_ID', null, null, 11, null, 'R1.'"),
              "FREQUENCY', null, null, 11, " + std::to_string(frequency) + ", null",
              std::string("MIN_POT', null, null, 11, 2, null")})
            Ask("select RESULT from SET_PARAM('192.168.0.0', 'test', 'J_GOLD_" + setting + ")");
    }
    // A game that plays for the jackpot, and its number.
    void Play(int game, int lucky, int number) {
        const std::string id = std::to_string(game);
        Ask("update or insert into GAME_PHASE_DATA(GAME_ID, LUCKY_NUMBER, WIN_NUMBER) values (" + id + ", " +
            std::to_string(lucky) + ", " + std::to_string(number) + ")");
    }
    // Another wheel's master does that.
    void Tell(const std::string& wheel, int game, int lucky) {
        Ask("select RES_RESULT from J_TELL_OUTCOME('" + wheel + "', " + std::to_string(game) + ", " +
            std::to_string(lucky) + ")");
    }
};

}  // namespace

// The first of them who asks fixes the prizes of all, in whole credits, and the rest stays in the next pot. A
// winner without power finds his later, also when the jackpot was reset meanwhile.
TEST_F(Jackpot, IsSharedByItsWinners) {
    EXPECT_EQ(BetOn("R1.Station1", "5 17"), "0");
    EXPECT_EQ(BetOn("R1.Station2", "17"), "0");
    EXPECT_EQ(BetOn("R1.Station3", "7"), "0");
    EXPECT_EQ(BetOn("R2.Station3", "17"), "0") << "that wheel's game has no number yet";
    EXPECT_EQ(Pots(), "200|80|ACTIVE");
    Ask("select RES_RESULT from J_ADD_TO_POT('GOLD', 7, 0)");

    EXPECT_EQ(Gamble("R1.Station3", 2, "17"), "0|0");
    EXPECT_EQ(Gamble("R1.Station1", 2, "17"), "2|100");
    EXPECT_EQ(Gamble("R1.Station1", 2, "17"), "-2|0");
    EXPECT_EQ(BetOn("R1.Station4", "17", 2), "-3");
    EXPECT_EQ(Pots(), "200|87|WIN");

    EXPECT_EQ(Reset(), "0");
    EXPECT_EQ(Pots(), "87|0|ACTIVE");
    EXPECT_EQ(Ask("select JACKPOT_ID, POT_VALUE_MONEY, DESCRIPTION from JACKPOT_PHASE_DATA where JACKPOT_ID "
                  "like 'GOLD %'"),
              "GOLD 1|2.000000|2 player(s) won 1.00 each");
    EXPECT_EQ(Gamble("R1.Station2", 2, "-1"), "2|100");
    EXPECT_EQ(Ask("select CLIENT_IP, STATUS from JACKPOT_CLIENTS order by 1"),
              "R1.Station1|PAID / R1.Station2|PAID / R1.Station3|OUT / R2.Station3|IN");
    EXPECT_EQ(Gamble("R2.Station3", 2, "17"), "2|85");
}

// His pot isn't there for the winner of the next game.
TEST_F(Jackpot, IsWonByWhoeverHasNoPowerToAsk) {
    Ask("select RESULT from SET_PARAM('192.168.0.0', 'test', 'J_GOLD_GROUP_ID', null, null, 11, null, "
        "'R1.')");
    BetOn("R1.Station1", "17");
    Play(1, 17, 18);
    EXPECT_EQ(Pots(), "50|20|ACTIVE");
    BetOn("R1.Station1", "17", 2);
    Play(2, 17, 17);
    EXPECT_EQ(Pots(), "100|40|WIN");
    EXPECT_EQ(Gamble("R1.Station1", 2, "17"), "2|100");

    Reset();
    BetOn("R2.Station1", "17", 1);
    BetOn("R1.Station1", "17", 3);
    Tell("R3.", 1, 17);
    Tell("R2.", 2, 17);
    EXPECT_EQ(Pots(), "140|40|ACTIVE");
    Tell("R2.", 1, 17);
    Play(3, 17, 17);
    EXPECT_EQ(Pots(), "140|40|WIN");
    Reset();
    EXPECT_EQ(Gamble("R2.Station1", 2, "17"), "2|140");
}

// By all whose bets of that game hit. Whoever asks only after the reset has no part in the next pot.
TEST_F(Jackpot, IsWonAtRandomByAllOfOneGame) {
    PlayAtRandom(2);
    for (const char* client : {"R1.Station1", "R1.Station2", "R1.Station3"})
        Bet(client, 10000, ", 1, null, 5");
    Ask("update JACKPOT_CLIENTS set CHANCE = iif(CLIENT_IP = 'R1.Station3', 0.5, 0.4)");
    Ask("select RES_RESULT from J_ADD_TO_POT('GOLD', 50, 1000)");
    Play(1, -1, 5);
    EXPECT_EQ(Gamble("R1.Station1", 0, "-1"), "2|100");
    EXPECT_EQ(Reset(), "0");
    EXPECT_EQ(Gamble("R1.Station2", 0, "-1"), "2|100");
    EXPECT_EQ(Gamble("R1.Station3", 0, "-1"), "-2|0");
}

// Whose stations have lost their power before they could ask. That pot was too small.
TEST_F(Jackpot, IsNotWonAtRandomByBetsOfAnEarlierGame) {
    PlayAtRandom(1);
    const std::string station = "R1.Station1", neighbour = "R2.Station1";
    Bet(station, 10000, ", 1, null, 5");
    Bet(neighbour, 10000, ", 7, null, 5");
    Play(1, -1, 5);
    Tell("R2.", 7, -1);
    Bet("R1.Station2", 100000, ", 2, null, 5");
    EXPECT_EQ(Pots(), "600|240|ACTIVE");
    EXPECT_EQ(Gamble(station, 0, "-1") + " " + Gamble(neighbour, 0, "-1"), "0|0 0|0");
    Play(2, -1, 5);
    EXPECT_EQ(Pots(), "600|240|WIN");
}

// The attendant may have seen by then who wins it.
TEST_F(Jackpot, IsNotSetWhileBetsAreInPlay) {
    Ask("select RESULT from SET_PARAM('192.168.0.0', 'test', 'J_GOLD_GROUP_ID', null, null, 11, null, "
        "'R1.')");
    const auto set = [&](int cents) {
        return Ask("select RES_RESULT from J_SET_TO_VALUE('GOLD', " + std::to_string(cents) + ")");
    };
    EXPECT_EQ(set(1000), "0");
    Ask("insert into GAME_PHASE_DATA(GAME_ID, LUCKY_NUMBER) values (1, 17)");
    EXPECT_EQ(set(1000), "0");
    Ask("update GAME_PHASE_DATA set GAME_P30_START = current_timestamp");
    EXPECT_EQ(set(50000), "-2") << "no station has stored its bets yet";
    BetOn("R1.Station1", "17");
    EXPECT_EQ(set(50000), "-2");
    Play(1, 17, 18);
    EXPECT_EQ(set(2000), "0") << "the station needn't ask for that";
    BetOn("R1.Station1", "17", 2);
    Play(2, 17, 17);
    EXPECT_EQ(set(50000), "-2");
    EXPECT_EQ(Gamble("R1.Station1", 2, "17"), "2|2100");
    EXPECT_EQ(set(50000), "-2");
    Reset();
    BetOn("R2.Station1", "17", 3);
    EXPECT_EQ(set(3000), "-2");
    Tell("R2.", 3, -1);
    EXPECT_EQ(set(3000), "0") << "nobody needs to draw for a game that isn't played for the jackpot";
    BetOn("R2.Station1", "17", 4);
    EXPECT_EQ(set(3000), "-2");
    Ask("update JACKPOT_CLIENTS set LAST_UPDATE = dateadd(-3 minute to current_timestamp)");
    EXPECT_EQ(set(3000), "0");
}

TEST_F(Jackpot, GivesAVoidBetBack) {
    BetOn("R1.Station1", "17");
    BetOn("R1.Station2", "17");
    EXPECT_EQ(BetOn("R1.Station2", "18"), "0") << "bets were opened once more";
    EXPECT_EQ(Pots(), "100|40|ACTIVE");
    for (int twice = 0; twice < 2; ++twice) Ask("execute procedure J_TAKE_BACK('GOLD', 'R1.Station1', 1)");
    EXPECT_EQ(Pots(), "50|20|ACTIVE");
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
