#pragma once

#include <memory>

#include "platform/database_connection.h"

namespace platform {

enum class Access { Read, Write };
enum class Isolation { Snapshot, Consistency, ReadCommitted };
enum class Locks { Wait, NoWait };

struct TransactionMode {
    Access TheAccess = Access::Write;
    Isolation TheIsolation = Isolation::Snapshot;
    Locks TheLocks = Locks::Wait;
    int LockSeconds = 0;  // with Locks::Wait: give up after that long; 0 waits for ever
};

// Leave it without Commit and nothing has happened.
class DatabaseTransaction {
public:
    explicit DatabaseTransaction(DatabaseConnection& connection, TransactionMode mode = {});
    ~DatabaseTransaction();
    DatabaseTransaction(const DatabaseTransaction&) = delete;
    DatabaseTransaction& operator=(const DatabaseTransaction&) = delete;

    // Does nothing when already started. Connects anew when the server had dropped the connection.
    void Start();
    void Commit();             // throws DatabaseError; the transaction is then still open: roll it back
    void Rollback() noexcept;  // does nothing when not started
    bool IsStarted() const;

    DatabaseConnection& Connection() const;

    struct Handle;
    Handle& Internal() const { return *handle; }

private:
    std::unique_ptr<Handle> handle;
};

}  // namespace platform
