#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <unistd.h>

#include <chrono>
#include <deque>
#include <filesystem>
#include <functional>
#include <mutex>
#include <thread>

#include "framework/application.h"

// What our runtime costs against the least that could do the same work: the ratio is ours / plain.
namespace {

constexpr int ACTIONS = 200000;
constexpr int REGISTERED = 300;  // as many names as a station listens to
constexpr int LINES = 1000;
constexpr int LINES_A_PASS = 20;

class Application : public brix2::TApplication {
public:
    Application() { OutputToConsole = false; }
    int Init() override { return 0; }
    int Destroy() override { return 0; }
    int Run() override { return 0; }
};

struct Handler {
    void Handle(const std::string&, intptr_t data, intptr_t) { sum += data; }
    intptr_t sum = 0;
};

class PlainQueue {
public:
    void Push(const std::string& name, intptr_t data) {
        std::lock_guard<std::mutex> lock(mutex);
        queue.emplace_back(name, data);
    }
    bool Pop(std::pair<std::string, intptr_t>& item) {
        std::lock_guard<std::mutex> lock(mutex);
        if (queue.empty()) return false;
        item = std::move(queue.front());
        queue.pop_front();
        return true;
    }

private:
    std::mutex mutex;
    std::deque<std::pair<std::string, intptr_t>> queue;
};

double SecondsOf(const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// The time from the first of many to the last one handled, while another thread raises them.
double Handled(const std::function<void(intptr_t)>& raise, const std::function<void()>& handle,
               const Handler& handler) {
    constexpr intptr_t ALL = static_cast<intptr_t>(ACTIONS) * (ACTIONS + 1) / 2;
    return SecondsOf([&] {
        std::thread driver([&raise] {
            for (intptr_t i = 1; i <= ACTIONS; ++i) raise(i);
        });
        while (handler.sum != ALL) handle();
        driver.join();
    });
}

void ActionFromAnotherThread(benchmark::State& state) {
    const std::string name = "SAOpenBetsEnter";
    double ours = 0, plain = 0;
    for (auto _ : state) {
        brix2::TActionMan actions;
        Handler handler, plainHandler, other;
        for (int i = 0; i < REGISTERED; ++i) {
            actions.AddActionListener("SAState" + std::to_string(i), &other, &Handler::Handle);
        }
        actions.AddActionListener("SAOpenBets", &handler, &Handler::Handle);
        ours += Handled([&](intptr_t i) { actions.GenerateAction(name, i); },
                        [&] { actions.ProcessActions(); }, handler);

        PlainQueue queue;
        plain += Handled([&](intptr_t i) { queue.Push(name, i); },
                         [&] {
                             std::pair<std::string, intptr_t> item;
                             while (queue.Pop(item)) plainHandler.Handle(item.first, item.second, 0);
                         },
                         plainHandler);
    }
    state.counters["ratio"] = ours / plain;
    state.counters["actions/s"] = ACTIONS * static_cast<double>(state.iterations()) / ours;
}
BENCHMARK(ActionFromAnotherThread)->Unit(benchmark::kMillisecond)->Iterations(10);

// Passes of the main loop that write a few lines each: one write a line, one sync a pass.
void LogLines(benchmark::State& state) {
    const std::string file =
        std::filesystem::temp_directory_path() / ("bench-" + std::to_string(getpid()) + ".log");
    const std::string text = "Bets are open in game 1234567, station 7";
    const std::string line = "Thu Jan  1 00:00:00 1970: INFO: " + text + "\n";
    double ours = 0, plain = 0;
    for (auto _ : state) {
        Application application;
        application.TLogManager::Init(file, false);
        ours += SecondsOf([&] {
            for (int i = 0; i < LINES; ++i) {
                application.WriteLog(brix2::LT_CRITICAL_INFO, text);
                if (i % LINES_A_PASS == LINES_A_PASS - 1) application.TLogManager::Poll();
            }
        });
        application.TLogManager::Destroy();

        const int output = open(file.c_str(), O_WRONLY | O_APPEND);
        plain += SecondsOf([&] {
            for (int i = 0; i < LINES; ++i) {
                if (write(output, line.data(), line.size()) < 0) state.SkipWithError("can not write");
                if (i % LINES_A_PASS == LINES_A_PASS - 1) fdatasync(output);
            }
        });
        close(output);
        std::filesystem::remove(file);
    }
    state.counters["ratio"] = ours / plain;
    state.counters["lines/s"] = LINES * static_cast<double>(state.iterations()) / ours;
}
BENCHMARK(LogLines)->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace

BENCHMARK_MAIN();
