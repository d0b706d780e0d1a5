#include <benchmark/benchmark.h>

#include <ctime>

#include "tests/bench/bare_loop.h"
#include "tests/system/trial_casino.h"

// What a station costs at which nobody plays, while the master runs game after game.
namespace {

double CpuSeconds(pid_t process) {
    clockid_t clock;
    timespec time{};
    if (clock_getcpuclockid(process, &clock) != 0 || clock_gettime(clock, &time) != 0)
        throw std::runtime_error("the station has ended");
    return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
}

void StationAtRest(benchmark::State& state, const std::string& build) {
    constexpr auto measured = std::chrono::seconds(30);  // a game and more
    TrialCasino casino(BUILD_DIR "/kv7" + build);
    casino.stationSettings["WORKING_DIR"] = BUILD_DIR "/artwork" + build;
    Program& station = casino.AddStation();
    if (!casino.WaitFor([&] { return station.Count("Bets are allowed.") > 0; }, 60)) {
        state.SkipWithError("the station didn't come up");
        return;
    }
    const BareLoop plain;
    for (auto _ : state) {
        const double before = CpuSeconds(station.Id()), masterBefore = CpuSeconds(casino.master.Id()),
                     plainBefore = plain.CpuSeconds();
        std::this_thread::sleep_for(measured);
        const double used = CpuSeconds(station.Id()) - before,
                     masterUsed = CpuSeconds(casino.master.Id()) - masterBefore,
                     plainUsed = plain.CpuSeconds() - plainBefore;
        state.SetIterationTime(used);
        state.counters["percent_of_a_core"] = 100 * used / static_cast<double>(measured.count());
        state.counters["master_percent_of_a_core"] = 100 * masterUsed / static_cast<double>(measured.count());
        state.counters["ratio"] = used / plainUsed;
        state.counters["master_ratio"] = masterUsed / plainUsed;
    }
}
BENCHMARK_CAPTURE(StationAtRest, 1280, "")->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(StationAtRest, 1024, "-1024")
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
