#include "platform/database_connection.h"

#include <cerrno>

#include "platform/database_client.h"
#include "platform/server_watch.h"

namespace platform {
namespace {

constexpr int CALL_MS = 400;  // on the wheel's own network an answer takes one

// The embedded engine repeats some calls for as long as errno says "interrupted", also when that is left over
// from a signal that the program had long ago.
void ForgetInterruption() {
    errno = 0;
}

}  // namespace

void DatabaseConnection::Handle::Throw(const StatusVector& status) {
    DatabaseError error = ErrorFrom(status);
    if (error.IsConnectionLost()) Lost = true;
    throw error;
}

void DatabaseConnection::Handle::ConnectAnew() {
    const KeepSignalHandlers keep;
    ForgetInterruption();
    for (DatabaseTransaction::Handle* transaction : Transactions) {
        if (transaction->Transaction != 0) transaction->Broken = true;
        transaction->Transaction = 0;
    }
    StatusVector status;
    if (Database != 0) isc_detach_database(status, &Database);
    Database = 0;

    if (!Address.Server.empty() && !IsServerReachable(Address.Server, CALL_MS))
        throw DatabaseError("Nobody answers at " + Address.Server, -902, isc_net_connect_err);
    const std::string path = ClientPath(Address);
    const ParameterBlock parameters(Address);
    isc_db_handle attached = 0;
    if (isc_attach_database(status, static_cast<short>(path.size()), path.c_str(), &attached,
                            parameters.Size(), parameters.Data()) != 0)
        throw ErrorFrom(status);
    if (!Address.Server.empty()) WatchServer(Address.Server);
    Database = attached;
    Lost = false;
    ++Generation;
}

DatabaseConnection::DatabaseConnection() : handle(std::make_unique<Handle>()) {}

DatabaseConnection::DatabaseConnection(DatabaseAddress address) : DatabaseConnection() {
    SetAddress(std::move(address));
}

DatabaseConnection::~DatabaseConnection() {
    Disconnect();
}

void DatabaseConnection::SetAddress(DatabaseAddress address) {
    Disconnect();
    handle->Address = std::move(address);
}

const DatabaseAddress& DatabaseConnection::Address() const {
    return handle->Address;
}

void DatabaseConnection::Connect() {
    if (!IsConnected()) handle->ConnectAnew();
}

void DatabaseConnection::Disconnect() noexcept {
    ForgetInterruption();
    StatusVector status;
    for (DatabaseTransaction::Handle* transaction : handle->Transactions) {
        if (transaction->Transaction != 0) isc_rollback_transaction(status, &transaction->Transaction);
        transaction->Transaction = 0;
        transaction->Broken = false;
    }
    if (handle->Database != 0) isc_detach_database(status, &handle->Database);
    handle->Database = 0;
}

bool DatabaseConnection::IsConnected() const {
    return handle->Database != 0 && !handle->Lost;
}

unsigned DatabaseConnection::ConnectionNumber() const {
    return handle->Generation;
}

}  // namespace platform
