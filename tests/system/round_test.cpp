#include <gtest/gtest.h>

#include "tests/station/data/cut_line.h"
#include "tests/system/trial_casino.h"

namespace {

class Round : public testing::Test {
protected:
    ~Round() override {
        if (!HasFailure()) return;
        std::string tail = casino.master.Output();
        std::printf("--- master\n%s\n",
                    tail.substr(tail.size() - std::min<size_t>(tail.size(), 3000)).c_str());
        for (size_t i = 0; i < casino.stations.size(); ++i) {
            if (!isWrong[i] && casino.stations.size() > 1) continue;
            tail = casino.stations[i].Output();
            std::printf("--- station %zu\n%s\n", i + 1,
                        tail.substr(tail.size() - std::min<size_t>(tail.size(), 6000)).c_str());
        }
    }

    // Each stake was played, and its win paid, or it was given back: exactly once.
    void CheckStation(size_t station, const std::string& name) {
        const bool hadFailure = HasFailure();
        EXPECT_TRUE(casino.stations[station].IsRunning()) << name << ": has ended by itself";
        int64_t balance = TrialCasino::PAID_IN;
        int64_t staked = 0, won = 0;
        std::string chips = "0";  // on the numbers' fields
        for (int x = 0; x <= 24; x += 2)
            for (const int y : {1, 3, 5}) chips += " + X" + std::to_string(x) + "Y" + std::to_string(y);
        for (const auto& game : casino.Games(station)) {
            const int64_t played = game.Staked - game.Returned;
            // Bets may close while a player who has just come back is still pressing his keys.
            const auto stored =
                casino.Sql("select count(*) from BETS_HISTORY where CLIENT_IP = '" +
                           TrialCasino::Ip(station) + "' and GAME_ID = " + std::to_string(game.Id) + " and " +
                           chips + " = " + std::to_string(played));
            EXPECT_TRUE(played == 0 || (played <= TrialCasino::STAKE && stored.at(0).at(0) == 1))
                << name << ": game " << game.Id << " took " << game.Staked << " and gave back "
                << game.Returned;
            const bool isReached = game.Number < TrialCasino::FirstNumber(station) + played;
            EXPECT_EQ(game.Won, isReached ? TrialCasino::WinOf(station, game.Number) : 0)
                << name << ": win of game " << game.Id;
            EXPECT_TRUE(played == 0 || game.Number >= 0) << name << ": game " << game.Id << " has no number";
            balance += game.Won - played;
            staked += game.Staked;
            won += game.Won + game.Returned;
        }
        EXPECT_EQ(casino.Counter(station, 11), balance) << name << ": balance";
        EXPECT_EQ(casino.Counter(station, 51), TrialCasino::PAID_IN) << name << ": counter of money in";
        EXPECT_EQ(casino.Counter(station, 53), staked) << name << ": counter of bets";
        EXPECT_EQ(casino.Counter(station, 54), won) << name << ": counter of wins";
        isWrong[station] = HasFailure() && !hadFailure;
    }

    void AddStation(const std::string& name, const std::vector<std::string>& plugs) {
        casino.AddStation(plugs.empty() ? "" : plugs[0]);
        players.push_back({name + (players.size() % 2 == 0 ? ", lower half" : ", upper half"), plugs});
    }

    // Stations that have lost their power start again, until each plug was pulled.
    void PullPlugs() {
        const auto serve = [&] {
            bool isDone = true;
            for (size_t i = 0; i < players.size(); ++i) {
                auto& [name, plugs, starts] = players[i];
                if (!casino.stations[i].IsRunning()) {
                    EXPECT_EQ(casino.stations[i].CutOffBy(), SIGKILL) << name << ": has ended by itself";
                    casino.StartStation(i, starts < plugs.size() ? plugs[starts] : "");
                    ++starts;
                }
                isDone = isDone && starts > plugs.size();
            }
            return isDone;
        };
        casino.WaitFor(serve, 600);  // beside other work a game takes longer
        for (const auto& player : players)
            EXPECT_GT(player.Starts, player.Plugs.size()) << player.Name << ": a plug was never pulled";
    }

    void CheckAll() {
        std::vector<int> games;
        for (const Program& station : casino.stations) games.push_back(station.Count("@SAGameInitEnter"));
        ASSERT_TRUE(casino.Close());
        // The master doesn't wait for a station that is still starting and owes a game that it has left.
        for (size_t i = 0; i < players.size(); ++i) {
            Program& station = casino.stations[i];
            const auto isSettled = [&] {
                return station.Count("@SAGameInitEnter") > games[i] || !station.IsRunning();
            };
            ASSERT_TRUE(casino.WaitFor(isSettled, 60)) << players[i].Name;
        }
        for (size_t i = 0; i < players.size(); ++i) CheckStation(i, players[i].Name);
        EXPECT_EQ(database::CheckCredits(casino.address), std::vector<std::string>{});
    }

    struct TPlayer {
        std::string Name;
        std::vector<std::string> Plugs;  // one to each start
        size_t Starts = 1;
    };
    TrialCasino casino;
    std::vector<TPlayer> players;
    std::map<size_t, bool> isWrong;
};

// Many games on several stations: accounts, counters and stored bets agree.
TEST_F(Round, PlaysGameAfterGame) {
    constexpr int games = 5;
    for (int i = 0; i < 4; ++i) AddStation("station", {});
    const auto arePlayed = [&] {
        for (const Program& station : casino.stations)
            if (station.Count("@ClientAfterBet") < games) return false;
        return true;
    };
    ASSERT_TRUE(casino.WaitFor(arePlayed, 400));
    CheckAll();
    for (size_t i = 0; i < players.size(); ++i) {
        const auto played = static_cast<int64_t>(casino.Games(i).size());
        EXPECT_GE(played, games);
        EXPECT_EQ(casino.Counter(i, 300), played);
        const std::string stored =
            "select count(*) from BETS_HISTORY where CLIENT_IP = '" + TrialCasino::Ip(i) + "'";
        EXPECT_EQ(casino.Sql(stored).at(0).at(0), played);
    }
}

// The cable of the stations that start next.
class Cable {
public:
    explicit Cable(TrialCasino& casino)
        : ToDatabase(casino.address), ToMaster({"127.0.0.1/" + std::to_string(casino.Port()), "", "", ""}) {
        const std::string port = ToMaster.StationSide().Server.substr(sizeof "127.0.0.1");
        casino.Set("192.168.0.0", "RPC_PORT_RNG1", std::stoi(port));
        casino.stationSettings["DB_SRV"] = ToDatabase.StationSide().Server;
    }
    CutLine ToDatabase, ToMaster;
};

TEST_F(Round, AStationOnASlowLineGetsItsBetsIn) {
    Cable cable(casino);
    casino.stationSettings["KEY_AT"] = "SACloseBetsEnter";
    AddStation("station", {});
    const Program& station = casino.stations[0];
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("@ClientAfterBet") > 0; }, 120));
    for (const int delayMs : {90, 150}) {
        cable.ToDatabase.DelayAnswers(delayMs);
        const int saved = station.Count("@ClientAfterBet");
        EXPECT_TRUE(casino.WaitFor([&] { return station.Count("@ClientAfterBet") > saved + 1; }, 120));
        EXPECT_EQ(station.Count("@ClientBetsTooLate"), 0) << delayMs << " ms. " << GAME_LOST;
    }
    EXPECT_GT(station.Count("was assigned full permission"), 0);
    cable.ToDatabase.DelayAnswers(0);
    CheckAll();
}

TEST_F(Round, APlayerWhoseCableWasOutReadsThatHisBetsDidNotCount) {
    Cable cable(casino);
    AddStation("station", {});
    const Program& station = casino.stations[0];
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("@ClientAfterBet") > 0; }, 120));
    const int bets = station.Count("@bet");
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("@bet") > bets; }, 120));
    const int balls = casino.master.Count("Phase 31: ");
    for (CutLine* line : {&cable.ToDatabase, &cable.ToMaster}) line->CutAfter(0);
    ASSERT_TRUE(casino.WaitFor([&] { return casino.master.Count("Phase 31: ") > balls; }, 120));
    for (CutLine* line : {&cable.ToDatabase, &cable.ToMaster}) line->Heal();
    EXPECT_TRUE(casino.WaitFor([&] { return station.Count("@ClientBetsTooLate") > 0; }, 60));
    CheckAll();
}

// A station that is told to end does so in order, and asks whoever started it to start it again.
TEST_F(Round, EndsInOrder) {
    Program& station = casino.AddStation();
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("@ClientAfterBet") > 0; }, 120));
    station.Signal(SIGTERM);
    const auto ending = station.Wait(std::chrono::seconds(20));
    ASSERT_TRUE(ending);
    EXPECT_TRUE(WIFEXITED(*ending));
    EXPECT_EQ(WEXITSTATUS(*ending), EXIT_SUCCESS) << "whoever ends it decides about its machine";
    EXPECT_EQ(casino
                  .Sql("select count(*) from CONFIGURATION where ATTR_NAME = 'POWER_STATE' and STR_VALUE = "
                       "'APP_QUIT' and CLIENT_IP = '" +
                       TrialCasino::Ip(0) + "'")
                  .at(0)
                  .at(0),
              1);
}

// A station loses its power at every step of a round, some of them again while they come back. At every
// moment it happens to a player who wins and to one who loses.
TEST_F(Round, StationCutOffAtAnyMoment) {
    const struct {
        const char* Moment;
        std::vector<std::string> Plugs;  // one to each start
    } cases[] = {
        {"money moved in but not committed", {"before 1"}},
        {"money committed, the station hasn't heard of it", {"after 1"}},
        {"registering", {"SARegisterInGameEnter 0"}},
        {"bets open", {"SAOpenBetsEnter 0"}},
        {"chips lie on the table", {"SAOpenBetsEnter 2500"}},
        {"bets have closed", {"SACloseBetsEnter 0"}},
        {"stake moved but not committed", {"before 2"}},
        {"stake committed, the station hasn't heard of it", {"after 2"}},
        {"bets saved", {"ClientAfterBet 0"}},
        {"waiting for the number", {"ClientAfterBet 2500"}},
        {"number known", {"SACalculateWinsCreate 0"}},
        {"win moved but not committed", {"before 3"}},
        {"win committed, the station hasn't heard of it", {"after 3"}},
        {"win shown", {"SACalculateWinsExecute2 0"}},
        {"unregistering", {"SAUnregisterFromGameEnter 0"}},
        {"unregistered", {"SAUnregisterFromGameExit 0"}},
        {"stake committed, and again while the bets are recovered",
         {"after 2", "SAPrepareClientRecoverBets 0"}},
        {"stake committed, and again while the win is paid", {"after 2", "before 1"}},
        {"stake committed, and again when the win was paid", {"after 2", "after 1"}},
    };
    for (const auto& it : cases) {
        AddStation(it.Moment, it.Plugs);
        AddStation(it.Moment, it.Plugs);
    }
    PullPlugs();
    CheckAll();
}

// A master without a wheel has the games of another one, also for a station that comes back after them. It
// has played itself before, under the same ids.
TEST_F(Round, StationsOfARepetitorAreCutOffAtAnyMoment) {
    ASSERT_TRUE(casino.WaitFor([&] { return casino.master.Count("Phase 22: ") > 1; }, 120));
    casino.master.Kill();
    casino.server.Kill();
    const std::string wheelsDatabase = casino.folder / "other.fdb";
    std::filesystem::copy_file(casino.address.Path, wheelsDatabase);
    casino.server.Start();
    const int port = TrialServer::FreePort();
    casino.Set("192.168.0.254", "REPETITOR_MODE", 1);
    casino.Set("192.168.0.254", "REPETITOR_MASTER_IP", 0, "127.0.0.1");
    casino.Set("192.168.0.254", "REPETITOR_MASTER_PORT", port);

    Program::Environment settings = casino.MasterSettings();
    settings["eSRV_DB_PATH"] = wheelsDatabase;
    settings["eSRV_LOG_FILE_PATH"] = casino.folder / "other.log";
    settings["eSRV_RPC_PORT"] = std::to_string(port);
    settings["INSTALL_ROOT"] = casino.folder / "other";
    std::filesystem::create_directories(casino.folder / "other" / "Wheelhost");
    Program wheel(BUILD_DIR "/wheelhost", casino.folder / "other.out");
    wheel.Start(settings);
    casino.StartMaster();
    casino.newGame = "of the other master";

    for (const char* plug : {"", "ClientAfterBet 0", "SACalculateWinsCreate 0", "before 3"}) {
        const std::vector<std::string> plugs(*plug ? 1 : 0, plug);
        AddStation(std::string("repetitor, ") + plug, plugs);
        AddStation(std::string("repetitor, ") + plug, plugs);
    }
    PullPlugs();
    const Program& station = casino.stations[0];
    for (const bool isWheel : {false, true}) {
        const int saved = station.Count("@ClientAfterBet");
        ASSERT_TRUE(casino.WaitFor([&] { return station.Count("@ClientAfterBet") > saved; }, 120));
        (isWheel ? wheel : casino.master).Kill();
        if (isWheel) wheel.Start(settings);
        if (!isWheel) casino.StartMaster();
    }
    CheckAll();
    int64_t returned = 0;
    for (const auto& game : casino.Games(2)) returned += game.Returned;
    EXPECT_LE(returned, 2 * TrialCasino::STAKE) << "in the games that a master has left";
}

// After a power cut the master plays a game again from open bets when the ball may have been touched, or
// gives it up. Either way the saved stakes go back, also when the stations lose their power over it.
class InterruptedGame : public Round, public testing::WithParamInterface<bool> {};

TEST_P(InterruptedGame, GivesStakesBackOnce) {
    const struct {
        const char* Moment;
        std::vector<std::string> Plugs;
    } cases[] = {
        {"no power cut", {}},
        {"bets are looked for", {"SAPrepareClientRecoverBets 0"}},
        {"stake moved back but not committed", {"before 3"}},
        {"stake given back, the station hasn't heard of it", {"after 3"}},
        {"next stake moved but not committed", {"before 4"}},
        {"next stake committed, the station hasn't heard of it", {"after 4"}},
    };
    casino.HoldPlayers();
    for (const auto& it : cases) AddStation(it.Moment, it.Plugs);
    ASSERT_TRUE(casino.LetPlayersBegin());
    const auto haveAllSaved = [&] {
        for (const Program& station : casino.stations)
            if (station.Count("@ClientAfterBet") == 0) return false;
        return true;
    };
    ASSERT_TRUE(casino.WaitFor(haveAllSaved, 120));
    casino.master.Kill();
    const bool isPlayedAgain = GetParam();
    const int64_t game = casino.Sql("select max(GAME_ID) from GAME_PHASE_DATA").at(0).at(0);
    casino.Sql("update GAME_PHASE_DATA set " +
               std::string(isPlayedAgain ? "GAME_P30_START = dateadd(-1 hour to GAME_P30_START)"
                                         : "GAME_P41_START = current_timestamp") +
               " where GAME_ID = " + std::to_string(game));
    // A station looks for a lost master only every 5 s, which the new betting time can't spare.
    casino.Set("192.168.0.254", "WAIT_FOR_IN_INITSA_STATE", 8);
    casino.StartMaster();
    PullPlugs();
    CheckAll();
    // A station that comes back too late for the new bets plays the ones it had.
    int64_t returned = 0;
    for (const auto& it : casino.Games(0))
        if (it.Id == game) returned = it.Returned;
    EXPECT_EQ(returned, TrialCasino::STAKE);
}

INSTANTIATE_TEST_SUITE_P(Is, InterruptedGame, testing::Bool(), [](const auto& info) {
    return std::string(info.param ? "PlayedAgain" : "GivenUp");
});

const struct {
    const char* Moment;
    const char* Sign;  // of the first station
} ROUND_STEPS[] = {
    {"bets are open", "@bet"},
    {"bets close", "@SACloseBetsEnter"},
    {"bets are saved", "@ClientAfterBet"},
    {"the number is known", "@SACalculateWinsCreate"},
    {"the win is paid", "@SACalculateWinsExecute2"},
    {"the station unregisters", "@SAUnregister"},
};

struct TPowerCut {
    const char* Of;
    bool Master, Database;
    int Milliseconds;
    friend void PrintTo(const TPowerCut& cut, std::ostream* out) { *out << cut.Of; }
};

// The master, the database or the computer with both of them goes at every step of a round and comes back.
class Centre : public Round, public testing::WithParamInterface<TPowerCut> {};

TEST_P(Centre, CutOffAtAnyMoment) {
    const TPowerCut& cut = GetParam();
    for (int i = 0; i < 4; ++i) AddStation("station " + std::to_string(i + 1), {});
    // One that is still starting would end for want of its database.
    for (const Program& station : casino.stations)
        ASSERT_TRUE(casino.WaitFor([&] { return station.Count("Waiting communication") > 0; }, 120));
    for (const auto& step : ROUND_STEPS) {
        const int seen = casino.stations[0].Count(step.Sign);
        ASSERT_TRUE(casino.WaitFor([&] { return casino.stations[0].Count(step.Sign) > seen; }, 120))
            << step.Moment;
        if (cut.Master) casino.master.Kill();
        if (cut.Database) casino.server.Kill();
        std::this_thread::sleep_for(std::chrono::milliseconds(cut.Milliseconds));
        if (cut.Database) casino.server.Start();
        if (cut.Master) casino.StartMaster();
    }
    CheckAll();
}

INSTANTIATE_TEST_SUITE_P(Power, Centre,
                         testing::Values(TPowerCut{"Master", true, false, 0},
                                         TPowerCut{"Database", false, true, 1500},
                                         TPowerCut{"MasterComputer", true, true, 6000}),
                         [](const auto& info) { return std::string(info.param.Of); });

}  // namespace
