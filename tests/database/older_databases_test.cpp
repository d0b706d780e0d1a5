#include <gmock/gmock.h>

#include "database/missing_parts.h"
#include "tests/database/wheel_test.h"

using namespace platform;
namespace fs = std::filesystem;

namespace {

using Texts = std::set<std::string>;

// The first column of the answer.
Texts Select(DatabaseTransaction& transaction, const std::string& sql) {
    Texts texts;
    DatabaseStatement rows(transaction, sql);
    for (rows.Execute(); rows.Fetch();) texts.insert(rows.Text(0));
    return texts;
}

// Executes the statements that `sql` selects.
void RunSelected(DatabaseConnection& connection, const std::string& sql) {
    DatabaseTransaction transaction(connection);
    for (const std::string& statement : Select(transaction, sql)) Ask(transaction, statement);
    transaction.Commit();
}

const std::string COLUMNS =
    " from (select trim(C.RDB$RELATION_NAME) as TABLE_NAME, trim(C.RDB$FIELD_NAME) as NAME, "
    "C.RDB$FIELD_POSITION as PLACE, coalesce(C.RDB$NULL_FLAG, 0) as IS_FILLED, "
    "coalesce(cast(C.RDB$DEFAULT_SOURCE as varchar(40)), '') as WHEN_UNSET, F.RDB$FIELD_TYPE as KIND, "
    "F.RDB$FIELD_LENGTH as LENGTH, F.RDB$FIELD_SCALE as SCALE, "
    "(select count(*) from RDB$INDEX_SEGMENTS S join RDB$RELATION_CONSTRAINTS K "
    "on K.RDB$INDEX_NAME = S.RDB$INDEX_NAME where K.RDB$RELATION_NAME = C.RDB$RELATION_NAME "
    "and S.RDB$FIELD_NAME = C.RDB$FIELD_NAME) as IS_KEY "
    "from RDB$RELATION_FIELDS C join RDB$FIELDS F on F.RDB$FIELD_NAME = C.RDB$FIELD_SOURCE "
    "where C.RDB$SYSTEM_FLAG = 0 and C.RDB$VIEW_CONTEXT is null and C.RDB$RELATION_NAME <> "
    "'SCHEMA_VERSION') ";

// How everything is made that stays when procedures are replaced.
Texts Structure(DatabaseConnection& connection) {
    DatabaseTransaction transaction(connection);
    Texts all = Select(transaction,
                       "select TABLE_NAME || '.' || NAME || ' ' || KIND || ' ' || LENGTH || ' ' || SCALE || "
                       "' ' || IS_FILLED || ' ' || WHEN_UNSET" +
                           COLUMNS);
    all.merge(Select(transaction,
                     "select trim(I.RDB$INDEX_NAME) || ' ' || coalesce(I.RDB$INDEX_TYPE, 0) || ' ' || "
                     "coalesce(I.RDB$UNIQUE_FLAG, 0) || ' ' || coalesce((select cast(list(trim("
                     "S.RDB$FIELD_NAME)) as varchar(200)) from RDB$INDEX_SEGMENTS S "
                     "where S.RDB$INDEX_NAME = I.RDB$INDEX_NAME), '') "
                     "from RDB$INDICES I where I.RDB$SYSTEM_FLAG = 0"));
    all.merge(
        Select(transaction, "select trim(RDB$GENERATOR_NAME) from RDB$GENERATORS where RDB$SYSTEM_FLAG = 0"));
    return all;
}

// Tables, indexes and sequences alone, with a row in each table.
void CreateTables(const DatabaseAddress& address) {
    std::string tables;
    for (const database::Script& script : database::BuiltInSchema().Definitions)
        for (const std::string& sql : SplitScript(script.Text))
            if (database::IsKept(sql)) tables += sql + ";";
    database::CreateOrUpdate(address, {{{"tables", tables.c_str()}}, {}, {}, {"first"}});
    DatabaseConnection connection(address);
    RunSelected(connection,
                "select 'insert into ' || TABLE_NAME || '(' || list(NAME) || ') values (' || "
                "list(iif(KIND in (12, 35), '''today''', '''1''')) || ')'" +
                    COLUMNS + "group by TABLE_NAME");
}

}  // namespace

// Whatever an older database lacks, the update finds it, also what nobody thought of as a change.
TEST_F(WheelTest, UpdateAddsEveryTableAndColumnThatIsMissing) {
    const Texts whole = Structure(connection);
    const DatabaseAddress tables{"", TrialFolder::Path() / "tables.fdb", "SYSDBA", ""};
    CreateTables(tables);
    const std::string later = "where IS_KEY = 0 and (IS_FILLED = 0 or WHEN_UNSET <> '') ";
    constexpr int ROUNDS = 3;
    for (int round = 0; round < 2 * ROUNDS; ++round) {
        const std::string turn = ", " + std::to_string(ROUNDS) + ") = " + std::to_string(round % ROUNDS);
        const DatabaseAddress older{"", TrialFolder::Path() / "older.fdb", "SYSDBA", ""};
        fs::copy_file(tables.Path, older.Path, fs::copy_options::overwrite_existing);
        DatabaseConnection old(older);
        RunSelected(old,
                    "select 'drop index ' || trim(RDB$INDEX_NAME) from RDB$INDICES where RDB$SYSTEM_FLAG = 0 "
                    "and RDB$INDEX_NAME starting with 'IX_'");
        RunSelected(old, round < ROUNDS ? "select distinct 'drop table ' || TABLE_NAME" + COLUMNS +
                                              "where mod(char_length(TABLE_NAME)" + turn
                                        : "select 'alter table ' || TABLE_NAME || ' drop ' || NAME" +
                                              COLUMNS + later + "and mod(PLACE" + turn);
        old.Disconnect();
        EXPECT_EQ(database::CreateOrUpdate(older), database::Outcome::Updated);
        EXPECT_THAT(Structure(old), testing::ContainerEq(whole)) << "round " << round;
        old.Disconnect();
    }
}

// No table with rows takes a new column that must be filled and has no default.
TEST_F(WheelTest, HasNoNewColumnThatOldRowsCannotFill) {
    EXPECT_EQ(Ask("select count(*)" + COLUMNS + "where IS_KEY = 0 and IS_FILLED = 1 and WHEN_UNSET = ''"),
              "31")
        << "Let the new column be null or give it a default. Only those of a new table may be counted here.";
}

// Else programs that are older than the database would take it for an older one and set it back.
TEST(Schema, HasANumberForEveryChange) {
    const database::Schema& schema = database::BuiltInSchema();
    EXPECT_EQ(schema.Versions.back(), schema.Digest())
        << "The schema has changed, by you or by a merge. Give it the next number:\n    echo "
        << schema.Digest() << " >>database/versions";
}
