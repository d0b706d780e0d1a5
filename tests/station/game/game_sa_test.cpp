#include <gtest/gtest.h>

#include <cstdlib>
#include <deque>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "framework/action_names.h"
#include "platform/clock.h"
#include "station/game/round/game_sa_object.h"
#include "station/game/round/round_states.h"
#include "tests/platform/trial_database.h"
#include "tests/station/game/idle_modules.h"
#include "tests/station/game/trial_game.h"

namespace {

constexpr int GAME = 20;
constexpr int UNKNOWN = -4;  // the database didn't answer

// What the round sees of the master.
struct TMasterState {
    bool Connected = true;
    int Game = GAME;
    int16_t Phase = 22;
    int16_t SubId = 0;
    int16_t Number = -1;
};

class TMasterView : public TRoundMaster {
public:
    explicit TMasterView(const TMasterState& state) : state(state) {}
    bool IsConnected() override { return state.Connected; }
    int GameID() override { return state.Game; }
    int16_t GamePhase() override { return state.Phase; }
    int16_t GamePhaseSubId() override { return state.SubId; }
    int16_t GameWinNumber() override { return state.Number; }
    void SetPollTime(uint32_t) override {}

private:
    const TMasterState& state;
};

// Tells what was asked of it, in one line.
class TToldClient : public IdleGameClient {
public:
    std::string Told;
    int Recovered = 0, Restored = 0, Won = 0, Registration = 0, Unregistration = 0;
    bool HasChipsOnBoard = false;
    bool LosesConnection = false;  // while it pays, and finds a new one

    TToldClient() { RegGameId = GAME; }
    int PrepareForBets() override { return !HasChipsOnBoard; }
    int SaveBets() override { return Tell("save", 0); }
    int RecoverBets() override { return Tell("recover", Recovered); }
    int RestoreBetsCredit(bool keep) override { return Tell(keep ? "restore+keep" : "restore", Restored); }
    int CalculateWins(int number) override {
        if (LosesConnection) ++pApplication->FindModule<TGameDBSrv>("GameDBSrv1")->ConnectionsMade;
        return Tell("win" + std::to_string(number), Won);
    }
    int RegisterClient(long) override { return Tell("register", Registration); }
    int UnregisterClient(long) override { return Tell("unregister", Unregistration); }
    int PlaceBetsAgain() override { return Tell("repeat", 1); }

private:
    int Tell(const std::string& what, int answer) {
        Told += (Told.empty() ? "" : " ") + what;
        return answer;
    }
};

class TToldDatabase : public TTrialDatabase {
public:
    int RegisteredIn = 0, Number = -1, WonBefore = 0;
    bool Connected = true;
    std::function<void()> AfterNumberWasRead = [] {};

    int IsClientInGame(const std::string&) override { return RegisteredIn; }
    int GetWinNumberForGame(int64_t) override {
        const int number = Number;
        AfterNumberWasRead();
        return number;
    }
    int GetWinCreditForGame(const std::string&, int64_t) override { return WonBefore; }
    bool isConnected() override { return Connected; }
    int DBConnect(const std::string&, const std::string&, const std::string&, const std::string&) override {
        return Connected ? 0 : -4;
    }
};

class GameRound : public testing::Test {
protected:
    GameRound() {
        platform::TakeOverClock();
        application.SetParam("ClientIP", TRIAL_STATION);
        application.SetParam("IS_DOUBLE_ZERO", 1);
        client.Init(&application, "GameClient1", nullptr);
        database.Init(&application, "GameDBSrv1", nullptr);
        texts.Init(&application, "LangMessages1", nullptr);
        texts.AddDescriptor(DEFAULT_LANGUAGE, "English");
        texts.GetDescriptor(DEFAULT_LANGUAGE)->AddLangMessage(20, 0, "New game");
        texts.GetDescriptor(DEFAULT_LANGUAGE)->AddLangMessage(22, 0, "Place your bets");
        round.Init(&application, "GameSA1", brix2::LOAD_NOW);
    }
    ~GameRound() override { platform::ReleaseClock(); }

public:
    void OnTold() { ++timesTold; }
    void OnRecovery(const std::string&, intptr_t game, intptr_t) { recoveredGame = game; }

protected:
    int State() { return round.GetCurrentState()->GetStateID(); }
    void Poll() {
        platform::AdvanceClock(301);
        application.Poll();
        round.Poll();
        if (states.empty() || states.back() != State()) states.push_back(State());
    }
    // Polls until the state is reached; the client's doings since then are told afresh.
    bool Reach(int state, int polls = 40) {
        while (State() != state && polls-- > 0) Poll();
        return State() == state;
    }
    void Polls(int count) {
        while (count-- > 0) Poll();
    }

    TTrialApplication application;
    TMasterState master;
    TToldClient client;
    TToldDatabase database;
    TLangMessages texts;
    TGameSAObject round{std::make_unique<TMasterView>(master)};
    std::vector<int> states;
    int timesTold = 0;
    intptr_t recoveredGame = -1;
};

// A whole game, as the master leads it.
TEST_F(GameRound, FollowsTheMasterThroughAGame) {
    master.Phase = 10;
    Polls(3);
    EXPECT_EQ(State(), 1) << "the master is still starting";
    master.Phase = 22;
    for (const int joining : {1, 2, 4}) {
        ASSERT_TRUE(Reach(joining));
        EXPECT_EQ(round.GetGamePhaseDescription(22), "New game") << "the station would refuse a bet";
    }
    ASSERT_TRUE(Reach(5));
    EXPECT_EQ(round.GetGamePhaseDescription(22), "Place your bets");
    master.Phase = 30;
    ASSERT_TRUE(Reach(6));
    Polls(4);
    EXPECT_EQ(State(), 6) << "there is no number yet";
    master.Number = 17;
    ASSERT_TRUE(Reach(3));
    EXPECT_EQ(client.Told, "register save win17 unregister");
    EXPECT_EQ(states, (std::vector<int>{1, 2, 1000, 2, 3, 4, 5, 6, 7, 8, 9, 3}));
}

// Whoever saw nothing on the table could cash out the rest, and the stake would come back to the next one.
TEST_F(GameRound, PutsAStoredStakeOnTheTableBeforeTheMasterAnswers) {
    master = {false, GAME, 71};
    database.Now.StoredBets[GAME] = {{{12, 3}, 50}};
    database.Unreachable = true;
    Polls(10);
    EXPECT_EQ(client.Told, "");
    database.Unreachable = false;
    Polls(20);
    EXPECT_EQ(client.Told, "recover");
    EXPECT_EQ(State(), 1);
}

// What a station does that finds itself in a game: each stake is played, paid or given back exactly once.
TEST_F(GameRound, SettlesAnInterruptedGame) {
    enum EMaster { SAME_GAME_OPEN, SAME_GAME_CLOSED, NEXT_GAME };
    const struct {
        const char* Case;
        int RegisteredIn;
        EMaster Master;
        int Number, WonBefore, Recovered, Restored;
        const char* Told;
        int Next;
    } cases[] = {
        {"in no game", 0, NEXT_GAME, -1, 0, 0, 0, "", 3},
        {"bets are still open", GAME, SAME_GAME_OPEN, -1, 0, 0, 0, "restore+keep", 5},
        {"the ball runs", GAME, SAME_GAME_CLOSED, -1, 0, 0, 0, "recover", 6},
        {"the ball runs, nothing was bet", GAME, SAME_GAME_CLOSED, -1, 0, 1, 0, "recover", 6},
        {"given up by the master", GAME, NEXT_GAME, -1, 0, 0, 0, "restore", 9},
        {"given up, but paid before", GAME, NEXT_GAME, -1, 36, 0, 0, "", 9},
        {"ended without the station", GAME, NEXT_GAME, 37, 0, 0, 0, "recover", 7},
        {"ended, nothing was bet", GAME, NEXT_GAME, 5, 0, 1, 0, "recover", 9},
        {"ended and paid", GAME, NEXT_GAME, 5, 36, 0, 0, "", 9},
        // Not knowing is no answer: the station stays until it knows.
        {"registration unknown", UNKNOWN, NEXT_GAME, 5, 0, 0, 0, "", 2},
        {"number unknown", GAME, NEXT_GAME, UNKNOWN, 0, 0, 0, "", 2},
        {"paid or not is unknown", GAME, NEXT_GAME, 5, UNKNOWN, 0, 0, "", 2},
        {"stored bets unknown", GAME, NEXT_GAME, 5, 0, UNKNOWN, 0, "recover", 2},
        {"stake not given back", GAME, NEXT_GAME, -1, 0, 0, UNKNOWN, "restore", 2},
    };
    for (const auto& it : cases) {
        SCOPED_TRACE(it.Case);
        master = {};
        round.SetNext(new TStatePrepareClient(round));
        Polls(3);
        client.Told.clear();
        database.RegisteredIn = it.RegisteredIn;
        database.Number = it.Number;
        database.WonBefore = it.WonBefore;
        client.Recovered = it.Recovered;
        client.Restored = it.Restored;
        master.Game = it.Master == NEXT_GAME ? GAME + 1 : GAME;
        master.Phase = it.Master == SAME_GAME_OPEN ? 22 : 30;
        ASSERT_TRUE(Reach(2));
        Poll();  // decides
        EXPECT_EQ(client.Told, it.Told);
        Poll();
        EXPECT_EQ(State(), it.Next);
    }
}

// After a cut across the close of bets the database knows whether they count.
TEST_F(GameRound, TellsThePlayerWhoseBetsDidNotCount) {
    enum EStored { STORED, MISSING };
    const TMasterState ballRuns{true, GAME, 30}, open{true, GAME, 22}, next{true, GAME + 1, 22};
    const struct {
        const char* Case;
        bool HasChips;
        EStored Bets;
        int RegisteredIn;
        TMasterState Master;
        int Number;
        bool IsTold;
    } cases[] = {
        {"the ball runs, chips were not stored", true, MISSING, GAME, ballRuns, -1, true},
        {"the ball runs, they were stored", true, STORED, GAME, ballRuns, -1, false},
        {"the ball runs, no chips", false, MISSING, GAME, ballRuns, -1, false},
        {"ended, chips were not stored", true, MISSING, GAME, next, 5, true},
        {"ended, they were stored", true, STORED, GAME, next, 5, false},
        {"given up, chips were not stored", true, MISSING, GAME, next, -1, true},
        {"given up, the stake comes back after a restart", false, STORED, GAME, next, -1, true},
        {"given up, nothing was bet", false, MISSING, GAME, next, -1, false},
        {"played again, the chips are placed anew", true, MISSING, GAME, open, -1, false},
        {"another error covers the text and may end with open bets",
         true,
         MISSING,
         GAME,
         {true, GAME, 81},
         -1,
         false},
        {"the station has left the game", true, MISSING, 0, next, -1, true},
    };
    application.AddActionListener(Action::ClientBetsTooLate, this, &GameRound::OnTold);
    for (const auto& it : cases) {
        SCOPED_TRACE(it.Case);
        master = it.Master;
        database.RegisteredIn = it.RegisteredIn;
        database.Number = it.Number;
        client.HasChipsOnBoard = it.HasChips;
        client.Recovered = client.Restored = it.Bets == MISSING;
        round.SetNext(new TStatePrepareClient(round));
        Polls(3);
        timesTold = 0;
        ASSERT_TRUE(Reach(2));
        Polls(2);
        EXPECT_EQ(timesTold, it.IsTold);
    }
}

TEST_F(GameRound, TellsOfLostBetsThoughAnotherErrorEndsAsTheyAreLookedFor) {
    application.AddActionListener(Action::ClientBetsTooLate, this, &GameRound::OnTold);
    database.RegisteredIn = GAME;
    client.HasChipsOnBoard = true;
    client.Recovered = 1;
    master.Phase = 81;
    for (int polls = 40; client.Told.empty() && polls > 0; --polls) Poll();
    master.Phase = 31;
    ASSERT_TRUE(Reach(6));
    EXPECT_EQ(timesTold, 1);
}

// A master that doesn't know its game yet may go on with the same ball.
TEST_F(GameRound, KeepsTheStakeUntilTheMasterTellsItsGame) {
    database.RegisteredIn = GAME;
    const TMasterState unknown[] = {{true, 0, 10}, {true, 0, 52}, {true, GAME, 10}, {false, GAME + 1, 71}};
    for (const TMasterState& state : unknown) {
        SCOPED_TRACE(state.Phase);
        master = state;
        client.Told.clear();
        round.SetNext(new TStatePrepareClient(round));
        Polls(30);
        EXPECT_EQ(client.Told, "");
        master = {true, GAME, 30};
        ASSERT_TRUE(Reach(6));
        EXPECT_EQ(client.Told, "recover");
    }
}

TEST_F(GameRound, TellsOfARecoveryOnlyWhoHasBet) {
    application.AddActionListener(Action::SAPrepareClientRecoverBets, this, &GameRound::OnRecovery);
    database.RegisteredIn = GAME;
    master.Phase = 30;
    enum { NOTHING, STORED, ON_BOARD };
    for (const int bet : {NOTHING, STORED, ON_BOARD}) {
        database.Now.StoredBets.clear();
        if (bet == STORED) database.Now.StoredBets[GAME] = {{{12, 3}, 50}};
        client.HasChipsOnBoard = bet == ON_BOARD;
        round.SetNext(new TStatePrepareClient(round));
        Polls(15);
        EXPECT_EQ(recoveredGame, bet == NOTHING ? 0 : GAME) << bet;
    }
}

// The game gets its number and the next one opens while the station waits for the database's answer.
TEST_F(GameRound, DoesNotGiveBackAStakeThatWasPlayedMeanwhile) {
    database.RegisteredIn = GAME;
    master.Phase = 31;
    database.AfterNumberWasRead = [this] { master = {true, GAME + 1, 21}, database.Number = 5; };
    ASSERT_TRUE(Reach(9, 80));
    EXPECT_EQ(client.Told, "recover recover win5 unregister");
}

TEST_F(GameRound, TakesUpTheRecoveryWhenTheDatabaseAnswersAgain) {
    application.AddActionListener(Action::SAPrepareClientRecoverBets, this, &GameRound::OnTold);
    database.RegisteredIn = UNKNOWN;
    ASSERT_TRUE(Reach(2));
    Polls(30);
    EXPECT_EQ(State(), 2);
    EXPECT_EQ(client.Told, "");
    database.RegisteredIn = GAME;
    database.Number = UNKNOWN;
    Polls(30);
    EXPECT_EQ(timesTold, 1) << "the player reads it once";
    database.Number = 5;
    master.Game = GAME + 1;
    client.Won = 36;
    ASSERT_TRUE(Reach(3));
    EXPECT_EQ(client.Told, "recover win5 unregister");
}

// There will be no number yet: it came back in a pause, or while the mains were away for a moment.
TEST_F(GameRound, NoticesThatBetsAreOpenAgain) {
    const struct {
        const char* Case;
        int16_t Before, After;
        int State;
        const char* Told;
    } cases[] = {
        {"pause, then bets are open", 0, 22, 5, "restore+keep repeat"},
        {"pause, then the ball runs", 0, 31, 6, "recover"},
        {"closed, then open again", 30, 22, 5, "recover restore+keep repeat"},
        {"closed, then the ball is searched for", 30, 21, 5, "recover restore+keep repeat"},
        {"closed, then too late to begin anew", 30, 23, 6, "recover"},
    };
    database.RegisteredIn = GAME;
    for (const auto& it : cases) {
        SCOPED_TRACE(it.Case);
        master.Phase = it.Before;
        client.Told.clear();
        round.SetNext(new TStatePrepareClient(round));
        Polls(20);
        master.Phase = it.After;
        Polls(30);
        EXPECT_EQ(State(), it.State);
        EXPECT_EQ(client.Told, it.Told);
    }
}

// Which state a trouble leads to while bets are open, and where the station goes on once it's over.
TEST_F(GameRound, LeavesEachErrorByItsOwnWay) {
    const struct {
        const char* Case;
        TMasterState Trouble;
        int State, Afterwards;
    } cases[] = {
        {"pause", {true, GAME, 0, 0, -1}, 200, 5},
        {"ball lost", {true, GAME, 88, 0, -1}, 201, 2},
        {"master repairs the database", {true, GAME, 52, 0, -1}, 205, 2},
        {"link lost", {false, GAME, 71, 0, -1}, 208, 1},
        {"another game", {true, GAME + 1, 22, 0, -1}, 204, 1},
    };
    for (const auto& it : cases) {
        SCOPED_TRACE(it.Case);
        master = {};
        ASSERT_TRUE(Reach(5));
        master = it.Trouble;
        Polls(2);
        EXPECT_EQ(State(), it.State);
        if (it.State != 204) {
            Polls(7);
            EXPECT_EQ(State(), it.State) << "the trouble isn't over";
        }
        master = {};
        states.clear();
        ASSERT_TRUE(Reach(it.Afterwards, 8));
    }
}

TEST_F(GameRound, KeepsTheDatabaseClosedUntilItAnswers) {
    ASSERT_TRUE(Reach(5));
    master.Phase = 51;
    ASSERT_TRUE(Reach(205));
    master.Phase = 22;
    database.Connected = false;
    Polls(20);
    EXPECT_EQ(State(), 205);
    database.Connected = true;
    EXPECT_TRUE(Reach(2));
}

// A win that can't be paid ends the station's play, and the restart finds the game where it was.
TEST_F(GameRound, TiltsWithoutLeavingTheGame) {
    const struct {
        const char* Case;
        int16_t Number;
        int Won;
        bool DatabaseAnswers;
        int State;
        const char* Told;
        bool LosesConnection = false;
    } cases[] = {
        {"no such number", 38, 0, true, 206, ""},
        {"payment refused", 5, -36, true, 207, "win5"},
        {"database lost", 5, -36, false, 2, "win5"},
        {"database lost and back at once", 5, -36, true, 2, "win5", true},
        {"the stored bets can't be read", 5, STORED_BETS_UNKNOWN, true, 2, "win5"},
    };
    for (const auto& it : cases) {
        SCOPED_TRACE(it.Case);
        round.SetNext(new TStateCalculateWins(round, it.Number));
        client.Told.clear();
        client.Won = it.Won;
        client.LosesConnection = it.LosesConnection;
        database.Connected = it.DatabaseAnswers;
        EXPECT_TRUE(Reach(it.State));
        Polls(3);
        EXPECT_EQ(client.Told, it.Told);
    }
}

TEST_F(GameRound, GivesUpARegistrationThatKeepsFailingUntilTheNextGame) {
    client.Registration = -3;
    ASSERT_TRUE(Reach(202));
    EXPECT_EQ(client.Told, "register register register register");
    Polls(20);
    EXPECT_EQ(State(), 202) << "the database knows of no game";

    client.Registration = 0;
    master.Game = GAME + 1;
    ASSERT_TRUE(Reach(5));
    EXPECT_EQ(round.RegisteredGameID, GAME + 1);
}

// The database went while the station left its game, and was back before anybody asked it.
TEST_F(GameRound, LeavesTheGameAfterTheDatabaseWasAway) {
    client.Unregistration = UNKNOWN;
    database.Connected = false;
    database.RegisteredIn = round.RegisteredGameID = GAME;
    round.SetNext(new TStateUnregisterFromGame(round));
    ASSERT_TRUE(Reach(9));
    Polls(3);
    database.Connected = true;
    ASSERT_TRUE(Reach(203));
    client.Unregistration = 0;
    EXPECT_TRUE(Reach(3));
}

TEST_F(GameRound, SettlesTheGameThatItsTwinLeftBehindBeforeLeavingIt) {
    client.Unregistration = database.RegisteredIn = UNKNOWN;
    round.RegisteredGameID = GAME;
    round.SetNext(new TStateUnregisterFromGame(round));
    ASSERT_TRUE(Reach(203));
    client.Told.clear();
    client.Unregistration = 0;
    database.RegisteredIn = client.RegGameId = GAME + 2;
    database.Number = 5;
    master.Game = GAME + 3;
    ASSERT_TRUE(Reach(3));
    EXPECT_EQ(client.Told, "recover win5 unregister");
}

TEST_F(GameRound, RegistersAgainAfterTheDatabaseWasAway) {
    ASSERT_TRUE(Reach(4));
    client.Registration = -3;
    database.RegisteredIn = UNKNOWN;
    round.SetNext(new TStateRegisterInGame(round));
    ASSERT_TRUE(Reach(202));
    Polls(10);
    EXPECT_EQ(State(), 202);
    database.RegisteredIn = client.Registration = 0;
    EXPECT_TRUE(Reach(5));
}

TEST_F(GameRound, FollowsThePowerCommandsBetweenGames) {
    const struct {
        int16_t Phase;
        int State;
    } cases[] = {{102, 103}, {103, 104}, {110, 105}, {120, 106}, {121, 106}};
    application.SetParam("POWER_STATE", "POWER_ON");
    for (const auto& it : cases) {
        SCOPED_TRACE(it.Phase);
        master.Phase = 30;
        ASSERT_TRUE(Reach(3));
        master.Phase = it.Phase;
        EXPECT_TRUE(Reach(it.State, 3));
        Polls(5);
        EXPECT_EQ(State(), it.State);
        master.Phase = 20;
        EXPECT_TRUE(Reach(3, 3));
        EXPECT_EQ(application.GetParam("POWER_STATE")->AsString(), "POWER_ON") << "a cut is told to the host";
    }
    master.Phase = 107;
    Polls(3);
    EXPECT_EQ(State(), 3) << "the master switches the power itself";
}

// It ends again and again, else: the master shows it longer than a station needs to start.
TEST_F(GameRound, TakesNoOrderThatIsOlderThanItself) {
    master.Phase = 101;
    ASSERT_TRUE(Reach(3));
    Polls(10);
    EXPECT_EQ(State(), 3);
    master.Phase = 30;
    Polls(3);
    master.Phase = 101;
    EXPECT_TRUE(Reach(102, 5));
}

struct TStoppedGame {
    const char* Case;
    std::vector<TMasterState> Before;  // while the station still plays
    int State;                         // in which it finds the order
    int16_t Order;
    int Next;
    const char* Told;  // what it had done for its game by then
    int Registration = 0;
    friend void PrintTo(const TStoppedGame& game, std::ostream* out) { *out << game.Case; }
};

class StoppedGame : public GameRound, public testing::WithParamInterface<TStoppedGame> {};

// The master leaves a game that stands still: nobody will play it now.
TEST_P(StoppedGame, IsNoReasonToStayOn) {
    const TStoppedGame& it = GetParam();
    database.RegisteredIn = it.Registration;
    for (const TMasterState& state : it.Before) {
        master = state;
        Polls(20);
    }
    ASSERT_EQ(State(), it.State);
    master.Phase = it.Order;
    master.Connected = true;
    Polls(60);
    EXPECT_EQ(State(), it.Next);
    EXPECT_EQ(client.Told, it.Told);
}

const TMasterState OPEN{}, PAUSED{true, GAME, 0}, CLOSED{true, GAME, 30}, NO_GAME{true, 0, 52};
INSTANTIATE_TEST_SUITE_P(
    Each, StoppedGame,
    testing::Values(TStoppedGame{"bets are open", {OPEN}, 5, 106, 100, "register"},
                    TStoppedGame{"paused", {OPEN, PAUSED}, 200, 106, 100, "register"},
                    TStoppedGame{"an error", {OPEN, {true, GAME, 88}}, 201, 106, 100, "register"},
                    TStoppedGame{"the database is away", {OPEN, {true, GAME, 53}}, 205, 106, 100, "register"},
                    TStoppedGame{"the link was away", {OPEN, {false, GAME, 71}}, 208, 106, 100, "register"},
                    TStoppedGame{"no number yet", {OPEN, CLOSED}, 6, 106, 100, "register save"},
                    TStoppedGame{"the number is known",
                                 {OPEN, CLOSED, {true, GAME, 0, 0, 5}},
                                 200,
                                 106,
                                 100,
                                 "register save win5 unregister"},
                    TStoppedGame{"its end was missed",
                                 {OPEN, CLOSED, {true, GAME + 1, 0}},
                                 200,
                                 106,
                                 100,
                                 "restore+keep repeat save restore unregister",
                                 GAME},
                    TStoppedGame{"the master has no game", {NO_GAME}, 1, 106, 100, ""},
                    TStoppedGame{"no answer about the last game", {OPEN}, 2, 106, 100, "", UNKNOWN},
                    TStoppedGame{"the last game stands", {{true, GAME, 103}}, 104, 106, 100, "", GAME},
                    TStoppedGame{"the mains fail in a pause", {OPEN, PAUSED}, 200, 103, 104, "register"},
                    TStoppedGame{"the wheel restarts", {OPEN, PAUSED}, 200, 100, 200, "register"}));

// By the time that a cabinet has restarted the master would already play this game without it.
TEST_F(GameRound, PlaysTheStoppedGameBeforeItRestartsWithTheWheel) {
    ASSERT_TRUE(Reach(5));
    for (const TMasterState& state :
         {PAUSED, TMasterState{true, GAME, 100}, {false, GAME, 71}, {true, 0, 10}, OPEN, CLOSED}) {
        master = state;
        database.RegisteredIn = GAME;
        Polls(20);
    }
    EXPECT_EQ(State(), 6);
    master.Number = 5;
    EXPECT_TRUE(Reach(101));
    EXPECT_EQ(client.Told, "register restore+keep repeat save win5 unregister");
}

// The log says that a restart of the roulette may help.
TEST_F(GameRound, ATiltEndsWithTheWheelsRestart) {
    ASSERT_TRUE(Reach(5));
    round.SetNext(new TStateCalculateWins(round, 38));
    ASSERT_TRUE(Reach(206));
    master.Phase = 100;
    EXPECT_TRUE(Reach(101, 5));
}

struct TPowerOrder {
    int16_t Phase;
    int State;
    const char* Script;
    bool IsInstalled;
};

class PowerOrder : public GameRound, public testing::WithParamInterface<TPowerOrder> {};

// A machine without scripts, or with one that does nothing, must not stand still for good.
TEST_P(PowerOrder, EndsTheStationAlsoWithoutItsScript) {
    namespace fs = std::filesystem;
    const fs::path root = TrialFolder::Path() / "installed";
    const fs::path script = root / "usr/local/bin" / GetParam().Script;
    fs::create_directories(script.parent_path());
    if (GetParam().IsInstalled) {
        std::ofstream(script) << "#!/bin/sh\n";
        fs::permissions(script, fs::perms::owner_all);
    }
    setenv("INSTALL_ROOT", root.c_str(), 1);
    const auto endsWithin = [&](int polls) {
        while (polls-- > 0) {
            Poll();
            while (application.ProcessNextEvent() == 1)
                if (application.LastEvent.type == SDL_KEYDOWN) return true;
        }
        return false;
    };
    master.Phase = 30;
    ASSERT_TRUE(Reach(3));
    master.Phase = GetParam().Phase;
    EXPECT_TRUE(Reach(GetParam().State));
    EXPECT_EQ(endsWithin(10), !GetParam().IsInstalled);
    EXPECT_TRUE(endsWithin(310));
    unsetenv("INSTALL_ROOT");
    fs::remove_all(root);
}

INSTANTIATE_TEST_SUITE_P(Each, PowerOrder,
                         testing::Values(TPowerOrder{100, 101, "restart.sh", false},
                                         TPowerOrder{100, 101, "restart.sh", true},
                                         TPowerOrder{106, 100, "shutdown.sh", false},
                                         TPowerOrder{106, 100, "shutdown.sh", true}));

TEST_F(GameRound, DescribesWhatHoldsTheGame) {
    const struct {
        int16_t Phase, SubId;
        const char* Text;
    } cases[] = {
        {81, 6, "GAME SUSPENDED: Door was open. ('big door', 'small door')"},
        {81, 16, "GAME SUSPENDED: Door was open. ('coupola guard')"},
        {81, 0, "GAME SUSPENDED: Door was open. All doors are now closed. Press 'Continue' button."},
        {103, 42, "ERROR: Power failure, shutting down (remaining 42sec)."},
    };
    for (const auto& it : cases) {
        master.SubId = it.SubId;
        EXPECT_EQ(round.GetGamePhaseDescription(it.Phase), it.Text);
    }
}

}  // namespace
