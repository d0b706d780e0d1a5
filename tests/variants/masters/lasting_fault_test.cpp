#include <fstream>

#include "tests/variants/masters/master_at_its_board.h"

namespace {

class LastingFault : public MasterAtItsBoard, public testing::WithParamInterface<TMaster> {
protected:
    LastingFault() : MasterAtItsBoard(GetParam()) {}
};

// After a game all stations count at once.
TEST_P(LastingFault, CountsThatNobodyAnswersHoldUpNothing) {
    Start();
    ASSERT_TRUE(PlaysGames(1));
    line.Unanswered = cb3::COUNTER_INCREMENT;
    for (int played = 0; played < 4; ++played) {
        for (int counter = 0; counter < 20; ++counter) driver->CounterIncrement(counter, 1);
        EXPECT_TRUE(PlaysGames(1, 60));
    }
    line.Unanswered = 0;
    ASSERT_EQ(driver->CounterIncrement(50, 7), 0);
    EXPECT_TRUE(Comes(5, [this] { return line.Wheel.CounterValue(50) == 7; }));
}

// Nobody shall look for an open door, nor bet on a wheel that can't answer.
TEST_P(LastingFault, AnUnpluggedBoardIsToldAsSuchUntilItIsBack) {
    Start();
    ASSERT_TRUE(PlaysGames(1));
    for (const int phase : {22, 24, 30}) {
        SCOPED_TRACE(phase);
        ASSERT_TRUE(Comes(60, [=] { return Phase() == phase; }));
        line.SilentUntil = platform::Ticks() + 60000;
        ASSERT_TRUE(Comes(5, [=] { return Phase() != phase && Phase() != 30; }));
        EXPECT_EQ(Phase(), 71);
        EXPECT_FALSE(Comes(20, [this] { return Phase() != 71; }));
        game->ContinueByAttendant();
        Comes(1, [] { return false; });
        EXPECT_FALSE(Comes(30, [this] { return Phase() != 71; }));
        ASSERT_TRUE(PlaysGames(1));
    }
}

TEST_P(LastingFault, IsLoggedOnce) {
    const auto count = [] {
        std::ifstream log(TrialFolder::Path() / "master.log");
        int lines = 0;
        for (std::string text; std::getline(log, text);) lines += text.find("Ball is lost.") != text.npos;
        return lines;
    };
    Start();
    ASSERT_TRUE(Comes(60, [this] { return Phase() == 30; }));
    const int before = count();
    line.Wheel.PutBall(TSimulatedWheel::BALL_GONE);
    ASSERT_TRUE(Comes(90, [this] { return Phase() == 88; }));
    Comes(60, [] { return false; });
    EXPECT_EQ(count(), before + 1);
}

// What a sensor says for good while it is dirty or broken.
struct TStuck {
    const char* Name;
    void (*Word)(TBoardStatus& report);
    bool IsNamed = false;  // by the error in which the wheel stands
    bool HasWeakSupply = false;
};
const TStuck SENSORS[] = {
    {"eject on", [](TBoardStatus& report) { report.BallReady = report.BallSeenInEject = true; }, true},
    {"eject off", [](TBoardStatus& report) { report.BallReady = report.BallSeenInEject = false; }},
    {"rim on", [](TBoardStatus& report) { report.BallRotating = true; }},
    {"rim off", [](TBoardStatus& report) { report.BallRotating = false; }},
    {"wheel on", [](TBoardStatus& report) { report.BallOnWheel = report.BallSeenOnWheel = true; }, true},
    {"wheel off", [](TBoardStatus& report) { report.BallOnWheel = report.BallSeenOnWheel = false; }},
    {"drum on", [](TBoardStatus& report) { report.DrumEnabled = true; }},
    {"drum off", [](TBoardStatus& report) { report.DrumEnabled = false; }},
    {"hurry-up on", [](TBoardStatus& report) { report.HurryUp = true; }},
    {"hurry-up off", [](TBoardStatus& report) { report.HurryUp = false; }},
    {"slot", [](TBoardStatus& report) { report.WinSlot = 255; }},
    {"readings", [](TBoardStatus& report) { report.NewWinCounter = 0; }},
    {"events", [](TBoardStatus& report) { report.EventWaiting = true; }},
    {"supply, whenever the motor starts while the ball is read", nullptr, false, true},
};

// The games are played all the same, or the wheel stands in an error. It doesn't go round without an end, and
// forgets what a stuck sensor has told.
TEST_P(LastingFault, EndsInAnErrorOrInNumbers) {
    constexpr uint32_t STANDS_MS = 120000;
    for (const TStuck& sensor : SENSORS) {
        SCOPED_TRACE(sensor.Name);
        Start();
        ASSERT_TRUE(PlaysGames(1));
        line.StuckWord = sensor.Word;
        line.BeforeExchange = [&](const easyserial::TMessage& request) {
            if (sensor.HasWeakSupply && request.Command == cb3::SET_MOTOR_SPEED && Phase() == 31)
                line.Wheel.LosePower();
        };
        int phase = 0;
        uint32_t since = 0;
        const auto isDecided = [&, wanted = games + 3] {
            if (std::exchange(phase, Phase()) != Phase()) since = platform::Ticks();
            return games >= wanted || (IsErrorPhase(phase) && platform::Ticks() - since > STANDS_MS);
        };
        EXPECT_TRUE(Comes(1800, isDecided)) << "phase " << phase;
        const std::string told = game->GetCurrentState()->GetDescription();
        EXPECT_TRUE(!sensor.IsNamed || told.find("sensors of the eject and of the wheel") != told.npos)
            << told;
        line.StuckWord = nullptr;
        line.BeforeExchange = nullptr;
        game->ContinueByAttendant();
        EXPECT_TRUE(PlaysGames(2));
        EXPECT_EQ(game->BallOutTimeMs(), game->ConfigData.BallOutTimeMs);
        Stop();
    }
}

// The board's slot is still that of the ball before, also for a moment after the fall.
TEST_P(LastingFault, ReadingsWhileTheBallCirclesDecideNothing) {
    int falls = 0, reports = 0;
    uint8_t falseReadings = 0, slotBefore = 0, readingsBefore = 0;
    bool doOutlastFall = false, isSingle = false;
    line.Wheel.Habits.ChooseSlot = [&](int slots) { return ++falls, isSingle ? slotBefore : falls % slots; };
    line.StuckWord = [&](TBoardStatus& report) {
        const bool isCircling = report.BallRotating && report.BallLaps >= 9;
        if (isCircling) slotBefore = report.WinSlot, readingsBefore = report.NewWinCounter;
        const bool isUnread = report.BallOnWheel && report.NewWinCounter == readingsBefore;
        if (isUnread && doOutlastFall) report.WinSlot = slotBefore;
        if (!isCircling && isSingle) reports = 0;
        if ((isCircling || (isUnread && doOutlastFall)) && ++reports % 10 < 2 && !(isSingle && reports > 1))
            ++falseReadings;
        report.NewWinCounter += falseReadings;
    };
    Start();
    for (int played = 0; played < 25; ++played) {
        doOutlastFall = played >= 10 && played < 20;
        isSingle = played >= 20;  // and the ball falls into that slot indeed
        ASSERT_TRUE(PlaysGames(1));
        EXPECT_EQ(falls, games);
    }
}

INSTANTIATE_TEST_SUITE_P(Masters, LastingFault, testing::ValuesIn(MASTERS),
                         [](const auto& info) { return info.param.Name; });

}  // namespace
