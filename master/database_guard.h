#pragma once

#include "platform/database_connection.h"
#include "platform/worker_thread.h"

// Sets how the database writes to its disk: 0 each change at once (slow, safe), 1 at its leisure while the
// mains power is good, 2 always so. Mode 1 keeps a thread that watches the mains.
class TDatabaseGuard {
public:
    void Start(const platform::DatabaseAddress& database, int accessMode);
    void Stop() { thread.Stop(); }

private:
    void Run(int accessMode);
    bool SetWriteMode(const char* mode);

    platform::DatabaseAddress database;
    bool hasFailed = false;  // the last time
    platform::WorkerThread thread;
};
