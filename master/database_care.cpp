#include "master/database_care.h"

#include <utility>

#include "framework/application.h"
#include "platform/database_statement.h"

namespace {

constexpr std::chrono::hours TIDY_EVERY{24}, TRY_AGAIN_AFTER{1};
// The database does a little at each call, and twenty stations log more in a day than one call deletes.
constexpr int CALLS = 10;
constexpr std::chrono::minutes BETWEEN_CALLS{1};

}  // namespace

void TDatabaseCare::Start(const platform::DatabaseAddress& address, TIsQuiet quiet,
                          std::chrono::milliseconds lookEvery) {
    thread.Stop();
    database = address;
    isQuiet = std::move(quiet);
    thread.Start([this, lookEvery] { Run(lookEvery); });
}

void TDatabaseCare::Run(std::chrono::milliseconds lookEvery) {
    auto next = platform::WorkerThread::Moment::min();  // a master that is restarted every day tidies up too
    int calls = 0;
    while (thread.Wait(lookEvery)) {
        const auto now = std::chrono::steady_clock::now();
        if (now < next || !isQuiet()) continue;
        if (!Tidy())
            next = now + TRY_AGAIN_AFTER;
        else if (++calls % CALLS != 0)
            next = now + BETWEEN_CALLS;
        else
            next = now + TIDY_EVERY;
    }
}

bool TDatabaseCare::Tidy() {
    try {
        platform::DatabaseConnection connection(database);
        platform::DatabaseTransaction transaction(
            connection, {platform::Access::Write, platform::Isolation::Snapshot, platform::Locks::NoWait, 0});
        platform::DatabaseStatement(transaction, "execute procedure DB_SERVICE").Execute();
        transaction.Commit();
        return true;
    } catch (const platform::DatabaseError& error) {
        if (brix2::pApp)
            brix2::pApp->WriteLog(brix2::LS_DATABASE | brix2::LT_WARNING,
                                  std::string("The database could not be tidied up: ") + error.what());
        return false;
    }
}
