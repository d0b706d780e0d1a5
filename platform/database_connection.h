#pragma once

#include <memory>
#include <string>

#include "platform/database_error.h"

namespace platform {

struct DatabaseAddress {
    std::string Server;  // "" is the embedded engine; else "host" or "host/port"
    std::string Path;
    std::string User;
    std::string Password;
};

// One attachment to the wheel's database. Use it, its transactions and its statements from one thread at a
// time.
class DatabaseConnection {
public:
    DatabaseConnection();
    explicit DatabaseConnection(DatabaseAddress address);
    ~DatabaseConnection();
    DatabaseConnection(const DatabaseConnection&) = delete;
    DatabaseConnection& operator=(const DatabaseConnection&) = delete;

    void SetAddress(DatabaseAddress address);
    const DatabaseAddress& Address() const;

    void Connect();              // throws DatabaseError
    void Disconnect() noexcept;  // open transactions are rolled back
    bool IsConnected() const;
    unsigned ConnectionNumber() const;  // another one for every new connection

    struct Handle;  // what the transactions and statements need of the client library
    Handle& Internal() const { return *handle; }

private:
    std::unique_ptr<Handle> handle;
};

}  // namespace platform
