#include <gtest/gtest.h>

#include "platform/machine.h"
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
            if (!isWrong[i]) continue;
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
        for (const auto& game : casino.Games(station)) {
            const int64_t played = game.Staked - game.Returned;
            EXPECT_TRUE(played == 0 || played == TrialCasino::STAKE)
                << name << ": game " << game.Id << " took " << game.Staked << " and gave back "
                << game.Returned;
            EXPECT_EQ(game.Won, played == 0 ? 0 : TrialCasino::WIN) << name << ": win of game " << game.Id;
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

    TrialCasino casino;
    std::map<size_t, bool> isWrong;
};

// Many games on several stations: accounts, counters and stored bets agree.
TEST_F(Round, PlaysGameAfterGame) {
    constexpr int games = 5;
    constexpr size_t stations = 3;
    for (size_t i = 0; i < stations; ++i) casino.AddStation();
    ASSERT_TRUE(casino.WaitFor(
        [&] {
            for (const Program& station : casino.stations)
                if (station.Count("@SACalculateWinsExecute2") < games) return false;
            return true;
        },
        200));
    ASSERT_TRUE(casino.Close());
    for (size_t i = 0; i < stations; ++i) {
        CheckStation(i, "station " + std::to_string(i + 1));
        const auto played = casino.Games(i);
        EXPECT_GE(played.size(), static_cast<size_t>(games));
        EXPECT_EQ(casino.Counter(i, 300), static_cast<int64_t>(played.size()));
        const std::string stored =
            "select count(*), coalesce(min(X2Y6), 0) from BETS_HISTORY where CLIENT_IP = '" +
            TrialCasino::Ip(i) + "'";
        EXPECT_EQ(casino.Sql(stored).at(0).at(0), static_cast<int64_t>(played.size()));
    }
    EXPECT_EQ(database::CheckCredits(casino.address), std::vector<std::string>{});
}

// A station that is told to end does so in order, and asks whoever started it to start it again.
TEST_F(Round, EndsInOrder) {
    Program& station = casino.AddStation();
    ASSERT_TRUE(casino.WaitFor([&] { return station.Count("@ClientAfterBet") > 0; }, 60));
    station.Signal(SIGTERM);
    const auto ending = station.Wait(std::chrono::seconds(20));
    ASSERT_TRUE(ending);
    EXPECT_TRUE(WIFEXITED(*ending));
    EXPECT_EQ(WEXITSTATUS(*ending), platform::EXIT_RESTART_REQUESTED);
    EXPECT_EQ(casino
                  .Sql("select count(*) from CONFIGURATION where ATTR_NAME = 'POWER_STATE' and STR_VALUE = "
                       "'APP_QUIT' and CLIENT_IP = '" +
                       TrialCasino::Ip(0) + "'")
                  .at(0)
                  .at(0),
              1);
}

// A station loses its power at every step of a round, some of them again while they come back.
TEST_F(Round, StationCutOffAtAnyMoment) {
    const struct {
        const char* Moment;
        std::vector<std::string> Plugs;  // one to each start
    } cases[] = {
        {"bets open", {"SAOpenBetsEnter 0"}},
        {"chips lie on the table", {"SAOpenBetsEnter 2500"}},
        {"bets have closed", {"SACloseBetsEnter 0"}},
        {"stake moved but not committed", {"before 1"}},
        {"stake committed, the station hasn't heard of it", {"after 1"}},
        {"bets saved", {"ClientAfterBet 0"}},
        {"waiting for the number", {"ClientAfterBet 2500"}},
        {"number known", {"SACalculateWinsCreate 0"}},
        {"win moved but not committed", {"before 2"}},
        {"win committed, the station hasn't heard of it", {"after 2"}},
        {"win shown", {"SACalculateWinsExecute2 0"}},
        {"unregistering", {"SAUnregisterFromGameEnter 0"}},
        {"unregistered", {"SAUnregisterFromGameExit 0"}},
        {"stake committed, and again while the win is paid", {"after 1", "before 1"}},
        {"stake committed, and again when the win was paid", {"after 1", "after 1"}},
    };
    const size_t count = std::size(cases);
    for (const auto& it : cases) casino.AddStation(it.Plugs[0]);
    std::vector<size_t> starts(count, 1);
    const auto serve = [&] {
        bool isDone = true;
        for (size_t i = 0; i < count; ++i) {
            const auto& plugs = cases[i].Plugs;
            if (!casino.stations[i].IsRunning()) {
                EXPECT_EQ(casino.stations[i].CutOffBy(), SIGKILL)
                    << cases[i].Moment << ": has ended by itself";
                casino.StartStation(i, starts[i] < plugs.size() ? plugs[starts[i]] : "");
                ++starts[i];
            }
            isDone = isDone && starts[i] > plugs.size();
        }
        return isDone;
    };
    EXPECT_TRUE(casino.WaitFor(serve, 180)) << "a plug was never pulled";
    for (size_t i = 0; i < count; ++i) EXPECT_GT(starts[i], cases[i].Plugs.size()) << cases[i].Moment;
    ASSERT_TRUE(casino.Close());
    for (size_t i = 0; i < count; ++i) CheckStation(i, cases[i].Moment);
    EXPECT_EQ(database::CheckCredits(casino.address), std::vector<std::string>{});
}

const struct {
    const char* Moment;
    const char* Sign;  // of the first station
} kRoundSteps[] = {
    {"bets are open", "@bet"},
    {"bets close", "@SACloseBetsEnter"},
    {"bets are saved", "@ClientAfterBet"},
    {"the number is known", "@SACalculateWinsCreate"},
    {"the win is paid", "@SACalculateWinsExecute2"},
    {"the station unregisters", "@SAUnregister"},
};

// The master or the database goes at every step of a round and comes back.
class Centre : public Round, public testing::WithParamInterface<bool> {};

TEST_P(Centre, CutOffAtAnyMoment) {
    constexpr size_t stations = 3;
    const bool isMaster = GetParam();
    for (size_t i = 0; i < stations; ++i) casino.AddStation();
    for (const auto& step : kRoundSteps) {
        const int seen = casino.stations[0].Count(step.Sign);
        ASSERT_TRUE(casino.WaitFor([&] { return casino.stations[0].Count(step.Sign) > seen; }, 120))
            << step.Moment;
        if (isMaster) {
            casino.master.Kill();
            casino.StartMaster();
        } else {
            casino.server.Kill();
            std::this_thread::sleep_for(std::chrono::milliseconds(1500));
            casino.server.Start();
        }
    }
    ASSERT_TRUE(casino.Close());
    for (size_t i = 0; i < stations; ++i) CheckStation(i, "station " + std::to_string(i + 1));
    EXPECT_EQ(database::CheckCredits(casino.address), std::vector<std::string>{});
}

INSTANTIATE_TEST_SUITE_P(Of, Centre, testing::Bool(),
                         [](const auto& info) { return std::string(info.param ? "Master" : "Database"); });

}  // namespace
