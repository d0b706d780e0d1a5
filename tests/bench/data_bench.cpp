#include <benchmark/benchmark.h>
#include <ibase.h>

#include <chrono>
#include <memory>
#include <random>
#include <thread>

#include "tests/platform/trial_server.h"
#include "tests/station/data/trial_station.h"
#include "tests/station/game/idle_modules.h"

// The transaction of a bets close, on a server of our own: what it costs over the bare client library, and
// how long it takes until a full house has stored its bets.
namespace {

using Clock = std::chrono::steady_clock;

constexpr int GAME = 1;
constexpr int BET = 5;
// Bets, restricted bets and games, with the yearly copies of those below 1000.
constexpr int METERS[] = {-3, 53, 1053, 107, 1107, 207, 1207, 55, 1055, 300, 1300, 303, 1303, 304, 1304};

platform::DatabaseAddress Wheel() {
    static const TrialServer server;
    static const platform::DatabaseAddress address = [] {
        auto wheel = server.Address();
        wheel.Path += ".wheel";
        database::CreateOrUpdate(wheel);
        return wheel;
    }();
    return address;
}

double SecondsSince(Clock::time_point begin) {
    return std::chrono::duration<double>(Clock::now() - begin).count();
}

class Station : public TrialStation {
public:
    explicit Station(int number) : TrialStation(Wheel(), number) {
        (new IdleBets)->Init(this, "Bets1", nullptr);
        if (Db->ClientMoneyIN(Address, GAME, CASHABLE_MONEY, 1e6, 1, nullptr) < 0)
            throw std::runtime_error("no credits");
    }
    void CloseBets() {
        const int result = Db->InTransaction([this] {
            for (const int meter : METERS) Db->IncCounter(Address, meter, BET);
            TClosingBets bets;
            bets.Cashable = BET;
            bets.TooLateSeconds = 3;
            return Db->SaveClientBets(Address, GAME, bets);
        });
        if (result != 0) throw std::runtime_error("bets not stored");
    }
};

// The same texts with their values written in, each prepared once.
class BareStation {
public:
    explicit BareStation(const std::string& station) {
        const auto wheel = Wheel();
        const std::string path = wheel.Server + ":" + wheel.Path;
        std::string parameters(1, isc_dpb_version1);
        for (const auto& [item, text] :
             {std::pair{isc_dpb_user_name, wheel.User}, {isc_dpb_password, wheel.Password}})
            parameters += std::string{static_cast<char>(item), static_cast<char>(text.size())} + text;
        isc_attach_database(status, 0, path.c_str(), &database, static_cast<short>(parameters.size()),
                            parameters.data());
        Check();

        const std::string at = "'" + station + "'";
        std::string cells, zeros;
        for (int i = 0; i < 286; ++i) {
            cells += ",X" + std::to_string(i / 11) + "Y" + std::to_string(i % 11);
            zeros += ",0";
        }
        Begin();
        Prepare("select RESULT from C_CRE_TRANS('Roulette',1," + at + ",'192.168.0.0',5,11)");
        for (const int meter : METERS)
            Prepare("execute procedure INC_DIGITAL_CNT(" + at + "," + std::to_string(meter) + ",5)");
        Prepare(
            "select 1 from GAME_PHASE_DATA where GAME_ID = 1 and GAME_P30_START < dateadd(-3 second to "
            "current_timestamp)");
        Prepare("execute procedure WRITE_LOG(" + at + ",1,1,'Saved bets to database')");
        Prepare("insert into BETS_HISTORY(GAME_ID,CLIENT_IP,CREDITS_ON_TABLE" + cells + ") values (1," + at +
                ",1000" + zeros + ")");
        Commit();
    }
    ~BareStation() {
        for (Statement& one : statements) isc_dsql_free_statement(status, &one.handle, DSQL_drop);
        isc_detach_database(status, &database);
    }
    void CloseBets() {
        Begin();
        for (Statement& one : statements) {
            isc_dsql_execute(status, &transaction, &one.handle, 1, nullptr);
            Check();
            if (!one.isSelect) continue;
            isc_dsql_fetch(status, &one.handle, 1, reinterpret_cast<XSQLDA*>(one.output.data()));
            isc_dsql_free_statement(status, &one.handle, DSQL_close);
        }
        Commit();
    }

private:
    struct Statement {
        isc_stmt_handle handle = 0;
        bool isSelect = false;
        std::vector<int64_t> output = std::vector<int64_t>(XSQLDA_LENGTH(1) / 8 + 1);
    };

    void Check() {
        if (status[0] == 1 && status[1] != 0) throw std::runtime_error("The client library refused");
    }
    void Begin() {
        const char mode[] = {isc_tpb_version3, isc_tpb_write, isc_tpb_concurrency, isc_tpb_nowait};
        isc_start_transaction(status, &transaction, 1, &database, sizeof mode, mode);
        Check();
    }
    void Commit() {
        isc_commit_transaction(status, &transaction);
        Check();
    }
    void Prepare(const std::string& sql) {
        Statement& one = statements.emplace_back();
        one.isSelect = sql.rfind("select", 0) == 0;
        auto* output = reinterpret_cast<XSQLDA*>(one.output.data());
        output->version = SQLDA_VERSION1;
        output->sqln = 1;
        isc_dsql_allocate_statement(status, &database, &one.handle);
        Check();
        isc_dsql_prepare(status, &transaction, &one.handle, 0, sql.c_str(), SQL_DIALECT_V6, output);
        Check();
        if (!one.isSelect) return;
        output->sqlvar[0].sqldata = reinterpret_cast<char*>(&answer);
        output->sqlvar[0].sqlind = &isNull;
    }

    ISC_STATUS_ARRAY status{};
    isc_db_handle database = 0;
    isc_tr_handle transaction = 0;
    std::vector<Statement> statements;
    int64_t answer = 0;
    short isNull = 0;
};

// Both in turn, so that a busy machine slows both alike.
void BetsCloseAgainstBareClient(benchmark::State& state) {
    Station station(7);
    BareStation bare(station.Address);
    double serviceSeconds = 0, bareSeconds = 0;
    for (auto _ : state) {
        auto begin = Clock::now();
        station.CloseBets();
        serviceSeconds += SecondsSince(begin);
        begin = Clock::now();
        bare.CloseBets();
        bareSeconds += SecondsSince(begin);
    }
    state.counters["ratio"] = serviceSeconds / bareSeconds;
}
BENCHMARK(BetsCloseAgainstBareClient)->Unit(benchmark::kMillisecond)->MinTime(5)->UseRealTime();

void FortyStationsWithin600Milliseconds(benchmark::State& state) {
    std::vector<std::unique_ptr<Station>> stations;
    for (int i = 1; i <= 40; ++i) stations.push_back(std::make_unique<Station>(i));
    std::minstd_rand random;
    double worst = 0;
    for (auto _ : state) {
        const auto begin = Clock::now();
        std::vector<std::thread> threads;
        for (const auto& station : stations)
            threads.emplace_back([&station, begin, wait = std::chrono::milliseconds(random() % 600)] {
                std::this_thread::sleep_until(begin + wait);
                station->CloseBets();
            });
        for (std::thread& thread : threads) thread.join();
        worst = std::max(worst, SecondsSince(begin));
    }
    state.counters["worst_seconds"] = worst;
}
BENCHMARK(FortyStationsWithin600Milliseconds)->Unit(benchmark::kMillisecond)->Iterations(10)->UseRealTime();

}  // namespace

BENCHMARK_MAIN();
