#pragma once

#include <set>
#include <string>
#include <vector>

namespace database {

// Whether this statement of the schema makes something that stays in the database: a table, an index or a
// sequence. All others can be repeated.
bool IsKept(const std::string& sql);

// The statements that add what `sql` makes and the database lacks: the whole, or single columns and
// constraints of a table. `stored` has the names of all that is there, columns as "TABLE.COLUMN".
std::vector<std::string> MissingParts(const std::string& sql, const std::set<std::string>& stored);

}  // namespace database
