#pragma once

#include <ibase.h>
#include <signal.h>

#include <vector>

#include "platform/database_connection.h"
#include "platform/database_error.h"
#include "platform/database_transaction.h"

// What the database classes share of the client library. Nobody else includes this.
namespace platform {

using StatusVector = ISC_STATUS_ARRAY;

inline bool Failed(const StatusVector& status) {
    return status[0] == 1 && status[1] != 0;
}
DatabaseError ErrorFrom(const StatusVector& status);

struct DatabaseTransaction::Handle {
    DatabaseConnection& Connection;
    std::vector<char> Parameters;
    isc_tr_handle Transaction = 0;
    // The connection was made anew under an open transaction: its first half is gone, so nothing more may be
    // done in it until it is rolled back.
    bool Broken = false;
};

struct DatabaseConnection::Handle {
    DatabaseAddress Address;
    isc_db_handle Database = 0;
    unsigned Generation = 0;  // counts the attachments; a statement of an older one must be prepared anew
    bool Lost = false;
    std::vector<DatabaseTransaction::Handle*> Transactions;

    // Throws what the status tells, and remembers a lost connection.
    void Check(const StatusVector& status) {
        if (Failed(status)) Throw(status);
    }
    [[noreturn]] void Throw(const StatusVector& status);
    void ConnectAnew();
};

// The client library takes SIGINT and SIGTERM for itself when it is first used, and would close every
// connection on them without asking the program. This gives the program its own handlers back.
class KeepSignalHandlers {
public:
    KeepSignalHandlers();
    ~KeepSignalHandlers();
    KeepSignalHandlers(const KeepSignalHandlers&) = delete;
    KeepSignalHandlers& operator=(const KeepSignalHandlers&) = delete;

private:
    struct sigaction interrupt, terminate;
};

// Database name and parameter block as the client library wants them.
std::string ClientPath(const DatabaseAddress& address);
class ParameterBlock {
public:
    explicit ParameterBlock(const DatabaseAddress& address);
    void Add(char item, const std::string& text);
    void Add(char item, int number);
    const char* Data() const { return bytes.data(); }
    short Size() const { return static_cast<short>(bytes.size()); }

private:
    std::vector<char> bytes;
};

}  // namespace platform
