#include "platform/database_transaction.h"

#include <algorithm>

#include "platform/database_client.h"

namespace platform {
namespace {

std::vector<char> ParametersFor(const TransactionMode& mode) {
    std::vector<char> block = {isc_tpb_version3};
    block.push_back(mode.TheAccess == Access::Read ? isc_tpb_read : isc_tpb_write);
    switch (mode.TheIsolation) {
        case Isolation::Snapshot:
            block.push_back(isc_tpb_concurrency);
            break;
        case Isolation::Consistency:
            block.push_back(isc_tpb_consistency);
            break;
        case Isolation::ReadCommitted:
            block.push_back(isc_tpb_read_committed);
            block.push_back(isc_tpb_rec_version);
            break;
    }
    if (mode.TheLocks == Locks::NoWait) {
        block.push_back(isc_tpb_nowait);
        return block;
    }
    block.push_back(isc_tpb_wait);
    if (mode.LockSeconds > 0) {
        block.push_back(isc_tpb_lock_timeout);
        block.push_back(4);
        for (int shift = 0; shift < 32; shift += 8)
            block.push_back(static_cast<char>(mode.LockSeconds >> shift));
    }
    return block;
}

}  // namespace

DatabaseTransaction::DatabaseTransaction(DatabaseConnection& connection, TransactionMode mode)
    : handle(new Handle{connection, ParametersFor(mode)}) {
    connection.Internal().Transactions.push_back(handle.get());
}

DatabaseTransaction::~DatabaseTransaction() {
    Rollback();
    auto& all = handle->Connection.Internal().Transactions;
    all.erase(std::remove(all.begin(), all.end(), handle.get()), all.end());
}

void DatabaseTransaction::Start() {
    if (IsStarted()) return;
    auto& connection = handle->Connection.Internal();
    const bool fresh = !handle->Connection.IsConnected();
    if (fresh) connection.ConnectAnew();

    const auto begin = [&](StatusVector& status) {
        isc_start_transaction(status, &handle->Transaction, 1, &connection.Database,
                              static_cast<unsigned short>(handle->Parameters.size()),
                              handle->Parameters.data());
        return !Failed(status);
    };
    StatusVector status;
    if (begin(status)) return;
    if (fresh || !ErrorFrom(status).IsConnectionLost()) connection.Throw(status);
    connection.ConnectAnew();
    if (!begin(status)) connection.Throw(status);
}

void DatabaseTransaction::Commit() {
    if (!IsStarted()) return;
    if (handle->Broken)
        throw DatabaseError("The connection was lost within the transaction", -902, isc_conn_lost);
    StatusVector status;
    isc_commit_transaction(status, &handle->Transaction);
    handle->Connection.Internal().Check(status);
}

void DatabaseTransaction::Rollback() noexcept {
    handle->Broken = false;
    if (handle->Transaction == 0) return;
    StatusVector status;
    // When even that fails, only a new connection gets rid of the transaction.
    if (isc_rollback_transaction(status, &handle->Transaction) != 0)
        handle->Connection.Internal().Lost = true;
    handle->Transaction = 0;
}

bool DatabaseTransaction::IsStarted() const {
    return handle->Transaction != 0 || handle->Broken;
}

DatabaseConnection& DatabaseTransaction::Connection() const {
    return handle->Connection;
}

}  // namespace platform
