#include <fstream>

#include "master/game/start_states.h"
#include "tests/master/trial_game.h"

namespace {

class Interruptions : public TrialGame {
protected:
    void Register(int station) {
        const std::string address = "192.168.0." + std::to_string(station);
        EXPECT_EQ(Sql("select RESULT from C_REG('" + address + "', " + std::to_string(game->GameID) +
                      ", 0, 11)")[0],
                  0);
    }
    void Unregister(int station) {
        const std::string address = "192.168.0." + std::to_string(station);
        Sql("select RESULT from C_UNREG('" + address + "', " + std::to_string(game->GameID) + ")");
    }
};

// A master that is cut off in any phase comes back to the same game; no id is used twice, and a number that
// was shown stays.
TEST_F(Interruptions, PowerCutInEveryPhase) {
    for (const int phase : {20, 21, 22, 23, 24, 30, 31, 40}) {
        SCOPED_TRACE(phase);
        Start();
        ASSERT_TRUE(ReachesNext(phase));
        if (phase == 30) Pass(500);  // stations are told before the database
        const int gameId = game->GameID;
        const int number = Published();
        Stop();

        Start();
        ASSERT_TRUE(phase >= 30 && phase < 40 ? Reaches(30) : phase == 40 ? Reaches(40) : Reaches(21));
        EXPECT_EQ(game->GameID, gameId);
        ASSERT_TRUE(Reaches(40));
        EXPECT_EQ(game->GameID, gameId);
        if (phase == 40) {
            EXPECT_EQ(Published(), number);
        }
        ASSERT_TRUE(Reaches(20));
        EXPECT_EQ(game->GameID, gameId + 1);
        Stop();
    }
}

// An error before the game was taken up again doesn't cost the players their game.
TEST_F(Interruptions, CoverIsOpenAtTheNextStart) {
    Start();
    ASSERT_TRUE(Reaches(22));
    const int gameId = game->GameID;
    Stop();
    Start();
    board->OpenCover();
    ASSERT_TRUE(Reaches(81));
    board->CloseCover();
    ASSERT_TRUE(Reaches(22, 60));
    EXPECT_EQ(game->GameID, gameId);
}

TEST(ResumePoint, DependsOnWhereTheGameWas) {
    const struct {
        const char* Name;
        dbcon::TLastGame Last;  // id, last state, last regular phase, number
        TGamePhase Next;
    } cases[] = {
        {"no game yet", {}, STARTING_GAME_STATE},
        {"finished", {5, 40, 41, 17}, STARTING_GAME_STATE},
        {"bets were open", {5, 22, 22, -1}, PREPARING_BALL_STATE},
        {"the ball was running", {5, 30, 30, -1}, WAITING_WIN_NUMBER_STATE},
        {"stations were paying", {5, 40, 40, 17}, CLOSING_GAME_STATE},
        {"an error had stopped it", {5, 83, 30, -1}, ERROR_ROULETTE_WAS_IN_ERROR_BEFORE_POWER_DOWN},
        {"an open door had stopped it", {5, 81, 30, -1}, DOOR_OPEN_STATE},
        {"the database was away", {5, 53, 22, -1}, PREPARING_BALL_STATE},
    };
    for (const auto& test : cases) EXPECT_EQ(ResumePoint(test.Last), test.Next) << test.Name;
}

// The mains power fails: the game is played to its end, then the wheel waits, and goes on or switches off.
TEST_F(Interruptions, MainsFailure) {
    Set("POWER_FAILURE_SHUTDOWN_DELAY_SEC", 30);
    Start();
    int request = -1;
    game->OnPowerRequest = [&](TRGSAObject::TPowerRequest wanted) { request = wanted; };
    const auto mains = [&](bool good) {
        board->Wheel([=](TSimulatedWheel& wheel) { wheel.SetMainPower(good); });
    };

    ASSERT_TRUE(Reaches(22));
    const int gameId = game->GameID;
    mains(false);
    ASSERT_TRUE(Reaches(40));
    EXPECT_EQ(game->GameID, gameId);
    ASSERT_TRUE(Reaches(103, 5));
    Pass(10000);
    EXPECT_NEAR(game->Exported.Get().GamePhaseSubId, 20, 1);
    mains(true);
    ASSERT_TRUE(Reaches(22, 20));
    EXPECT_EQ(game->GameID, gameId + 1);

    // From power save, and what is ordered meanwhile isn't forgotten.
    game->SetAfterGameFinishState(102);
    ASSERT_TRUE(Reaches(102));
    for (const int order : {0, 110}) {
        mains(false);
        ASSERT_TRUE(Reaches(103, 5));
        if (order != 0) game->SetAfterGameFinishState(static_cast<uint16_t>(order));
        mains(true);
        EXPECT_TRUE(Reaches(order == 0 ? 102 : order, 5));
        if (order != 0) break;
        Pass(2000);
        EXPECT_EQ(Phase(), 102) << "nobody has asked for a game";
    }

    // Stations that have seen the end coming are switched on again, and a game that stood in an error goes
    // on.
    for (const bool isInGame : {false, true}) {
        SCOPED_TRACE(isInGame ? "in a game" : "between two games");
        ASSERT_TRUE(Reaches(22));
        const int before = game->GameID;
        mains(false);
        if (isInGame) board->OpenCover();
        ASSERT_TRUE(Reaches(106));
        board->CloseCover();
        Pass(4000);
        mains(true);
        ASSERT_TRUE(Reaches(101, 2));
        EXPECT_FALSE(board->IsUniversalRelayOn());
        ASSERT_TRUE(Reaches(22, 60));
        EXPECT_TRUE(board->IsUniversalRelayOn());
        EXPECT_EQ(game->GameID, isInGame ? before : before + 1);
    }

    mains(false);
    ASSERT_TRUE(Reaches(103));
    ASSERT_TRUE(Reaches(106, 35));
    EXPECT_EQ(request, -1) << "stations see it first";
    Pass(6000);
    EXPECT_EQ(request, TRGSAObject::POWER_REQUEST_OFF);
}

// While the master is paused its bet time stands still; with the ball on its way it can't be paused.
TEST_F(Interruptions, Pause) {
    Start();
    ASSERT_TRUE(Reaches(22));
    Pass(3000);
    const int left = game->Exported.Get().TimeLeft;
    EXPECT_EQ(game->GamePause(), 0);
    Pass(60000);
    EXPECT_EQ(Phase(), 0);
    EXPECT_EQ(game->GameResume(), 0);
    Pass(500);
    EXPECT_EQ(Phase(), 22);
    EXPECT_NEAR(game->Exported.Get().TimeLeft, left, 1);
    ASSERT_TRUE(Reaches(24));
    EXPECT_EQ(game->GamePause(), -2);
}

// No game will end there. But a ball that is out first decides the one that it was blown for.
TEST_F(Interruptions, APausedMachineCanBeSwitchedOff) {
    for (const int phase : {22, 31}) {
        for (const int command : {100, 106}) {
            Start();
            ASSERT_TRUE(ReachesNext(phase));
            const int gameId = game->GameID;
            for (int i = 0; i < 20 && Phase() != 0; ++i, Pass(50)) game->GamePause();
            game->SetAfterGameFinishState(static_cast<uint16_t>(command));
            ASSERT_TRUE(Reaches(command, 60));
            EXPECT_EQ(Sql("select iif(WIN_NUMBER is null, 22, 31) from GAME_PHASE_DATA where GAME_ID = " +
                          std::to_string(gameId))[0],
                      phase);
            Stop();
        }
    }
}

// However many of them come within one poll, or one right after the other.
TEST_F(Interruptions, PauseAndResumeActOnce) {
    Start();
    ASSERT_TRUE(Reaches(40));
    for (const int phase : {20, 21, 22, 31, 40}) {
        SCOPED_TRACE(phase);
        ASSERT_TRUE(ReachesNext(phase));
        for (int i = 0; i < 20 && Phase() != 0; ++i, Pass(50)) game->GamePause(), game->GamePause();
        ASSERT_EQ(Phase(), 0);
        const brix2::TSAState* const interrupted = game->GetPreviousState();
        EXPECT_NE(interrupted->GetStateID(), 0) << "a pause within a pause";
        for (int i = 0; i < 20 && Phase() == 0; ++i, Pass(50)) game->GameResume(), game->ResumeFromError();
        EXPECT_EQ(game->GetCurrentState(), interrupted);
        ASSERT_TRUE(Reaches(40));
    }
}

// Nor do they keep a losing ball's number away for as long as somebody likes.
TEST_F(Interruptions, PausesDontHideTheNumber) {
    Start();
    ASSERT_TRUE(Reaches(31));
    for (int i = 0; i < 100 && Phase() != 40; ++i, Pass(300)) {
        game->GamePause();
        Pass(300);
        game->GameResume();
    }
    EXPECT_EQ(Phase(), 40);
}

// A state that was forced finds the database away, and waits for it like any other.
TEST_F(Interruptions, ForcedStatesWaitForTheDatabase) {
    Sql(FAILING_GET_PARAM);
    Start();
    ASSERT_TRUE(Reaches(22));
    const int gameId = game->GameID;
    dbcon::Disconnect();
    game->GameReset();
    EXPECT_TRUE(Reaches(53, 2));
    for (const char* name : {"DEMO_TIME", "ZERO_NUMBER_OFFSET", "BETS_OPEN_MODE"}) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(Reaches(22));
        SetUnreadable(name);
        game->SAReset();
        ASSERT_TRUE(Reaches(52, 2));
        SetUnreadable("");
    }
    ASSERT_TRUE(Reaches(40));
    EXPECT_EQ(game->GameID, gameId);
}

// Also by way of a power state no game begins before the wheel's numbering is known.
TEST_F(Interruptions, NoGameWithoutTheWheelsNumbering) {
    Sql(FAILING_GET_PARAM);
    SetUnreadable("IS_DOUBLE_ZERO");
    Start();
    ASSERT_TRUE(Reaches(52, 2));
    game->SetAfterGameFinishState(100);
    ASSERT_TRUE(Reaches(100, 5));
    game->ResumeFromError();
    EXPECT_TRUE(Reaches(52, 5));
    EXPECT_EQ(game->GameID, 0);
}

// Nobody waits for the credit of locked stations, which don't tell of it; a player keeps his time.
TEST_F(Interruptions, CommandEndsTheBetTimeOfAnEmptyTable) {
    const struct {
        int DemoTime;
        bool IsPlayed;
    } cases[] = {{7200, false}, {0, false}, {0, true}};
    Set("GAME_TIME", 40);
    for (const auto& test : cases) {
        Set("DEMO_TIME", test.DemoTime);
        Start();
        ASSERT_TRUE(Reaches(22));
        for (const int locked : {7, 8}) {
            Register(locked);
            Sql("select RESULT from C_MONEY_IN('192.168.0." + std::to_string(locked) + "', " +
                std::to_string(game->GameID) + ", 1002, 5, 1)");
        }
        game->SetAfterGameFinishState(120);
        for (int i = 0; i < 3; ++i, Pass(5000)) game->SetBetCreditStatus(false, test.IsPlayed);
        if (test.IsPlayed) Stand(8000), Pass(500);  // for the database, and his station with it
        EXPECT_EQ(Phase() == 22, test.IsPlayed) << "demo time " << test.DemoTime;
        Unregister(7), Unregister(8);
        ASSERT_TRUE(Reaches(120, 60));
        Stop();
    }
}

// The installation's script closes the database server first. Only when it fails the master ends the machine.
TEST_F(Interruptions, MachineEndsByItsScript) {
    namespace fs = std::filesystem;
    const fs::path root = TrialFolder::Path() / "installed";
    fs::create_directories(root / "usr/local/bin");
    setenv("INSTALL_ROOT", root.c_str(), 1);
    for (const auto& [command, name] : {std::pair{100, "restart.sh"}, {106, "shutdown.sh"}}) {
        const fs::path script = root / "usr/local/bin" / name, mark = script.string() + ".ran";
        std::ofstream(script) << "#!/bin/sh\ntouch \"$0.ran\"\n";
        fs::permissions(script, fs::perms::owner_all);
        Start();
        int requests = 0;
        game->OnPowerRequest = [&](TRGSAObject::TPowerRequest) { ++requests; };
        game->SetAfterGameFinishState(static_cast<uint16_t>(command));
        EXPECT_TRUE(Reaches(command));
        Pass(10000);
        for (int i = 0; i < 1000 && !fs::exists(mark); ++i) usleep(10000);
        EXPECT_TRUE(fs::exists(mark)) << name;
        EXPECT_EQ(requests, 0) << name;
        game->ResumeFromError();
        Pass(120000);
        EXPECT_EQ(requests, 1) << name;
        Stop();
    }
    unsetenv("INSTALL_ROOT");
}

// Commands wait for the end of the game, are shown, and lead back to the next one.
TEST_F(Interruptions, CommandsAfterTheGame) {
    const struct { int Command, Shown, Seconds; } cases[] = {{101, 101, 12}, {107, 101, 22}, {110, 110, 5}};
    Start();
    for (const auto& test : cases) {
        SCOPED_TRACE(test.Command);
        ASSERT_TRUE(Reaches(22));
        EXPECT_EQ(game->SetAfterGameFinishState(test.Command), 0);
        ASSERT_TRUE(Reaches(test.Shown));
        EXPECT_EQ(board->IsUniversalRelayOn(), test.Command != 107);
        ASSERT_TRUE(Reaches(21, test.Seconds));
        EXPECT_TRUE(board->IsUniversalRelayOn());
    }
    EXPECT_EQ(game->SetAfterGameFinishState(55), -2);

    for (const bool isSwitchedOff : {false, true}) {
        game->SetAfterGameFinishState(120);
        ASSERT_TRUE(Reaches(120));
        if (isSwitchedOff) game->SetAfterGameFinishState(110);
        game->generateStationEvent(BIG_DOOR_OPEN, 3);
        game->SetAfterGameFinishState(120);
        Pass(1000);
        EXPECT_EQ(Phase(), 121) << "a money door is still open";
        isSwitchedOff ? game->SetAfterGameFinishState(120) : game->generateStationEvent(BIG_DOOR_CLOSE, 3);
        ASSERT_TRUE(Reaches(isSwitchedOff ? 110 : 21, 3)) << "what was ordered meanwhile comes first";
    }
}

// An order that waits for the game's end doesn't have to wait longer for it, nor is it forgotten.
TEST_F(Interruptions, AMainsFailureChangesNoOrder) {
    const auto mains = [&](bool good) {
        board->Wheel([=](TSimulatedWheel& wheel) { wheel.SetMainPower(good); });
    };
    for (const int command : {20, 110, 106}) {
        for (const bool outlastsGame : {false, true}) {
            SCOPED_TRACE(std::to_string(command) + (outlastsGame ? ", out until after the game" : ""));
            Start();
            ASSERT_TRUE(Reaches(22));
            game->SetAfterGameFinishState(static_cast<uint16_t>(command));
            for (const bool good : {false, true, false}) mains(good), Pass(1000);
            if (!outlastsGame) mains(true);
            ASSERT_TRUE(Reaches(outlastsGame ? 103 : 40));
            mains(true);
            while (Phase() == 40 || Phase() == 103) Pass(50);
            EXPECT_EQ(Phase(), command);
            if (command == 106) {
                Pass(4000);
                EXPECT_EQ(Phase(), 106) << "it was ordered, and not for want of power";
            }
            Stop();
        }
    }
}

// The database goes as the number has just been read, and an order leads out of that error.
TEST_F(Interruptions, ContinueTakesUpTheGameThatAnOrderHasStopped) {
    for (const int command : {100, 106}) {
        SCOPED_TRACE(command);
        Start();
        ASSERT_TRUE(Reaches(31));
        while (game->WinNumber == NO_NUMBER) Pass(50);
        const int gameId = game->GameID, number = game->WinNumber;
        dbcon::Disconnect();
        game->SetAfterGameFinishState(static_cast<uint16_t>(command));
        ASSERT_TRUE(Reaches(command, 10));
        game->ContinueByAttendant();
        Pass(1000);
        EXPECT_EQ(board->IsUniversalRelayOn(), command != 106) << "the stations have switched themselves off";
        ASSERT_TRUE(Reaches(40));
        EXPECT_EQ(game->GameID, gameId);
        EXPECT_EQ(Published(), number);
        Stop();
    }
}

// The game ends when its stations have left it, and not before; a dead station holds it up only for a while.
TEST_F(Interruptions, GameWaitsForItsStations) {
    Start();
    ASSERT_TRUE(Reaches(22));
    Register(7);
    ASSERT_TRUE(Reaches(40));
    Pass(10000);
    EXPECT_EQ(Phase(), 40);
    Unregister(7);
    ASSERT_TRUE(Reaches(22, 10));
    Register(8);
    ASSERT_TRUE(Reaches(40));
    ASSERT_TRUE(Reaches(22, 40));
}

// The database goes away in the middle of a game: stations are told, and the game goes on when it is back.
TEST_F(Interruptions, DatabaseIsLost) {
    Start();
    ASSERT_TRUE(Reaches(22));
    const int gameId = game->GameID;
    dbcon::Disconnect();
    ASSERT_TRUE(Reaches(53, 30));
    ASSERT_TRUE(Reaches(40));
    EXPECT_EQ(game->GameID, gameId);
}

}  // namespace
