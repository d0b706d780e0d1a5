#pragma once

#include <string>

#include "platform/database_connection.h"

namespace database {

// For a program that starts: one line that says what to do when the database isn't the one that it was built
// for, else "". Throws DatabaseError.
std::string SchemaAdvice(platform::DatabaseConnection& connection);

}  // namespace database
