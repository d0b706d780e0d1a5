#include "link/client/whclientdrv.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <memory>

#include "link/client/whclient_data.h"
#include "link/game_status.h"
#include "platform/clock.h"
#include "tests/link/scripted_master.h"
#include "tests/link/trial_modules.h"
#include "tests/platform/trial_server.h"
#include "tests/waiting.h"

using namespace whclientdrv;
using XmlRpc::XmlRpcValue;
using Clock = std::chrono::steady_clock;

namespace {

const std::string& SILENCE = TScriptedMaster::SILENCE;

std::string Game(int phase, int doors = 0) {
    TGameStatus status;
    status.GamePhase = phase;
    status.DoorStatusByte = doors;
    return EncodeGameStatus(status).toXml();
}

struct TClient {
    explicit TClient(int port, bool guard = false) : Handle(Init("127.0.0.1", port, guard)) {}
    ~TClient() { Destroy(Handle); }
    operator TMyData*() const { return Handle; }
    TMyData* Handle;
};

// The poll thread's clock runs ten times as fast, so that its seconds of patience don't cost a test as many.
class WhClient : public testing::Test {
protected:
    WhClient() { platform::TakeOverClock(); }
    ~WhClient() override { platform::ReleaseClock(); }

    template <class Condition>
    static bool Until(Condition condition, int seconds = 20) {
        return HoldsWithin(seconds, condition, [] {
            platform::AdvanceClock(50);
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        });
    }
};

}  // namespace

TEST_F(WhClient, KnowsNothingBeforeTheFirstAnswer) {
    EXPECT_EQ(Init(nullptr, 6666, false), nullptr);
    EXPECT_EQ(Init("127.0.0.1", 1023, false), nullptr);
    TScriptedMaster master([](const auto&) { return SILENCE; });
    TClient client(master.Port);
    EXPECT_EQ(GamePhase(client), 71);
    EXPECT_EQ(GameWinNumber(client), -1);
    EXPECT_EQ(JackpotStatus(client), "NO_DATA");
    EXPECT_EQ(IsJackpotGame(client), -1);
    EXPECT_EQ(IsDoorOpen(client), 1);
    EXPECT_FALSE(IsServerCommunicationOK(client));
    EXPECT_EQ(GameID(nullptr), 0xFFFFFFFF);
    EXPECT_TRUE(IsServerCommunicationOK(nullptr));
}

// A station that has stood still, or whose master has, must not take the bets of a moment ago for open.
TEST_F(WhClient, TrustsOpenBetsOnlyWhileTheAnswerIsFresh) {
    const struct {
        int Phase;
        uint32_t TrustedMs;
    } cases[] = {{22, 3000}, {24, 1000}, {30, 0}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.Phase);
        std::atomic<int> answers{0};
        TScriptedMaster master([&](const auto&) { return answers++ == 0 ? Game(test.Phase) : SILENCE; });
        TClient client(master.Port);
        // The clock stands while the answer is on its way.
        for (int i = 0; i < 200 && answers == 0; ++i) {
            platform::AdvanceClock(100);
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
        for (int i = 0; i < 2000 && !IsServerCommunicationOK(client); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        EXPECT_EQ(MayBallHaveFallen(client), test.TrustedMs == 0);
        platform::AdvanceClock(test.TrustedMs + 1);
        EXPECT_TRUE(MayBallHaveFallen(client));
    }
}

TEST_F(WhClient, KeepsWhatAnAnswerCarriesAndNothingElse) {
    const auto array = [](std::initializer_list<XmlRpcValue> values) {
        return XmlRpcValue(XmlRpcValue::ValueArray(values)).toXml();
    };
    TGameStatus rich;
    rich.GamePhase = 22;
    rich.JackpotPotValue = 0xFFFFFFFFll;
    rich.JackpotReloadPotValue = -5;
    rich.JackpotStatus = "x < y";
    const std::string whole = EncodeGameStatus(rich).toXml();
    const struct {
        const char* what;
        std::string answer;
        int phase, percent, size;
        const char* status;
    } cases[] = {
        {"whole", whole, 22, 100, 32, "x < y"},
        {"as a failing master answers", array({0, 0, 0, -1, -1, -1, 9}), 0, 9, 7, "NO_DATA"},
        {"too short", array({30, 0}), 30, 100, 2, "NO_DATA"},
        {"too long",
         whole.substr(0, whole.find("</data>")) + "<value><i4>1</i4></value></data></array></value>", 22, 100,
         33, "x < y"},
        {"of the wrong type", array({"22", 0, 0, 0, 0, 0, 0}), 71, 100, 7, "NO_DATA"},
        {"no array", "<value><i4>5</i4></value>", 71, 100, 0, "NO_DATA"},
    };
    for (const auto& expected : cases) {
        TScriptedMaster master([&](const auto&) { return expected.answer; });
        TClient client(master.Port);
        ASSERT_TRUE(Until([&] { return IsServerCommunicationOK(client); })) << expected.what;
        EXPECT_EQ(GamePhase(client), expected.phase) << expected.what;
        EXPECT_EQ(TimeLeftPercent(client), expected.percent) << expected.what;
        EXPECT_EQ(GetGameResponseSize(client), expected.size) << expected.what;
        EXPECT_EQ(JackpotStatus(client), expected.status) << expected.what;
        if (expected.size < 32) continue;
        EXPECT_EQ(JackpotPotValueCents(client), 0xFFFFFFFFll);
        EXPECT_EQ(JackpotReloadPotValueCents(client), -5);
    }
}

TEST_F(WhClient, AMasterThatIsGoneShowsAndComesBackAfterElevenAnswers) {
    std::atomic<bool> silent{false};
    auto answer = [&](const auto&) { return silent ? SILENCE : Game(22); };
    const int port = TrialServer::FreePort();
    auto master = std::make_unique<TScriptedMaster>(answer, port);
    TClient client(port, true);
    ASSERT_TRUE(Until([&] { return GamePhase(client) == 22; }));

    silent = true;
    ASSERT_TRUE(Until([&] { return !IsServerCommunicationOK(client) && GamePhase(client) == 71; }));
    EXPECT_EQ(CurrentTimestamp(client), 0);
    EXPECT_EQ(IncrementGlobalMecanicalCounter(client, 4, 1, true), -3);

    master.reset();  // and is restarted
    silent = false;
    master = std::make_unique<TScriptedMaster>(answer, port);
    ASSERT_TRUE(Until([&] { return IsServerCommunicationOK(client); }));
    // A probe tells nothing about bets, and the polls that may have followed already do.
    const auto calls = master->Calls("GetGameState");
    const auto isPoll = [](const auto& call) { return call.Body.find("<param>") != std::string::npos; };
    EXPECT_EQ(std::find_if(calls.begin(), calls.end(), isPoll) - calls.begin(), 11);
    EXPECT_TRUE(Until([&] { return GamePhase(client) == 22; }));
}

TEST_F(WhClient, FailingCommandsDoNotHideASilentMaster) {
    std::atomic<bool> gone{false};
    TScriptedMaster master([&](const auto&) { return gone ? std::string() : Game(22); });
    TClient client(master.Port);
    ASSERT_TRUE(Until([&] { return IsServerCommunicationOK(client); }));
    gone = true;
    EXPECT_TRUE(Until([&] {
        GameStart(client);
        return !IsServerCommunicationOK(client);
    }));
}

TEST_F(WhClient, FlagsAreToldOnce) {
    TScriptedMaster master([](const auto&) { return Game(22); });
    TClient client(master.Port);
    SetBetFlag(client);
    SetBetFlag(client);
    SetCreditOnTableFlag(client);
    ASSERT_TRUE(Until([&] { return master.Calls("GetGameState").size() >= 3; }));
    const auto polls = master.Calls("GetGameState");
    EXPECT_NE(polls[0].Body.find("<i4>3</i4>"), std::string::npos);
    EXPECT_NE(polls[1].Body.find("<i4>0</i4>"), std::string::npos);
}

TEST_F(WhClient, AWaitingStakeIsToldUntilItIsSavedOrBetsOpenAnew) {
    std::atomic<int> phase{22};
    TScriptedMaster master([&](const auto&) { return Game(phase); });
    TClient client(master.Port);
    // What was asked before the change is left out.
    const auto isTold = [&] {
        const size_t next = master.Calls("GetGameState").size() + 2;
        EXPECT_TRUE(Until([&] { return master.Calls("GetGameState").size() > next; }));
        return master.Calls("GetGameState")[next].Body.find("<i4>4</i4>") != std::string::npos;
    };
    EXPECT_FALSE(isTold());
    SetStakeWaits(client, true);
    EXPECT_TRUE(isTold());
    phase = 30;
    EXPECT_TRUE(isTold());
    SetStakeWaits(client, false);
    EXPECT_FALSE(isTold());
    SetStakeWaits(client, true);
    EXPECT_TRUE(isTold());
    phase = 21;
    EXPECT_FALSE(isTold());
}

TEST_F(WhClient, DoorsThatMoveAreActions) {
    TTrialApplication application;
    struct {
        std::string opened, closed;
        void OnOpen(const std::string& name, intptr_t, intptr_t) { opened += name + " "; }
        void OnClose(const std::string& name, intptr_t, intptr_t) { closed += name + " "; }
    } seen;
    for (const char* door : {"Coupola", "Big", "Small", "Logic"}) {
        application.AddActionListener("doorOpen" + std::string(door), &seen, &decltype(seen)::OnOpen);
        application.AddActionListener("doorClose" + std::string(door), &seen, &decltype(seen)::OnClose);
    }
    std::atomic<int> doors{3};
    TScriptedMaster master([&](const auto&) { return Game(22, doors); });
    TClient client(master.Port);
    const auto happened = [&] {
        application.ProcessActions();
        return (doors ? seen.opened : seen.closed).find("Big") != std::string::npos;
    };
    EXPECT_TRUE(Until(happened));
    EXPECT_EQ(seen.opened, "doorOpenCoupola doorOpenBig ");
    doors = 0;
    EXPECT_TRUE(Until(happened));
    EXPECT_EQ(seen.closed, "doorCloseCoupola doorCloseBig ");
}

TEST_F(WhClient, ReadersNeverWaitForTheMaster) {
    // A call lasts a second. Several of them tell waiting from a machine that stands for a moment.
    constexpr int CALLS = 8;
    Clock::duration waited{};
    for (int call = 0; call < CALLS; ++call) {
        TScriptedMaster master([](const auto&) { return SILENCE; });
        auto client = std::make_unique<TClient>(master.Port);
        ASSERT_TRUE(Until([&] { return !master.Calls("GetGameState").empty(); }));
        const auto start = Clock::now();
        GamePhase(*client);
        WheelSpeed(*client);
        SetBetFlag(*client);
        EXPECT_EQ(GameStart(*client), RET_MASTER_AWAY);
        client.reset();  // not even when it ends amid a call
        waited += Clock::now() - start;
    }
    EXPECT_LT(waited / CALLS, std::chrono::milliseconds(500));
}

TEST_F(WhClient, CommandsAreTriedFiveTimesAndAHundredMayWait) {
    std::atomic<bool> refusing{false}, callsMoveTheClock{false};
    std::string order;  // of polls and tries
    std::atomic<bool> isOrderKnown{false};
    TScriptedMaster master([&](const auto& call) {
        if (refusing && !isOrderKnown) {
            if (call.Method == "SendSMS" || !order.empty()) order += call.Method == "SendSMS" ? 't' : 'p';
            isOrderKnown = order.size() == 7;
        }
        if (callsMoveTheClock) platform::AdvanceClock(150);
        if (call.Method == "GetGameState") return Game(22);
        return refusing ? std::string() : XmlRpcValue(XmlRpcValue::ValueArray{0}).toXml();
    });
    TClient client(master.Port);
    client.Handle->Patience = 30;
    ASSERT_TRUE(Until([&] { return IsServerCommunicationOK(client); }));
    SetMotorSpeed(client, MOTOR_SPEED_RANDOM, NOW);
    ASSERT_TRUE(Until([&] { return !master.Calls("SetMotorSpeed").empty(); }));
    // The next poll follows when the command has left the queue.
    const size_t polls = master.Calls("GetGameState").size();
    ASSERT_TRUE(Until([&] { return master.Calls("GetGameState").size() > polls; }));
    const std::string body = master.Calls("SetMotorSpeed")[0].Body;
    EXPECT_NE(body.find("<param><value><i4>8</i4></value></param><param><value><i4>255</i4></value></param>"),
              std::string::npos)
        << body;

    refusing = true;
    int queued = 0;
    while (SendSMS(client, std::string()) == 0) ++queued;
    EXPECT_EQ(queued, 100);
    EXPECT_EQ(GameStart(client), RET_DEVICE_BUSY);
    EXPECT_EQ(ExecuteBashScript(client, "true", 1000), "!Error2!");
    // A clock that ran by itself could end the command's three seconds before its tries.
    callsMoveTheClock = true;
    platform::AdvanceClock(500);
    ASSERT_TRUE(HoldsWithin(
        20, [&] { return isOrderKnown.load(); }, Sleeping(std::chrono::milliseconds(5))));
    EXPECT_EQ(order, "tttttpt") << "the sixth try is the second command, with a poll between them";
}

// A master that has only stood finds every try waiting, and would count each.
TEST_F(WhClient, WhatTheMasterCountsIsNotSentAgainForWantOfAnAnswer) {
    TScriptedMaster master([&](const auto& call) {
        return call.Method == "GetGameState" ? Game(22) : TScriptedMaster::SILENCE;
    });
    platform::ReleaseClock();  // a fast one would leave no time for a second try
    TClient client(master.Port);
    client.Handle->Patience = 30;
    ASSERT_TRUE(Until([&] { return IsServerCommunicationOK(client); }));
    GameStart(client);
    IncrementGlobalMecanicalCounter(client, 4, 36, false);
    OpenCylinderCover(client);
    ASSERT_TRUE(Until([&] { return !master.Calls("OpenCylinder").empty(); }));
    EXPECT_EQ(master.Calls("GameStart").size(), 1u);
    EXPECT_EQ(master.Calls("IncCounters").size(), 1u);
}

// Its caller keeps what is refused, and tells it later.
TEST_F(WhClient, ACountIsTakenOnlyWhenItGetsToAMeter) {
    std::atomic<int> phase{71};
    const auto answer = [&](const auto& call) {
        return call.Method == "GetGameState" ? Game(phase)
                                             : XmlRpcValue(XmlRpcValue::ValueArray{7, 0}).toXml();
    };
    const int port = TrialServer::FreePort();
    auto master = std::make_unique<TScriptedMaster>(answer, port);
    TClient client(port);
    ASSERT_TRUE(Until([&] { return IsServerCommunicationOK(client); }));
    const auto count = [&] { return IncrementGlobalMecanicalCounter(client, 4, 7, false); };
    EXPECT_EQ(count(), RET_MASTER_AWAY) << "his board is away";
    phase = 22;
    ASSERT_TRUE(Until([&] { return GamePhase(client) == 22; }));

    master.reset();
    EXPECT_EQ(count(), 0) << "nobody can know yet";
    platform::AdvanceClock(1001);
    EXPECT_EQ(count(), RET_MASTER_AWAY);
    ASSERT_TRUE(Until([&] { return !IsServerCommunicationOK(client); }));
    master = std::make_unique<TScriptedMaster>(answer, port);
    EXPECT_TRUE(Until([&] { return !master->Calls("IncCounters").empty(); }, 60));
    const size_t polls = master->Calls("GetGameState").size();
    ASSERT_TRUE(Until([&] { return master->Calls("GetGameState").size() > polls + 2; }));
    EXPECT_EQ(master->Calls("IncCounters").size(), 1u);
}

// Whoever wanted the wheel off while its master was away doesn't expect it when somebody starts him again.
TEST_F(WhClient, ForAMasterWhoIsAwayNewsWaitAndOrdersDoNot) {
    std::atomic<bool> isAway{false};
    TScriptedMaster master([&](const auto& call) {
        if (isAway) return SILENCE;
        return call.Method == "GetGameState" ? Game(22) : XmlRpcValue(XmlRpcValue::ValueArray{0}).toXml();
    });
    TClient client(master.Port);
    ASSERT_TRUE(Until([&] { return IsServerCommunicationOK(client); }));
    isAway = true;
    platform::AdvanceClock(1);  // an answer of this millisecond would do
    EXPECT_EQ(SetAfterGameFinishState(client, POWER_SHUTDOWN), RET_MASTER_AWAY) << "the link can't know yet";
    EXPECT_EQ(GenerateStationEvent(client, TStationEvent(1), 1), 0);
    EXPECT_EQ(GameStart(client), 0) << "waits behind the event";
    ASSERT_TRUE(Until([&] { return !IsServerCommunicationOK(client); }));
    EXPECT_EQ(ContinueGame(client), RET_MASTER_AWAY);
    EXPECT_EQ(GameStart(client), RET_MASTER_AWAY);
    EXPECT_EQ(ExecuteBashScriptDetach(client, "order"), RET_MASTER_AWAY);
    EXPECT_EQ(TellByScript(client, "news"), 0);

    isAway = false;
    ASSERT_TRUE(Until([&] { return !master.Calls("RunScriptDetach").empty(); }, 60));
    EXPECT_NE(master.Calls("RunScriptDetach")[0].Body.find("news"), std::string::npos);
    for (const char* order : {"SetAfterGameFinishState", "GameStart", "GameContinue"})
        EXPECT_TRUE(master.Calls(order).empty()) << order;
}

TEST_F(WhClient, SynchronousCallsSayWhatWentWrong) {
    const auto array = [](std::initializer_list<XmlRpcValue> values) {
        return XmlRpcValue(XmlRpcValue::ValueArray(values)).toXml();
    };
    const struct {
        const char* what;
        std::string answer;
        const char *script, *log;
        int counter, time, start, exitCode;
    } cases[] = {
        {"all there", array({0, 0, "out"}), "out", "!Error3!", 0, 0, 0, 0},
        {"no output", array({0, 0}), "!NoData!", "!Error3!", 0, 0, 0, 0},
        {"script failed", array({0, 2}), "!NoData!", "!Error3!", 0, 0, 0, 2},
        {"failed", array({-1, -1}), "!Error3!", "!Error3!", -1, -1, RET_MASTER_REFUSES, -1},
        {"texts", array({"a", "b"}), "!Error3!", "ab", -5, 0, RET_MASTER_REFUSES, -1},
        {"no array", "<value>text</value>", "!Error3!", "!Error3!", -5, 0, RET_MASTER_REFUSES, -1},
        {"refused", "", "!timeout!", "!timeout!", -4, 0, RET_MASTER_REFUSES, RET_MASTER_REFUSES},
        {"fault", "<fault><value>none</value></fault>", "!timeout!", "!timeout!", -4, 0, RET_MASTER_REFUSES,
         RET_MASTER_REFUSES},
        {"silent", SILENCE, "!timeout!", "", 0, 0, 0, 0},
    };
    platform::ReleaseClock();
    for (const auto& expected : cases) {
        TScriptedMaster master(
            [&](const auto& call) { return call.Method == "GetGameState" ? Game(22) : expected.answer; });
        TClient client(master.Port);
        for (int i = 0; i < 500 && !IsServerCommunicationOK(client); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        // Of a silent master the caller has then had enough after one second, and the first try after eleven.
        client.Handle->Patience = 10;
        const bool isSilent = expected.answer == SILENCE;
        const auto start = Clock::now();
        EXPECT_EQ(ExecuteBashScript(client, "script", isSilent ? 100 : 1000), expected.script)
            << expected.what;
        EXPECT_LT(Clock::now() - start, std::chrono::seconds(5)) << expected.what;
        if (isSilent) continue;  // the others have longer patience
        EXPECT_EQ(PopLogHistory(client, 1000), expected.log) << expected.what;
        EXPECT_EQ(IncrementGlobalMecanicalCounter(client, 4, 0, true), 0);
        EXPECT_EQ(IncrementGlobalMecanicalCounter(client, 4, 7, true), expected.counter) << expected.what;
        EXPECT_EQ(CurrentTimestamp(client), expected.time) << expected.what;
        EXPECT_EQ(ExecuteBashScriptDetach(client, "script"), expected.start) << expected.what;
        EXPECT_EQ(RunScriptAside(client, "script").get(), expected.exitCode) << expected.what;
    }
    platform::TakeOverClock();
}
