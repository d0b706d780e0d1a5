#include <benchmark/benchmark.h>

#include <chrono>

#include "framework/app_gui_module.h"
#include "tests/bench/year_of_play.h"
#include "tests/station/menus/attended_station.h"

// How long an attendant waits for his panels on a wheel that has played for a year.
namespace {

TAttendedStation::TSetting YearOldWheel() {
    TAttendedStation::TSetting setting{{{MASTER_KEY, ALL_RIGHTS}}, {{"LAST_G_SAVE_IX", 0}}};
    setting.Database = YearOfPlay();
    return setting;
}

// What the menus and reports add to the station's start.
void MenusAreBuilt(benchmark::State& state) {
    for (auto _ : state) state.SetIterationTime(TAttendedStation(YearOldWheel()).MenuBuildMs / 1000);
}
BENCHMARK(MenusAreBuilt)->UseManualTime()->Iterations(3)->Unit(benchmark::kMillisecond);

void MenuAppears(benchmark::State& state) {
    TAttendedStation station(YearOldWheel());
    for (auto _ : state) {
        station.Insert(MASTER_KEY);
        state.PauseTiming();
        station.TakeKeyOut();
        state.ResumeTiming();
    }
}
BENCHMARK(MenuAppears)->UseRealTime()->Iterations(20)->Unit(benchmark::kMillisecond);

void MenuFrame(benchmark::State& state) {
    TAttendedStation station(YearOldWheel());
    station.Insert(MASTER_KEY);
    for (auto _ : state) station.Frame();
}
BENCHMARK(MenuFrame)->UseRealTime()->Unit(benchmark::kMillisecond);

// From the last of the cabinet's keys that lead there, until it is drawn with its data.
void PanelAppears(benchmark::State& state, std::vector<const char*> keys) {
    TAttendedStation station(YearOldWheel());
    SDL_Surface* picture = SDL_LoadBMP(BUILD_DIR "/artwork/OEM_SKIN2/ScreenSaver.bmp");
    picture->h = 1024;
    brix2::TAppGuiModule::SavePNG(picture, station.Folder(1) / "0.png", {{"Game ID", "250000"}});
    SDL_FreeSurface(picture);
    for (auto _ : state) {
        state.PauseTiming();
        station.TakeKeyOut();
        station.Pass(16000);  // the statistics keep their numbers that long
        station.Insert(MASTER_KEY);
        for (size_t i = 0; i + 1 < keys.size(); ++i) station.Press(keys[i]);
        state.ResumeTiming();
        station.Press(keys.back());
    }
    if (station.Message().find("ERROR") != std::string::npos) state.SkipWithError("it shows an error");
}

const bool REGISTERED = [] {
    const std::pair<std::string, std::vector<const char*>> panels[] = {
        {"PayIn", {"btnChip"}},      {"Counters", {"btn2"}},
        {"Totals", {"btn5"}},        {"Power", {"btn7"}},
        {"Terminals", {"btn1"}},     {"Setup", {"btn8"}},
        {"LastGames", {"btn6"}},     {"LastGamesLog", {"btn6", "btnRepeat"}},
        {"Keys", {"btn8", "btn14"}}, {"Statistics", {"btn8", "btn23"}},
    };
    for (const auto& [name, keys] : panels)
        benchmark::RegisterBenchmark(("PanelAppears/" + name).c_str(), PanelAppears, keys)
            ->UseRealTime()
            ->Iterations(5)
            ->Unit(benchmark::kMillisecond);
    return true;
}();

}  // namespace

BENCHMARK_MAIN();
