#include <algorithm>
#include <functional>
#include <string>
#include <tuple>
#include <vector>

#include "framework/formatted.h"
#include "tests/variants/masters/master_at_its_board.h"

namespace {

struct TFault {
    const char* Name;
    std::function<void(MasterAtItsBoard&)> Strike;
    // The game may be played again, as a hand, or the wheel itself, may have interfered with the ball.
    bool MayVoidBall = false;
    bool IsForOrders = false;  // without one it would wait
    int Seconds = 0;           // until it is mended
    std::function<void(MasterAtItsBoard&)> Mend = nullptr;
};

using TChange = std::function<void(TBoardStatus&)>;

TFault Wrong(const char* name, TChange change, bool mayVoidBall = false) {
    return {name, [=](MasterAtItsBoard& table) { table.line.WrongWord = change; }, mayVoidBall};
}
TFault Flipped(const char* name, bool TBoardStatus::*word) {
    return Wrong(name, [=](TBoardStatus& report) { report.*word = !(report.*word); });
}
TFault Silence(const char* name, int milliseconds) {
    return {name,
            [=](MasterAtItsBoard& table) {
                table.line.SilentUntil = platform::Ticks() + static_cast<uint32_t>(milliseconds);
            },
            milliseconds >= 1000};
}
TFault MainsOut(const char* name, int seconds) {
    return {name,    [](MasterAtItsBoard& table) { table.line.Wheel.SetMainPower(false); }, false, false,
            seconds, [](MasterAtItsBoard& table) { table.line.Wheel.SetMainPower(true); }};
}

struct TGroup {
    const char* Name;
    std::vector<TFault> Faults;
};
std::ostream& operator<<(std::ostream& out, const TGroup& group) {
    return out << group.Name;
}

TFault Error(const char* name, TBoardError error) {
    return Wrong(
        name, [=](TBoardStatus& report) { report.Errors ^= 1 << error; }, true);
}

const TGroup GROUPS[] = {
    {"short silence", {Silence("0.3 s of silence", 300), Silence("1.4 s of silence", 1400)}},
    {"long silence", {Silence("5 s of silence", 5000), Silence("17 s of silence", 17000)}},
    {"orders",
     {{"an order without effect", [](MasterAtItsBoard& table) { table.line.IsOrderIdle = true; }, false,
       true},
      {"a lost answer", [](MasterAtItsBoard& table) { table.line.IsAnswerLost = true; }},
      {"a blink of power", [](MasterAtItsBoard& table) { table.line.Wheel.LosePower(); }}}},
    {"ball sensors",
     {Flipped("a wrong word of the eject", &TBoardStatus::BallReady),
      Flipped("a wrong word of the rim", &TBoardStatus::BallRotating),
      Flipped("a wrong word of the wheel", &TBoardStatus::BallOnWheel),
      Flipped("a wrong word of what was seen in the eject", &TBoardStatus::BallSeenInEject),
      Flipped("a wrong word of what was seen on the wheel", &TBoardStatus::BallSeenOnWheel)}},
    {"bumps",
     {{"a hop of the ball onto the wheel",
       [](MasterAtItsBoard& table) { table.line.Wheel.PutBall(TSimulatedWheel::BALL_ON_WHEEL); }, true}}},
    {"other sensors",
     {Flipped("a wrong word of the drum", &TBoardStatus::DrumEnabled),
      Flipped("a wrong hurry-up", &TBoardStatus::HurryUp),
      Wrong("a wrong slot", [](TBoardStatus& report) { report.WinSlot = 5; }),
      Wrong("a reading too many", [](TBoardStatus& report) { ++report.NewWinCounter; }),
      Wrong(
          "a wrong word of the cover", [](TBoardStatus& report) { report.DoorOpen[0] = true; }, true),
      Flipped("a wrong word of the mains", &TBoardStatus::MainPowerFailed)}},
    // The others are heeded together with one of these.
    {"board errors",
     {Error("a wrong laps error", BOARD_ERROR_BALL_LAPS_COUNT),
      Error("a wrong ball-out error", BOARD_ERROR_BALL_OUT_TIMEOUT),
      Error("a wrong cylinder error", BOARD_ERROR_BALL_IN_CYLINDER_AFTER_RAISE),
      Error("a wrong two-balls error", BOARD_ERROR_TWO_BALLS),
      Error("a wrong win-before-hurry-up error", BOARD_ERROR_WIN_BEFORE_HURRY),
      Error("a wrong watchdog error", BOARD_ERROR_BALL_WATCHDOG_TIMEOUT),
      Error("a wrong configuration error", BOARD_ERROR_CONFIGURATION_CRC)}},
    {"power",
     {MainsOut("mains out for 2 s", 2),
      MainsOut("mains out for a minute", 60),
      {"a restart of the master", [](MasterAtItsBoard&) {}, true, false, 0,
       [](MasterAtItsBoard& table) { table.Restart(); }}}},
    {"database",
     {{"a restart of the database", [](MasterAtItsBoard&) { dbcon::Disconnect(); }, true},
      {"the database away for 10 s", [](MasterAtItsBoard& table) { table.HideDatabase(true); }, true, false,
       10, [](MasterAtItsBoard& table) { table.HideDatabase(false); }}}},
};

// In each game one thing goes wrong at one moment: at an exchange with the board that differs from those
// before it.
class WholeGame : public MasterAtItsBoard, public testing::WithParamInterface<std::tuple<TMaster, TGroup>> {
protected:
    WholeGame() : MasterAtItsBoard(std::get<0>(GetParam())) {
        line.BeforeExchange = [this](const easyserial::TMessage& request) { Notice(request); };
    }

    void Watch() override {
        const int before = games;
        MasterAtItsBoard::Watch();
        if (games > before) {
            if (game->GameID != voidedGame) {
                EXPECT_EQ(line.Wheel.WinSlot(), slot) << "another ball was thrown, " << story;
            }
            isDecided = false;
        }
        // The first ball that falls after the last bets decides the game.
        const auto wasAt = std::exchange(ball, line.Wheel.Ball());
        if (wasAt != TSimulatedWheel::BALL_CIRCLING || ball != TSimulatedWheel::BALL_ON_WHEEL ||
            AreBetsOpen(Phase()))
            return;
        if (!std::exchange(isDecided, true)) slot = line.Wheel.WinSlot();
    }

    // Exchanges are told apart by what is asked, after which order, and by where the ball is meanwhile. Of
    // many equal ones the first counts, and those a second and four seconds later.
    void Notice(const easyserial::TMessage& request) {
        constexpr const char* PLACES[] = {"in the eject", "in the tube", "on the rim", "on the wheel",
                                          "gone"};
        const bool isOrder = request.Command != cb3::STATUS_REQUEST;
        if (isOrder) lastOrder = request.Command;
        std::string moment =
            Formatted("%s %02X in phase %d, ball %s", isOrder ? "at order" : "at the report after", lastOrder,
                      Phase(), PLACES[line.Wheel.Ball()]);
        if (std::exchange(lastMoment, moment) != moment) since = platform::Ticks();
        const uint32_t seconds = (platform::Ticks() - since) / 1000;
        if (seconds > 0) moment += seconds < 4 ? ", 1 s later" : ", 4 s later";
        if (!strike && std::find(moments.begin(), moments.end(), moment) == moments.end())
            moments.push_back(moment);
        if (moment == awaited && strike) std::exchange(strike, nullptr)();
    }

    std::vector<std::string> MomentsOfAGame() {
        moments.clear();
        EXPECT_TRUE(PlaysGames(1));
        return moments;
    }

    std::vector<std::string> moments;
    std::string awaited, lastMoment;
    uint32_t since = 0;
    std::function<void()> strike;
    uint8_t lastOrder = 0;

    int32_t voidedGame = 0;
    TSimulatedWheel::TBall ball = TSimulatedWheel::BALL_IN_EJECT;
    bool isDecided = false;
    int slot = 0;
};

TEST_P(WholeGame, GoesOnByItself) {
    Start();
    ASSERT_TRUE(PlaysGames(1));
    const std::vector<std::string> firstGame = MomentsOfAGame(), secondGame = MomentsOfAGame();
    for (const std::string& moment : firstGame) {
        if (std::find(secondGame.begin(), secondGame.end(), moment) == secondGame.end()) continue;
        for (const TFault& fault : std::get<1>(GetParam()).Faults) {
            if (fault.IsForOrders && moment.find("order") == std::string::npos) continue;
            story = std::string(fault.Name) + " " + moment;
            awaited = moment;
            strike = [&] {
                if (fault.MayVoidBall) voidedGame = game->GameID;
                fault.Strike(*this);
            };
            const bool isReached = Comes(120, [this] { return !strike; });
            EXPECT_TRUE(isReached) << "the games before have changed this one: no " << moment;
            strike = nullptr;
            if (fault.Mend) Comes(fault.Seconds, [] { return false; }), fault.Mend(*this);
            const bool goesOn = PlaysGames(2);
            // After an early ball the next ones are blown later, and would miss the moments to come.
            if (fault.MayVoidBall) game->ForgetEarlyBalls();
            if (goesOn) continue;
            // A line that is cut in one game after the other calls the staff, as an open cover does.
            if (Phase() == DOOR_OPEN_STATE && game->ContinueByAttendant() == 0 && PlaysGames(2)) continue;
            ADD_FAILURE() << "stands in phase " << Phase() << " after " << story;
            Stop();
            line.Wheel = TSimulatedWheel();
            Start();
            ASSERT_TRUE(PlaysGames(1));
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Masters, WholeGame,
                         testing::Combine(testing::ValuesIn(MASTERS), testing::ValuesIn(GROUPS)),
                         [](const auto& info) {
                             std::string name = std::string(std::get<0>(info.param).Name) + "_" +
                                                std::get<1>(info.param).Name;
                             std::replace(name.begin(), name.end(), ' ', '_');
                             return name;
                         });

}  // namespace
