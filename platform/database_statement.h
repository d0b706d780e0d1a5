#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/database_transaction.h"
#include "platform/database_value.h"

namespace platform {

// One SQL text with "?" for its values. It may be executed many times, with other values and in later
// transactions of the same object; it is prepared anew when the connection was.
class DatabaseStatement {
public:
    DatabaseStatement(DatabaseTransaction& transaction, std::string sql);
    ~DatabaseStatement();
    DatabaseStatement(const DatabaseStatement&) = delete;
    DatabaseStatement& operator=(const DatabaseStatement&) = delete;

    // Starts the transaction if need be. Values stand for the question marks in order. Throws DatabaseError.
    template <typename... Values>
    void Execute(const Values&... values) {
        const DatabaseValue list[] = {ToValue(values)..., DatabaseNull{}};
        ExecuteValues(list, sizeof...(values));
    }
    void ExecuteWith(const std::vector<DatabaseValue>& values) {
        ExecuteValues(values.data(), values.size());
    }

    // Only asks the database whether it understands the text, and fills Columns().
    void Prepare();

    // The next row, for a text that has a result; false after the last one.
    bool Fetch();

    const std::vector<DatabaseColumn>& Columns() const;
    int ColumnIndex(std::string_view name) const;  // -1 when there is none

    // Fields of the fetched row, by place from 0. Getters on NULL give 0 or "". Integer cuts decimals off.
    bool IsNull(int column) const;
    const DatabaseValue& Value(int column) const;
    int64_t Integer(int column) const;
    double Double(int column) const;
    std::string Text(int column) const;

private:
    static DatabaseValue ToValue(const DatabaseValue& value) { return value; }
    static DatabaseValue ToValue(const std::string& value) { return value; }
    static DatabaseValue ToValue(std::string_view value) { return std::string(value); }
    static DatabaseValue ToValue(const char* value) { return std::string(value); }
    static DatabaseValue ToValue(double value) { return value; }
    static DatabaseValue ToValue(std::nullptr_t) { return DatabaseNull{}; }
    template <typename Whole, typename = std::enable_if_t<std::is_integral_v<Whole>>>
    static DatabaseValue ToValue(Whole value) {
        return static_cast<int64_t>(value);
    }

    void ExecuteValues(const DatabaseValue* values, size_t count);

    struct Handle;
    std::unique_ptr<Handle> handle;
};

}  // namespace platform
