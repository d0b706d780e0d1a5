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
    std::function<void(TTrialLine&)> Strike;
    bool IsForOrders = false;  // without one it would wait
};

template <class Value>
TFault Wrong(const char* name, Value TBoardStatus::*word, Value value) {
    return {name,
            [=](TTrialLine& line) { line.WrongWord = [=](TBoardStatus& report) { report.*word = value; }; }};
}
TFault Flipped(const char* name, bool TBoardStatus::*word) {
    return {name, [=](TTrialLine& line) {
                line.WrongWord = [=](TBoardStatus& report) { report.*word = !(report.*word); };
            }};
}
TFault Silence(const char* name, int milliseconds) {
    return {name, [=](TTrialLine& line) { line.SilentUntil = platform::Ticks() + milliseconds; }};
}

struct TGroup {
    const char* Name;
    std::vector<TFault> Faults;
};
std::ostream& operator<<(std::ostream& out, const TGroup& group) {
    return out << group.Name;
}
const TGroup GROUPS[] = {
    {"silence",
     {Silence("0.3 s of silence", 300), Silence("1.4 s of silence", 1400), Silence("5 s of silence", 5000),
      Silence("17 s of silence", 17000)}},
    {"orders",
     {{"an order without effect", [](TTrialLine& line) { line.IsOrderIdle = true; }, true},
      {"a lost answer", [](TTrialLine& line) { line.IsAnswerLost = true; }},
      {"a blink of power", [](TTrialLine& line) { line.Wheel.LosePower(); }}}},
    {"ball sensors",
     {Flipped("a wrong word of the eject", &TBoardStatus::BallReady),
      Flipped("a wrong word of the rim", &TBoardStatus::BallRotating),
      Flipped("a wrong word of the wheel", &TBoardStatus::BallOnWheel),
      Flipped("a wrong word of what was seen in the eject", &TBoardStatus::BallSeenInEject),
      Flipped("a wrong word of what was seen on the wheel", &TBoardStatus::BallSeenOnWheel)}},
    {"other sensors",
     {Flipped("a wrong word of the drum", &TBoardStatus::DrumEnabled),
      Flipped("a wrong hurry-up", &TBoardStatus::HurryUp),
      Wrong<uint8_t>("a wrong slot", &TBoardStatus::WinSlot, 5),
      {"a reading too many",
       [](TTrialLine& line) { line.WrongWord = [](TBoardStatus& report) { ++report.NewWinCounter; }; }},
      {"a wrong word of the cover",
       [](TTrialLine& line) { line.WrongWord = [](TBoardStatus& report) { report.DoorOpen[0] = true; }; }},
      Flipped("a wrong word of the mains", &TBoardStatus::MainPowerFailed)}},
    {"database", {{"a restart of the database", [](TTrialLine&) { dbcon::Disconnect(); }}}},
};

// In each game one thing goes wrong at one moment: at an exchange with the board that differs from those
// before it.
class WholeGame : public MasterAtItsBoard, public testing::WithParamInterface<std::tuple<TMaster, TGroup>> {
protected:
    WholeGame() : MasterAtItsBoard(std::get<0>(GetParam())) {
        line.BeforeExchange = [this](const easyserial::TMessage& request) { Notice(request); };
    }

    // Exchanges are told apart by what is asked, after which order, and by where the ball is meanwhile.
    void Notice(const easyserial::TMessage& request) {
        constexpr const char* PLACES[] = {"in the eject", "in the tube", "on the rim", "on the wheel",
                                          "gone"};
        const bool isOrder = request.Command != cb3::STATUS_REQUEST;
        if (isOrder) lastOrder = request.Command;
        const std::string moment =
            Formatted("%s %02X in phase %d, ball %s", isOrder ? "at order" : "at the report after", lastOrder,
                      Phase(), PLACES[line.Wheel.Ball()]);
        if (!strike && std::find(moments.begin(), moments.end(), moment) == moments.end())
            moments.push_back(moment);
        if (moment == awaited && strike) std::exchange(strike, nullptr)();
    }

    std::vector<std::string> moments;
    std::string awaited;
    std::function<void()> strike;
    uint8_t lastOrder = 0;
};

TEST_P(WholeGame, GoesOnByItself) {
    Start();
    ASSERT_TRUE(PlaysGames(1));
    moments.clear();
    ASSERT_TRUE(PlaysGames(2));
    const std::vector<std::string> walk = moments;
    for (const std::string& moment : walk) {
        for (const TFault& fault : std::get<1>(GetParam()).Faults) {
            if (fault.IsForOrders && moment.find("order") == std::string::npos) continue;
            story = std::string(fault.Name) + " " + moment;
            awaited = moment;
            strike = [&] { fault.Strike(line); };
            const bool isReached = Comes(120, [this] { return !strike; });
            EXPECT_TRUE(isReached) << "the games before have changed this one: no " << moment;
            strike = nullptr;
            if (PlaysGames(2)) continue;
            // A line that is cut in one game after the other calls the staff, as an open cover does.
            if (Phase() == DOOR_OPEN_STATE && game->ResumeFromError() == 0 && PlaysGames(2)) continue;
            ADD_FAILURE() << "stands in phase " << Phase() << " after " << story;
            Stop();
            line.Wheel = TWheelBoard();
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
