#include <benchmark/benchmark.h>

#include <chrono>

#include "station/setup/play_board/play_board_config.h"
#include "tests/platform/trial_server.h"
#include "tests/station/setup/trial_operator.h"

// The play-board panel's 247 values on a server of our own, against the bare statements that they need.
namespace {

using Clock = std::chrono::steady_clock;

template <class Work>
double Milliseconds(Work work) {
    const auto begin = Clock::now();
    work();
    return std::chrono::duration<double, std::milli>(Clock::now() - begin).count();
}

platform::DatabaseAddress Wheel() {
    static const TrialServer server;
    auto wheel = server.Address();
    wheel.Path += ".wheel";
    database::CreateOrUpdate(wheel);
    return wheel;
}

void PlayBoardPanel(benchmark::State& state) {
    const platform::DatabaseAddress wheel = Wheel();
    TOperatedStation station(wheel);
    auto& panel = station.Open<TPlayBoardConfig>();
    const auto& params = TPanelReader::Parameters(panel);
    platform::DatabaseConnection connection(wheel);
    connection.Connect();
    // One prepared statement in one transaction.
    const auto bare = [&](const char* sql) {
        platform::DatabaseTransaction transaction(connection);
        platform::DatabaseStatement statement(transaction, sql);
        for (const auto& param : params) {
            statement.ExecuteWith({param->Address, param->Name});
            statement.Fetch();
        }
        transaction.Commit();
    };

    double opening = 0, reading = 0, saving = 0, writing = 0, frames = 0;
    for (auto _ : state) {
        writing += Milliseconds(
            [&] { bare("select RESULT from SET_PARAM(?, 'bench', ?, null, null, 11, 7, '7')"); });
        reading += Milliseconds([&] { bare("select * from GET_PARAM(?, ?, 11)"); });
        opening += Milliseconds([&] { panel.Show(); });
        for (const auto& param : params) {
            param->setNumValue("8");
            param->setStringValue("8");
        }
        saving += Milliseconds([&] {
            if (panel.Save() != SAVE_DONE) state.SkipWithError("not saved");
        });
        station.Window->Frame();
        frames += Milliseconds([&] { station.Window->Frame(); });
    }
    const auto runs = static_cast<double>(state.iterations());
    state.counters["values"] = static_cast<double>(params.size());
    state.counters["open_ms"] = opening / runs;
    state.counters["open_over_bare"] = opening / reading;
    state.counters["save_ms"] = saving / runs;
    state.counters["save_over_bare"] = saving / writing;
    state.counters["frame_ms"] = frames / runs;
}
BENCHMARK(PlayBoardPanel)->Iterations(20);

}  // namespace

BENCHMARK_MAIN();
