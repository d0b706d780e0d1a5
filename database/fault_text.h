#pragma once

#include <string>

#include "platform/database_connection.h"
#include "platform/database_error.h"

namespace database {

// The one line for whoever stands before the machine: what is wrong with the database and what to do.
std::string FaultText(const platform::DatabaseError& error, const platform::DatabaseAddress& address);

}  // namespace database
