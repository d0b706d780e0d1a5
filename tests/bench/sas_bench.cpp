#include <benchmark/benchmark.h>

#include "platform/clock.h"
#include "station/run_station.h"
#include "tests/bench/bare_loop.h"
#include "tests/system/sas/sas_cabinet.h"

// The accounting link of a whole station. This program is also that station, with a watch on its frames.
namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

class TFrameWatch : public brix2::TAppModule {
public:
    int Load(void*) override {
        pApplication->RunEvery(1, this, &TFrameWatch::Tell, "TFrameWatch::Tell");
        return 0;
    }
    int Unload() override { return 0; }

private:
    void Tell() {
        const uint32_t now = platform::Ticks();
        if (const uint32_t frame = now - std::exchange(last, now); frame > 20)
            std::printf("@frame %u\n", frame);
    }
    uint32_t last = 0;
};

// The first station is polled, the second has no accounting link.
struct Table {
    Table() {
        casino.stationSettings = {{"AS_STATION", "1"}, {"TRIAL_MONEY", "0"}};
        casino.Set(casino.Ip(0), "ONLINE_SYSTEM_TYPE", 0x201000);
        casino.Set(casino.Ip(0), "ONLINE_SYSTEM_PORT", 0, host.Port());
        casino.AddStation();
        casino.AddStation();
        if (!host.Connect() || !host.Until([&] { return casino.stations[0].Count("Bets are allowed.") > 0; }))
            throw std::runtime_error("The station didn't come up");
        host.Until([] { return false; }, 12);  // its first messages
    }
    // Milliseconds to each answer; one that didn't come counts as the host's whole patience.
    std::vector<double> PollEvery40Ms(int polls) {
        const host::Bytes frames[] = {{0x81},
                                      {0x01, 0x1C},
                                      host::WithCrc(host::Hex("01 74 FF 00 0000")),
                                      host::WithCrc(host::Hex("01 72 02 FF 00"))};
        std::vector<double> times;
        for (int i = 0; i < polls; ++i) {
            const auto start = Clock::now();
            host.Raw(frames[i % std::size(frames)]);
            times.push_back(std::chrono::duration<double, std::milli>(Clock::now() - start).count());
            std::this_thread::sleep_until(start + 40ms);
        }
        std::sort(times.begin(), times.end());
        return times;
    }

    host::TrialHost host;
    TrialCasino casino{std::filesystem::canonical("/proc/self/exe"), BUILD_DIR "/wheelhost", "", 600};
};

// Beside the main thread, whose work is the screen's.
double ThreadSeconds(pid_t process) {
    double nanoseconds = 0;
    for (const auto& task :
         std::filesystem::directory_iterator("/proc/" + std::to_string(process) + "/task")) {
        double used = 0;
        if (task.path().filename() != std::to_string(process))
            std::ifstream(task.path() / "schedstat") >> used;
        nanoseconds += used;
    }
    return nanoseconds / 1e9;
}

void Answers(benchmark::State& state) {
    Table table;
    const auto linkSeconds = [&] {
        return ThreadSeconds(table.casino.stations[0].Id()) - ThreadSeconds(table.casino.stations[1].Id());
    };
    const BareLoop plain;
    for (auto _ : state) {
        const double before = linkSeconds(), plainBefore = plain.CpuSeconds();
        const std::vector<double> times = table.PollEvery40Ms(500);
        const double used = linkSeconds() - before;
        state.counters["percent_of_a_core"] = 100 * used / 20;
        state.counters["ratio"] = used / (plain.CpuSeconds() - plainBefore);
        state.counters["ms_99_of_100"] = times[494];
        state.counters["ms_slowest"] = times.back();

        table.casino.server.Signal(SIGSTOP);  // the main thread stands at its next question
        const double slowest = table.PollEvery40Ms(250).back();
        table.casino.server.Signal(SIGCONT);
        state.counters["ms_slowest_while_main_stands"] = slowest;
    }
}
BENCHMARK(Answers)->Iterations(1)->Unit(benchmark::kSecond);

int LongestFrame(const Program& station, size_t outputStart) {
    std::istringstream output(station.Output().substr(outputStart));
    int longest = 0, frame = 0;
    for (std::string word; output >> word;) {
        if (word == "@frame" && output >> frame) longest = std::max(longest, frame);
    }
    return longest;
}

void FramesDuringTransfers(benchmark::State& state) {
    Table table;
    for (auto _ : state) {
        const size_t start = table.casino.stations[0].Output().size();
        for (int i = 0; i < 20; ++i) {
            if (!table.host.Move({0x00, 1000}).HasMoved() ||
                !table.host.Move({0x80, 500, 0, 0, true}).HasMoved())
                return state.SkipWithError("a transfer was refused");
        }
        state.counters["ms_longest_frame"] = LongestFrame(table.casino.stations[0], start);
    }
}
BENCHMARK(FramesDuringTransfers)->Iterations(1)->Unit(benchmark::kSecond);

void FramesDuringTickets(benchmark::State& state) {
    TrialCasino casino{std::filesystem::canonical("/proc/self/exe"), BUILD_DIR "/wheelhost", "", 600};
    SasCabinet cabinet(casino, 0);
    host::TrialHost& host = cabinet.Host;
    cabinet.Set("SAS_CASHOUT_PRIORITY", "TICKET");
    casino.stationSettings["AS_STATION"] = "1";
    const Program& station = casino.AddStation();
    if (!cabinet.ComesUp()) return state.SkipWithError("the station didn't come up");
    cabinet.Linger(12);  // its first messages
    for (auto _ : state) {
        const size_t start = station.Output().size();
        for (size_t count = 1; count <= 5; ++count) {
            if (!cabinet.Insert(host.IssueTicket(700)) || !host.Until([&] { return host.OnMachine() != 0; }))
                return state.SkipWithError("a ticket was refused");
            cabinet.ComesUp();  // a station that is still stacking the ticket takes no order to pay
            cabinet.CashOut();
            if (!host.Until([&] { return host.Printed.size() == count; }) || !cabinet.ComesUp())
                return state.SkipWithError("no ticket was printed");
        }
        state.counters["ms_longest_frame"] = LongestFrame(station, start);
    }
}
BENCHMARK(FramesDuringTickets)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace

int main(int count, char** arguments) {
    if (std::getenv("AS_STATION"))
        return RunStation(ThisBuild(), {{"FrameWatch1", Maker<TFrameWatch>(), TStationModule::NOW}});
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
}
