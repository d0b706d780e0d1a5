#include "variants/master-legacy/legacy_game.h"

#include <fstream>
#include <iterator>
#include <tuple>

#include "tests/master/trial_game.h"
#include "variants/master-legacy/legacy_jackpot_server.h"

namespace {

// One game module or the other, by a switch.
class Builds : public TrialGame {
public:
    using TrialGame::board;
    using TrialGame::game;
    using TrialGame::Pass;
    using TrialGame::Phase;
    using TrialGame::Reaches;
    using TrialGame::ReachesNext;
    using TrialGame::Set;
    using TrialGame::Sql;

    ~Builds() override {
        if (jackpot) jackpot->Destroy();
    }

    void Restart() {
        Stop();
        logStart = Log().size();
        Start();
    }
    bool Logged(const std::string& text) { return Log().find(text, logStart) != std::string::npos; }
    std::string Caption(const char* name) {
        std::string caption;
        dbcon::GetParamInt(name, nullptr, nullptr, &caption, nullptr, 14);
        return caption;
    }

    // The phase that follows on the one where the wheel is now.
    int NextPhase(int seconds = 60) {
        const int phase = Phase();
        for (int i = 0; i < seconds * 10 && Phase() == phase; ++i) Pass();
        return Phase();
    }
    template <class Use>
    void Wheel(Use use) {
        board->Wheel(use);
    }
    void PutBall(TSimulatedWheel::TBall place) {
        Wheel([=](TSimulatedWheel& wheel) { wheel.PutBall(place); });
    }
    void SetMains(bool good) {
        Wheel([=](TSimulatedWheel& wheel) { wheel.SetMainPower(good); });
    }

    TJackpotServerObject& JackpotInGame() {
        if (!jackpot) {
            jackpot = IsLegacy ? new TLegacyJackpotServer : new TJackpotServerObject;
            jackpot->Init(application.get(), "JackpotServer1", brix2::LOAD_NOW);
            jackpot->Unload();  // its thread goes by the real clock, and would make a pass beside ours
        }
        Reaches(22);
        jackpot->UpdateJackpotStatus();
        Pass();
        return *jackpot;
    }

    bool IsLegacy = false;

protected:
    TRGSAObject* NewGame() override { return IsLegacy ? new TLegacyGame : new TRGSAObject; }
    int StartConsole() override {
        return IsLegacy ? dbcon::Init("192.168.0.254", "", wheel.Address().Path) : TrialGame::StartConsole();
    }

private:
    static std::string Log() {
        std::ifstream file(TrialFolder::Path() / "master.log");
        return {std::istreambuf_iterator<char>(file), {}};
    }

    size_t logStart = 0;
    TJackpotServerObject* jackpot = nullptr;
};

struct TDifference {
    const char* What;
    int (*See)(Builds& master);  // the program has just started
    int Current, Legacy;
};

const TDifference DIFFERENCES[] = {
    // Configuration
    {"BETS_OPEN_MODE is read with the configuration",
     [](Builds& master) {
         master.Reaches(20);
         master.Set("BETS_OPEN_MODE", 0);
         master.game->RefreshConfigData();
         return static_cast<int>(master.game->ConfigData.BetsOpenMode);
     },
     2, 0},
    {"its caption",
     [](Builds& master) {
         master.Reaches(20);
         return static_cast<int>(master.Caption("BETS_OPEN_MODE") == "SearchForBallBeforeOpeningBets");
     },
     0, 1},
    {"default of AUTO_RESUME_IF_BALL_FOUND_IN_EJECT",
     [](Builds& master) {
         master.Reaches(20);
         return static_cast<int>(master.game->ConfigData.AutoResumeIfBallFound);
     },
     0, 1},

    // Mains failure
    {"a shutdown delay of 0 means at once, not never",
     [](Builds& master) {
         master.Set("POWER_FAILURE_SHUTDOWN_DELAY_SEC", 0);
         master.game->RefreshConfigData();
         master.Reaches(22);
         master.SetMains(false);
         master.Reaches(40);
         master.NextPhase();
         return master.NextPhase();
     },
     21, 106},
    {"the delay is read when the power fails",
     [](Builds& master) {
         master.Reaches(22);
         master.Set("POWER_FAILURE_SHUTDOWN_DELAY_SEC", 500);
         master.SetMains(false);
         master.Reaches(103);
         master.Pass(500);
         return static_cast<int>(master.game->GamePhaseSubId > 300);
     },
     0, 1},
    {"and again when the database didn't answer",
     [](Builds& master) {
         master.Reaches(22);
         master.Set("POWER_FAILURE_SHUTDOWN_DELAY_SEC", 500);
         master.SetMains(false);
         master.Reaches(40);
         while (master.game->GameIsOpen) master.Pass(50);
         dbcon::Disconnect();
         master.Reaches(103);
         master.Pass(5000);
         return static_cast<int>(master.game->GamePhaseSubId > 300);
     },
     0, 1},
    {"a failure in a game that goes on after the start doesn't count",
     [](Builds& master) {
         master.Reaches(22);
         master.Restart();
         master.Reaches(22);
         master.SetMains(false);
         master.Reaches(40);
         return master.NextPhase();
     },
     103, 20},

    // The ball
    {"bets don't wait for the drum",
     [](Builds& master) {
         master.Reaches(21);
         master.board->RaiseDrum(SLOT_ANY, 0, 100);
         master.PutBall(TSimulatedWheel::BALL_IN_EJECT);
         master.Pass(3000);
         return master.Phase();
     },
     21, 22},
    {"the ball is taken away while bets are open",
     [](Builds& master) {
         master.Reaches(22);
         master.PutBall(TSimulatedWheel::BALL_GONE);
         return master.NextPhase();
     },
     21, 23},
    {"the ball is taken away while bets are closing",
     [](Builds& master) {
         master.Reaches(23);
         master.PutBall(TSimulatedWheel::BALL_GONE);
         return master.NextPhase();
     },
     21, 24},
    {"a ball is on the wheel while bets are closing",
     [](Builds& master) {
         master.Reaches(23);
         master.PutBall(TSimulatedWheel::BALL_ON_WHEEL);
         master.Pass(1000);
         master.PutBall(TSimulatedWheel::BALL_IN_EJECT);
         return master.Phase() == 23 ? master.NextPhase() : master.Phase();
     },
     21, 24},
    {"poll of the blow in error 61",
     [](Builds& master) {
         master.Reaches(22);
         master.game->Force(ERROR_CAN_NOT_FIND_BALL_STATE);
         master.Reaches(61);
         master.PutBall(TSimulatedWheel::BALL_GONE);
         for (int i = 0; i < 500 && master.board->GetLastBlowTime() != 5000; ++i) master.Pass(50);
         return static_cast<int>(master.game->GetCurrentState()->OnExecuteCounter);
     },
     45, 40},
    {"error 61 ends as soon as the ball is back",
     [](Builds& master) {
         master.Set("AUTO_RESUME_IF_BALL_FOUND_IN_EJECT", 1);
         master.game->RefreshConfigData();
         master.Reaches(22);
         master.game->Force(ERROR_CAN_NOT_FIND_BALL_STATE);
         master.Reaches(61);
         master.PutBall(TSimulatedWheel::BALL_IN_EJECT);
         master.Pass(12000);
         return master.Phase();
     },
     61, 22},
    {"the third error 61 calls the attendant",
     [](Builds& master) {
         master.Set("AUTO_RESUME_IF_BALL_FOUND_IN_EJECT", 1);
         master.game->RefreshConfigData();
         for (int time = 0; time < 3; ++time) {
             master.game->ContinueByAttendant();
             master.Reaches(22);
             master.game->Force(ERROR_CAN_NOT_FIND_BALL_STATE);
             master.Reaches(61);
             master.PutBall(TSimulatedWheel::BALL_IN_EJECT);
         }
         master.Pass(12000);
         return static_cast<int>(master.Logged("Press 'Continue'"));
     },
     0, 1},

    // The log
    {"blow times have no unit",
     [](Builds& master) {
         master.Reaches(30);
         return static_cast<int>(master.Logged("BlowTime is ") && !master.Logged("[ms]"));
     },
     0, 1},
    {"laps of the ball",
     [](Builds& master) {
         master.Reaches(40);
         return static_cast<int>(master.Logged(" laps on the circumference."));
     },
     0, 1},
    {"each reading that is dropped has its line",
     [](Builds& master) {
         master.Reaches(40);
         master.board->SetMotorSpeed(SLOT_ANY, 4);
         master.Reaches(22);
         return static_cast<int>(master.Logged("Dropping previous winnumber read 1...") &&
                                 master.Logged(" ...so win number check will be more accurate"));
     },
     0, 1},

    // Jackpot: level "SILVER" has money, every game of "GOLD" is a jackpot game
    {"the pot of a second level",
     [](Builds& master) { return static_cast<int>(master.JackpotInGame().getValueCents(1)); }, 700, 0},
    {"a level's own mode doesn't count",
     [](Builds& master) {
         master.Set("JACKPOT_GOLD_MODE", 0);
         master.Set("JACKPOT_ENABLE", 1, "192.168.0.0");
         return static_cast<int>(master.JackpotInGame().getIsJackpotGame());
     },
     0, 1},
    {"a jackpot game is told to the log",
     [](Builds& master) {
         master.Set("JACKPOT_ENABLE", 1, "192.168.0.0");
         master.JackpotInGame();
         return static_cast<int>(master.Logged("This is a jackpot game for GOLD"));
     },
     1, 0},
};

void PrintTo(const TDifference& difference, std::ostream* out) {
    *out << difference.What;
}

class Differences : public Builds, public testing::WithParamInterface<std::tuple<TDifference, bool>> {};

TEST_P(Differences, AreSeen) {
    const auto& [difference, isLegacy] = GetParam();
    IsLegacy = isLegacy;
    for (const char* name : {"J_GOLD_EVERY_MIN", "J_GOLD_EVERY_MAX"}) Set(name, 1, "192.168.0.0");
    Set("JACKPOT_ENABLE", 2, "192.168.0.0");
    Sql("select RES_RESULT from J_ADD_TO_POT('SILVER', 700, 0)");
    Restart();
    EXPECT_EQ(difference.See(*this), isLegacy ? difference.Legacy : difference.Current);
}

INSTANTIATE_TEST_SUITE_P(Builds, Differences,
                         testing::Combine(testing::ValuesIn(DIFFERENCES), testing::Bool()));

// Wherever the wheel is when the mains power fails: it doesn't run until the battery is empty, and goes on
// where it was when the mains come back in time.
class MainsFailure : public Builds, public testing::WithParamInterface<bool> {
protected:
    bool IsReadingNumber() { return game->GetCurrentState()->GetStateID() >= HELPER_STATE; }
    void PauseIn(int phase) {
        Reaches(phase);
        for (int i = 0; i < 20 && Phase() != 0; ++i, Pass(50)) game->GamePause();
    }
    void Collect(uint16_t command) {
        Reaches(22);
        game->SetAfterGameFinishState(command);
        Reaches(command);
    }
};

TEST_P(MainsFailure, IsHeededInEveryState) {
    IsLegacy = GetParam();
    Set("POWER_FAILURE_SHUTDOWN_DELAY_SEC", 30);
    Set("AUTO_RESUME_IF_DOOR_CLOSED", 0);
    const struct {
        const char* Name;
        std::function<void()> Reach;
        int GoesOnIn;
    } states[] = {
        {"bets are open", [&] { Reaches(22); }, 20},
        {"the number is being read",
         [&] {
             while (Reaches(31) && !IsReadingNumber()) Pass(50);
         },
         20},
        {"the game is finished", [&] { Reaches(40); }, 20},
        {"paused with open bets", [&] { PauseIn(22); }, 0},
        {"paused while the ball decides", [&] { PauseIn(31); }, 20},
        {"power save 1", [&] { Collect(102); }, 102},
        {"money collect", [&] { Collect(120); }, 120},
        {"an error", [&] { Reaches(22), board->OpenCover(), Reaches(81); }, 81},
    };
    for (const auto& state : states) {
        SCOPED_TRACE(state.Name);
        Restart();
        ASSERT_TRUE(ReachesNext(20));  // from then on both builds are initialised
        state.Reach();
        SetMains(false);
        EXPECT_TRUE(Reaches(103, 60));
        SetMains(true);
        EXPECT_TRUE(Reaches(state.GoesOnIn, 5));
        Pass(1000);
        SetMains(false);
        Pass(1000);
        game->SetAfterGameFinishState(101);  // another order doesn't save the battery
        EXPECT_TRUE(Reaches(103, 150));
        EXPECT_TRUE(Reaches(106, 40));
        SetMains(true);
        board->CloseCover();
    }
}

INSTANTIATE_TEST_SUITE_P(Builds, MainsFailure, testing::Bool());

// Games 10 to 29 of each 30 take part; a cycle that is joined late may have no jackpot game.
TEST(JackpotCycle, HasOneJackpotGame) {
    const struct {
        const char* Name;
        TJackpotLevelRules Rules;
        uint32_t First, Last;  // game ids that are played
        std::vector<uint32_t> JackpotGames;
    } cases[] = {
        {"10 to 30", {1, 10, 30}, 60, 130, {77, 107}},
        {"every game", {1, 1, 1}, 5, 8, {5, 6, 7, 8}},
        {"min not below max", {1, 30, 30}, 30, 90, {59, 89}},
        {"max 0", {1, 0, 0}, 5, 6, {5, 6}},
        {"joined late", {1, 10, 30}, 80, 89, {}},
        {"at random in the stations", {0, 1, 1}, 5, 8, {}},
    };
    for (const auto& test : cases) {
        int drawn = -1;
        std::vector<uint32_t> found;
        for (uint32_t id = test.First; id <= test.Last; ++id) {
            if (IsJackpotGame(drawn, id, test.Rules, [](int below) { return std::min(7, below - 1); }))
                found.push_back(id);
        }
        EXPECT_EQ(found, test.JackpotGames) << test.Name;
    }
}

}  // namespace
