#include "platform/connection_name.h"

#include "platform/clock.h"
#include "platform/database_statement.h"
#include "platform/database_transaction.h"

namespace platform {
namespace {

constexpr TransactionMode MODE{Access::Write, Isolation::Snapshot, Locks::NoWait, 0};
constexpr char OTHERS[] =
    " from MON$ATTACHMENTS where MON$ATTACHMENT_ID <> current_connection and MON$ATTACHMENT_ID in "
    "(select MON$ATTACHMENT_ID from MON$CONTEXT_VARIABLES "
    "where MON$VARIABLE_NAME = 'STATION_SERVICE' and MON$VARIABLE_VALUE = ?)";

}  // namespace

bool ConnectionName::Take(DatabaseConnection& connection, const std::string& name) {
    if (attachment != 0 && !EndOthers(connection, name)) return false;
    // The mark stands before the others are ended: one that comes back at once sees it, and gives way.
    DatabaseTransaction mark(connection, MODE);
    DatabaseStatement set(mark,
                          "select rdb$set_context('USER_SESSION', 'STATION_SERVICE', ?), current_connection "
                          "from RDB$DATABASE");
    set.Execute(name);
    set.Fetch();
    attachment = set.Integer(1);
    mark.Commit();
    return EndOthers(connection, name);
}

bool ConnectionName::EndOthers(DatabaseConnection& connection, const std::string& name) {
    constexpr int TRIES = 20;
    for (int i = 0; i < TRIES; ++i) {
        DatabaseTransaction look(connection, MODE);
        DatabaseStatement newest(look, std::string("select coalesce(max(MON$ATTACHMENT_ID), 0)") + OTHERS);
        newest.Execute(name);
        newest.Fetch();
        if (newest.Integer(0) == 0) break;
        if (newest.Integer(0) > attachment) return false;
        DatabaseStatement(look, std::string("delete") + OTHERS).Execute(name);
        look.Commit();
        SleepMs(50);
    }
    return true;
}

}  // namespace platform
