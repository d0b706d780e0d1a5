#pragma once

#include <cstdint>
#include <string>

#include "platform/database_connection.h"

namespace platform {

// A program that lost its power or its line leaves a connection behind that may hold its rows locked for as
// long as the server believes in it. So its connection bears a name, and a new one ends the older.
class ConnectionName {
public:
    // False when another program bears the name: a connection that is newer than our own last one was not
    // left behind by us. Throws DatabaseError.
    bool Take(DatabaseConnection& connection, const std::string& name);

private:
    bool EndOthers(DatabaseConnection& connection, const std::string& name);

    int64_t attachment = 0;  // the server's number of our last connection that asked for the name
};

}  // namespace platform
