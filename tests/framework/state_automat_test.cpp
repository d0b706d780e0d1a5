#include "framework/state_automat.h"

#include <functional>
#include <stdexcept>

#include "tests/framework/test_application.h"

namespace {

using brix2::TSAState;
using brix2::TStateAutomat;

class Automat : public TStateAutomat {
public:
    int Load(void*) override { return 0; }
    int Unload() override { return 0; }

    bool mayChange = true;

protected:
    int BeforeStateChange() override { return mayChange ? 0 : 1; }
};

std::string story;

// What happened since the last call.
std::string Story() {
    return std::exchange(story, "");
}

class State : public TSAState {
public:
    using Hook = std::function<void()>;

    State(Automat& automat, int id) : TSAState(&automat), id(id) { SetStateID(id, "State %d", id); }
    ~State() override { story += "free" + std::to_string(id) + " "; }

    int OnCreate() override { return Tell("create"); }
    int OnEnter() override { return Tell("enter", onEnter); }
    int OnExit() override { return Tell("exit", onExit); }
    int OnExecute() override { return Tell("run", onExecute); }

    Hook onEnter, onExit, onExecute;

private:
    int Tell(const char* what, const Hook& hook = {}) {
        story += what + std::to_string(id) + " ";
        if (hook) hook();
        return 0;
    }
    const int id;
};

class AutomatTest : public testing::Test {
protected:
    void SetUp() override { story.clear(); }
};

TEST_F(AutomatTest, EntersAStateAtThePollAfterItWasSetAndRunsItFromThenOn) {
    StoppedClock clock;
    Automat automat;
    automat.Poll();
    auto* first = new State(automat, 1);
    EXPECT_EQ(automat.SetNext(first), 0);
    EXPECT_EQ(Story(), "");
    platform::AdvanceClock(5000);
    automat.Poll();
    EXPECT_EQ(Story(), "create1 enter1 ");
    EXPECT_EQ(first->OnEnterTimestamp, platform::Ticks());
    automat.Poll();
    automat.Poll();
    EXPECT_EQ(Story(), "run1 run1 ");
    EXPECT_EQ(first->OnExecuteCounter, 2u);

    automat.SetNext(new State(automat, 2));
    automat.mayChange = false;
    automat.Poll();
    EXPECT_EQ(Story(), "");
    automat.mayChange = true;
    automat.Poll();
    EXPECT_EQ(Story(), "exit1 create2 enter2 ");
    EXPECT_EQ(automat.GetPreviousState(), first);
    EXPECT_EQ(automat.SetNext(nullptr), -1);
}

TEST_F(AutomatTest, GoesBackToAStateThatRemembers) {
    Automat automat;
    auto* first = new State(automat, 1);
    for (TSAState* state : {first, new State(automat, 2), new State(automat, 3)}) {
        automat.SetNext(state);
        automat.Poll();
    }
    Story();
    EXPECT_EQ(automat.Back(), 0);
    EXPECT_EQ(automat.Back(), 0);
    automat.Poll();
    EXPECT_EQ(Story(), "exit3 exit2 enter1 ");
    EXPECT_EQ(first->OnEnterCounter, 2u);
    automat.Forward();
    automat.Poll();
    EXPECT_EQ(Story(), "exit1 enter2 ");
    for (int step = 0; step < 2; ++step) EXPECT_EQ(automat.Back(), 0);
    EXPECT_EQ(automat.Back(), 2) << "older than the oldest";
}

// The state that calls all this is still running and must outlive it.
TEST_F(AutomatTest, AStateMayGoBackAndThenSetOthers) {
    Automat automat;
    automat.SetNext(new State(automat, 1));
    automat.Poll();
    auto* second = new State(automat, 2);
    std::string after;
    second->onExecute = [&automat, &after] {
        automat.Back();
        automat.SetNext(new State(automat, 3));
        automat.SetNext(new State(automat, 4));
        after = automat.GetCurrentState()->GetDescription();
    };
    automat.SetNext(second);
    automat.Poll();
    automat.Poll();
    EXPECT_EQ(after, "State 2");
    EXPECT_EQ(Story(), "create1 enter1 exit1 create2 enter2 run2 ");
    automat.Poll();
    EXPECT_EQ(Story(), "exit2 create4 enter4 ");
    automat.Poll();
    EXPECT_EQ(Story(), "free2 run4 ");
}

TEST_F(AutomatTest, HooksMaySetTheNextStateAndThrow) {
    Automat automat;
    auto* first = new State(automat, 1);
    first->onEnter = [&automat] {
        automat.SetNext(new State(automat, 2));
        throw std::runtime_error("trouble");
    };
    first->onExit = [&automat] { automat.SetNext(new State(automat, 3)); };
    automat.SetNext(first);
    for (int poll = 0; poll < 4; ++poll) automat.Poll();
    EXPECT_EQ(Story(), "create1 enter1 exit1 create2 enter2 exit2 create3 enter3 run3 ");
}

TEST_F(AutomatTest, AForcedStateKeepsOthersOutUntilItIsEntered) {
    Automat automat;
    EXPECT_EQ(automat.ForceNext(new State(automat, 81)), 0);
    EXPECT_EQ(automat.SetNext(new State(automat, 20)), 1);
    EXPECT_EQ(automat.Back(), 1);
    EXPECT_EQ(automat.ForceNext(new State(automat, 71)), 0);
    automat.Poll();
    EXPECT_EQ(Story(), "free20 exit81 create71 enter71 ");
    EXPECT_EQ(automat.SetNext(new State(automat, 20)), 0);
}

TEST_F(AutomatTest, RemembersOneHundredStates) {
    Automat automat;
    for (int i = 0; i < 150; ++i) {
        automat.SetNext(new State(automat, i % 2 ? 61 : 20));
        automat.Poll();
    }
    EXPECT_EQ(automat.CountStatesInHistory(61, 20), 10);
    EXPECT_EQ(automat.CountStatesInHistory(61, 1000), 50);
    EXPECT_EQ(automat.CountStatesInHistory(61, -1), 0);
}

TEST_F(AutomatTest, ADelayReturnsToTheStateBefore) {
    StoppedClock clock;
    Automat automat;
    automat.SetNext(new State(automat, 1));
    automat.Poll();
    automat.SetNext(new brix2::TStateDelay(&automat, 1000));
    automat.Poll();
    platform::AdvanceClock(1000);
    automat.Poll();
    EXPECT_EQ(automat.GetCurrentState()->GetStateID(), 1000);
    platform::AdvanceClock(1);
    automat.Poll();
    automat.Poll();
    EXPECT_EQ(Story(), "create1 enter1 exit1 enter1 ");
}

}  // namespace
