#include "framework/action_man.h"

#include <stdexcept>
#include <thread>

#include "tests/framework/test_application.h"

namespace {

using brix2::TActionHandler;
using brix2::TActionMan;
using testing::ElementsAre;

// Writes down what it hears.
struct Listener {
    void Hear(const std::string& name, intptr_t data, intptr_t userData) {
        heard.push_back(name + ":" + std::to_string(data) + "/" + std::to_string(userData));
    }
    std::vector<std::string> heard;
};

TEST(Actions, OfEightThreadsRunOnceAndInOrderForEachThread) {
    constexpr int THREADS = 8, EACH = 20000;
    struct Counter {
        void Count(const std::string&, intptr_t data, intptr_t) {
            const size_t thread = static_cast<size_t>(data) / EACH;
            inOrder = inOrder && data % EACH == next[thread]++;
        }
        int next[THREADS] = {};
        bool inOrder = true;
    } counter;
    TActionMan actions;
    actions.AddActionListener("Work", &counter, &Counter::Count);

    std::vector<std::thread> threads;
    for (int t = 0; t < THREADS; ++t) {
        threads.emplace_back([&actions, t] {
            for (int i = 0; i < EACH; ++i)
                actions.GenerateAction("Work" + std::to_string(i % 3), t * EACH + i);
        });
    }
    while (counter.next[0] < EACH / 2) actions.ProcessActions();
    for (std::thread& thread : threads) thread.join();
    actions.ProcessActions();

    EXPECT_TRUE(counter.inOrder);
    EXPECT_THAT(counter.next, testing::Each(EACH));
}

TEST(Actions, ReachEveryNameThatBeginsTheirsInTheOrderOfRegistration) {
    TActionMan actions;
    Listener listener;
    actions.AddActionListener("SAEnterErrorRPC", &listener, &Listener::Hear, 3);
    actions.AddActionListener("SAEnter", &listener, &Listener::Hear, 1);
    actions.AddActionListener("SAEnter", &listener, &Listener::Hear, 2);
    actions.AddActionListener("SAExit", &listener, &Listener::Hear);

    actions.GenerateAction("SAEnterErrorRPCError", 7);
    actions.GenerateAction("SAEnt");
    EXPECT_THAT(listener.heard, ElementsAre()) << "an action ran inside GenerateAction";
    actions.ProcessActions();
    EXPECT_THAT(listener.heard, ElementsAre("SAEnterErrorRPC:7/3", "SAEnter:7/1", "SAEnter:7/2"));

    // A name that was generated before its listener came.
    listener.heard.clear();
    actions.AddActionListener("SAEnt", &listener, &Listener::Hear);
    actions.GetAction("SAEnter")->Enabled = false;
    actions.GenerateAction("SAEnterErrorRPCError");
    actions.ProcessActions();
    EXPECT_THAT(listener.heard, ElementsAre("SAEnterErrorRPC:0/3", "SAEnt:0/0"));
}

// A handler may do all this to the list that it is running from.
TEST(Actions, HandlersMayGenerateListenLeaveAndThrow) {
    struct Troublemaker : Listener {
        explicit Troublemaker(TActionMan& actions) : actions(actions) {}
        void Act(const std::string& name, intptr_t data, intptr_t userData) {
            Hear(name, data, userData);
            actions.GenerateAction("Again", data + 1);
            actions.AddActionListener("Go", static_cast<Listener*>(&other), &Listener::Hear);
            actions.RemoveActionListeners(this);
            throw std::runtime_error("trouble");
        }
        TActionMan& actions;
        Listener other;
    };
    TestApplication application;
    TActionMan& actions = application;
    Troublemaker troublemaker(actions);
    Listener last;
    actions.AddActionListener("Go", &troublemaker, &Troublemaker::Act);
    actions.AddActionListener("Go", &last, &Listener::Hear);
    actions.AddActionListener("Again", &last, &Listener::Hear);

    actions.GenerateAction("Go", 1);
    actions.ProcessActions();
    EXPECT_THAT(troublemaker.heard, ElementsAre("Go:1/0"));
    EXPECT_THAT(last.heard, ElementsAre("Go:1/0")) << "what a handler generates waits for the next pass";

    actions.GenerateAction("Go", 5);
    actions.ProcessActions();
    EXPECT_THAT(troublemaker.heard, ElementsAre("Go:1/0")) << "it had left";
    EXPECT_THAT(last.heard, ElementsAre("Go:1/0", "Again:2/0", "Go:5/0"));
    EXPECT_THAT(troublemaker.other.heard, ElementsAre("Go:5/0"));
}

TEST(Actions, OnceHandlersRunOnceAlsoWhenTheyRunTheMainLoop) {
    struct Dialog {
        void Show() {
            ++shown;
            actions.GenerateAction("Open");
            actions.ProcessActions();
        }
        TActionMan& actions;
        int shown = 0;
    };
    TActionMan actions;
    Dialog dialog{actions};
    actions.AddActionListener("Open",
                              new brix2::TahMember(&dialog, &Dialog::Show, TActionHandler::ahtExecuteOnce));
    actions.GenerateAction("Open");
    actions.ProcessActions();
    actions.ProcessActions();
    EXPECT_EQ(dialog.shown, 1);
}

}  // namespace
