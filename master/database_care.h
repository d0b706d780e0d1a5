#pragma once

#include <chrono>
#include <functional>

#include "platform/database_connection.h"
#include "platform/worker_thread.h"

// Has the database tidy itself up once a day, over a connection of its own and while nobody waits for it.
class TDatabaseCare {
public:
    using TIsQuiet = std::function<bool()>;

    void Start(const platform::DatabaseAddress& database, TIsQuiet isQuiet,
               std::chrono::milliseconds lookEvery = std::chrono::seconds(1));
    void Stop() { thread.Stop(); }

private:
    void Run(std::chrono::milliseconds lookEvery);
    bool Tidy();

    platform::DatabaseAddress database;
    TIsQuiet isQuiet;
    platform::WorkerThread thread;
};
