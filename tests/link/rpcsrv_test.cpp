#include "link/server/rpcsrv.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <regex>

#include "link/client/master_client.h"
#include "link/client/whclient_data.h"
#include "link/client/whclientdrv.h"
#include "link/server/rpc_methods.h"
#include "link/server/station_watchdog.h"
#include "platform/child_process.h"
#include "platform/clock.h"
#include "tests/framework/test_application.h"
#include "tests/link/scripted_master.h"
#include "tests/link/trial_modules.h"
#include "tests/platform/trial_server.h"
#include "tests/source_code.h"
#include "tests/waiting.h"

using XmlRpc::XmlRpcValue;

namespace {

constexpr int PYTHON_MS = 120000;

rpcsrv::TSettings TrialSettings() {
    rpcsrv::TSettings settings;
    settings.ListenAddress = "127.0.0.1";
    settings.IncrementCounter = [](int, int counts) { return counts; };
    return settings;
}

struct TTrialServer : TTrialModules {
    explicit TTrialServer(const rpcsrv::TSettings& settings = TrialSettings(), int minimum = 0,
                          int grace = 1000)
        : Port(TrialServer::FreePort()), Server(rpcsrv::Init(Port, minimum, grace, settings)) {}
    ~TTrialServer() { rpcsrv::Destroy(Server); }

    platform::ChildResult Python(const std::string& script) {
        return platform::RunChild({"python3", SOURCE_DIR "/tests/link/" + script, std::to_string(Port)},
                                  PYTHON_MS);
    }
    XmlRpcValue Call(const char* method, const XmlRpcValue& parameters = {}) {
        TMasterClient client("127.0.0.1", Port);
        XmlRpcValue answer;
        for (int tries = 0; tries < 100 && !client.Call(method, parameters, answer, 5); ++tries)
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        return answer;
    }

    int Port;
    rpcsrv::TMyData* Server;
};

}  // namespace

TEST(RpcServer, AClientOfOthersGetsWhatEveryMethodPromises) {
    TTrialServer master;
    // In its first moments the program doesn't know yet whether the wheel is at rest.
    while (platform::Ticks() <= 300) platform::SleepMs(50);
    master.Call("GetGameState");
    master.Application.WriteLog("a line of the log");
    master.Application.Poll();
    const platform::ChildResult result = master.Python("every_method.py");
    EXPECT_EQ(result.ExitCode, 0) << result.Output;
}

TEST(RpcServer, RefusesAStationWithAnotherAccessCodeWhichLearnsIt) {
    for (const auto& [code, result] :
         {std::pair{"", whclientdrv::RET_SUCCESS}, {"another", whclientdrv::RET_MASTER_REFUSES}}) {
        rpcsrv::TSettings settings = TrialSettings();
        settings.AccessCode = code;
        TTrialServer master(settings);
        master.Call("GetGameState");
        whclientdrv::TMyData* station = whclientdrv::Init("127.0.0.1", master.Port, false);
        station->Patience = 30;
        while (!whclientdrv::IsServerCommunicationOK(station)) platform::SleepMs(10);
        EXPECT_EQ(whclientdrv::ExecuteBashScriptDetach(station, ":"), result) << code;
        EXPECT_EQ(whclientdrv::ContinueGame(station), whclientdrv::RET_SUCCESS) << code;
        master.Game->NeedsAttendant = true;
        EXPECT_EQ(whclientdrv::ContinueGame(station), result) << code;
        whclientdrv::Destroy(station);
    }
}

TEST(RpcServer, StationsNoticeNothingOfBadClients) {
    TTrialServer master;
    master.Call("GetGameState");
    const platform::ChildResult result = master.Python("bad_clients.py");
    EXPECT_EQ(result.ExitCode, 0) << result.Output;
}

TEST(RpcServer, AConnectionThatDribblesIsDropped) {
    TTrialServer master;
    master.Call("GetGameState");
    const int client = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(master.Port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    ASSERT_EQ(connect(client, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    platform::TakeOverClock();
    ssize_t sent = 0;
    int seconds = 0;
    for (; sent >= 0 && seconds < 60; ++seconds) {
        sent = send(client, "P", 1, MSG_NOSIGNAL);
        platform::AdvanceClock(1000);
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
    }
    platform::ReleaseClock();
    close(client);
    EXPECT_LT(seconds, 60) << "still connected after a minute";
    EXPECT_GT(seconds, 5) << "a slow line isn't a reason yet";
}

TEST(RpcServer, ATakenPortIsTriedAgain) {
    static constexpr char REFUSAL[] = "Can not bind and listen on port:";
    TTrialModules modules;
    const int port = TrialServer::FreePort();
    auto other = std::make_unique<TScriptedMaster>([](const auto&) { return ""; }, port);
    testing::internal::CaptureStdout();
    rpcsrv::TMyData* server = rpcsrv::Init(port, 0, 1000, TrialSettings());
    ASSERT_NE(server, nullptr);
    const auto hasTried = [] {
        std::fflush(stdout);
        return TemporaryFolder::Content("/proc/self/fd/1").find(REFUSAL) != std::string::npos;
    };
    HoldsWithin(20, hasTried, Sleeping(std::chrono::milliseconds(10)));
    other.reset();
    TMasterClient client("127.0.0.1", port);
    XmlRpcValue answer;
    bool answered = false;
    for (int tries = 0; tries < 100 && !answered; ++tries) {
        answered = client.Call("GetGameState", {}, answer, 1);
        if (!answered) std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    EXPECT_TRUE(answered);
    EXPECT_EQ(rpcsrv::Destroy(server), 0);
    EXPECT_NE(testing::internal::GetCapturedStdout().find(REFUSAL), std::string::npos);
}

TEST(RpcServer, RefusesWhatItCanNotServe) {
    EXPECT_EQ(rpcsrv::Destroy(nullptr), -1);
    {
        TTrialModules modules;
        EXPECT_EQ(rpcsrv::Init(1023, 3, 150, TrialSettings()), nullptr);
    }
    TTrialApplication withoutBoard;
    EXPECT_EQ(rpcsrv::Init(TrialServer::FreePort(), 3, 150, TrialSettings()), nullptr);
}

// Whoever moves the ball while it decides chooses the number.
TEST(RpcServer, NoOrderReachesABusyBoardOrMovesADecidingBall) {
    TTrialServer master;
    const XmlRpcValue two = XmlRpcValue::ValueArray{XmlRpcValue(1), XmlRpcValue(1)};
    const auto isCarriedOut = [&](const char* method) { return int(master.Call(method, two)[0]) >= 0; };
    const struct {
        const char* Method;
        bool WhileBusy, WhileBallDecides;
    } methods[] = {
        {"OpenCylinder", false, false},     {"CloseCylinder", false, true}, {"StopCylinderDoor", false, true},
        {"SetMotorSpeed", false, false},    {"StartBlow", false, false},    {"RaiseDrum", false, false},
        {"SetMotorSpeedRaw", false, false}, {"GameStart", true, true},      {"GetCylinderState", true, true},
    };
    for (const auto& test : methods) {
        EXPECT_TRUE(isCarriedOut(test.Method)) << test.Method;
        master.Board->Busy = true;
        EXPECT_EQ(isCarriedOut(test.Method), test.WhileBusy) << test.Method;
        master.Board->Busy = false;
        master.Game->BallDecides = true;
        EXPECT_EQ(isCarriedOut(test.Method), test.WhileBallDecides) << test.Method;
        master.Game->BallDecides = false;
    }
    master.Game->BallDecides = true;
    EXPECT_EQ(int(master.Call("SetCBParam", two)[1]), -1);
}

TEST(RpcServer, AnOlderMasterAnswersShorter) {
    rpcsrv::TSettings settings = TrialSettings();
    settings.GameStateLength = 24;
    settings.GameStateElement10 = [] { return 77; };
    TTrialServer master(settings);
    const XmlRpcValue answer = master.Call("GetGameState");
    ASSERT_EQ(answer.size(), 24);
    EXPECT_EQ(int(answer[10]), 77);
    EXPECT_EQ(int(answer[23]), 0);
}

TEST(RpcServer, ANewGameClearsItsCounts) {
    TTrialServer master;
    for (const char* start : {"RGSAPhase21aCreate", "RGSABetTimeStart"}) {
        master.Game->IsRepetitor = false;
        master.Call("GameStart");
        master.Game->IsRepetitor = true;
        master.Call("GameStart");
        EXPECT_EQ(int(master.Call("GetGameState")[18]), 1) << "a refused start is none";
        master.Call("IncCounters", XmlRpcValue::ValueArray{XmlRpcValue(4), XmlRpcValue(50)});
        master.Application.GenerateAction(start);
        master.Application.Poll();
        const XmlRpcValue answer = master.Call("GetGameState");
        EXPECT_EQ(int(answer[18]), 0) << start;
        EXPECT_EQ(int(answer[19]), 0) << start;
    }
}

// The power must come back whatever happens to the server meanwhile.
TEST(RpcServer, StoppingItGivesTheStationsTheirPowerBack) {
    TTrialServer master(TrialSettings(), 3, 0);
    for (int i = 0; i < 50 && master.Board->PowerOff == 0; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_EQ(master.Board->PowerOff, 1);
    EXPECT_EQ(master.Board->PowerOn, 0);
    rpcsrv::Destroy(std::exchange(master.Server, nullptr));
    EXPECT_EQ(master.Board->PowerOn, 1);
}

TEST(StationWatchdog, RestartsTheStationsOnceWhenTooFewConnect) {
    const struct {
        const char* what;
        int connections;
        int powerOff, powerOn;  // seconds after the start, 0 never
    } cases[] = {
        {"none", 0, 151, 169},
        {"three of at least more than three", 3, 151, 169},
        {"four", 4, 0, 0},
    };
    for (const auto& expected : cases) {
        const uint32_t start = 0xFFFFF000;  // the ticks begin anew meanwhile
        TStationWatchdog watchdog(3, 150000, start);
        for (int i = 0; i < expected.connections; ++i) watchdog.OnConnection();
        int powerOff = 0, powerOn = 0, steps = 0;
        for (int second = 0; second < 1000; ++second) {
            const auto action = watchdog.Step(start + static_cast<uint32_t>(second) * 1000);
            if (action == TStationWatchdog::NOTHING) continue;
            (action == TStationWatchdog::POWER_OFF ? powerOff : powerOn) = second;
            ++steps;
        }
        EXPECT_EQ(powerOff, expected.powerOff) << expected.what;
        EXPECT_EQ(powerOn, expected.powerOn) << expected.what;
        EXPECT_EQ(steps, expected.powerOff ? 2 : 0) << expected.what;
    }
}

// A station isn't told that the master has no such method: its order would be lost in silence.
TEST(RpcServer, HasEveryMethodThatStationsCall) {
    const std::regex call(R"re((?:Order|Tell|AskText|Queue|Append|Call)\([^"()]*"(\w+)")re");
    int calls = 0;
    const std::string code = SourceCodeOf("link/client");
    for (std::sregex_iterator found(code.begin(), code.end(), call), end; found != end; ++found, ++calls)
        EXPECT_TRUE(TRpcMethods::IsMethod(found->str(1))) << found->str(1);
    EXPECT_GE(calls, 25);
}
