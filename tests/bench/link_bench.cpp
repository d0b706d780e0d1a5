#include <arpa/inet.h>
#include <benchmark/benchmark.h>
#include <flxmlrpc/XmlRpcServer.h>
#include <flxmlrpc/XmlRpcServerMethod.h>
#include <flxmlrpc/XmlRpcValue.h>
#include <netinet/in.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <ctime>
#include <functional>
#include <memory>
#include <stdexcept>
#include <thread>
#include <vector>

#include "link/server/rpcsrv.h"
#include "master/drivers/void_cb_driver.h"
#include "master/game/game_exported_data.h"
#include "platform/clock.h"
#include "tests/bench/bare_loop.h"
#include "tests/link/trial_modules.h"

// What a station's poll costs the master, next to what the library alone needs for an answer of the same
// size.
namespace {

using Clock = std::chrono::steady_clock;

constexpr int BARE_PORT = 26661;
constexpr int MASTER_PORT = 26662;
constexpr int STATIONS = 40;

const std::string REQUEST = [] {
    const std::string body =
        "<?xml version=\"1.0\"?>\r\n<methodCall><methodName>GetGameState</methodName>\r\n"
        "<params><param><value><i4>0</i4></value></param></params></methodCall>\r\n";
    return "POST /RPC2 HTTP/1.1\r\nContent-Type: text/xml\r\nContent-length: " + std::to_string(body.size()) +
           "\r\n\r\n" + body;
}();

// A client that costs next to nothing, so that the server is what is measured.
class Station {
public:
    explicit Station(int port) : socket(::socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        for (int tries = 0; connect(socket, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0;
             ++tries) {
            if (tries == 100) throw std::runtime_error("The server didn't start");
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
    }
    ~Station() { close(socket); }
    size_t Poll() {
        if (send(socket, REQUEST.data(), REQUEST.size(), MSG_NOSIGNAL) < 0)
            throw std::runtime_error("hung up");
        std::string answer;
        char bytes[8192];
        while (answer.find("</methodResponse>") == std::string::npos) {
            const ssize_t count = recv(socket, bytes, sizeof bytes, 0);
            if (count <= 0) throw std::runtime_error("no answer");
            answer.append(bytes, static_cast<size_t>(count));
        }
        return answer.size();
    }

private:
    int socket;
};

// A game that changes its phase all the time.
class ChangingGame : public TTrialGame {
public:
    int GetGameData(uint32_t* gameId, int16_t* timeLeft, int32_t* fullGameTime, int32_t* fullBetTime,
                    int16_t* remainingTimePercent, int16_t* gamePhase, int16_t* winNumber, int16_t*,
                    int32_t* gamePhaseSubId) override {
        const TGameExportedData::TValues now = data.Get();
        *gameId = now.GameID;
        *timeLeft = now.TimeLeft;
        *fullGameTime = now.FullGameTimeWas;
        *fullBetTime = now.FullBetTimeWas;
        *remainingTimePercent = now.RemainingTimePercent;
        *gamePhase = now.GamePhase;
        *winNumber = now.WinNumber;
        *gamePhaseSubId = now.GamePhaseSubId;
        return 0;
    }
    void ChangePhase() {
        data.Update([](TGameExportedData::TValues& values) {
            values.GamePhase = values.GamePhase == 22 ? 23 : 22;
            ++values.GameID;
        });
    }

private:
    TGameExportedData data;
};

void RunMaster() {
    TTrialApplication application;
    (new TVoidCBDriver)->Init(&application, "CBDriver_VOID", brix2::LOAD_NOW);
    auto* game = new ChangingGame;
    game->Init(&application, "GameMan1", brix2::LOAD_NOW);
    (new TTrialJackpot)->Init(&application, "JackpotServer1", brix2::LOAD_NOW);
    rpcsrv::TSettings settings;
    settings.ListenAddress = "127.0.0.1";
    if (rpcsrv::Init(MASTER_PORT, 0, 1000, settings) == nullptr) _exit(1);
    for (;;) {  // as the master's main loop does
        game->ChangePhase();
        application.Poll();
        platform::SleepMs(5);
    }
}

void RunBareLibrary() {
    struct Method : XmlRpc::XmlRpcServerMethod {
        using XmlRpcServerMethod::XmlRpcServerMethod;
        void execute(XmlRpc::XmlRpcValue&, XmlRpc::XmlRpcValue& result) override {
            for (int i = 0; i < 32; ++i) result[i] = 1000;
            result[13] = result[29] = "GOLD";
            result[24] = result[26] = "";
        }
    };
    XmlRpc::XmlRpcServer server;
    Method method("GetGameState", &server);
    server.addMethod(&method);
    if (!server.bindAndListen(BARE_PORT)) _exit(1);
    server.work(-1);
}

// Servers are processes of their own: their time is counted apart from the clients'.
class Server {
public:
    explicit Server(void (*run)()) : process(fork()) {
        if (process != 0) return;
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        if (freopen("/dev/null", "w", stdout) != nullptr) run();
        _exit(1);
    }
    ~Server() {
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
    }
    double CpuSeconds() const {
        clockid_t clock;
        timespec time{};
        if (clock_getcpuclockid(process, &clock) != 0 || clock_gettime(clock, &time) != 0)
            throw std::runtime_error("the server has ended");
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
    }

private:
    pid_t process;
};

void InParallel(int count, const std::function<void(int)>& work) {
    std::vector<std::thread> threads;
    for (int i = 0; i < count; ++i) threads.emplace_back(work, i);
    for (std::thread& thread : threads) thread.join();
}

double AnswersPerSecond(int port) {
    constexpr int CLIENTS = 4, ANSWERS = 5000;
    std::vector<std::unique_ptr<Station>> stations;
    for (int i = 0; i < CLIENTS; ++i) stations.push_back(std::make_unique<Station>(port));
    const auto start = Clock::now();
    InParallel(CLIENTS, [&](int index) {
        for (int i = 0; i < ANSWERS; ++i) stations[index]->Poll();
    });
    return CLIENTS * ANSWERS / std::chrono::duration<double>(Clock::now() - start).count();
}

void GetGameStateAgainstTheBareLibrary(benchmark::State& state) {
    const Server bare(RunBareLibrary), master(RunMaster);
    double bareRate = 0, masterRate = 0;
    for (auto _ : state) {
        bareRate += AnswersPerSecond(BARE_PORT);
        masterRate += AnswersPerSecond(MASTER_PORT);
    }
    state.counters["answers_per_s"] = benchmark::Counter(masterRate, benchmark::Counter::kAvgIterations);
    state.counters["ratio"] = masterRate / bareRate;
}
BENCHMARK(GetGameStateAgainstTheBareLibrary)->Iterations(5)->UseRealTime()->Unit(benchmark::kMillisecond);

void FortyStations(benchmark::State& state) {
    const Server master(RunMaster);
    Station(MASTER_PORT).Poll();
    const BareLoop plain;
    constexpr int POLLS = 40;
    std::vector<double> milliseconds(STATIONS * POLLS);
    double seconds = 0, cpu = 0, idleCpu = 0, plainCpu = 0;
    for (auto _ : state) {
        const auto idleStart = master.CpuSeconds();
        std::this_thread::sleep_for(std::chrono::seconds(2));
        idleCpu = (master.CpuSeconds() - idleStart) / 2;

        const auto start = Clock::now();
        const double cpuStart = master.CpuSeconds(), plainStart = plain.CpuSeconds();
        InParallel(STATIONS, [&](int index) {
            Station station(MASTER_PORT);
            for (int i = 0; i < POLLS; ++i) {
                std::this_thread::sleep_until(start + std::chrono::milliseconds(250 * i + 6 * index));
                const auto asked = Clock::now();
                station.Poll();
                milliseconds[index * POLLS + i] =
                    std::chrono::duration<double, std::milli>(Clock::now() - asked).count();
            }
        });
        seconds = std::chrono::duration<double>(Clock::now() - start).count();
        cpu = master.CpuSeconds() - cpuStart;
        plainCpu = plain.CpuSeconds() - plainStart;
    }
    std::sort(milliseconds.begin(), milliseconds.end());
    state.counters["percent_of_a_core"] = 100 * (cpu / seconds - idleCpu);
    state.counters["ratio"] = (cpu - idleCpu * seconds) / plainCpu;
    state.counters["ms_of_99_in_100"] = milliseconds[milliseconds.size() * 99 / 100];
}
BENCHMARK(FortyStations)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
