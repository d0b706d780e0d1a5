#include <benchmark/benchmark.h>

#include <chrono>

#include "station/menus/reports/credit_log_panel.h"
#include "station/menus/reports/event_log_panel.h"
#include "station/menus/reports/games_log_panel.h"
#include "station/menus/reports/jackpot_history_log.h"
#include "station/menus/reports/money_log_panel.h"
#include "station/menus/reports/operator_log.h"
#include "station/menus/reports/param_log_panel.h"
#include "station/menus/reports/pb_total_log_panel.h"
#include "station/menus/reports/sas_log.h"
#include "station/menus/reports/tickets_log.h"
#include "station/menus/reports/totals_all_log.h"
#include "tests/bench/year_of_play.h"
#include "tests/station/menus/reports/report_reader.h"

// How long an attendant waits for a report after a year of play: at a busy station, and at a new one, whose
// few rows must not be looked for among all others.
namespace {

using S = TReportingStation;
using Clock = std::chrono::steady_clock;

const struct {
    const char* Name;
    TLogBase* (*Make)(gcn::Container*);
    int Choices;
} REPORTS[] = {{"events", S::New<TEventLogPanel>, 4},       {"operators", S::New<TOperatorLog>, 2},
               {"tickets", S::New<TTicketsLog>, 2},         {"sas", S::New<TSASLog>, 2},
               {"parameters", S::New<TParamLogPanel>, 4},   {"games", S::New<TGamesLogPanel>, 1},
               {"money", S::New<TMoneyLogPanel>, 2},        {"credits", S::New<TCreditLogPanel>, 2},
               {"jackpots", S::New<TJackpotHistoryLog>, 1}, {"days", S::New<TPBTotalLogPanel>, 2},
               {"totals", S::New<TTotalsAllLog>, 2}};

void ReportsAfterAYear(benchmark::State& state) {
    TReportingStation station(YearOfPlay(), static_cast<int>(state.range(0)));
    double slowest = 0;
    for (auto _ : state)
        for (const auto& kind : REPORTS) {
            const std::unique_ptr<TLogBase> report(kind.Make(station.Window.panel));
            for (int choice = 0; choice < kind.Choices; ++choice) {
                const auto begin = Clock::now();
                choice == 0 ? void(report->Show()) : report->Receive("btnHelp", report.get());
                station.Window.Pass(40);
                const double ms = std::chrono::duration<double, std::milli>(Clock::now() - begin).count();
                state.counters[kind.Name + std::to_string(choice)] = ms;
                slowest = std::max(slowest, ms);
            }
        }
    state.counters["slowest_ms"] = slowest;
}
BENCHMARK(ReportsAfterAYear)->Arg(1)->Arg(20)->Iterations(1);

}  // namespace

BENCHMARK_MAIN();
