#include "framework/formatted.h"
#include "framework/my_utils.h"
#include "master/game/deciding_ball.h"
#include "tests/variants/masters/master_at_its_board.h"

namespace {

class OneBall : public MasterAtItsBoard, public testing::WithParamInterface<TMaster> {
public:
    using MasterAtItsBoard::Comes;
    using MasterAtItsBoard::driver;
    using MasterAtItsBoard::Elapse;
    using MasterAtItsBoard::game;
    using MasterAtItsBoard::games;
    using MasterAtItsBoard::line;
    using MasterAtItsBoard::pass;
    using MasterAtItsBoard::Phase;
    using MasterAtItsBoard::Start;
    using MasterAtItsBoard::Stop;

    OneBall() : MasterAtItsBoard(GetParam()) {}

    void Watch() override {
        MasterAtItsBoard::Watch();
        if (FlickerMains()) driver->SetLights(1);  // from the network, as fast
    }
    void LayBallElsewhere() {
        line.Wheel.PutBall(TSimulatedWheel::BALL_GONE);
        line.Wheel.PutBall(TSimulatedWheel::BALL_ON_WHEEL);
    }
    // Whether or not a master is there to hear it.
    void LetBoardWork(int milliseconds) {
        for (const uint32_t start = platform::Ticks();
             platform::Ticks() - start < static_cast<uint32_t>(milliseconds);) {
            if (application) {
                Elapse(static_cast<int>(pass()));
                continue;
            }
            platform::AdvanceClock(50);
            line.Wheel.Advance(50);
            FlickerMains();
        }
    }
    bool FlickerMains() {
        if (!doMainsFlicker || !MyUtils::IsTime(flickeredAt, 60, true)) return false;
        line.Wheel.SetMainPower(isMainPowerGood = !isMainPowerGood);
        return true;
    }
    void LiftCover() { line.Wheel.SetDoor(0, true), Elapse(300); }
    void CloseCover() { line.Wheel.SetDoor(0, false), Elapse(50); }
    // A board without power remembers no door, but sees one that is open when it is back.
    void ShowCover(bool isOpen, bool isBoardOff) {
        if (!isBoardOff) line.Wheel.SetDoor(0, isOpen);
        line.StuckWord = [=](TBoardStatus& report) { report.DoorOpen[0] = isOpen; };
    }
    void Silence(uint32_t milliseconds) { line.SilentUntil = platform::Ticks() + milliseconds; }
    void RestartIntoSilence(int secondsToGetReady) {
        Set("WAIT_FOR_IN_INITSA_STATE", secondsToGetReady);
        Stop(), Start();
        Comes(10, [this] { return driver->IsCommunicationOK(); });
        Silence(6000);
    }

    bool doMainsFlicker = false, isMainPowerGood = true;
    uint32_t flickeredAt = 0;
};

// Whoever sees it lose has no way to another one: what was read counts, however long nobody hears the board.
TEST_P(OneBall, DecidesOnceItIsRead) {
    const struct {
        const char* Case;
        void (*Happen)(OneBall& table);
        bool IsMoved, DoMainsFlicker = false;
    } cases[] = {
        {"the line is dead for 3 s", [](OneBall& t) { t.Silence(3000); }, false},
        {"for so long that the link is given up", [](OneBall& t) { t.Silence(20000); }, false},
        {"and the master is reset meanwhile",
         [](OneBall& t) {
             t.Silence(20000), t.Comes(30, [&t] { return t.Phase() == 71; }), t.game->SAReset();
         },
         false},
        {"or as soon as the line is back",
         [](OneBall& t) {
             t.Silence(20000), t.Comes(30, [&t] { return t.Phase() == 71; });
             t.Comes(10, [&t] { return t.driver->IsCommunicationOK(); }), t.game->SAReset();
         },
         false},
        {"the cable is loose, and seldom makes contact",
         [](OneBall& t) {
             for (int i = 0, before = t.games; i < 20 && t.games == before; ++i)
                 t.Silence(15300), t.LetBoardWork(15360);
         },
         false},
        {"the board's power blinks", [](OneBall& t) { t.line.Wheel.LosePower(); }, false},
        {"the mains flicker from the blow on", [](OneBall&) {}, false, true},
        {"the master restarts", [](OneBall& t) { t.Stop(), t.Start(); }, false},
        {"everything restarts", [](OneBall& t) { t.Stop(), t.line.Wheel.LosePower(), t.Start(); }, false},
        {"the line is dead while a new master gets ready", [](OneBall& t) { t.RestartIntoSilence(5); },
         false},
        {"or before that one has read it, too", [](OneBall& t) { t.RestartIntoSilence(1); }, false},
        {"a hand lays it elsewhere while the line is dead",
         [](OneBall& t) { t.Silence(3000), t.LayBallElsewhere(); }, true},
        {"while the board has no power, which has just blinked",
         [](OneBall& t) {
             t.line.Wheel.LosePower(), t.pass();
             t.Silence(4000), t.LayBallElsewhere(), t.line.Wheel.LosePower();
         },
         true},
        {"while the power is cut, and the master restarts once more",
         [](OneBall& t) {
             t.Stop(), t.LayBallElsewhere(), t.line.Wheel.LosePower(), t.Start();
             t.Comes(10, [&t] { return t.Phase() == 30; });
             t.Elapse(400);
             t.Stop(), t.Start();
         },
         true},
    };
    int falls = 0;
    line.Wheel.Habits.ChooseSlot = [&](int slots) { return ++falls % slots; };
    Start();
    for (const auto& test : cases) {
        SCOPED_TRACE(test.Case);
        ASSERT_TRUE(PlaysGames(1));
        ASSERT_TRUE(Comes(60, [this] { return Phase() == 22; }));
        const int before = falls;
        ASSERT_TRUE(Comes(60, [this] { return Phase() == 24; }));
        doMainsFlicker = test.DoMainsFlicker;
        ASSERT_TRUE(Comes(60, [this] { return driver->GetSpinRecord().Slot != TSpinRecord::NO_SLOT; }));
        ASSERT_EQ(falls, before + 1);
        const int played = games;
        test.Happen(*this);
        ASSERT_TRUE(games > played || PlaysGames(1));
        if (test.IsMoved) {
            EXPECT_GT(falls, before + 2);
        } else {
            EXPECT_EQ(falls, before + 1);
        }
        doMainsFlicker = false;
        line.Wheel.SetMainPower(true);
    }
}

// Whoever lays it into his own slot has the board tell of the cover where nobody hears it, and ends the
// master.
TEST_P(OneBall, IsNeverChosenByHandBeforeTheMasterRestarts) {
    enum TWay { ANSWERS_LOST, MAINS_FLICKER, LOST_AFTERWARDS, TOLD_TO_ANOTHER, NO_HAND };
    const struct {
        TWay Way;
        int After;  // ms, until the master ends
    } cases[] = {{ANSWERS_LOST, 0},        {ANSWERS_LOST, 1500},    {ANSWERS_LOST, 17000}, {MAINS_FLICKER, 0},
                 {LOST_AFTERWARDS, 20000}, {TOLD_TO_ANOTHER, 2000}, {NO_HAND, 0},          {NO_HAND, 300}};
    Set("WAIT_FOR_IN_INITSA_STATE", 3);
    int falls = 0;
    line.Wheel.Habits.ChooseSlot = [&](int slots) { return ++falls % slots; };
    for (const auto& [way, after] : cases) {
        SCOPED_TRACE(Formatted("way %d, %d ms later", way, after));
        NoteOpenedGames({});
        Start();
        ASSERT_TRUE(PlaysGames(1));
        const int before = falls;
        ASSERT_TRUE(Comes(120, [&] { return falls > before; }));
        Elapse(100);
        if (way == MAINS_FLICKER) Stop(), doMainsFlicker = true;
        if (way == LOST_AFTERWARDS || way == TOLD_TO_ANOTHER) Stop();
        line.AreAnswersLost = way == ANSWERS_LOST;
        if (way != NO_HAND) {
            LetBoardWork(200), line.Wheel.SetDoor(0, true);
            LetBoardWork(500), LayBallElsewhere();
            LetBoardWork(500), line.Wheel.SetDoor(0, false);
        }
        if (way == LOST_AFTERWARDS) line.AreAnswersLost = true, Start();
        if (way == TOLD_TO_ANOTHER) Start();
        LetBoardWork(after);
        if (way == MAINS_FLICKER)
            LetBoardWork(4000), Start();
        else if (way == LOST_AFTERWARDS)
            line.AreAnswersLost = false;
        else
            line.AreAnswersLost = false, Restart();
        EXPECT_TRUE(game->IsBallDeciding()) << "an order from the network could have it thrown again";
        const bool isDecided = PlaysGames(1, 40);
        doMainsFlicker = false;
        line.Wheel.SetMainPower(true);
        EXPECT_TRUE(isDecided || PlaysGames(1));
        EXPECT_EQ(falls, before + (way == NO_HAND ? 1 : 3));
        Stop();
    }
}

// The board's plug is wiggled, or that of its line: no cut is long enough for a hand, but all together are.
TEST_P(OneBall, IsNeverChosenByHandWhileAPlugIsWiggled) {
    const struct {
        bool IsPower;
        uint32_t CutFor;
        int BackFor, Cuts;
        bool IsOtherLaidFirst = false;  // a second ball, before the thrown one is taken
    } ways[] = {{true, 700, 50, 2},        {true, 700, 100, 2}, {true, 950, 50, 2},   {true, 400, 50, 4},
                {true, 550, 300, 2},       {true, 700, 200, 2}, {true, 700, 300, 2},  {true, 500, 400, 3},
                {true, 600, 300, 2, true}, {false, 700, 50, 2}, {false, 700, 100, 2}, {false, 950, 50, 2},
                {false, 400, 50, 4}};
    int falls = 0;
    line.Wheel.Habits.ChooseSlot = [&](int slots) { return ++falls % slots; };
    Start();
    ASSERT_TRUE(PlaysGames(1));
    for (const auto& way : ways)
        for (const int afterFall : {-600, 0, 400, 1100, 1400})
            for (const bool isMoved : {true, false}) {
                if (way.IsOtherLaidFirst && afterFall >= 0) continue;  // the thrown one lies there, too
                SCOPED_TRACE(Formatted("%s, %d times for %u ms, back for %d, %d ms after the fall%s",
                                       way.IsPower ? "power" : "line", way.Cuts, way.CutFor, way.BackFor,
                                       afterFall, isMoved ? ", ball moved" : ""));
                ASSERT_TRUE(Comes(60, [this] { return Phase() == 22; }));
                game->ContinueByAttendant();
                const int before = falls, played = games;
                // It may be taken from the rim as well.
                ASSERT_TRUE(Comes(120, [&] {
                    const int flown = static_cast<int>(platform::Ticks() - game->Spin.BlownAt);
                    return falls > before || (line.Wheel.Ball() == TSimulatedWheel::BALL_CIRCLING &&
                                              flown >= line.Wheel.Habits.FallsAfter + afterFall);
                }));
                LetBoardWork(std::max(afterFall, 0));
                const bool wasRead = driver->GetSpinRecord().Slot != TSpinRecord::NO_SLOT;
                for (int cut = 0; cut < way.Cuts; ++cut) {
                    Silence(way.CutFor);
                    if (way.IsPower) line.Wheel.LosePower();
                    if (isMoved) ShowCover(true, way.IsPower);
                    if (isMoved && cut == 0) line.Wheel.PutBall(TSimulatedWheel::BALL_GONE);
                    if (isMoved && cut == (way.IsOtherLaidFirst ? 0 : way.Cuts - 1))
                        line.Wheel.PutBall(TSimulatedWheel::BALL_ON_WHEEL);
                    LetBoardWork(static_cast<int>(way.CutFor) - 50);
                    if (isMoved) ShowCover(false, way.IsPower);
                    LetBoardWork(50 + way.BackFor);
                }
                ASSERT_TRUE(games > played || PlaysGames(1));
                if (isMoved) {
                    EXPECT_EQ(falls, before + (afterFall < 0 ? 2 : 3));
                } else if (wasRead) {
                    EXPECT_EQ(falls, before + 1);
                }
            }
}

// Who holds the database up sees the ball fall before he lets go.
TEST_P(OneBall, IsJudgedByWhatTheDatabaseHasAnsweredBeforeItFell) {
    enum TEnd { GOES_ON, MASTER_RESTARTS };
    const struct {
        uint32_t AfterFall;
        TEnd End;
        bool DoesMainThreadLog;
    } ways[] = {{150, GOES_ON, false},  {800, GOES_ON, false},         {800, GOES_ON, true},
                {6000, GOES_ON, false}, {800, MASTER_RESTARTS, false}, {800, MASTER_RESTARTS, true}};
    int falls = 0, decided = 0, voided = 0;
    // Half a second after the last time for stakes.
    line.Wheel.Habits.FallsAfter = 8200;
    line.StuckWord = [](TBoardStatus& report) { report.HurryUp = false; };
    line.Wheel.Habits.ChooseSlot = [&](int slots) { return ++falls % slots; };
    Start();
    ASSERT_TRUE(PlaysGames(1));
    for (const int beforeFall : {2000, 1000, 800, 600, 500, 400, 300, 200, 100, 0}) {
        std::optional<bool> isFirstDeciding;
        for (const auto& way : ways) {
            story = Formatted("held from %d ms before the fall until %u ms after it%s", beforeFall,
                              way.AfterFall, way.End == GOES_ON ? "" : ", when the master restarts");
            ASSERT_TRUE(Comes(60, [this] { return Phase() == 22; })) << story;
            const int before = falls;
            game->ForgetEarlyBalls();
            ASSERT_TRUE(Comes(60, [this] { return Phase() == 24; })) << story;
            const uint32_t fallsAt = game->Spin.BlownAt + static_cast<uint32_t>(line.Wheel.Habits.FallsAfter);
            ASSERT_TRUE(Comes(60, [=] { return IsAtOrAfter(platform::Ticks() + beforeFall, fallsAt); }));
            DoesMainThreadLog = way.DoesMainThreadLog;
            HoldDatabase();
            ASSERT_TRUE(Comes(60, [&] { return falls > before; })) << story;
            Comes(60, [=, at = platform::Ticks()] { return platform::Ticks() - at >= way.AfterFall; });
            const auto noted = ReadDecidingBall(game->GameID);
            LetDatabaseGo();
            if (way.End == MASTER_RESTARTS) {
                Stop();
                if (noted) NoteDecidingBall(*noted);
                Start();
            }
            ASSERT_TRUE(PlaysGames(1)) << story;
            const bool isDeciding = falls == before + 1;
            EXPECT_EQ(isDeciding, isFirstDeciding.value_or(isDeciding)) << story;
            isFirstDeciding = isFirstDeciding.value_or(isDeciding);
        }
        ++(*isFirstDeciding ? decided : voided);
    }
    EXPECT_GT(decided, 1);
    EXPECT_GT(voided, 1);
}

// He lifts the cover from each ball that loses, and cuts the master's power to be forgotten.
TEST_P(OneBall, StaffIsCalledForHandsWhereverTheMasterRestarts) {
    const struct {
        const char* Case;
        void (*Cut)(OneBall& table);
    } cases[] = {
        {"at once", [](OneBall& t) { t.Restart(); }},
        {"while the cover is open", [](OneBall& t) { t.LiftCover(), t.Restart(), t.CloseCover(); }},
        {"while it stands", [](OneBall& t) { t.Comes(10, [&t] { return t.Phase() == 81; }), t.Restart(); }},
        {"three times while it stands",
         [](OneBall& t) {
             for (int i = 0; i < 3; ++i) t.Comes(20, [&t] { return t.Phase() == 81; }), t.Restart();
         }},
        {"once it goes on", [](OneBall& t) { t.Comes(30, [&t] { return t.Phase() == 21; }), t.Restart(); }},
        {"amid many other errors",
         [](OneBall& t) {
             t.Comes(10, [&t] { return t.Phase() == 81; });
             for (int i = 0; i < 200; ++i) t.game->CountError(52);
         }},
        {"the program alone",
         [](OneBall& t) { t.Comes(10, [&t] { return t.Phase() == 81; }), t.game->SAReset(); }},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.Case);
        NoteOpenedGames({});
        Start();
        int hands = 0;
        for (bool goesOn = true; goesOn && hands < 8; ++hands) {
            ASSERT_TRUE(Comes(120, [this] { return Phase() == 31; }));
            LiftCover(), CloseCover();
            test.Cut(*this);
            goesOn = Comes(60, [this] { return Phase() == 22; });
        }
        EXPECT_EQ(hands, 4);
        EXPECT_EQ(Phase(), 81);
        EXPECT_EQ(game->ResumeFromError(), -4) << "a station without the access code would say it was sent";
        EXPECT_EQ(game->ContinueByAttendant(), 0);
        EXPECT_TRUE(PlaysGames(1));
        Stop();
    }
}

INSTANTIATE_TEST_SUITE_P(Masters, OneBall, testing::ValuesIn(MASTERS),
                         [](const auto& info) { return info.param.Name; });

}  // namespace
