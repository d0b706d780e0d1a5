#pragma once

#include <condition_variable>
#include <mutex>
#include <thread>

#include "platform/database_connection.h"

// Sets how the database writes to its disk: 0 each change at once (slow, safe), 1 at its leisure while the
// mains power is good, 2 always so. Mode 1 keeps a thread that watches the mains.
class TDatabaseGuard {
public:
    ~TDatabaseGuard() { Stop(); }

    void Start(const platform::DatabaseAddress& database, int accessMode);
    void Stop();

private:
    void Run(int accessMode);
    bool SetWriteMode(const char* mode);

    platform::DatabaseAddress database;
    std::thread thread;
    std::mutex quitMutex;
    std::condition_variable quitSignal;
    bool quit = false;
};
