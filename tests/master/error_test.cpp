#include "tests/master/trial_game.h"

namespace {

class Errors : public TrialGame {};

struct TCase {
    const char* Cause;
    int Phase;  // in which it happens
    void (*Happen)(TTrialBoard& board);
    void (*End)(TTrialBoard& board);  // null: the board has only seen something
    int Error;
    const char* AutoResume;
};

template <TBoardError Error>
void Raise(TTrialBoard& board) {
    board.Raise(Error);
}

const TCase CASES[] = {
    {"the board's link is lost", 22, [](TTrialBoard& board) { board.LinkIsUp = false; },
     [](TTrialBoard& board) { board.LinkIsUp = true; }, 71, "AUTO_RESUME_IF_COMMUNICATION_OK"},
    {"the board's configuration is damaged", 22, Raise<BOARD_ERROR_CONFIGURATION_CRC>, nullptr, 73,
     "AUTO_RESUME_IF_CONFIGURATION_OK"},
    {"the cover is opened", 30, [](TTrialBoard& board) { board.OpenCover(); },
     [](TTrialBoard& board) { board.CloseCover(); }, 81, "AUTO_RESUME_IF_DOOR_CLOSED"},
    {"the big door is opened", 23,
     [](TTrialBoard& board) { board.Wheel([](TSimulatedWheel& w) { w.SetDoor(1, true); }); },
     [](TTrialBoard& board) { board.Wheel([](TSimulatedWheel& w) { w.SetDoor(1, false); }); }, 81,
     "AUTO_RESUME_IF_DOOR_CLOSED"},
    {"the number is known while bets are open", 24, Raise<BOARD_ERROR_WIN_BEFORE_HURRY>, nullptr, 62,
     "AUTO_RESUME_IF_WIN_NUMBER_KNOWN"},
    {"the ball is too slow", 24, Raise<BOARD_ERROR_BALL_SPEED>, nullptr, 80, "AUTO_RESUME_IF_BALL_SPEED"},
    {"the ball doesn't come out", 24, Raise<BOARD_ERROR_BALL_OUT_TIMEOUT>, nullptr, 82,
     "AUTO_RESUME_IF_BALL_OUT_TIMEOUT"},
    {"the ball makes too few laps", 30, Raise<BOARD_ERROR_BALL_LAPS_COUNT>, nullptr, 83,
     "AUTO_RESUME_IF_BALL_LAPS_COUNT"},
    {"the ball stays in the eject", 24,
     [](TTrialBoard& board) { board.Wheel([](TSimulatedWheel& w) { w.Habits.BallSticks = true; }); },
     [](TTrialBoard& board) {
         board.Wheel([](TSimulatedWheel& w) {
             w.Habits.BallSticks = false, w.PutBall(TSimulatedWheel::BALL_ON_WHEEL);
         });
     },
     84, "AUTO_RESUME_IF_BALL_IN_EJECT"},
    {"a ball remains in the cylinder", 22, Raise<BOARD_ERROR_BALL_IN_CYLINDER_AFTER_RAISE>, nullptr, 85,
     "AUTO_RESUME_IF_BALL_IN_CYLINDER"},
    {"a ball on the wheel and one on the rim", 30, Raise<BOARD_ERROR_BALL_ON_WHEEL_AND_CIRCUMFERENCE>,
     nullptr, 86, "AUTO_RESUME_IF_BALL_ON_WHEEL_AND_RIM"},
    {"two balls", 22, Raise<BOARD_ERROR_TWO_BALLS>, nullptr, 87, "AUTO_RESUME_IF_TWO_BALLS"},
    {"the ball vanishes", 30,
     [](TTrialBoard& board) {
         board.Wheel([](TSimulatedWheel& w) { w.PutBall(TSimulatedWheel::BALL_GONE); });
     },
     [](TTrialBoard& board) {
         board.Wheel([](TSimulatedWheel& w) { w.PutBall(TSimulatedWheel::BALL_IN_EJECT); });
     },
     88, "AUTO_RESUME_IF_BALL_LOST"},
    {"the ball touches the wheel while bets are open, and vanishes", 24,
     [](TTrialBoard& board) {
         board.Wheel([](TSimulatedWheel& w) {
             w.PutBall(TSimulatedWheel::BALL_ON_WHEEL), w.Advance(50), w.PutBall(TSimulatedWheel::BALL_GONE);
         });
     },
     [](TTrialBoard& board) {
         board.Wheel([](TSimulatedWheel& w) { w.PutBall(TSimulatedWheel::BALL_IN_EJECT); });
     },
     88, "AUTO_RESUME_IF_BALL_LOST"},
    {"the wheel turns wrongly", 30, Raise<BOARD_ERROR_WHEEL_SPEED>, nullptr, 89,
     "AUTO_RESUME_IF_WHEEL_SPEED"},
};

// Each error comes by its cause, is shown as long as the cause lasts, ends by itself only where operators
// allow it, and plays the same game again.
TEST_F(Errors, ComeByTheirCauseAndGoByTheirRule) {
    for (const TCase& test : CASES) {
        SCOPED_TRACE(test.Cause);
        for (const bool byItself : {true, false}) {
            Set(test.AutoResume, byItself);
            Start();
            ASSERT_TRUE(Reaches(test.Phase));
            const int gameId = game->GameID;
            test.Happen(*board);
            ASSERT_TRUE(Reaches(test.Error, 150));
            if (test.End) {
                Pass(20000);
                EXPECT_EQ(Phase(), test.Error) << "the cause lasts";
                test.End(*board);
            }
            if (!byItself) {
                Pass(20000);
                EXPECT_EQ(Phase(), test.Error) << "it waits for the attendant";
                EXPECT_EQ(game->ContinueByAttendant(), 0);
            }
            ASSERT_TRUE(Reaches(21, 20));
            ASSERT_TRUE(Reaches(40));
            EXPECT_EQ(game->GameID, gameId) << "the players' game is played again";
            Stop();
        }
    }
}

// Whoever sees to the wheel may have his hand below the drum.
TEST_F(Errors, DoNotMoveTheBallWhileADoorIsOpen) {
    Set("AUTO_RESUME_IF_BALL_FOUND_IN_EJECT", 1);
    Start();
    for (const auto& [error, shown] : {std::pair{ERROR_BALL_LAPS_COUNT, DOOR_OPEN_STATE},
                                       {ERROR_UNKNOWN_DB_ERROR_STATE, DOOR_OPEN_STATE},
                                       {ERROR_CAN_NOT_FIND_BALL_STATE, ERROR_CAN_NOT_FIND_BALL_STATE}}) {
        SCOPED_TRACE(error);
        ASSERT_TRUE(ReachesNext(24));
        game->Force(error);
        ASSERT_TRUE(Reaches(error, 1));
        const int blownFor = board->GetLastBlowTime();
        board->OpenCover();
        Pass(60000);
        EXPECT_EQ(Phase(), shown);
        EXPECT_EQ(board->Wheel([](TSimulatedWheel& wheel) { return wheel.Ball(); }),
                  TSimulatedWheel::BALL_ON_WHEEL);
        EXPECT_EQ(board->GetLastBlowTime(), blownFor);
        board->CloseCover();
        ASSERT_TRUE(Reaches(24));
    }
}

// An error that keeps coming back isn't passed over for ever.
TEST_F(Errors, ThatKeepComingWaitForTheAttendant) {
    Start();
    for (int time = 0; time < 3; ++time) {
        ASSERT_TRUE(Reaches(22));
        board->Raise(BOARD_ERROR_TWO_BALLS);
        ASSERT_TRUE(Reaches(87, 10));
        ASSERT_TRUE(Reaches(22, 20)) << time;
    }
    board->Raise(BOARD_ERROR_TWO_BALLS);
    ASSERT_TRUE(Reaches(87, 10));
    Pass(60000);
    EXPECT_EQ(Phase(), 87);
    EXPECT_EQ(
        Sql("select count(*) from GAME_PHASE_DATA where FINISH_STRING = 'Two balls on the wheel. This came "
            "4 times in 3 games. Press ''Continue'' from Attendant menu.'")[0],
        1)
        << "and tells him so";
}

TEST_F(Errors, AreNotCountedAgainByAMainsFailure) {
    Start();
    ASSERT_TRUE(Reaches(22));
    board->LinkIsUp = false;
    ASSERT_TRUE(Reaches(71));
    for (int time = 0; time < 6; ++time)
        for (const bool good : {false, true}) {
            board->Wheel([=](TSimulatedWheel& wheel) { wheel.SetMainPower(good); });
            ASSERT_TRUE(Reaches(good ? 71 : 103, 20));
        }
    board->LinkIsUp = true;
    EXPECT_TRUE(Reaches(22, 30));
}

// Nobody shall look for an open door when the card is back before the game stands.
TEST_F(Errors, TellThatTheCardReaderHasLostTheCardWhileBetsAreOpen) {
    constexpr int QUESTIONS_OF_A_POLL = 2;
    for (const int unseen : {QUESTIONS_OF_A_POLL, 10}) {
        Start();
        ASSERT_TRUE(Reaches(30));
        board->OpenCover(), Pass(500), board->CloseCover();  // which is another matter
        ASSERT_TRUE(Reaches(22));
        game->IsCoverGuardFailed = [asked = 0, unseen]() mutable { return asked++ < unseen; };
        ASSERT_TRUE(Reaches(81, 1));
        const std::string told = game->GetCurrentState()->GetDescription();
        EXPECT_NE(told.find("card reader"), told.npos) << told;
        Stop();
    }
}

// Without a ball the game searches, stops, tries to blow it free, and goes on when it is back, or tells the
// attendant what to do.
TEST_F(Errors, NoBallIsSearchedAndAwaited) {
    const auto attendantsCalled = [&] {
        return Sql("select count(*) from GAME_PHASE_DATA where FINISH_STRING like '%Press ''Continue''%'")[0];
    };
    Set("AUTO_RESUME_IF_BALL_FOUND_IN_EJECT", 1);
    Start();
    ASSERT_TRUE(Reaches(40));
    board->Wheel([](TSimulatedWheel& wheel) { wheel.PutBall(TSimulatedWheel::BALL_GONE); });
    ASSERT_TRUE(Reaches(61, 200));
    Pass(15000);
    EXPECT_EQ(board->GetLastBlowTime(), 5000);
    board->Wheel([](TSimulatedWheel& wheel) { wheel.PutBall(TSimulatedWheel::BALL_IN_EJECT); });
    Pass(10000);
    EXPECT_EQ(Phase(), 61) << "what was blown may still be on its way";
    ASSERT_TRUE(Reaches(22, 30));
    EXPECT_EQ(attendantsCalled(), 0);

    game->ConfigData.AutoResumeIfBallFound = false;
    game->Force(ERROR_CAN_NOT_FIND_BALL_STATE);
    Pass(60000);
    EXPECT_EQ(Phase(), 61);
    EXPECT_EQ(attendantsCalled(), 1);
}

// A ball that sticks in the eject is blown again, with bets closed, and still gives a fair number.
TEST_F(Errors, StuckBallIsBlownAgain) {
    Start();
    ASSERT_TRUE(Reaches(23));
    board->Wheel([](TSimulatedWheel& wheel) { wheel.Habits.BallSticks = true; });
    ASSERT_TRUE(Reaches(30));
    board->Wheel([](TSimulatedWheel& wheel) { wheel.Habits.BallSticks = false; });
    ASSERT_TRUE(Reaches(40, 40));
    EXPECT_EQ(Published(), board->GetWinNumber(SLOT_ANY, SLOT_ANY));
}

// There it also waits when the blower is mended, which only the attendant knows.
TEST_F(Errors, StuckBallIsPlayedWhenTheAttendantSaysSo) {
    Start();
    ASSERT_TRUE(Reaches(23));
    board->Wheel([](TSimulatedWheel& wheel) { wheel.Habits.BallSticks = true; });
    ASSERT_TRUE(Reaches(84, 150));
    board->Wheel([](TSimulatedWheel& wheel) { wheel.Habits.BallSticks = false; });
    Pass(20000);
    EXPECT_EQ(Phase(), 84);
    EXPECT_EQ(game->ContinueByAttendant(), 0);
    EXPECT_TRUE(Reaches(40));
}

// Nobody gets at the ball unseen, not even while the game only waits for it to fall.
TEST_F(Errors, CoverIsWatchedWhileTheBallIsBlownAgain) {
    Start();
    ASSERT_TRUE(Reaches(23));
    board->Wheel([](TSimulatedWheel& wheel) { wheel.Habits.BallSticks = true; });
    ASSERT_TRUE(Reaches(31));
    Pass(1000);
    board->OpenCover();
    Pass(1000);
    board->CloseCover();
    EXPECT_TRUE(Reaches(81, 1));
}

TEST_F(Errors, CoverIsWatchedWhileTheGameStandsWithItsBallOnTheWheel) {
    Start();
    for (const bool isPause : {true, false}) {
        SCOPED_TRACE(isPause ? "paused" : "without its database");
        ASSERT_TRUE(ReachesNext(31));
        const int gameId = game->GameID;
        isPause ? game->GamePause() : game->Force(ERROR_UNKNOWN_DB_ERROR_STATE);
        ASSERT_TRUE(Reaches(isPause ? 0 : 53, 2));
        board->OpenCover();
        Pass(500);
        board->CloseCover();
        game->GameResume();
        EXPECT_TRUE(Reaches(81, 2));
        ASSERT_TRUE(Reaches(40));
        EXPECT_EQ(game->GameID, gameId) << "it is played again";
    }
}

// A number that comes too often in a row is not believed.
TEST_F(Errors, SameNumberTooOften) {
    Set("SAME_WIN_NUMBER_MAX", 3);
    Start();
    board->Wheel([](TSimulatedWheel& wheel) { wheel.Habits.ChooseSlot = [](int) { return 7; }; });
    for (int round = 0; round < 2; ++round) ASSERT_TRUE(ReachesNext(40));
    ASSERT_TRUE(Reaches(67));
    EXPECT_EQ(Published(), NO_NUMBER);
}

// The ball was moved after its number was read: the game stops before anybody bets on.
TEST_F(Errors, MovedBallFailsTheCheck) {
    Start();
    ASSERT_TRUE(Reaches(40));
    board->Wheel([](TSimulatedWheel& wheel) {
        const int slot = wheel.Report().WinSlot;
        wheel.Habits.ChooseSlot = [slot](int) { return (slot + 1) % 37; };
        wheel.PutBall(TSimulatedWheel::BALL_IN_EJECT);
        wheel.PutBall(TSimulatedWheel::BALL_ON_WHEEL);
    });
    ASSERT_TRUE(Reaches(68));
}

// The next one finds the ball wherever that game has left it.
TEST_F(Errors, AGameThatTheDatabaseHasLostIsFollowedByAnother) {
    Start();
    ASSERT_TRUE(Reaches(40));
    ASSERT_TRUE(Reaches(31));
    const int lost = game->GameID;
    Sql("delete from GAME_PHASE_DATA where GAME_ID = " + std::to_string(lost));
    ASSERT_TRUE(Reaches(22));
    EXPECT_GT(game->GameID, lost);
    for (const TGamePhase error : {ERROR_WIN_NUMBER_CHECK_FAILED, ERROR_UNKNOWN_DB_ERROR_STATE})
        EXPECT_EQ(game->ErrorsInGames(error, 3), 0) << error;
}

}  // namespace
