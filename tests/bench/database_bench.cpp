#include <benchmark/benchmark.h>
#include <ibase.h>

#include <cstring>
#include <ctime>
#include <memory>

#include "platform/database_statement.h"
#include "tests/platform/trial_database.h"

// One round: a bound insert, then a bound select of one row, as the client library does it by itself and as
// our layer does. The ratio of their times is what the layer costs.
namespace {

using namespace platform;

constexpr const char* INSERT = "update or insert into T (ID, NAME, MONEY) values (?, ?, ?) matching (ID)";
constexpr const char* SELECT = "select NAME, MONEY from T where ID = ?";
constexpr int ROWS = 100;

const TrialDatabase& Trial() {
    static const TrialDatabase trial;
    static const bool made = [] {
        DatabaseConnection connection(trial.Address());
        RunScript(connection,
                  "create table T (ID integer primary key, NAME varchar(40), MONEY numeric(18,2));");
        return true;
    }();
    benchmark::DoNotOptimize(made);
    return trial;
}

void Check(const ISC_STATUS* status) {
    if (status[0] == 1 && status[1] != 0) throw std::runtime_error("The client library refused");
}

class BareStatement {
public:
    BareStatement(isc_db_handle& database, isc_tr_handle& transaction, const char* sql, int inputs,
                  int outputs)
        : transaction(transaction), in(Area(inputs)), out(Area(outputs)) {
        ISC_STATUS_ARRAY status;
        isc_dsql_allocate_statement(status, &database, &statement);
        Check(status);
        isc_dsql_prepare(status, &transaction, &statement, 0, sql, 3, Output());
        Check(status);
    }
    ~BareStatement() {
        ISC_STATUS_ARRAY status;
        isc_dsql_free_statement(status, &statement, DSQL_drop);
    }
    static void Point(XSQLDA* area, int field, int type, int length, void* data) {
        static short notNull = 0;
        XSQLVAR& place = area->sqlvar[field];
        place.sqltype = static_cast<short>(type | 1);
        place.sqllen = static_cast<short>(length);
        place.sqldata = static_cast<char*>(data);
        place.sqlind = &notNull;
    }
    XSQLDA* Input() { return reinterpret_cast<XSQLDA*>(in.data()); }
    XSQLDA* Output() { return reinterpret_cast<XSQLDA*>(out.data()); }
    void Execute() {
        ISC_STATUS_ARRAY status;
        isc_dsql_execute(status, &transaction, &statement, 1, Input());
        Check(status);
    }
    bool Fetch() {
        ISC_STATUS_ARRAY status;
        const bool row = isc_dsql_fetch(status, &statement, 1, Output()) == 0;
        if (row) Check(status);
        return row;
    }
    void Close() {
        ISC_STATUS_ARRAY status;
        isc_dsql_free_statement(status, &statement, DSQL_close);
    }

private:
    static std::vector<int64_t> Area(int fields) {
        std::vector<int64_t> area(XSQLDA_LENGTH(std::max(fields, 1)) / 8 + 1);
        auto* descriptor = reinterpret_cast<XSQLDA*>(area.data());
        descriptor->version = SQLDA_VERSION1;
        descriptor->sqln = descriptor->sqld = static_cast<short>(fields);
        return area;
    }

    isc_tr_handle& transaction;
    isc_stmt_handle statement = 0;
    std::vector<int64_t> in, out;
};

class BareRounds {
public:
    BareRounds() {
        ISC_STATUS_ARRAY status;
        const std::string path = Trial().Address().Path;
        const char parameters[] = {isc_dpb_version1, isc_dpb_user_name, 6, 'S', 'Y', 'S', 'D', 'B', 'A'};
        isc_attach_database(status, 0, path.c_str(), &database, sizeof parameters, parameters);
        Check(status);
        isc_start_transaction(status, &transaction, 1, &database, 0, nullptr);
        Check(status);
        insert = std::make_unique<BareStatement>(database, transaction, INSERT, 3, 0);
        select = std::make_unique<BareStatement>(database, transaction, SELECT, 1, 2);
        BareStatement::Point(insert->Input(), 0, SQL_INT64, 8, &id);
        BareStatement::Point(insert->Input(), 1, SQL_VARYING, 40, &name);
        BareStatement::Point(insert->Input(), 2, SQL_DOUBLE, 8, &money);
        BareStatement::Point(select->Input(), 0, SQL_INT64, 8, &id);
        BareStatement::Point(select->Output(), 0, SQL_VARYING, 40, &name);
        BareStatement::Point(select->Output(), 1, SQL_INT64, 8, &cents);
    }
    ~BareRounds() {
        ISC_STATUS_ARRAY status;
        insert.reset();
        select.reset();
        isc_rollback_transaction(status, &transaction);
        isc_detach_database(status, &database);
    }
    void Round(int number) {
        id = number;
        money = number + 0.25;
        name.length = 11;
        std::memcpy(name.text, "192.168.0.7", 11);
        insert->Execute();
        select->Execute();
        if (!select->Fetch()) throw std::runtime_error("no row");
        const std::string read(name.text, name.length);
        benchmark::DoNotOptimize(read.data());
        benchmark::DoNotOptimize(static_cast<double>(cents) / 100);
        select->Close();
    }

private:
    isc_db_handle database = 0;
    isc_tr_handle transaction = 0;
    std::unique_ptr<BareStatement> insert, select;
    int64_t id = 0, cents = 0;
    double money = 0;
    struct {
        unsigned short length;
        char text[40];
    } name{};
};

class LayerRounds {
public:
    void Round(int number) {
        insert.Execute(number, "192.168.0.7", number + 0.25);
        select.Execute(number);
        if (!select.Fetch()) throw std::runtime_error("no row");
        const std::string read = select.Text(0);
        benchmark::DoNotOptimize(read.data());
        benchmark::DoNotOptimize(select.Double(1));
    }

private:
    DatabaseConnection connection{Trial().Address()};
    DatabaseTransaction transaction{connection};
    DatabaseStatement insert{transaction, INSERT}, select{transaction, SELECT};
};

// The embedded engine works in our thread, so the processor's time leaves out what others do to the machine.
double ProcessorSeconds() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

template <class Rounds>
double SecondsFor(Rounds& rounds, int firstRow) {
    const double start = ProcessorSeconds();
    for (int i = 0; i < ROWS; ++i) rounds.Round(firstRow + i);
    return ProcessorSeconds() - start;
}

// Both in short turns, so that a busy machine slows both alike, and for long: the difference is small.
void BoundStatementAgainstBareCalls(benchmark::State& state) {
    BareRounds bare;
    LayerRounds layer;
    double bareSeconds = 0, layerSeconds = 0;
    for (auto _ : state) {
        bareSeconds += SecondsFor(bare, 0);
        layerSeconds += SecondsFor(layer, ROWS);
    }
    state.counters["ratio"] = layerSeconds / bareSeconds;
}
BENCHMARK(BoundStatementAgainstBareCalls)->MinTime(10);

}  // namespace

BENCHMARK_MAIN();
