#include "database/schema_check.h"

#include "database/schema.h"
#include "platform/database_statement.h"

namespace database {

std::string SchemaAdvice(platform::DatabaseConnection& connection) {
    const Schema& own = BuiltInSchema();
    int64_t version = 0;
    try {
        platform::DatabaseTransaction transaction(connection);
        platform::DatabaseStatement stored(transaction, "select VERSION, DIGEST from SCHEMA_VERSION");
        stored.Execute();
        if (stored.Fetch()) {
            if (stored.Text(1) == own.Digest()) return "";
            version = stored.Integer(0);
        }
    } catch (const platform::DatabaseError& error) {
        if (!error.IsSchemaFault()) throw;
    }
    if (version > own.Version())
        return "The database is newer (schema " + std::to_string(version) + ") than this program (schema " +
               std::to_string(own.Version()) + "): install the newer programs.";
    return "The database is older than this program: bring it up to date with \"wheeldb update\".";
}

}  // namespace database
