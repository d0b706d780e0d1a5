#include <benchmark/benchmark.h>

#include <chrono>

#include "link/client/whclientdrv.h"
#include "link/cylinder_status.h"
#include "link/game_status.h"
#include "station/setup/game/cylinder_control.h"
#include "station/setup/game/game_config.h"
#include "station/setup/master_computer/gprs_config.h"
#include "station/setup/mini_game/presets_spain_panel.h"
#include "station/setup/play_board/play_board_config.h"
#include "tests/link/scripted_master.h"
#include "tests/platform/trial_server.h"
#include "tests/station/setup/trial_operator.h"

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

// Its 247 values on a server of our own, against the bare statements that they need.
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

// The worst moment: the master has just fallen silent, and the link doesn't know it yet.
void PanelsWithoutMaster(benchmark::State& state) {
    std::atomic<bool> isAway{false};
    TScriptedMaster master([&](const TScriptedMaster::TCall& call) {
        if (isAway) return TScriptedMaster::SILENCE;
        return (call.Method == "GetGameState" ? EncodeGameStatus({}) : EncodeCylinderStatus({})).toXml();
    });
    TOperatedStation station(Wheel());
    platform::ReleaseClock();  // the link needs a real one
    TSetupBase& computer = station.Open<TGPRSConfig>();
    TSetupBase& game = station.Open<TGameConfig>();
    const std::pair<TSetupBase*, const char*> steps[] = {
        {&computer, nullptr},  // it is opened
        {&computer, "btnHelp"},
        {&computer, "btnLang"},
        {&game, nullptr},
        {&game, "btn10"},
        {&station.Open<TCylinderControl>(), "btn5"},
        {&station.Open<TPresetsSpainPanel>(), "btn0"},
    };

    double longest = 0;
    for (auto _ : state) {
        for (const auto& step : steps) {
            isAway = false;
            station.hWhClient = whclientdrv::Init("127.0.0.1", master.Port, false);
            while (!whclientdrv::IsServerCommunicationOK(station.hWhClient)) SDL_Delay(10);
            step.first->HideMessage();
            isAway = true;
            longest = std::max(longest, Milliseconds([&] {
                                   step.second ? step.first->action(step.second, nullptr)
                                               : void(step.first->Show());
                                   station.Window->Frame();
                               }));
            if (step.second && Message(*step.first).find("does not answer") == std::string::npos)
                state.SkipWithError("the master wasn't missed");
            whclientdrv::Destroy(std::exchange(station.hWhClient, nullptr));
        }
    }
    state.counters["longest_ms"] = longest;
}
BENCHMARK(PanelsWithoutMaster)->Iterations(2);

}  // namespace

BENCHMARK_MAIN();
