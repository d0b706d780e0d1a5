#pragma once

#include <string_view>
#include <vector>

#include "platform/database_connection.h"
#include "platform/database_transaction.h"

namespace platform {

// A new, empty database: SQL dialect 3, character set NONE, forced writes. Throws DatabaseError, also when
// there is one already. With the embedded engine the path is a file; its folder must exist.
void CreateDatabase(const DatabaseAddress& address, int pageSize = 8192);

// Splits a script into its statements, without terminators and the comments between them. "SET TERM ^ ;"
// changes the terminator, so that procedures can hold semicolons.
std::vector<std::string> SplitScript(std::string_view script);

// Runs the statements of a script in one transaction and commits it at the end, and wherever the script says
// COMMIT: a table can be filled only after the commit of its creation. On an error everything since the last
// commit is undone, and the error names the statement.
void RunScript(DatabaseConnection& connection, std::string_view script);

}  // namespace platform
