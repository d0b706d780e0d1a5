#pragma once

#include <stdexcept>
#include <string>

namespace platform {

// What the database answered instead of a result.
class DatabaseError : public std::runtime_error {
public:
    DatabaseError(const std::string& text, int sqlCode, long engineCode)
        : std::runtime_error(text), SqlCode(sqlCode), EngineCode(engineCode) {}

    // Another transaction holds or has changed the row: roll back and repeat the whole group.
    bool IsLockConflict() const;
    bool IsDuplicateKey() const { return SqlCode == -803; }
    // There is no such table, column or procedure, or another one of that name.
    bool IsSchemaFault() const;
    // The server or the way to it is gone; the next start of a transaction connects anew.
    bool IsConnectionLost() const;

    const int SqlCode;
    const long EngineCode;
};

}  // namespace platform
