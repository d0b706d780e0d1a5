#include <fstream>

#include "framework/formatted.h"
#include "master/game/deciding_ball.h"
#include "tests/master/trial_game.h"

namespace {

class Fairness : public TrialGame {
public:
    using TrialGame::board;
    using TrialGame::game;
    using TrialGame::Pass;
    using TrialGame::Reaches;
    using TrialGame::Stand;
    using TrialGame::Start;
    using TrialGame::Stop;

    // Nobody can open it, and whoever had it open has lost it.
    void TakeDatabase(bool back) {
        const std::string path = wheel.Address().Path, hidden = path + ".away";
        std::filesystem::rename(back ? hidden : path, back ? path : hidden);
        if (!back) dbcon::Disconnect();
    }

    // With a station that asks for the game's state.
    void Play(int milliseconds) {
        for (int i = 0; i < milliseconds; i += 250) game->SetBetCreditStatus(false, false), Pass(250);
    }

    void LiftCover() { board->OpenCover(), Pass(300), board->CloseCover(), Pass(300); }
    // Ordered again and again, until it is taken.
    void Restart() {
        for (int i = 0; i < 100 && (Phase() < 20 || Phase() > 24); ++i) game->GameReset(), Pass(50);
    }

protected:
    // As a station would be told that saves its bets now.
    int64_t SecondsSinceBetsClosed() {
        return Sql(
            "select first 1 datediff(second from GAME_P30_START to current_timestamp) "
            "from GAME_PHASE_DATA order by GAME_ID descending")[0];
    }
    void Age(const std::string& stamp, int seconds) {
        Sql("update GAME_PHASE_DATA set " + stamp + " = dateadd(-" + std::to_string(seconds) + " second to " +
            stamp + ")");
    }
    // The first of a number and an error.
    int Outcome() {
        for (int i = 0; i < 1200 && Phase() < 40; ++i) Pass();
        return Phase();
    }
    static int Readings() {
        std::ifstream log(TrialFolder::Path() / "master.log");
        int count = 0;
        for (std::string line; std::getline(log, line);) count += line.find("Refreshing conf") != line.npos;
        return count;
    }
};

template <int Milliseconds>
void FallAfter(Fairness& table) {
    table.board->Wheel([](TSimulatedWheel& wheel) {
        wheel.Habits.FallsAfter = Milliseconds;
        wheel.Habits.MinimumLaps = 0;
    });
}

// The ball is blown as phase 24 begins; bets are due to close 5 s later and may be saved for 3 s more, and it
// falls after 9 s.
TEST_F(Fairness, BallDecidesOnlyIfNobodyCouldKnowIt) {
    const struct {
        const char* Case;
        int Phase;
        void (*Happen)(Fairness& table);
        int Outcome;
    } cases[] = {
        {"the main thread stands, the stations are told in time", 24, [](Fairness& t) { t.Stand(8300); }, 40},
        {"it stands until the ball has fallen, perhaps for the database", 24,
         [](Fairness& t) { t.Stand(11000); }, 53},
        {"the main thread stands before the blow", 23, [](Fairness& t) { t.Stand(20000); }, 40},
        {"the whole master stands", 24, [](Fairness&) { platform::AdvanceClock(11000); }, 62},
        {"the whole master stands until the ball is about to fall", 24,
         [](Fairness&) { platform::AdvanceClock(8500); }, 62},
        {"the machine stands with its database while bets are saved", 24,
         [](Fairness& t) { t.Play(4700), platform::AdvanceClock(3800), t.Play(1000); }, 53},
        {"the stations' network is out while bets are saved", 24, [](Fairness& t) { t.Play(4700); }, 53},
        {"it is out once they are saved", 24, [](Fairness& t) { t.Play(8200); }, 40},
        {"the ball falls early and the board warns", 24, FallAfter<6500>, 40},
        {"the ball falls early and the main thread stands", 24,
         [](Fairness& t) { FallAfter<4000>(t), t.Stand(6000); }, 62},
        {"the ball falls before the stations can have closed", 24,
         [](Fairness& t) { FallAfter<5300>(t), t.Stand(6000); }, 62},
        {"the ball falls while bets may still be saved", 24,
         [](Fairness& t) { FallAfter<7700>(t), t.Stand(6000); }, 62},
        {"the ball drops without a warning", 24,
         [](Fairness& t) {
             t.Pass(3000);
             t.board->Wheel([](TSimulatedWheel& wheel) { wheel.PutBall(TSimulatedWheel::BALL_ON_WHEEL); });
         },
         62},
        {"the cover is lifted while the main thread stands", 30,
         [](Fairness& t) { t.board->OpenCover(), t.Stand(1000), t.board->CloseCover(); }, 81},
        {"the cover is lifted between two reports of the board", 30,
         [](Fairness& t) {
             t.board->Wheel([](TSimulatedWheel& wheel) { wheel.SetDoor(0, true), wheel.SetDoor(0, false); });
         },
         81},
        {"the cover's guard has missed its card for a moment", 30,
         [](Fairness&) {
             brix2::pApp->PostSDLUserEvent(0x108004, nullptr, nullptr);
             brix2::pApp->ProcessNextEvent();
         },
         81},
        {"a reset doesn't make the master forget the cover", 31,
         [](Fairness& t) { t.board->OpenCover(), t.board->CloseCover(), t.game->SAReset(); }, 81},
        {"a reset alone", 31, [](Fairness& t) { t.game->SAReset(); }, 40},
    };
    Set("STOP_GAME_IF_WIN_NUMBER_KNOWN_WHILE_BO", 0);
    for (const auto& test : cases) {
        SCOPED_TRACE(test.Case);
        Start();
        ASSERT_TRUE(Reaches(22));
        ASSERT_TRUE(Reaches(test.Phase));
        const int gameId = game->GameID;
        test.Happen(*this);
        EXPECT_EQ(Outcome(), test.Outcome);
        FallAfter<9000>(*this);
        if (Phase() > 40) game->ContinueByAttendant();
        ASSERT_TRUE(Reaches(40));
        EXPECT_EQ(game->GameID, gameId);
        Stop();
    }
}

TEST_F(Fairness, BallOutlastsTheSlowestStationsSaving) {
    Set("BET_CLOSE_CHECK_TIME_SECONDS", 2, "192.168.0.0");
    Set("BET_CLOSE_CHECK_TIME_SECONDS", 5, "192.168.0.3");
    Start();
    ASSERT_TRUE(Reaches(24));
    EXPECT_EQ(Outcome(), 62);
    const int gameId = game->GameID;
    for (int played = 0; played < 15; ++played) {
        ASSERT_TRUE(ReachesNext(24));
        EXPECT_EQ(Outcome(), 40) << "the ball is blown later from now on";
    }
    EXPECT_EQ(game->GameID, gameId + 14);
}

TEST_F(Fairness, NoNumberPassesWhileTheLastOnesCanNotBeRead) {
    Sql("alter procedure C_WIN_NUM_HIST2(row_limit integer, master varchar(24)) "
        "returns (RES_WIN_NUM integer) as begin "
        "if (exists(select 1 from CONFIGURATION where ATTR_NAME = 'UNREADABLE')) then begin "
        "RES_WIN_NUM = row_limit / 0; suspend; end end");
    Start();
    ASSERT_TRUE(Reaches(24));
    SetUnreadable("the last numbers");
    EXPECT_EQ(Outcome(), 53);
    EXPECT_EQ(Published(), NO_NUMBER);
}

// One rule for whoever bets: without all stakes no ball decides, and once they are stored no other ball is
// thrown, whatever is ordered while the database is away.
TEST_F(Fairness, BallDecidesOnlyIfTheDatabaseTookAllStakes) {
    const struct {
        const char* Case;
        int Phase, AfterMs, AwayMs;
        int (*Order)(TRGSAObject& game);
        bool IsThrownAgain;
    } cases[] = {
        {"restarted in the last second of betting", 24, 4000, 0, nullptr, true},
        {"away as bets close", 24, 4000, 3000, nullptr, true},
        {"the same, and the ball has lost", 24, 4000, 20000, nullptr, true},
        {"restarted while stakes are stored", 30, 1500, 0, nullptr, true},
        {"away once they are stored", 30, 3500, 3000, nullptr, false},
        {"away until long after the fall", 30, 3500, 20000, nullptr, false},
        {"the game is restarted meanwhile", 30, 3500, 20000, [](auto& game) { return game.GameReset(); },
         false},
        {"the master is reset", 30, 3500, 20000, [](auto& game) { return game.SAReset(); }, false},
        {"away once it is read", 31, 500, 5000, nullptr, false},
    };
    int falls = 0;
    for (const auto& test : cases) {
        SCOPED_TRACE(test.Case);
        Start();
        board->Wheel([&](TSimulatedWheel& wheel) { wheel.Habits.ChooseSlot = [&](int) { return ++falls; }; });
        ASSERT_TRUE(Reaches(22));
        ASSERT_TRUE(Reaches(test.Phase));
        const int gameId = game->GameID;
        const uint32_t blownAt = game->Spin.BlownAt;
        Pass(test.AfterMs);
        TakeDatabase(false);
        if (test.Order) Pass(2000), test.Order(*game);
        Pass(test.AwayMs);
        TakeDatabase(true);
        ASSERT_TRUE(Reaches(40));
        EXPECT_EQ(game->GameID, gameId);
        EXPECT_EQ(game->Spin.BlownAt != blownAt, test.IsThrownAgain);
        EXPECT_EQ(Published(), board->GetWinNumber(255, 255));
        Stop();
    }
}

// He lifts the cover whenever he sees the ball lose: in one game after the other, or only now and then, or
// while the master stands, whose power he cuts then.
TEST_F(Fairness, StaffIsCalledOnceTheCoverIsLiftedAgainAndAgain) {
    const struct {
        int Phase, GamesBetween;
        bool IsPowerCut;
    } cases[] = {{30, 0, false}, {31, 0, false}, {31, 1, false}, {31, 3, false}, {31, 0, true}};
    for (const auto& [phase, gamesBetween, isPowerCut] : cases) {
        SCOPED_TRACE(Formatted("%d, games between: %d, power cut: %d", phase, gamesBetween, isPowerCut));
        NoteOpenedGames({});
        Start();
        ASSERT_TRUE(Reaches(22));
        int lifted = 0;
        for (bool goesOn = true; goesOn && lifted < 10; ++lifted) {
            for (int i = 0; i < gamesBetween; ++i) ASSERT_TRUE(ReachesNext(40));
            ASSERT_TRUE(ReachesNext(phase));
            board->OpenCover(), isPowerCut ? Stand(500) : Pass(500), board->CloseCover();
            if (isPowerCut) Stop(), Start();
            ASSERT_TRUE(Reaches(81, 5));
            goesOn = bool{Reaches(21, 60)};
        }
        EXPECT_EQ(lifted, 4);
        game->ResumeFromError(), game->GameReset();
        EXPECT_FALSE(Reaches(21, 5)) << "anybody on the network could order that";
        game->ContinueByAttendant();
        EXPECT_TRUE(Reaches(21, 5));
        board->OpenCover(), Pass(500), board->CloseCover();
        EXPECT_TRUE(ReachesNext(21, 60)) << "the staff has seen to it";
        Stop();
    }
}

// Whoever sees it lose, once in each game, and has another one thrown without an open door that stops the
// wheel.
TEST_F(Fairness, StaffIsCalledHoweverFallenBallsAreTakenAway) {
    const struct {
        const char* Case;
        void (*Take)(Fairness& table);
    } ways[] = {
        {"in a pause",
         [](Fairness& t) { t.Reaches(31), t.game->GamePause(), t.Pass(600), t.LiftCover(), t.Restart(); }},
        {"without the database",
         [](Fairness& t) {
             t.TakeDatabase(false);
             t.Reaches(53), t.LiftCover(), t.Restart();
             t.TakeDatabase(true);
         }},
        {"while the master is reset",
         [](Fairness& t) { t.game->SAReset(), t.Pass(600), t.LiftCover(), t.Restart(); }},
        {"while the board is out of reach",
         [](Fairness& t) {
             t.board->LinkIsUp = false;
             t.Reaches(71), t.LiftCover();
             t.board->LinkIsUp = true;
         }},
        {"by light at a sensor",
         [](Fairness& t) { t.board->Raise(BOARD_ERROR_BALL_ON_WHEEL_AND_CIRCUMFERENCE); }},
        {"by light at a sensor, and the master restarts",
         [](Fairness& t) {
             t.board->Raise(BOARD_ERROR_BALL_ON_WHEEL_AND_CIRCUMFERENCE);
             t.Reaches(86), t.Pass(500), t.Stop(), t.Start();
         }},
    };
    for (const auto& way : ways) {
        SCOPED_TRACE(way.Case);
        NoteOpenedGames({});
        Start();
        int taken = 0;
        for (bool goesOn = true; goesOn && taken < 8; ++taken) {
            ASSERT_TRUE(ReachesNext(24));
            while (!board->GetSpinRecord().HasFallen) Pass(50);
            way.Take(*this);
            ASSERT_TRUE(ReachesNext(21, 60) || Phase() == 81);
            goesOn = bool{Reaches(40)};
        }
        EXPECT_EQ(taken, 4);
        EXPECT_EQ(Phase(), 81);
        game->ResumeFromError(), game->GameReset(), game->SAReset();
        EXPECT_FALSE(Reaches(24)) << "anybody on the network could order that";
        game->ContinueByAttendant();
        EXPECT_TRUE(Reaches(40));
        Stop();
    }
}

// One that hangs, or is cut off around each closing, would keep the whole hall from its number.
TEST_F(Fairness, ABallIsThrownAgainOnlyTwiceForStationsThatStoreNothing) {
    for (const bool isSilent : {true, false}) {
        SCOPED_TRACE(isSilent ? "it is silent as bets close" : "its stake waits for ever");
        Start();
        FallAfter<11000>(*this);  // the drum brings it back before
        ASSERT_TRUE(Reaches(20));
        for (int played = 0; played < 2; ++played) {
            int throws = 0;
            for (int before = 0; before != 40 && throws < 10; before = Phase()) {
                if (!isSilent) game->StakeWaits();
                isSilent&& Phase() >= 30 ? Pass(250) : Play(250);
                throws += Phase() == 24 && before != 24;
            }
            EXPECT_EQ(throws, 3);
            ASSERT_TRUE(ReachesNext(20));
        }
        Stop();
    }
}

TEST_F(Fairness, AWheelThatStartsWithAnOpenDoorCanBeMendedAndGoesOnByItself) {
    NoteOpenedGames({1, 2, 3, 4});  // months ago
    for (const bool isBoardLate : {false, true}) {
        SCOPED_TRACE(isBoardLate);
        Start();
        board->LinkIsUp = !isBoardLate;
        if (isBoardLate) {
            ASSERT_TRUE(Reaches(71));
        }
        board->OpenCover();
        board->LinkIsUp = true;
        ASSERT_TRUE(Reaches(81));
        Pass(500);
        EXPECT_FALSE(game->IsBallDeciding()) << "nobody could move the wheel";
        board->CloseCover();
        EXPECT_TRUE(Reaches(21, 60));
        Stop();
    }
}

// A restart is no way to another ball either: the master first reads the one that decides.
TEST_F(Fairness, BallIsReadBeforeAMasterWithoutDatabaseEnds) {
    for (const int command : {100, 106}) {
        SCOPED_TRACE(command);
        Start();
        ASSERT_TRUE(Reaches(22));
        ASSERT_TRUE(Reaches(30));
        Pass(3500);
        TakeDatabase(false);
        game->SetAfterGameFinishState(static_cast<uint16_t>(command));
        ASSERT_TRUE(Reaches(command, 60));
        const auto ball = ReadDecidingBall(game->GameID);
        ASSERT_TRUE(ball);
        EXPECT_NE(ball->Number, NO_NUMBER);
        EXPECT_EQ(ball->Number, board->GetWinNumber(255, 255));
        TakeDatabase(true);
        Stop();
    }
}

// The master before this one knew what had happened to its ball.
TEST_F(Fairness, ANewMasterTrustsOnlyABallThatWasNoted) {
    const struct {
        const char* Case;
        int Phase, AfterMs;
        void (*Happen)(Fairness& table);
        int NextPhase;
    } cases[] = {
        {"while stakes are stored", 30, 1000, [](Fairness&) {}, 21},
        {"once they are stored", 30, 3500, [](Fairness&) {}, 30},
        {"once the ball is read", 31, 500, [](Fairness&) {}, 30},
        {"it was read while the master was reset", 30, 4500,
         [](Fairness& t) { t.game->SAReset(), t.Pass(900); }, 30},
        {"after the cover was lifted while the main thread stood", 30, 3500,
         [](Fairness& t) { t.board->OpenCover(), t.Stand(500), t.board->CloseCover(); }, 81},
        {"after the cover was lifted without the database", 30, 3500,
         [](Fairness& t) {
             t.TakeDatabase(false);
             t.board->OpenCover(), t.Pass(500), t.board->CloseCover();
             t.TakeDatabase(true);
         },
         81},
        {"after it was brought to the eject", 31, 500,
         [](Fairness& t) {
             t.board->Wheel([](TSimulatedWheel& wheel) { wheel.PutBall(TSimulatedWheel::BALL_IN_EJECT); });
         },
         81},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.Case);
        NoteOpenedGames({});
        Start();
        ASSERT_TRUE(Reaches(22));
        ASSERT_TRUE(Reaches(test.Phase));
        Pass(test.AfterMs);
        test.Happen(*this);
        Stop(), Start();
        for (; Phase() == 10; Pass(50)) {
            EXPECT_TRUE(game->IsBallDeciding() || test.NextPhase != 30) << "an order could move it";
        }
        EXPECT_EQ(Phase(), test.NextPhase);
        ASSERT_TRUE(Reaches(40));
        Stop();
    }
}

TEST_F(Fairness, BetsCloseWithoutTheMainThread) {
    Start();
    ASSERT_TRUE(Reaches(24));
    EXPECT_NEAR(Sql("select datediff(second from GAME_P24_START to GAME_P30_START) from GAME_PHASE_DATA "
                    "order by GAME_ID descending")[0],
                5, 1)
        << "the database knows when they are due to";
    Stand(4000);
    EXPECT_EQ(Phase(), 24);
    Stand(1100);
    EXPECT_EQ(Phase(), 30);
    Stand(3000);
    for (int i = 0; i < 20; ++i, Pass(50)) EXPECT_GE(Phase(), 30);
    EXPECT_GE(SecondsSinceBetsClosed(), 3);
}

// Otherwise whoever sees it lose would only have to wait.
TEST_F(Fairness, BallDecidesHoweverLongTheMasterWasAway) {
    Start();
    ASSERT_TRUE(Reaches(31));
    Stop();
    Age("GAME_P20_START", 7200);
    Age("GAME_P30_START", 11);
    Start();
    ASSERT_TRUE(Reaches(30, 5));
    EXPECT_GE(SecondsSinceBetsClosed(), 11);
    Stop();
    Age("GAME_P30_START", 86400);
    Start();
    EXPECT_TRUE(Reaches(30, 5));
}

TEST_F(Fairness, RefreshRequestsAreOneReadingAndWaitForTheNumber) {
    Start();
    for (const int phase : {22, 24}) {
        ASSERT_TRUE(Reaches(phase));
        const int before = Readings();
        for (int i = 0; i < 100; ++i) game->ResumeFromError();
        if (phase == 24) {
            ASSERT_TRUE(Reaches(31));
            EXPECT_EQ(Readings(), before);
            ASSERT_TRUE(Reaches(40));
        }
        Pass(500);
        EXPECT_EQ(Readings(), before + 1) << phase;
    }
}

}  // namespace
