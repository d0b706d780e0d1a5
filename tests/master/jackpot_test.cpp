#include <algorithm>

#include "master/jackpot/bonus_spin.h"
#include "master/jackpot/jackpot_server_object.h"
#include "master/random_draw.h"
#include "tests/master/trial_game.h"
#include "tests/platform/trial_server.h"

namespace {

// Jackpot games come within their window, both levels never in one game, and odd settings stop nothing.
TEST(JackpotDraw, KeepsItsWindow) {
    const struct {
        const char* Name;
        int Levels;
        TJackpotLevelRules Rules;
        int Shortest, Longest;  // games from one to the next
    } cases[] = {
        {"10 to 30", 1, {1, 10, 30}, 10, 30},          {"every game", 1, {1, 1, 1}, 1, 1},
        {"min above max", 1, {1, 50, 20}, 19, 21},     {"max 0", 1, {1, 0, 0}, 1, 1},
        {"two levels every game", 2, {1, 1, 1}, 1, 4},
    };
    for (const auto& test : cases) {
        const TJackpotLevelRules rules[JACKPOT_LEVELS] = {test.Rules, test.Rules};
        TJackpotDraw draw;
        int last[JACKPOT_LEVELS + 1] = {};
        int hits = 0;
        for (int game = 1; game <= 3000; ++game) {
            const int level = DecideJackpotGame(draw, rules, test.Levels, DrawBelow);
            if (level == 0) continue;
            if (last[level] != 0) {
                EXPECT_GE(game - last[level], test.Shortest) << test.Name;
                EXPECT_LE(game - last[level], test.Longest) << test.Name;
            }
            last[level] = game;
            ++hits;
        }
        EXPECT_GT(hits, 3000 / (test.Longest + 1)) << test.Name;
    }
    const TJackpotLevelRules random[JACKPOT_LEVELS] = {{0, 1, 1}, {0, 1, 1}};
    TJackpotDraw draw;
    for (int game = 0; game < 100; ++game) EXPECT_EQ(DecideJackpotGame(draw, random, 2, DrawBelow), 0);
}

TEST(BonusSpin, StrikesUnderItsConditions) {
    std::tm monday{};
    monday.tm_wday = 1;
    monday.tm_hour = 15;
    const TBonusSpinRules good{true, 1, {50}, {0, 1}, {15}, 1000, 7};
    const struct {
        const char* Name;
        std::function<void(TBonusSpinRules&)> Change;
        int64_t Profit;
        int Multiplier;
    } cases[] = {
        {"all conditions hold", [](TBonusSpinRules&) {}, 1001, 50},
        {"off", [](TBonusSpinRules& rules) { rules.Enabled = false; }, 1001, 0},
        {"another day", [](TBonusSpinRules& rules) { rules.Days = {2}; }, 1001, 0},
        {"another hour",
         [](TBonusSpinRules& rules) {
             rules.Hours = {5, 1};
         },
         1001, 0},
        {"too little won", [](TBonusSpinRules&) {}, 1000, 0},
        {"no such condition", [](TBonusSpinRules& rules) { rules.HoldAmount = 0; }, -5, 50},
        {"no chance marked", [](TBonusSpinRules& rules) { rules.Chance = 0; }, 1001, 0},
        {"no multiplier marked", [](TBonusSpinRules& rules) { rules.Multipliers.clear(); }, 1001, 0},
    };
    for (const auto& test : cases) {
        TBonusSpinRules rules = good;
        test.Change(rules);
        EXPECT_EQ(DrawBonusSpin(
                      rules, monday, [&](int) { return test.Profit; }, DrawBelow),
                  test.Multiplier)
            << test.Name;
    }
    std::vector<int> values;
    ParseGrpValues("10:20:300:4", values);
    EXPECT_EQ(values, (std::vector<int>{10, 20, 300}));
}

class Jackpot : public TrialGame {
protected:
    void StartJackpot() {
        Start();
        StartServer();
    }
    void StartServer() {
        if (server) server->Destroy();
        server = new TJackpotServerObject;
        ASSERT_EQ(server->Init(application.get(), "JackpotServer1", brix2::LOAD_NOW), 0);
        server->Unload();  // its thread goes by the real clock; the tests make its passes themselves
    }
    ~Jackpot() override {
        if (server) server->Destroy();
    }

    TJackpotServerObject* server = nullptr;
};

// In a jackpot game the lucky number is hidden until bets are closed; the pots are those of the database.
TEST_F(Jackpot, ShowsLuckyNumberAndPots) {
    Set("JACKPOT_ENABLE", 1, "192.168.0.0");
    Set("J_GOLD_EVERY_MIN", 1, "192.168.0.0");
    Set("J_GOLD_EVERY_MAX", 1, "192.168.0.0");
    Sql("select RES_RESULT from J_ADD_TO_POT('GOLD', 123456, 789)");
    StartJackpot();
    EXPECT_EQ(server->getJackpotStatus(0), "RESET");
    ASSERT_TRUE(Reaches(22));
    server->UpdateJackpotStatus();
    EXPECT_EQ(server->getIsJackpotGame(), 1);
    EXPECT_EQ(server->getLuckyNumber(), -3);
    EXPECT_EQ(server->getValueCents(0), 123456);
    EXPECT_EQ(server->getReloadValueCents(0), 789);
    EXPECT_EQ(server->getJackpotStatus(0), "ACTIVE");
    ASSERT_TRUE(Reaches(30));
    EXPECT_EQ(server->getLuckyNumber(), game->LuckyNumber);
    ASSERT_TRUE(Reaches(21));
    EXPECT_EQ(server->getLuckyNumber(), -3) << "nobody knows yet what the new game is";

    Set("JACKPOT_ENABLE", 0, "192.168.0.0");
    ASSERT_TRUE(ReachesNext(20));
    ASSERT_TRUE(Reaches(22));
    server->UpdateJackpotStatus();
    EXPECT_EQ(server->getIsJackpotGame(), 0);
    EXPECT_EQ(server->getJackpotStatus(0), "Jackpot disabled");
}

// A master that is started anew draws another number, but the players have bet on the first.
TEST_F(Jackpot, AnInterruptedGameKeepsItsLuckyNumber) {
    for (const char* name : {"JACKPOT_ENABLE", "J_GOLD_EVERY_MIN", "J_GOLD_EVERY_MAX"})
        Set(name, 1, "192.168.0.0");
    StartJackpot();
    ASSERT_TRUE(Reaches(22));
    server->UpdateJackpotStatus();
    const int lucky = game->LuckyNumber;
    EXPECT_EQ(Sql("select LUCKY_NUMBER from GAME_PHASE_DATA")[0], lucky);
    game->LuckyNumber = static_cast<int16_t>((lucky + 1) % 37);
    Set("JACKPOT_MODE", 0, "192.168.0.0");
    StartServer();
    server->UpdateJackpotStatus();
    EXPECT_EQ(server->getIsJackpotGame(), 1);
    ASSERT_TRUE(Reaches(30));
    EXPECT_EQ(server->getLuckyNumber(), lucky);
}

// Whoever has seen the number may not bet on it, unless everybody may.
TEST_F(Jackpot, AGameThatIsPlayedAgainHasANumberThatNobodyHasSeen) {
    constexpr int SEEN = 99;  // which no draw brings
    for (const char* name : {"JACKPOT_ENABLE", "J_GOLD_EVERY_MIN", "J_GOLD_EVERY_MAX"})
        Set(name, 1, "192.168.0.0");
    StartJackpot();
    for (const bool isShownWhileOpen : {false, true}) {
        SCOPED_TRACE(isShownWhileOpen);
        Set("J_GOLD_LUCKY_WHILE_BETS_OPEN", isShownWhileOpen, "192.168.0.0");
        ASSERT_TRUE(ReachesNext(22));
        Sql("update GAME_PHASE_DATA set LUCKY_NUMBER = " + std::to_string(SEEN) +
            " where GAME_P41_START is null");
        server->UpdateJackpotStatus();
        ASSERT_TRUE(Reaches(30));
        EXPECT_EQ(server->getLuckyNumber(), SEEN);

        const int gameId = game->GameID;
        board->OpenCover(), Pass(500), board->CloseCover();
        ASSERT_TRUE(Reaches(22));
        EXPECT_EQ(game->GameID, gameId);
        server->UpdateJackpotStatus();
        EXPECT_EQ(server->getIsJackpotGame(), 1);
        EXPECT_EQ(server->getLuckyNumber(), isShownWhileOpen ? SEEN : -3);
        ASSERT_TRUE(Reaches(30));
        const int number = server->getLuckyNumber();
        EXPECT_EQ(number, Sql("select LUCKY_NUMBER from GAME_PHASE_DATA where GAME_P41_START is null")[0]);
        EXPECT_EQ(number == SEEN, isShownWhileOpen);
        ASSERT_TRUE(Reaches(20));
    }
}

// The winner may have no power by then.
TEST_F(Jackpot, IsResetByItself) {
    for (const char* name : {"JACKPOT_ENABLE", "JACKPOT_AUTO_RESET"}) Set(name, 1, "192.168.0.0");
    StartJackpot();
    ASSERT_TRUE(Reaches(22));
    Sql("select RES_RESULT from J_BET('GOLD', 'R1.Station1', 100, 1, ' 17 ', 1)");
    Sql("select RES_RESULT from J_GAMBLE('GOLD', 'R1.Station1', 2, 1, 17)");
    server->UpdateJackpotStatus();
    platform::AdvanceClock(17000);
    server->UpdateJackpotStatus();
    EXPECT_EQ(server->getJackpotStatus(0), "WIN");
    platform::AdvanceClock(1500);
    for (int pass = 0; pass < 2; ++pass) server->UpdateJackpotStatus();
    EXPECT_EQ(server->getJackpotStatus(0), "ACTIVE");
}

// His wheel's master tells it to the server of the other wheel, which knows no games of this one, and makes
// up for those that ended while there was no line.
TEST_F(Jackpot, IsWonAtAnotherWheelsServerByWhoeverHasNoPowerToAsk) {
    const TrialServer otherWheel;
    platform::DatabaseAddress shared = otherWheel.Address();
    shared.Path += ".wheel";
    database::CreateOrUpdate(shared);
    Set("JACKPOT_ENABLE", 1, "192.168.0.0");
    for (const std::string& text : {"'JACKPOT_DB_SRV', null, null, 11, null, '" + shared.Server + "'",
                                    std::string("'J_GOLD_GROUP_ID', null, null, 11, null, 'R2.'")})
        Sql("select RESULT from SET_PARAM('192.168.0.0', 'test', " + text + ")");
    Start();
    application->SetParam("DBPath", shared.Path);
    application->SetParam("DBPass", shared.Password);
    StartServer();
    platform::DatabaseConnection there(shared);
    const auto bet = [&](const char* client) {
        platform::DatabaseTransaction transaction(there);
        platform::DatabaseStatement(transaction, "execute procedure J_BET('GOLD', ?, 100, ?, ' 17 ', 1)")
            .Execute(client, game->GameID);
        transaction.Commit();
    };

    ASSERT_TRUE(Reaches(22));
    bet("R2.Station1");
    server->UpdateJackpotStatus();
    EXPECT_EQ(server->getJackpotStatus(0), "ACTIVE");
    application->SetParam("DBPath", "out of reach");
    ASSERT_TRUE(ReachesNext(22));
    bet("R2.Station2");
    ASSERT_TRUE(Reaches(40));
    Sql("update GAME_PHASE_DATA set LUCKY_NUMBER = 17, WIN_NUMBER = 17");
    server->UpdateJackpotStatus();
    EXPECT_NE(server->getJackpotStatus(0), "WIN");

    application->SetParam("DBPath", shared.Path);
    StartServer();
    server->UpdateJackpotStatus();
    EXPECT_EQ(server->getJackpotStatus(0), "WIN");
    platform::DatabaseTransaction transaction(there);
    platform::DatabaseStatement winner(transaction,
                                       "select list(CLIENT_IP) from JACKPOT_CLIENTS where STATUS = 'WIN'");
    winner.Execute();
    ASSERT_TRUE(winner.Fetch());
    EXPECT_EQ(winner.Text(0), "R2.Station1") << "the first game counts";
}

// Its server has more than one name. A bet that has won at random would be drawn once more, by today's odds.
TEST_F(Jackpot, OfThisWheelIsToldNoOutcomeThatItKnows) {
    Set("JACKPOT_ENABLE", 1, "192.168.0.0");
    Set("J_GOLD_FREQUENCY", 1, "192.168.0.0");
    for (const char* text :
         {"'JACKPOT_DB_SRV', null, null, 11, null, ''", "'J_GOLD_GROUP_ID', null, null, 11, null, 'R1.'"})
        Sql(std::string("select RESULT from SET_PARAM('192.168.0.0', 'test', ") + text + ")");
    Start();
    application->SetParam("DBServer", "localhost");
    StartServer();
    ASSERT_TRUE(Reaches(22));
    Sql("select RES_RESULT from J_BET('GOLD', 'R1.Station1', 100, " + std::to_string(game->GameID) +
        ", null, 1)");
    ASSERT_TRUE(Reaches(40));
    Set("J_GOLD_FREQUENCY", 0, "192.168.0.0");
    server->UpdateJackpotStatus();
    EXPECT_EQ(server->getJackpotStatus(0), "WIN");
}

// Settings that can't be read neither switch the jackpot off nor cost the game its draw.
TEST_F(Jackpot, WaitsForItsSettings) {
    Sql(FAILING_GET_PARAM);
    for (const char* name : {"JACKPOT_ENABLE", "J_GOLD_EVERY_MIN", "J_GOLD_EVERY_MAX"})
        Set(name, 1, "192.168.0.0");
    StartJackpot();
    ASSERT_TRUE(Reaches(22));
    server->UpdateJackpotStatus();
    SetUnreadable("JACKPOT_ENABLE");
    ASSERT_TRUE(ReachesNext(22));
    server->UpdateJackpotStatus();
    EXPECT_EQ(server->getJackpotStatus(0), "ACTIVE");
    SetUnreadable("");
    server->UpdateJackpotStatus();
    EXPECT_EQ(server->getIsJackpotGame(), 1);
}

// A station may hold a pot for long when it dies. The next pass asks again, and is in time for the next game.
TEST_F(Jackpot, SoonLeavesAPotThatAnotherHolds) {
    Set("JACKPOT_ENABLE", 2, "192.168.0.0");
    StartJackpot();
    Sql("insert into JACKPOT_QUEUE values (1, 'GOLD', 1, 0)");
    Sql("insert into JACKPOT_QUEUE values (2, 'SILVER', 1, 0)");
    platform::DatabaseTransaction other(connection);
    platform::DatabaseStatement(other, "update JACKPOT_PHASE_DATA set LAST_UPDATE = LAST_UPDATE").Execute();
    ASSERT_TRUE(Reaches(22));
    const uint32_t begin = platform::Ticks();
    server->UpdateJackpotStatus();
    EXPECT_LT(platform::Ticks() - begin, 4000u);
}

}  // namespace
