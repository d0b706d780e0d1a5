#include <array>
#include <functional>
#include <map>
#include <random>

#include "link/wheel_order.h"
#include "tests/master/trial_game.h"

namespace {

// Scripts are run right after a phase was stored: the place for a database that takes its time.
struct TSlowGame : TRGSAObject {
    void RunScript(const std::string&, std::initializer_list<int>) override { AmidStep(); }
    std::function<void()> AmidStep;
};

class Turmoil : public TrialGame {
protected:
    TRGSAObject* NewGame() override {
        auto* slow = new TSlowGame;
        slow->AmidStep = [this] {
            if (stepsToWait-- == 0) Stand(waitMs);
        };
        return slow;
    }

    void Watch() override {
        const auto now = game->Exported.Get();
        if (now.GameID != 0) {
            EXPECT_GE(now.GameID, lastId) << "ids only grow";
            lastId = now.GameID;
        }
        if (now.GamePhase >= 20 && now.GamePhase <= 23) hasSpun = false;
        hasSpun |= board->IsBallRotating();
        wasSeen = board->IsBallOnWheel() && (wasSeen || AreBetsOpen(now.GamePhase));
        if (now.WinNumber == NO_NUMBER) return;

        EXPECT_TRUE(now.GamePhase >= 40 || now.GamePhase == 0) << "number shown in phase " << now.GamePhase;
        const auto [shown, isNew] = numbers.emplace(now.GameID, now.WinNumber);
        EXPECT_EQ(shown->second, now.WinNumber) << "game " << now.GameID << " has changed its number";
        if (!isNew) return;
        EXPECT_TRUE(hasSpun) << "the ball lay there while bets were open";
        EXPECT_FALSE(wasSeen) << "the ball fell while bets were open";
        EXPECT_EQ(now.WinNumber, NumberInSlot(board->GetWinSlot(), 0, true));
        EXPECT_EQ(
            Sql("select WIN_NUMBER from GAME_PHASE_DATA where GAME_ID = " + std::to_string(now.GameID))[0],
            now.WinNumber);
    }

    void CutPower() {
        Stop();
        Start();
        hasSpun = true;  // nobody knows what happened meanwhile
    }

    // Everything works again, and an attendant looks after the wheel now and then.
    bool PlaysTwoGames() {
        board->LinkIsUp = true;
        board->CloseCover();
        game->generateStationEvent(BIG_DOOR_CLOSE, 3);
        board->Wheel([](TSimulatedWheel& wheel) {
            wheel.SetMainPower(true);
            wheel.Habits.BallSticks = wheel.Habits.DrumFails = false;
            wheel.Habits.FallsAfter = TSimulatedWheel::THabits().FallsAfter;
            if (wheel.Ball() == TSimulatedWheel::BALL_GONE) wheel.PutBall(TSimulatedWheel::BALL_IN_EJECT);
        });
        const size_t wanted = numbers.size() + 2;
        for (int second = 1; second < 900 && numbers.size() < wanted; ++second) {
            Pass(1000);
            if (second % 60 != 0) continue;
            // After two minutes without the mains the master has switched itself off.
            if (Phase() == 106 && hadMainsFailure) CutPower();
            if (Phase() == 120 || Phase() == 121) game->SetAfterGameFinishState(120);
            if (Phase() == 0 || Phase() > 50) game->ContinueByAttendant();
        }
        hadMainsFailure = false;
        return numbers.size() >= wanted;
    }

    std::map<uint32_t, int> numbers;
    uint32_t lastId = 0;
    bool hasSpun = false, wasSeen = false, hadMainsFailure = false;
    int stepsToWait = -1, waitMs = 0;
};

// Whatever operators, the wheel, the mains and the database do to the game, in any order: it never shows a
// number that isn't final and fair, and it always plays on.
TEST_F(Turmoil, CostsNobodyAnything) {
    const auto seed = std::random_device{}();
    SCOPED_TRACE("seed " + std::to_string(seed));
    std::mt19937 chance(seed);
    const auto below = [&](int limit) { return static_cast<int>(chance() % static_cast<unsigned>(limit)); };
    const auto wheel = [this](auto change) { board->Wheel([&](TSimulatedWheel& now) { change(now); }); };
    const struct {
        const char* Name;
        std::function<void()> Happen;
    } events[] = {
        {"pause", [&] { game->GamePause(); }},
        {"resume", [&] { game->GameResume(); }},
        {"restart of the game", [&] { game->GameReset(); }},
        {"reset of the automaton", [&] { game->SAReset(); }},
        {"command",
         [&] {
             constexpr int COMMANDS[] = {20, 101, 102, 103, 107, 110, 120};
             game->SetAfterGameFinishState(static_cast<uint16_t>(COMMANDS[below(7)]));
         }},
        {"start press", [&] { game->ClientBettingFinished(); }},
        {"credit", [&] { game->SetBetCreditStatus(below(2), true); }},
        {"station's door", [&] { game->generateStationEvent(1 + below(12), 3); }},
        {"cover opened", [&] { board->OpenCover(); }},
        {"cover closed", [&] { board->CloseCover(); }},
        {"blow by hand", [&] { board->Blow(SLOT_ANY, 2000, 0); }},
        {"raise by hand", [&] { board->RaiseDrum(SLOT_ANY, 0, 10); }},
        {"speed by hand", [&] { board->SetMotorSpeed(SLOT_ANY, below(8)); }},
        {"error of the board", [&] { board->Raise(static_cast<TBoardError>(below(BOARD_ERRORS))); }},
        {"link", [&] { board->LinkIsUp = !board->LinkIsUp; }},
        {"mains",
         [&] {
             const bool isGood = below(2);
             hadMainsFailure |= !isGood;
             wheel([&](TSimulatedWheel& now) { now.SetMainPower(isGood); });
         }},
        {"mains out for good",
         [&] {
             hadMainsFailure = true;
             wheel([&](TSimulatedWheel& now) { now.SetMainPower(false); });
             const auto isHeeded = [&] { return Phase() == 103 || Phase() == 106; };
             for (int second = 0; second < 900 && !isHeeded(); ++second) Pass(1000);
             EXPECT_TRUE(isHeeded()) << "empties the battery in phase " << Phase();
         }},
        {"ball gone", [&] { wheel([](TSimulatedWheel& now) { now.PutBall(TSimulatedWheel::BALL_GONE); }); }},
        {"ball back",
         [&] { wheel([](TSimulatedWheel& now) { now.PutBall(TSimulatedWheel::BALL_IN_EJECT); }); }},
        {"ball sticks", [&] { wheel([&](TSimulatedWheel& now) { now.Habits.BallSticks = below(2); }); }},
        {"drum fails", [&] { wheel([&](TSimulatedWheel& now) { now.Habits.DrumFails = below(2); }); }},
        {"short spin", [&] { wheel([](TSimulatedWheel& now) { now.Habits.FallsAfter = 2500; }); }},
        {"database lost", [&] { dbcon::Disconnect(); }},
        {"power cut", [&] { CutPower(); }},
        {"main thread stands", [&] { Stand(below(15000)); }},
        {"database stands at one of the next steps",
         [&] {
             stepsToWait = below(8);
             waitMs = below(15000);
         }},
        {"pause and commands within one poll",
         [&] {
             game->GamePause();
             Pass(below(1000));
             for (int count = 2 + below(6); count > 0; --count) {
                 constexpr int (TRGSA::*COMMANDS[])() = {&TRGSA::GameResume,      &TRGSA::GameResume,
                                                         &TRGSA::ResumeFromError, &TRGSA::GamePause,
                                                         &TRGSA::GameReset,       &TRGSA::SAReset};
                 (game->*COMMANDS[below(std::size(COMMANDS))])();
             }
         }},
    };
    Set("SAME_WIN_NUMBER_MAX", 0);
    Start();
    for (int round = 0; round < 80 && !HasFailure(); ++round) {
        std::string story;
        for (int count = 1 + below(4); count > 0; --count) {
            // At any time, as a short phase begins, or within the same poll as the one before.
            const int moment = below(4);
            if (moment <= 1) Pass(below(40000));
            if (moment == 2) Reaches(std::array{21, 23, 24, 24, 30, 31}[below(6)], 60);
            constexpr int ALL = std::extent_v<decltype(events)>, OFTEN = 3;  // the last ones
            const auto& event = events[below(3) == 0 ? ALL - 1 - below(OFTEN) : below(ALL)];
            story += std::string(event.Name) + " in phase " + std::to_string(Phase()) + ", ";
            event.Happen();
        }
        EXPECT_TRUE(PlaysTwoGames()) << "stands in phase " << Phase();
        if (HasFailure()) std::printf("after %s\n", story.c_str());
    }
}

}  // namespace
